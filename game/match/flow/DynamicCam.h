#pragma once
#include "game/Engine.h"

namespace brawl {

/// Moves and zooms the camera so that all fighters are visible. Living fighters count more than dead ones.
class DynamicCam : public Component {
public:
    Curve cameraAllowedMovement;  ///< how far the camera follows the fighters, depending on the zoom

    void Start() override;
    void Update() override;
    void FixedStep() override;

private:
    Ref<Camera> cam;
};

/// Fades the background of the camera to the color with the number "currentColor".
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
