/*
 * Keeps two delays running, a long one from Start and a short one after input; whichever ends
 * first enables the camera and stops the component.
 */
#include "game/presentation/camera/UICameraActive.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"

namespace brawl {

void UICameraActive::Start() { StartRoutine(WaitAndEnableCamera(6.5f)); }

Routine UICameraActive::WaitAndEnableCamera(float delay) {
    co_await RealSeconds{delay};
    if (mCamera) mCamera->set_enabled(true);
    set_enabled(false);
    StopRoutines();
}

void UICameraActive::Update() {
    // Input during the first frames is remembered and takes effect once "frames" exceeds 5.
    if (engine::Input::get_anyHeld() && !waiting) anyInput = true;
    if (anyInput && frames > 5) {
        anyInput = false;
        waiting = true;
        StartRoutine(WaitAndEnableCamera(0.7f));
    }
    ++frames;
}

}  // namespace brawl
