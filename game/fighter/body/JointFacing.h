#pragma once
#include "game/Engine.h"

namespace brawl {

class GrabHandler;
class Rotation;

/// Mirrors the limits and rest angles of the joints when the fighter turns around, so that knees and elbows bend in the
/// right direction. If the fighter turns around while it lifts an object, the shoulders have no limits until it
/// releases the object. Otherwise, the raised arms couldn't swing over the head, and would push the fighter to the
/// ground.
class JointFacing : public Component {
public:
    float turnTime = 0.12f;
    std::vector<Ref<HingeJoint>> joints;

    void Start() override;
    void FixedStep() override;

private:
    void SetShoulderLimits(bool areUsed);

    Ref<Rotation> rotation;
    Ref<GrabHandler> grabbing;
    std::vector<Ref<HingeJoint>> shoulders;  // empty if the template sets no limits for them
    float facing = 1;                        // 1 = right, -1 = left; between these values while the fighter turns
};

}  // namespace brawl
