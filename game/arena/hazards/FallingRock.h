#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;

/// Shakes when somebody comes near, and falls: `Go` from a trigger, `Fall` from the end of its animation.
class FallingRock : public Component {
public:
    void Start() override;
    void Go();
    void Fall();

private:
    Ref<CodeAnimation> animation;
    Ref<Rigidbody> rig;
    bool done = false;
};

}  // namespace brawl
