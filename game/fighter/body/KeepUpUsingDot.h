#pragma once
#include <limits>

#include "game/Engine.h"

namespace brawl {

enum class torgueForceDir { Up, Right, Forward };

/// Twists a body back until it is upright.
class KeepUpUsingDot : public Component {
public:
    torgueForceDir localDirection = torgueForceDir::Up;
    torgueForceDir worldDirection = torgueForceDir::Up;
    torgueForceDir localTorgueDirection = torgueForceDir::Up;  ///< the axis it turns about
    float force = 0;                                           ///< angular acceleration for each degree that it leans
    float dotThreshold = -1;                                   ///< from -1, it never rests, to 1, it always does
    float cap = std::numeric_limits<float>::infinity();        ///< degrees that count at most

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

}  // namespace brawl
