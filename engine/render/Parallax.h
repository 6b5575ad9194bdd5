#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Camera;

/// Moves a background object a little with the camera, so that it seems to be far away. The object also moves with its
/// parent.
class SCRIPT Parallax : public Component {
public:
    static constexpr int kOrder = 9000;  // runs after the components that move the camera

    /// How far away the object seems to be. With 0, it moves on the screen like the arena. With 1, it stays at the same
    /// place on the screen, like the sun.
    SCRIPT float distance = 0.5f;
    /// If true, the box on the same object is enlarged until it fills the picture, for a sky.
    SCRIPT bool fillsPicture = false;

    void Created() override;
    void Start() override;
    void LateUpdate() override;

private:
    void EnlargeToFillCameraView(const Camera& camera);

    Vector3 origin;         // position of the parent when this component was created
    Vector3 localPosition;  // position relative to the parent while the camera is at the origin
};

}  // namespace brawl::engine
