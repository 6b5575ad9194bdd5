#pragma once
#include "game/Engine.h"

namespace brawl {

/// Switches a camera on soon after the player touches anything, or after 6.5 seconds.
class UICameraActive : public Component {
public:
    Ref<Camera> mCamera;

    void Start() override;
    void Update() override;

private:
    Routine SwitchOn(float delay);

    int frames = 0;
    bool anyInput = false, waiting = false;
};

}  // namespace brawl
