#pragma once
#include "game/Engine.h"

namespace brawl {

/// Keeps all fighters in the picture, the living ones before the dead.
class DynamicCam : public Component {
public:
    Curve cameraAllowedMovement;  ///< how far it follows, over the picture's size

    void Start() override;
    void Update() override;
    void FixedStep() override;

private:
    Ref<Camera> cam;
};

/// Fades the camera's background from one colour to the next.
class CameraColor : public Component {
public:
    std::vector<Color> colors;
    int currentColor = 0;

    void Start() override;
    void Update() override;

private:
    Ref<Camera> cam;
};

}  // namespace brawl
