/*
 * Hands the pixels of both zone images and the input mode to TouchStick when the component starts.
 */
#include "game/fighter/touch/ControlSetting.h"

#include "engine/canvas/Image.h"
#include "game/fighter/touch/TouchStick.h"

namespace brawl {

static TouchStick::ZoneImage CreateZoneMask(const engine::Image& image) {
    const engine::Picture& picture = image.get_mainTexture()->get_picture();
    int width = picture.get_width(), height = picture.get_height();
    const uint8_t* pixels = picture.get_data();
    // Copies four bytes per pixel, so a picture of 100 x 50 pixels gives 20,000 bytes.
    return {width, height, {pixels, pixels + size_t(4) * width * height}};
}

void ControlSetting::Start() {
    TouchStick::SetTouchZoneImages(CreateZoneMask(*control_image), CreateZoneMask(*control_image2));
    TouchStick::set_Use_new_input(use_new_Input);
}

}  // namespace brawl
