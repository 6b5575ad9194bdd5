#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Rigidbody;

/// Applies a constant force and torque to the Rigidbody on the same object.
class SCRIPT ConstantForce : public Component {
public:
    SCRIPT Vector3 force;
    SCRIPT Vector3 relativeForce;  ///< force relative to the object's rotation
    SCRIPT Vector3 torque;

    void FixedStep() override;
};

}  // namespace brawl::engine
