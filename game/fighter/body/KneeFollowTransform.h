#pragma once
#include "game/Engine.h"

namespace brawl {

class Rotation;

/// Moves a knee to the position of its target. The left knee is placed 0.3 units closer to the camera while the fighter
/// looks right, and the right knee while it looks left.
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
