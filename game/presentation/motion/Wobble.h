#pragma once
#include "game/Engine.h"

namespace brawl {

/// Simulates a spring without using physics. The value moves towards a target, swings beyond it, and comes to rest. The
/// components below change the target, for example when a fighter runs through grass. WobbleRotation shows the value as
/// a rotation.
class Wobble : public Component {
public:
    float friction = 0.9f;         ///< fraction of the speed that remains after each fixed step
    float movementMultiplier = 1;  ///< stiffness of the spring
    float inputVelocity = 0;       ///< target of the value
    float currentValue = 0;
    float lerpBackSpeed = 0;  ///< fraction by which the target returns to 0 in each fixed step

    float get_velocity() const;
    void FixedStep() override;

private:
    float currentVelocity = 0;
};

/// Rotates its object about the x axis, depending on the value of a Wobble.
class WobbleRotation : public Component {
public:
    Ref<Wobble> wobble;           ///< if empty, the first Wobble of the parent object and its children is used
    float rotationAmount = 10;    ///< rotation in degrees if the value is 1
    float startValue = 0;         ///< angle in degrees to which the rotation is added
    bool saveStartValue = false;  ///< true: sets "startValue" to the initial angle of the object
    float speed = 0;              ///< speed at which the rotation follows the value; 0 = immediately

    void Start() override;
    void Update() override;

private:
    float usedValue = 0;
};

/// Makes the Wobble on the same object swing when a body moves through the trigger.
class WobbleTrigger : public Component {
public:
    float multiplier = 0;  ///< factor for the speed of the body
    void Start() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<Wobble> wobble;
};

/// Makes the Wobble on the same object swing when the body "rig" moves.
class RigidWobble : public Component {
public:
    Ref<Rigidbody> rig;
    void Start() override;
    void Update() override;

private:
    Ref<Wobble> wobble;
};

/// Controls the Wobble on the same object with a curve that is repeated.
class ValueAnimation : public Component {
public:
    struct ValueCurve {
        Curve animation;
        float duration = 1;
        float waitDuration = 0;  ///< seconds between two repetitions
    };
    std::vector<ValueCurve> curves;
    int currentAnimationID = 0;
    float currentAnimationPosition = 0;  ///< position on the curve, from 0 to 1
    float wait = 0;                      ///< seconds until the curve starts or continues

    void Start() override;
    void Update() override;

private:
    Ref<Wobble> wobble;
};

/// Selects the curve of a ValueAnimation by the vertical speed of a body: 0 = rising, 1 = falling, 2 = neither.
class SetValueAnimationByValocity : public Component {
public:
    Ref<Rigidbody> referenceRig;
    void Start() override;
    void Update() override;

private:
    Ref<ValueAnimation> anims;
};

}  // namespace brawl
