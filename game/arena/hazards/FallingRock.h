#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;

/// A rock that shakes when a fighter touches it, and then falls. The template's event lists call "Go" at the touch, and
/// "Fall" at the end of the shaking animation.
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
