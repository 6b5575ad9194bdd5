/*
 * Finds the zone of a stick position by looking up the matching pixel in two masks that are shared
 * by the whole program. Until masks are set, their size is zero and no position belongs to a zone.
 */
#include "game/fighter/touch/TouchStick.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace brawl {

static bool useNewInput = false;
static TouchStick::ZoneImage masks[2];
constexpr int kMaxUnpaintedValue = 9;  // a color channel above this value counts as painted

bool TouchStick::get_Use_new_input() { return useNewInput; }
void TouchStick::set_Use_new_input(bool to) { useNewInput = to; }

void TouchStick::SetTouchZoneImages(ZoneImage baseImage, ZoneImage additionalImage) {
    // GetColorAt uses the size of the first mask and one byte offset for both, so different sizes
    // could read out of bounds.
    if (baseImage.width != additionalImage.width || baseImage.height != additionalImage.height)
        throw std::invalid_argument("the two mask images of the touch stick must have the same size");
    masks[0] = std::move(baseImage);
    masks[1] = std::move(additionalImage);
}

static std::array<int, 4> GetColorAt(float x, float y) {
    const TouchStick::ZoneImage& mask = masks[0];
    // Maps -1 to column 0, and 0 to column 100 if the mask is 200 pixels wide. Values between -1
    // and 0 are truncated to column 0.
    float column = (x + 1) / 2 * static_cast<float>(mask.width);
    float row = std::abs(y + 1) / 2 * static_cast<float>(mask.height);
    bool inside = column > -1 && column < static_cast<float>(mask.width) && row < static_cast<float>(mask.height);
    if (!inside) return {};  // also if x or y isn't a number
    size_t firstByte = 4 * (static_cast<size_t>(column) + static_cast<size_t>(mask.width) * static_cast<size_t>(row));
    std::array<int, 4> color;
    // The larger value of each channel counts, which merges the two masks.
    for (size_t i = 0; i < 4; ++i) color[i] = std::max(masks[0].pixels[firstByte + i], masks[1].pixels[firstByte + i]);
    return color;
}

bool TouchStick::IsInBottomOrTopArea(float x, float y) {
    auto color = GetColorAt(x, y);
    return color[0] > kMaxUnpaintedValue && color[3] > kMaxUnpaintedValue;
}

bool TouchStick::IsInLeftOrRightArea(float x, float y) {
    auto color = GetColorAt(x, y);
    return color[1] > kMaxUnpaintedValue && color[3] > kMaxUnpaintedValue;
}

}  // namespace brawl
