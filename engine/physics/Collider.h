#pragma once
#include <array>
#include <vector>

#include "engine/physics/Outline.h"
#include "engine/scene/Component.h"
#include "engine/types/Bounds.h"

class b2Body;
class b2Fixture;

namespace brawl::engine {

class Rigidbody;

/// What two colliders are to each other.
enum class Meeting { Solid, ReportOnly, Ignore };

/// The solid part of an object. It belongs to the nearest Rigidbody upwards; without one it is fixed ground. What is
/// fixed or kinematic does not report touching its like: ask `Physics::OverlapBox`.
///
/// Fields may be changed at any time and count from the next fixed step on; after changing the shape itself call
/// `Reshape`. Moving, scaling, re-parenting and switching are followed.
class SCRIPT Collider : public Component {
public:
    SCRIPT Vector3 center;  ///< in the object's space, like all lengths here
    SCRIPT float friction = 0.6f;
    /// A volume that reports who is inside. Rays and overlaps don't see it.
    SCRIPT bool isTrigger = false;
    /// False: reports contacts as ever, but lets everything through. Rays and overlaps don't see it either.
    SCRIPT bool solid = true;
    /// How far it reaches along x, in all. Colliders that lie further apart along x don't meet. Boxes use their size.
    SCRIPT float depth = 1;
    /// Colliders of one group (other than 0) ignore each other below one root. Those of different roots slide along
    /// each other without friction, and are solid only when both say `solidInGroup`; otherwise they just report.
    SCRIPT int group = 0;
    SCRIPT bool solidInGroup = true;
    /// False for parts whose touch means nothing to others of the group: two such parts don't even report, which saves
    /// the solver most of its work in a brawl.
    SCRIPT bool reportsInGroup = true;

    /// Empty for fixed ground.
    SCRIPT Ref<Rigidbody> get_rigidbody() const;
    /// In the world, whether the collider is switched on or not.
    SCRIPT Bounds get_bounds() const;
    SCRIPT void Reshape();

    void Enabled() override;
    void Disabled() override;

    static Meeting Meet(const Collider& a, const Collider& b);

protected:
    /// In the object's space: corners, a radius around them, and the reach along x in all.
    struct Shape {
        std::array<Vector3, Outline::kMost> corners;
        int count;
        float radius, depth;
    };
    virtual Shape get_shape() const = 0;

private:
    friend class Physics;
    friend class Rigidbody;
    friend class Solver;
    template <class T>
    friend class Members;
    friend class Touches;

    /// What the solver's contacts depend on, besides the shape.
    struct Nature {
        float friction;
        bool isTrigger, solid, solidInGroup, reportsInGroup;
        int group;
        bool operator==(const Nature&) const = default;
    };
    struct Place {
        const SceneObject* root;
        int layer;
        float x, reach;  ///< to either side along x
        bool operator==(const Place&) const = default;
    };

    Rigidbody* FindBody() const;
    Outline get_worldOutline() const;
    /// Takes over what changed in the scene and in the fields since the last time.
    void Follow();
    void StandOnGround();
    void Build();
    void Detach();
    void FindListeners();

    SceneObject* scene = nullptr;  // while active
    size_t index = 0;              // in the solver's list
    uint32_t version = 0;          // of the scene object, as last seen; 0 = look again
    Nature nature{};
    Place place{};
    Rigidbody* owner = nullptr;    // none for fixed ground
    b2Body* carrier = nullptr;     // the owner's, or an own fixed one
    Outline outline;               // in the carrier's space
    b2Fixture* fixture = nullptr;  // none for a shape without a size
    uint32_t listeners = 0;        // callbacks that somebody on this object or its body overrides
    uint32_t query = 0;            // the last one that looked here
};

/// A box, turned with its object.
class SCRIPT BoxCollider : public Collider {
public:
    SCRIPT Vector3 size = Vector3(1, 1, 1);

protected:
    Shape get_shape() const override;
};

class SCRIPT CircleCollider : public Collider {
public:
    SCRIPT float radius = 0.5f;

protected:
    Shape get_shape() const override;
};

/// A bar with round ends along the object's y axis.
class SCRIPT CapsuleCollider : public Collider {
public:
    SCRIPT float radius = 0.5f;
    SCRIPT float halfLength = 0.5f;  ///< from the middle to the centre of a round end

protected:
    Shape get_shape() const override;
};

/// The convex hull of up to eight points. Build other shapes from several.
class SCRIPT PolygonCollider : public Collider {
public:
    SCRIPT std::vector<Vector3> points;

protected:
    Shape get_shape() const override;
};

}  // namespace brawl::engine
