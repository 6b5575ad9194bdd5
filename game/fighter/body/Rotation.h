#pragma once
#include "game/Engine.h"

namespace brawl {

/// Stores in which direction the fighter looks. JointFacing adapts the joints to it.
class Rotation : public Component {
public:
    bool lookingRight = false;
};

}  // namespace brawl
