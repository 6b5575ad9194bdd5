#pragma once
#include <limits>

#include "game/Engine.h"

namespace brawl {

enum class torgueForceDir { Up, Right, Forward };

/// Turns a body upright by a torque that is proportional to its tilt.
class KeepUpUsingDot : public Component {
public:
    torgueForceDir localDirection = torgueForceDir::Up;
    torgueForceDir worldDirection = torgueForceDir::Up;
    torgueForceDir localTorgueDirection = torgueForceDir::Up;  ///< the axis around which it turns
    float force = 0;          ///< angular acceleration in radians/s² per degree of tilt
    float dotThreshold = -1;  ///< the tilt at which the torque starts: -1 immediately, 0 at 90 degrees, 1 never
    /// A greater tilt than this, in degrees, doesn't increase the torque.
    float cap = std::numeric_limits<float>::infinity();

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

}  // namespace brawl
