#pragma once
#include "game/Engine.h"

namespace brawl {

class Rotation;

/// Mirrors the limits and rest angles of the joints when the fighter turns around, so that knees and elbows bend in the
/// right direction.
class JointFacing : public Component {
public:
    float turnTime = 0.12f;
    std::vector<Ref<HingeJoint>> joints;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rotation> rotation;
    float facing = 1;  // 1 = right, -1 = left; between these values while the fighter turns
};

}  // namespace brawl
