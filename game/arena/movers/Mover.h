#pragma once
#include "game/Engine.h"

namespace brawl {

/// Moves and rotates a platform, lift or wheel. Collisions can't stop the object: it pushes other bodies aside, and
/// carries along the fighters and loose objects that stand on it.
///
/// Call Move or Turn in each frame or fixed step. The object moves in the next fixed step. To teleport the object
/// without carrying others along, change its position directly.
///
///     Mover::GetOrAdd(get_object())->Move(direction * (speed * Time::get_deltaTime()));
class SCRIPT Mover : public Component {
public:
    static constexpr int kOrder = 100;  // runs after the components that call Move or Turn

    /// Returns the Mover of an object. If the object has none, a Mover is added, and the object becomes a kinematic
    /// body.
    SCRIPT static Ref<Mover> GetOrAdd(Ref<SceneObject> object);

    SCRIPT void Move(Vector3 offset);
    SCRIPT void MoveTo(Vector3 newPosition);
    /// Rotates the object about its own axes. Only rotations about the x axis move the objects on top.
    SCRIPT void Turn(Vector3 degrees);
    SCRIPT void TurnTo(Quaternion newRotation);
    /// Returns the position that the object will have after the next fixed step.
    SCRIPT Vector3 get_position() const;
    SCRIPT Quaternion get_rotation() const;
    /// Carries a body along during the next fixed steps. Bodies that stand on the object are added automatically. For
    /// bodies that hover above it, call this function in each frame.
    void AddRider(const Ref<Rigidbody>& body, Vector3 contactPoint);

    void Created() override;
    void FixedStep() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    /// A fighter or a loose object that stands on the platform.
    struct Rider {
        Ref<SceneObject> object;
        Vector3 contactPoint;  ///< the last point of contact
        Vector3 velocity;      ///< the part of its velocity that comes from the platform
        int stepsLeft;         ///< fixed steps until the rider is removed; feet leave the ground briefly while running
    };
    void SetTargetPose(Vector3 newPosition, Quaternion newRotation);
    void MoveChildBodies(Vector3 oldPosition, Vector3 newPosition, Quaternion rotationChange);
    void CarryRider(Rider& rider, Vector3 velocity);

    Ref<Rigidbody> body;
    bool hasTarget = false;
    // The movement in the next fixed step. It is relative to the current position and rotation, because an animation
    // may change them before that.
    Vector3 nextOffset;
    Quaternion nextTurn;
    std::vector<Rider> riders;
};

}  // namespace brawl
