#pragma once
#include "game/Engine.h"

namespace brawl {

/// Stores whether the fighter looks to the right or to the left. JointFacing adapts the joints to this direction.
class Rotation : public Component {
public:
    bool lookingRight = false;
};

}  // namespace brawl
