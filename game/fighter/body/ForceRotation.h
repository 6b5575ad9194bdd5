#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;

/// Turns its object towards a target with some swing, without physics.
class ForceRotation : public Component {
public:
    float rotationVelocity = 0;
    float turnSpeed = 0;     ///< degrees a step for each 1 of `rotationVelocity`
    float friction = 0.95f;  ///< share of the swing that is left after a step
    float cap = 0.5f;        ///< how far off a target counts at most
    Ref<SceneObject> target;
    bool aiTarget = false;  ///< follow the target of the opponent that this belongs to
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
