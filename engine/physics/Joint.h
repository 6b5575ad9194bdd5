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

/// Ties the Rigidbody on its object to another one, or to a point of the world. The two no longer collide.
///
/// The bodies are joined as they stand at the next fixed step, so the fields can be set after the component was added.
/// When the joint breaks, or one of the bodies is destroyed, the component is destroyed too: references to it read as
/// empty. While one of them is inactive the joint rests.
class SCRIPT Joint : public Component {
public:
    static constexpr float kNever = std::numeric_limits<float>::infinity();

    SCRIPT Ref<Rigidbody> connectedBody;  ///< empty: the world
    SCRIPT Vector3 anchor;                ///< in own object's space
    SCRIPT float breakForce = kNever;
    SCRIPT float breakTorque = kNever;

    /// The largest force and torque that the joint had to hold in the last fixed step.
    SCRIPT float get_force() const { return force; }
    SCRIPT float get_torque() const { return torque; }
    /// How far the two anchors are apart.
    SCRIPT float get_gap() const;
    /// Degrees that the body is turned against the other since they were joined.
    SCRIPT float get_angle() const;

    void Enabled() override;
    void Disabled() override;

protected:
    struct Ends {
        b2Body *other, *own;
        b2Vec2 otherAnchor, ownAnchor;
        float restAngle;  ///< own minus other, when they were joined
        b2Vec2 otherCenter, ownCenter;
        /// A centre of mass moved because a body changed its shape.
        bool Rebalanced() const;
    };
    virtual b2Joint* Make(const Ends& ends) = 0;
    /// The numbers that go to the solver, which would stop the game at one that is none.
    using Fields = std::array<float*, 6>;
    virtual Fields get_fields() = 0;
    /// Takes over changed fields, once in a fixed step.
    virtual void BeginStep() {}
    virtual void BeginSolverStep() {}
    /// The smallest and largest angle that the joint allows, in radians.
    virtual b2Vec2 get_range() const { return {-Joint::kNever, Joint::kNever}; }

    b2Joint* joint = nullptr;  // while both bodies are active

private:
    friend class Solver;
    template <class T>
    friend class Members;
    friend class Rigidbody;

    void Follow();
    void CheckFields();
    void Connect(const Rigidbody* to, const Rigidbody& own);
    void Part();
    void Measure();
    bool get_broken() const { return force > breakForce || torque > breakTorque; }

    size_t index = 0;  // in the solver's list
    const Rigidbody* joinedTo = nullptr;
    bool joined = false;  // once: then the ends below hold
    Ends ends{};
    std::array<float, 6> sound{};  // the fields of the last step
    float force = 0, torque = 0;
};

/// Lets the body turn about the anchor.
class SCRIPT HingeJoint : public Joint {
public:
    // All of these may change while it runs; angles in degrees, of this body against the other.
    SCRIPT bool useLimits = false;
    SCRIPT float lowerLimit = 0;
    SCRIPT float upperLimit = 0;
    /// The drive turns the body towards this angle, as fast as it is far away, and never stronger than `maxTorque`.
    SCRIPT float restAngle = 0;
    SCRIPT float speedPerRadian = 0;
    SCRIPT float maxTorque = 0;
    /// 1: angles as given. -1: mirrored, for a figure that faces the other way. Between: on the way from one to the
    /// other.
    SCRIPT float facing = 1;

protected:
    b2Joint* Make(const Ends& ends) override;
    Fields get_fields() override;
    void BeginStep() override;
    void BeginSolverStep() override;
    b2Vec2 get_range() const override;

private:
    float target = 0;  // of the drive, in degrees
};

/// Holds the body where it is, seen from the other.
class SCRIPT FixedJoint : public Joint {
public:
    SCRIPT float angleRange = 0;  ///< degrees that it may turn to either side

protected:
    b2Joint* Make(const Ends& ends) override;
    Fields get_fields() override;
    b2Vec2 get_range() const override;
};

/// A rope between the anchor and the other body: free up to its length.
class SCRIPT RopeJoint : public Joint {
public:
    SCRIPT float length = 1;
    /// Force per unit that it is stretched; 0 = it doesn't stretch.
    SCRIPT float spring = 0;
    SCRIPT float damper = 0;

protected:
    b2Joint* Make(const Ends& ends) override;
    Fields get_fields() override;
    void BeginStep() override;
    void BeginSolverStep() override;
};

}  // namespace brawl::engine
