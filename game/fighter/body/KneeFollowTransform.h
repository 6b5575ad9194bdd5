#pragma once
#include "game/Engine.h"

namespace brawl {

class Rotation;

/// Moves a knee to the position of its target. While the fighter looks right, the left knee is moved 0.3 units closer
/// to the camera. While it looks left, this applies to the right knee.
class KneeFollowTransform : public Component {
public:
    Ref<SceneObject> target;
    bool is_right_knee_ = false;

    void Start() override;
    void LateUpdate() override;

private:
    Ref<Rotation> rotation;
};

}  // namespace brawl
