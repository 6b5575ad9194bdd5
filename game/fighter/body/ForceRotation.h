#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;

/// Turns an object towards a target. Like a spring, the object swings beyond the target a few times before it comes to
/// rest. No physical forces are involved.
class ForceRotation : public Component {
public:
    float rotationVelocity = 0;
    float turnSpeed = 0;     ///< degrees per fixed step if rotationVelocity is 1
    float friction = 0.95f;  ///< factor for rotationVelocity in each fixed step
    float cap = 0.5f;        ///< maximum change of rotationVelocity in one fixed step
    Ref<SceneObject> target;
    bool aiTarget = false;  ///< true: use the target of the AI component in a parent object
    Vector3 relativePosition;

    void Start() override;
    void FixedStep() override;
    void Enable();
    void Disable();

private:
    bool turns = true;
    Ref<AI> ai;
};

}  // namespace brawl
