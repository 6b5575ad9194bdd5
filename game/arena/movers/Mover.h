#pragma once
#include "game/Engine.h"

namespace brawl {

/// Moves and turns its object on a way that nothing can change: platforms, lifts, belts, wheels. It pushes aside what
/// is in the way and takes along who stands on it, crates and fighters alike.
///
/// Whoever decides about the way says each frame or fixed step how far to go; the object gets there in the next fixed
/// step. What shall jump elsewhere without a way between is simply put there (`set_position`).
///
///     Mover::Of(*get_object())->Move(direction * (speed * Time::get_deltaTime()));
class SCRIPT Mover : public Component {
public:
    static constexpr int Order = 100;  // after those who say where to go

    /// The object's own, made when first asked for. The object becomes a kinematic body.
    SCRIPT static Ref<Mover> Of(Ref<SceneObject> object);

    SCRIPT void Move(Vector3 by);
    SCRIPT void MoveTo(Vector3 position);
    SCRIPT void Turn(Vector3 degrees);  ///< about the object's own axes; only x turns who stands on it
    SCRIPT void TurnTo(Quaternion rotation);
    /// Where it will be after the next fixed step.
    SCRIPT Vector3 get_position() const;
    SCRIPT Quaternion get_rotation() const;

    void Created() override;
    void FixedStep() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    /// A fighter or a loose thing on top.
    struct Rider {
        Ref<SceneObject> who;
        Vector3 at;        ///< where it touches
        Vector3 velocity;  ///< what it was given so far
        int stepsLeft;     ///< feet leave the ground for a moment while running
    };
    void GoTo(Vector3 newPosition, Quaternion newRotation);
    void Carry(Rider& rider, Vector3 velocity);

    Ref<Rigidbody> body;
    bool going = false;
    Vector3 position;
    Quaternion rotation;
    std::vector<Rider> riders;
};

}  // namespace brawl
