#pragma once
#include "game/Engine.h"

namespace brawl {

class Rotation;

/// Puts a knee on its target, the far one a little aside in depth.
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
