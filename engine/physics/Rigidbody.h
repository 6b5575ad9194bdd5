#pragma once
#include "engine/physics/Plane.h"
#include "engine/scene/Component.h"

class b2Body;

namespace brawl::engine {

/// How a push acts. Forces and accelerations add up until the next fixed step, act all through it, and are gone after
/// it; the other two change the velocity at once. The numbers are also used between devices.
enum class ForceMode {
    Force = 0,
    Impulse = 1,
    VelocityChange = 2,  ///< the mass does not matter
    Acceleration = 5     ///< the mass does not matter
};

/// Lets its object move by forces and contacts. The colliders on the object and below it, up to the next Rigidbody, are
/// its shape. It moves in the plane of the fight only: pushes along x, and turns about other axes, do nothing.
///
/// The fields may be changed at any time and hold from the next fixed step on. Whoever moves the scene object moves the
/// body, which keeps its velocity. While it is inactive, and when it is kinematic, pushes do nothing.
class SCRIPT Rigidbody : public Component {
public:
    SCRIPT float mass = 1;
    /// In every solver step the velocity is multiplied by 1 - drag * step, at least 0: 500 and more hold it still.
    SCRIPT float drag = 0;
    SCRIPT float angularDrag = 0.05f;
    /// Radians per second; raise it for whatever shall spin.
    SCRIPT float maxAngularVelocity = 7;
    SCRIPT bool useGravity = true;
    /// Moved by code only; it pushes others, and nothing pushes it.
    SCRIPT bool isKinematic = false;

    // --- Motion: units and radians per second
    SCRIPT Vector3 get_velocity() const;
    SCRIPT void set_velocity(Vector3 to);
    SCRIPT Vector3 get_angularVelocity() const;
    SCRIPT void set_angularVelocity(Vector3 to);
    SCRIPT Vector3 GetPointVelocity(Vector3 worldPoint) const;
    /// Resting bodies fall asleep; a push, a touch or a move wakes them.
    SCRIPT bool get_sleeping() const;
    SCRIPT void WakeUp();

    // --- Pushes
    SCRIPT void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
    SCRIPT void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
    /// Also turns the body when the point lies beside its centre of mass.
    SCRIPT void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode::Force);
    /// Away from `center`, or towards it when negative; weaker with distance, nothing at `radius`, the same everywhere
    /// when that is 0. `upwards` lowers the centre for the direction only, so that things fly up.
    SCRIPT void AddExplosionForce(float force, Vector3 center, float radius, float upwards = 0,
                                  ForceMode mode = ForceMode::Force);
    /// Goes there during the next fixed step and pushes aside what stands in the way, if it is kinematic; other bodies
    /// are simply put there.
    SCRIPT void MovePosition(Vector3 to);
    /// The same for turning. Only the turn about x sweeps others aside.
    SCRIPT void MoveRotation(Quaternion to);

    // --- Centre of mass, in the object's space. By default that of the colliders.
    SCRIPT Vector3 get_centerOfMass() const;
    SCRIPT void set_centerOfMass(Vector3 to);
    SCRIPT Vector3 get_worldCenterOfMass() const;

    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class Collider;
    friend class Joint;
    friend class Solver;
    template <class T>
    friend class Members;

    /// Takes over `isKinematic`, and says whether the body can be pushed at all.
    bool TakesPushes();
    /// Goes where the scene object was put since the last time.
    void Follow();
    /// The angle of a rotation, counted on from the last one, so that joints see no full turn.
    float AngleOf(Quaternion rotation) const;
    void Weigh();
    float get_weight() const;  // the mass, but never nothing
    void BeginStep();
    void EndStep();
    /// Puts the scene object where the body is; false when it was there already.
    bool WritePose();

    b2Body* body = nullptr;  // while active
    SceneObject* scene = nullptr;
    size_t index = 0;      // in the solver's list
    uint32_t version = 0;  // of the scene object, as last seen
    Quaternion upright;    // the object's rotation at angle 0
    float depth = 0;       // the object's x
    b2Vec2 written{0, 0};  // position and angle that the scene object has
    float writtenAngle = 0;

    b2Vec2 force{0, 0}, acceleration{0, 0};  // gathered for the next fixed step
    float torque = 0, angularAcceleration = 0;
    float spinGain = 0;                    // what they add in one solver step
    bool moving = false, turning = false;  // by MovePosition and MoveRotation
    b2Vec2 target{0, 0};
    float targetAngle = 0;

    bool reshaped = true;  // colliders came, went or changed
    float weighed = 0;     // the mass that the solver knows
    float inertia = 1;     // about the centre of mass, for a mass of 1
    bool ownCenter = false;
    b2Vec2 center{0, 0};
};

/// Pushes a body that may be gone by now; then nothing happens.
inline void AddForce(const Ref<Rigidbody>& body, Vector3 force, ForceMode mode = ForceMode::Force) {
    if (body) body->AddForce(force, mode);
}

}  // namespace brawl::engine
