/*
 * Pushes a body along a curve over time, and reports movement and death of a fighter to an
 * animator. Play starts a routine that pushes once per frame and sets "done" at its end; from then
 * on, Update continues if keepGoing is set. Both ask GetDirection again for each push, so the
 * force follows a moving target.
 */
#include "game/fighter/body/PhysicsAnimation.h"

#include "engine/canvas/Animator.h"
#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void PhysicsAnimation::Start() {
    rig = GetComponent<Rigidbody>();
    if (playOnAwake) Play();
}

void PhysicsAnimation::PushBody(float strength) {
    engine::AddForce(rig, GetDirection() * (strength * force * Time::get_deltaTime()), engine::ForceMode::Acceleration);
}

void PhysicsAnimation::Update() {
    if (done && keepGoing) PushBody(curve.Evaluate(1));
}

void PhysicsAnimation::Play() {
    done = false;
    StartRoutine(ApplyForceOverTime());
}

void PhysicsAnimation::Stop() { done = false; }

Routine PhysicsAnimation::ApplyForceOverTime() {
    for (float t = 0; t < 1;) {
        // t advances before the push, so the curve isn't read at 0: with a duration of 0.4 s and
        // frames of 0.1 s, it is read at 0.25, 0.5, 0.75 and 1. A duration of 0 gives a single
        // push.
        t = duration > 0 ? t + Time::get_deltaTime() / duration : 1;
        PushBody(curve.Evaluate(t));
        co_await NextFrame{};
    }
    done = true;
}

Vector3 PhysicsAnimation::GetDirection() {
    const SceneObject& self = *get_object();
    Vector3 direction = worldDirection + self.TransformDirection(localDirection);
    if (targetDirection) {
        Vector3 toTarget = targetDirection->get_position() - self.get_position();
        // Far targets count with length 1, near ones with their distance, so this part fades as
        // the body arrives.
        direction += toTarget.get_magnitude() > 1 ? toTarget.get_normalized() : toTarget;
    }
    return direction.get_magnitude() > cap ? direction.get_normalized() * cap : direction;
}

// --- PartAnimation

void PartAnimation::Start() {
    animator = GetComponent<engine::Animator>();
    info_ = GetComponentInParent<CharacterInformation>();
    if (Ref<Controller> fighter = GetComponentInParent<Controller>()) head_ = FindPart<Head>(fighter->get_object());
    if (head_) last_head_pos_ = head_->get_position();
}

void PartAnimation::Update() {
    if (!animator) return;
    // The stored position changes only after a movement of more than 0.01, so slow drift adds up:
    // at 0.004 per frame, every third frame counts as moving.
    bool isStanding = !head_ || Distance(head_->get_position(), last_head_pos_) <= 0.01f;
    if (!isStanding) last_head_pos_ = head_->get_position();
    animator->SetBool("stand", isStanding);
    animator->SetBool("dead", !info_ || info_->isDead);
}

}  // namespace brawl
