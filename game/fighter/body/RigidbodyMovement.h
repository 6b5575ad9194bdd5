#pragma once
#include "game/Engine.h"

namespace brawl {

/// A body part that is pushed with a strength of its own.
struct RigidbodyMovement {
    Ref<Rigidbody> rigidbody;
    float forceMultiplier = 1;
    Curve movementCurve;
};

}  // namespace brawl
