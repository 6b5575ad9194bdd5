#pragma once
#include "engine/scene/Component.h"

namespace brawl::engine {

class Rigidbody;

/// Pushes the Rigidbody on its object for as long as it is enabled.
class SCRIPT ConstantForce : public Component {
public:
    SCRIPT Vector3 force;
    SCRIPT Vector3 relativeForce;  ///< in the object's own directions
    SCRIPT Vector3 torque;

    void FixedStep() override;
};

}  // namespace brawl::engine
