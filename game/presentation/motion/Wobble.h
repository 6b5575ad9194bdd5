#pragma once
#include "game/Engine.h"

namespace brawl {

/// A spring without a body: its value runs after a target, overshoots and settles. Feeders below move the target, and
/// `WobbleRotation` shows the value: a sign that is knocked, grass that somebody brushes past.
class Wobble : public Component {
public:
    float friction = 0.9f;         ///< share of its speed that is left after a step
    float movementMultiplier = 1;  ///< stiffness
    float inputVelocity = 0;       ///< the target
    float currentValue = 0;
    float lerpBackSpeed = 0;  ///< share of the target that is lost in a step

    float get_velocity() const;
    void FixedStep() override;

private:
    float currentVelocity = 0;
};

/// Tilts its object about x by the value of a spring.
class WobbleRotation : public Component {
public:
    Ref<Wobble> wobble;           ///< none: the first on the parent or below it
    float rotationAmount = 10;    ///< degrees for a value of 1
    bool saveStartValue = false;  ///< tilts from the angle it has at the start
    float speed = 0;              ///< how closely it follows; 0 = at once

    void Start() override;
    void Update() override;

private:
    float startValue = 0, usedValue = 0;
};

/// Whoever runs through its volume pushes the spring on the same object.
class WobbleTrigger : public Component {
public:
    float multiplier = 0;  ///< of a limb's speed; each limb adds its own
    void Start() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<Wobble> wobble;
};

/// A body's motion pushes the spring.
class RigidWobble : public Component {
public:
    Ref<Rigidbody> rig;
    void Start() override;
    void Update() override;

private:
    Ref<Wobble> wobble;
};

/// A curve leads the spring, again and again.
class ValueAnimation : public Component {
public:
    struct ValueCurve {
        Curve animation;  ///< over 0 to 1
        float duration = 1;
        float waitDuration = 0;  ///< seconds of rest after it
    };
    std::vector<ValueCurve> curves;
    int currentAnimationID = 0;

    void Start() override;
    void Update() override;

private:
    Ref<Wobble> wobble;
    float currentAnimationPosition = 0, wait = 0;
};

/// Chooses the curve by a body's flight: 0 rising, 1 falling, 2 neither.
class SetValueAnimationByValocity : public Component {
public:
    Ref<Rigidbody> referenceRig;
    void Start() override;
    void Update() override;

private:
    Ref<ValueAnimation> anims;
};

}  // namespace brawl
