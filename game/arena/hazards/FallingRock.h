#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;

/// A rock that shakes when a fighter comes near, and then falls. The arena's event lists call "Go" when a fighter
/// enters the trigger, and "Fall" at the end of the shaking animation.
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
