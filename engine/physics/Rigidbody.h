#pragma once
#include <optional>

#include "engine/physics/Plane.h"
#include "engine/scene/Component.h"

class b2Body;

namespace brawl::engine {

/// How a force acts on a body. Forces and accelerations are added up, and act during the whole next fixed step.
/// Impulses and velocity changes change the velocity immediately. The numbers must stay the same, because they are also
/// sent to other players.
enum class ForceMode {
    Force = 0,
    Impulse = 1,
    VelocityChange = 2,  ///< doesn't depend on the mass
    Acceleration = 5     ///< doesn't depend on the mass
};

/// Moves its object by forces and collisions. The shape of the body consists of the colliders on the object and its
/// children, except those below another Rigidbody. The body only moves in the plane of the fight: forces along the x
/// axis and torques around other axes have no effect.
///
/// Changed fields take effect in the next fixed step. If code moves the object, the body moves with it and keeps its
/// velocity. Forces on an inactive or kinematic body have no effect.
class SCRIPT Rigidbody : public Component {
public:
    SCRIPT float mass = 1;
    /// Slows the body down. In each solver step, the velocity is multiplied by `1 - drag * Solver::kStep`. A body with
    /// a drag of 500 or more doesn't move.
    SCRIPT float drag = 0;
    SCRIPT float angularDrag = 0.05f;
    /// The maximum angular velocity in radians per second. Bodies that spin fast need a higher value.
    SCRIPT float maxAngularVelocity = 7;
    SCRIPT bool useGravity = true;
    /// If true, only code moves the body. It pushes other bodies, but they can't push it.
    SCRIPT bool isKinematic = false;

    // --- Velocity, in units and radians per second
    SCRIPT Vector3 get_velocity() const;
    SCRIPT void set_velocity(Vector3 newVelocity);
    SCRIPT Vector3 get_angularVelocity() const;
    SCRIPT void set_angularVelocity(Vector3 newVelocity);
    SCRIPT Vector3 GetPointVelocity(Vector3 worldPoint) const;
    /// Returns whether the body is asleep. Bodies fall asleep when they rest. Forces, contacts and movements wake them.
    SCRIPT bool get_sleeping() const;
    SCRIPT void WakeUp();

    // --- Forces
    SCRIPT void AddForce(Vector3 newForce, ForceMode mode = ForceMode::Force);
    SCRIPT void AddTorque(Vector3 newTorque, ForceMode mode = ForceMode::Force);
    /// Applies a force at a position in world space. If this isn't the center of mass, the force also rotates the body.
    SCRIPT void AddForceAtPosition(Vector3 newForce, Vector3 position, ForceMode mode = ForceMode::Force);
    /// Pushes the body away from `explosionCenter`, or towards it if `explosionForce` is negative. The force gets
    /// weaker with the distance, and is 0 from `radius` on. If `radius` is 0, the force is the same at every distance.
    /// `upwards` lowers the center of the explosion by this distance to calculate the direction, so that bodies fly up.
    SCRIPT void AddExplosionForce(float explosionForce, Vector3 explosionCenter, float radius, float upwards = 0,
                                  ForceMode mode = ForceMode::Force);
    /// Moves the body to a position. A kinematic body moves there during the next fixed step, and pushes aside other
    /// bodies in its path. Other bodies jump there at the beginning of the step.
    SCRIPT void MoveTo(Vector3 newPosition);
    /// Rotates the body. A kinematic body turns there during the next fixed step, and pushes aside other bodies if it
    /// turns around the x axis. Other bodies jump to the new rotation at the beginning of the step.
    SCRIPT void RotateTo(Quaternion newRotation);

    // --- Center of mass. By default, it is calculated from the colliders.
    /// Returns the center of mass relative to the object.
    SCRIPT Vector3 get_centerOfMass() const;
    SCRIPT void set_centerOfMass(Vector3 newCenter);
    SCRIPT Vector3 get_worldCenterOfMass() const;

    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class Collider;
    friend class Joint;
    friend class Solver;
    template <class T>
    friend class ComponentList;

    /// Applies a change of `isKinematic` to the simulation. Returns whether forces have an effect on the body.
    bool AcceptsForces();
    /// Moves the body to its scene object if code has moved this object.
    void MoveBodyToSceneObject();
    /// Returns the angle of a rotation around the x axis. The result is at most half a turn away from the last angle,
    /// because joints would notice a jump by a full turn.
    float GetAngleNearLastAngle(Quaternion rotation) const;
    /// Calculates the mass, the center of mass and the moment of inertia, if they may have changed.
    void UpdateMassData();
    float get_validMass() const;  // the mass, limited to the range that the solver can handle
    /// Applies the fields, forces and requested movements at the beginning of a fixed step.
    void ApplyForcesAndMovements();
    /// Finishes the movements that were requested with `MoveTo` and `RotateTo`.
    void FinishRequestedMovements();
    /// Moves the scene object to the position of the body. Returns false if it was there already.
    bool MoveSceneObjectToBody();

    b2Body* body = nullptr;  // null while the component is inactive
    SceneObject* sceneObject = nullptr;
    size_t index = 0;           // index in the solver's list of bodies
    uint32_t version = 0;       // version of the scene object at the last update
    Quaternion upright;         // rotation of the object if the body's angle is 0
    float depth = 0;            // x position of the object
    b2Vec2 lastPosition{0, 0};  // last position and angle that the simulation and the scene object had in common
    float lastAngle = 0;

    b2Vec2 force{0, 0}, acceleration{0, 0};  // sums for the next fixed step
    float torque = 0, angularAcceleration = 0;
    float angularVelocityGain = 0;         // angular velocity that the torque adds in one solver step
    bool moving = false, turning = false;  // `MoveTo` or `RotateTo` was called
    b2Vec2 target{0, 0};
    float targetAngle = 0;

    bool hasShapeChanged = true;       // colliders were added, removed or changed
    std::optional<float> appliedMass;  // the mass that was last passed to the solver
    float inertia = 1;                 // moment of inertia around the center of mass, for a mass of 1
    bool hasOwnCenterOfMass = false;
    b2Vec2 center{0, 0};
};

/// Applies a force to a body. Does nothing if the body was destroyed.
inline void AddForce(const Ref<Rigidbody>& body, Vector3 force, ForceMode mode = ForceMode::Force) {
    if (body) body->AddForce(force, mode);
}

}  // namespace brawl::engine
