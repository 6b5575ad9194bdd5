#pragma once
#include "game/Engine.h"

namespace brawl {

/// Which way the fighter faces. The body follows by its mirrored joints, see JointFacing.
class Rotation : public Component {
public:
    bool lookingRight = false;
};

}  // namespace brawl
