/*
 * Pushes a Rigidbody with a force whose strength follows a curve. Play starts a routine that
 * pushes once per frame until the curve ends and then sets done. From then on, Update goes on
 * pushing with the curve's end value if keepGoing is set.
 */
#include "game/fighter/PhysicsAnimation.h"

#include "engine/physics/Rigidbody.h"

namespace brawl {

void PhysicsAnimation::Start() {
    rig = GetComponent<Rigidbody>();
    if (playOnAwake) Play();
}

void PhysicsAnimation::Push(float strength) {
    engine::AddForce(rig, GetDirection() * (strength * force * Time::get_deltaTime()), engine::ForceMode::Acceleration);
}

void PhysicsAnimation::Update() {
    if (done && keepGoing) Push(curve.Evaluate(1));
}

void PhysicsAnimation::Play() {
    done = false;
    StartRoutine(Playing());
}

void PhysicsAnimation::Stop() { done = false; }

Routine PhysicsAnimation::Playing() {
    for (float t = 0; t < 1;) {
        // A duration of 0 or less gives a single push with the curve's end value.
        t = duration > 0 ? t + Time::get_deltaTime() / duration : 1;
        Push(curve.Evaluate(t));
        co_await NextFrame{};
    }
    done = true;
}

Vector3 PhysicsAnimation::GetDirection() {
    const SceneObject& self = *get_object();
    Vector3 direction = worldDirection + self.TransformDirection(localDirection);
    if (targetDirection) {
        // Beyond 1 unit, the distance doesn't matter. Closer in, the pull shrinks with it and
        // fades out at the target.
        Vector3 way = targetDirection->get_position() - self.get_position();
        direction += way.get_magnitude() > 1 ? way.get_normalized() : way;
    }
    return direction.get_magnitude() > cap ? direction.get_normalized() * cap : direction;
}

}  // namespace brawl
