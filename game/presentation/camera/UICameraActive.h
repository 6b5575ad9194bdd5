#pragma once
#include "game/Engine.h"

namespace brawl {

/// Enables a camera 0.7 seconds after the player presses any key or button, or else after 6.5 seconds.
class UICameraActive : public Component {
public:
    Ref<Camera> mCamera;

    void Start() override;
    void Update() override;

private:
    Routine WaitAndEnableCamera(float delay);

    int frames = 0;
    bool anyInput = false, waiting = false;
};

}  // namespace brawl
