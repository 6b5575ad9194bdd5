#pragma once
#include <array>
#include <limits>

#include "engine/physics/Plane.h"
#include "engine/scene/Component.h"

class b2Joint;
class b2Body;
struct b2JointDef;

namespace brawl::engine {

class Rigidbody;

/// Connects the Rigidbody on the same object to another Rigidbody, or to a fixed point of the world. Connected bodies
/// don't collide with each other.
///
/// The bodies are connected at their positions in the next fixed step, so the fields can be set after the component was
/// added. If the joint breaks, or if one of the bodies is destroyed, this component is destroyed, too. While one of the
/// bodies is inactive, the joint has no effect.
class SCRIPT Joint : public Component {
public:
    static constexpr float kNever = std::numeric_limits<float>::infinity();

    SCRIPT Ref<Rigidbody> connectedBody;  ///< empty: connects the body to a fixed point of the world
    SCRIPT Vector3 anchor;                ///< position of the joint, relative to its object
    SCRIPT float breakForce = kNever;     ///< the joint breaks above this force
    SCRIPT float breakTorque = kNever;

    /// Returns the greatest force on the joint during the last fixed step.
    SCRIPT float get_force() const { return force; }
    /// Returns the greatest torque on the joint during the last fixed step.
    SCRIPT float get_torque() const { return torque; }
    /// Returns the distance between the anchor points of the two bodies.
    SCRIPT float get_anchorDistance() const;
    /// Returns how far the body has rotated relative to the other one since they were connected, in degrees.
    SCRIPT float get_angle() const;

    void Enabled() override;
    void Disabled() override;

protected:
    struct Connection {
        b2Body *other, *own;
        b2Vec2 otherAnchor, ownAnchor;
        float restAngle;  ///< angle of the own body minus that of the other one when they were connected
        b2Vec2 otherCenter, ownCenter;
        /// Returns whether the center of mass of a body has moved, because the shape of the body has changed.
        bool HasCenterOfMassMoved() const;
    };
    virtual b2Joint* CreateSolverJoint(const Connection& ends) = 0;
    /// Pointers to all numeric fields that are passed to the solver. Each step checks them first, because an invalid
    /// number would end the program.
    using Fields = std::array<float*, 6>;
    virtual Fields get_fields() = 0;
    /// Applies changed fields to the simulation at the beginning of each fixed step.
    virtual void ApplySettings() {}
    /// Adjusts the joint to the current positions at the beginning of each solver step. A fixed step has several of
    /// these.
    virtual void AdjustToBodyPositions() {}
    /// Returns the minimum and maximum angle that the joint allows, in radians.
    virtual b2Vec2 get_angleLimits() const { return {-Joint::kNever, Joint::kNever}; }

    b2Joint* joint = nullptr;  // the joint in the simulation; null while one of the bodies is inactive

private:
    friend class Solver;
    template <class T>
    friend class ComponentList;
    friend class Rigidbody;

    void CreateOrUpdateSolverJoint();
    void RejectInvalidFields();
    void Connect(const Rigidbody* otherBody, const Rigidbody& own);
    void Disconnect();
    void RecordPeakLoad();
    bool get_isOverloaded() const { return force > breakForce || torque > breakTorque; }

    size_t index = 0;  // index in the solver's list of joints
    const Rigidbody* lastOtherBody = nullptr;
    bool wasConnected = false;  // true after the first connection
    Connection connection{};
    std::array<float, 6> lastValidFields{};  // the last valid values of `get_fields`
    float force = 0, torque = 0;
};

/// Connects two bodies at a point around which they can rotate, like an elbow. All fields except `anchor` can be
/// changed at any time. Each angle is the rotation of this body relative to the other one, in degrees.
class SCRIPT HingeJoint : public Joint {
public:
    SCRIPT bool useLimits = false;
    SCRIPT float lowerLimit = 0;
    SCRIPT float upperLimit = 0;
    /// A motor rotates the body towards this angle. Its speed is `speedPerRadian` multiplied by the distance from this
    /// angle. Its torque is never higher than `maxTorque`.
    SCRIPT float restAngle = 0;
    SCRIPT float speedPerRadian = 0;
    SCRIPT float maxTorque = 0;
    /// -1 mirrors all angles, for a figure that faces the other way. 1 leaves them unchanged. Values between -1 and 1
    /// are used while the figure turns around.
    SCRIPT float facing = 1;

protected:
    b2Joint* CreateSolverJoint(const Connection& ends) override;
    Fields get_fields() override;
    void ApplySettings() override;
    void AdjustToBodyPositions() override;
    b2Vec2 get_angleLimits() const override;

private:
    float target = 0;  // target angle of the motor in degrees
};

/// Keeps the position and angle of the body relative to the other body.
class SCRIPT FixedJoint : public Joint {
public:
    SCRIPT float angleRange = 0;  ///< maximum rotation to each side in degrees

protected:
    b2Joint* CreateSolverJoint(const Connection& ends) override;
    Fields get_fields() override;
    b2Vec2 get_angleLimits() const override;
};

/// Limits the distance between the anchor and the position of the other body, like a rope.
class SCRIPT RopeJoint : public Joint {
public:
    SCRIPT float length = 1;
    /// The force per unit by which the rope is stretched. 0: the rope can't be stretched.
    SCRIPT float spring = 0;
    SCRIPT float damper = 0;  ///< damping force per unit of speed; only acts while the rope is stretched

protected:
    b2Joint* CreateSolverJoint(const Connection& ends) override;
    Fields get_fields() override;
    void ApplySettings() override;
    void AdjustToBodyPositions() override;
};

}  // namespace brawl::engine
