#pragma once
#include "game/Engine.h"

namespace brawl {

/// A body part, and how strongly it is pushed.
struct RigidbodyMovement {
    Ref<Rigidbody> rigidbody;
    float forceMultiplier = 1;
    Curve movementCurve;  ///< not used
};

}  // namespace brawl
