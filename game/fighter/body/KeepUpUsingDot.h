#pragma once
#include <limits>

#include "game/Engine.h"

namespace brawl {

enum class torgueForceDir { Up, Right, Forward };

/// Keeps a body upright. The torque is proportional to the tilt of the body.
class KeepUpUsingDot : public Component {
public:
    torgueForceDir localDirection = torgueForceDir::Up;
    torgueForceDir worldDirection = torgueForceDir::Up;
    torgueForceDir localTorgueDirection = torgueForceDir::Up;  ///< axis of the torque
    float force = 0;          ///< angular acceleration in radians/s² per degree of tilt
    float dotThreshold = -1;  ///< tilt at which the torque starts: -1 = immediately, 0 = at 90 degrees, 1 = never
    /// Tilt in degrees at which the torque reaches its maximum.
    float cap = std::numeric_limits<float>::infinity();

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

}  // namespace brawl
