#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;

/// Turns an object towards a target like a spring, so that it first turns too far. This sets the rotation directly,
/// without forces.
class ForceRotation : public Component {
public:
    float rotationVelocity = 0;
    float turnSpeed = 0;     ///< degrees per fixed step, for a rotationVelocity of 1
    float friction = 0.95f;  ///< in each fixed step, rotationVelocity is multiplied by this
    float cap = 0.5f;        ///< the most that rotationVelocity can change in one fixed step
    Ref<SceneObject> target;
    bool aiTarget = false;  ///< true: use the target of the AI component above this object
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
