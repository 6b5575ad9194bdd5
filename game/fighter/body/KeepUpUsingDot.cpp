/*
 * Measures in each physics step how far a local axis has tipped away from a world axis and, beyond
 * a threshold, applies a torque that turns the body back.
 */
#include "game/fighter/body/KeepUpUsingDot.h"

#include "engine/physics/Rigidbody.h"

namespace brawl {

static Vector3 GetAxis(const Quaternion& rotation, torgueForceDir direction) {
    switch (direction) {
        case torgueForceDir::Up: return rotation * Vector3::up;
        case torgueForceDir::Right: return rotation * Vector3::right;
        case torgueForceDir::Forward: return rotation * Vector3::forward;
    }
    return {};
}

static float GetAngleAroundAxis(Vector3 angles, torgueForceDir direction) {
    switch (direction) {
        case torgueForceDir::Up: return angles.y;
        case torgueForceDir::Right: return angles.x;
        case torgueForceDir::Forward: return angles.z;
    }
    return 0;
}

void KeepUpUsingDot::Start() { rig = GetComponent<Rigidbody>(); }

void KeepUpUsingDot::FixedStep() {
    Quaternion rotation = get_object()->get_rotation();
    // The world axis is negated, so the dot product is -1 when both axes coincide and 1 when they
    // are opposite.
    if (Dot(GetAxis(rotation, localDirection), -GetAxis({}, worldDirection)) <= dotThreshold) return;
    float angle = GetAngleAroundAxis(rotation.get_eulerAngles(), localTorgueDirection);  // from 0 to 360
    // The sign selects the shorter way back: 30 degrees give -30 and 330 give 30. With a cap of
    // 20, they give -20 and 20.
    float twist = angle > 0 && angle < 180 ? -std::min(angle, cap) : std::min(std::abs(angle - 360), cap);
    Vector3 axis = GetAxis(rotation, localTorgueDirection);
    if (rig) rig->AddTorque(axis * (force * twist), engine::ForceMode::Acceleration);
}

}  // namespace brawl
