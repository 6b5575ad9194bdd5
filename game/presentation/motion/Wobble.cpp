/*
 * Runs a damped spring in fixed steps and connects it to its surroundings. Triggers, bodies and
 * curves write inputVelocity, FixedStep lets currentValue chase it, and WobbleRotation turns the
 * result into an angle. Several writers can share one Wobble, but ValueAnimation overwrites the
 * target where the others add to it.
 */
#include "game/presentation/motion/Wobble.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace brawl {

float Wobble::get_velocity() const { return currentVelocity; }

void Wobble::FixedStep() {
    // From rest with the default settings, a target of 5 gives an impulse of 0.05, so speed and
    // value become 0.045. Gaps beyond 10 push no harder, since the clamp stops at 0.1.
    float impulse = Clamp(movementMultiplier * (inputVelocity - currentValue) * 0.01f, -0.1f, 0.1f);
    currentVelocity = (currentVelocity + impulse) * friction;
    currentValue += currentVelocity;
    if (lerpBackSpeed > 0) inputVelocity = Lerp(inputVelocity, 0, lerpBackSpeed);
}

void WobbleRotation::Start() {
    Ref<SceneObject> parent = get_object()->get_parent();
    if (!wobble && parent) wobble = parent->GetComponentInChildren<Wobble>();
    if (saveStartValue) startValue = get_object()->get_localEulerAngles().x;
}

void WobbleRotation::Update() {
    if (!wobble) return;
    usedValue = speed == 0 ? wobble->currentValue
                           : Lerp(usedValue, wobble->currentValue, Clamp01(speed * Time::get_deltaTime()));
    get_object()->set_localEulerAngles({rotationAmount * usedValue + startValue, 0, 0});
}

void WobbleTrigger::Start() { wobble = GetComponent<Wobble>(); }
void WobbleTrigger::TriggerStay(Ref<Collider> other) {
    if (Ref<Rigidbody> body = other->get_rigidbody()) wobble->inputVelocity += body->get_velocity().z * multiplier;
}

void RigidWobble::Start() { wobble = GetComponent<Wobble>(); }
void RigidWobble::Update() {
    if (rig && Time::get_frameHasFixedStep()) wobble->inputVelocity += rig->get_velocity().z * 0.01f;
}

void ValueAnimation::Start() { wobble = GetComponent<Wobble>(); }
void ValueAnimation::Update() {
    wait -= Time::get_deltaTime();
    if (wait > 0) return;
    const ValueCurve& curve = curves.at(static_cast<size_t>(currentAnimationID));
    currentAnimationPosition += Time::get_deltaTime() / curve.duration;
    if (currentAnimationPosition > 1) {
        // The curve's start, evaluated below, is the last target written before the wait.
        currentAnimationPosition = 0;
        wait = curve.waitDuration;
    }
    wobble->inputVelocity = curve.animation.Evaluate(currentAnimationPosition);
}

void SetValueAnimationByValocity::Start() { anims = GetComponent<ValueAnimation>(); }
void SetValueAnimationByValocity::Update() {
    float verticalSpeed = referenceRig->get_velocity().y;
    // Exactly 3 or -3 still counts as neither. The selected curve must exist, since at() throws
    // otherwise.
    anims->currentAnimationID = verticalSpeed > 3 ? 0 : verticalSpeed < -3 ? 1 : 2;
}

}  // namespace brawl
