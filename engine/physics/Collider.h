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

/// How two colliders interact: they collide, they only report the contact, or they ignore each other.
enum class ColliderInteraction { Collide, ReportOnly, Ignore };

/// The shape of an object in the physics simulation. It belongs to the nearest Rigidbody on the object or its parents.
/// Without a Rigidbody, the collider is static ground. Contacts between two static or kinematic colliders aren't
/// reported; `Physics::OverlapBox` can find them.
///
/// Changed fields take effect in the next fixed step. After a change of the shape, such as a new size, call
/// `ApplyShapeChange`. Changes of the object's position, scale, parent and active state are detected automatically.
class SCRIPT Collider : public Component {
public:
    SCRIPT Vector3 center;  ///< in the object's local space, like all sizes of colliders
    SCRIPT float friction = 0.6f;
    /// If true, other colliders pass through this one, and the trigger callbacks report which colliders are inside.
    /// Raycasts and overlap queries ignore the collider.
    SCRIPT bool isTrigger = false;
    /// If false, other colliders pass through this one, but the contact callbacks still report them. Raycasts and
    /// overlap queries ignore the collider.
    SCRIPT bool solid = true;
    /// The total extent along the x axis, which points into the screen. Colliders that don't overlap on this axis
    /// ignore each other. Boxes use `size.x` instead.
    SCRIPT float depth = 1;
    /// Special rules apply between two colliders of the same group, unless it is 0:
    /// - If both are below the same root object, they ignore each other.
    /// - If their root objects differ, there is no friction between them. They only collide if `solidInGroup` is true
    ///   for both. If not, they pass through each other, but still report their contacts.
    SCRIPT int group = 0;
    SCRIPT bool solidInGroup = true;
    /// Two colliders of the same group that pass through each other don't report their contacts if this is false for
    /// both. This saves most of the solver's work when many fighters are close together.
    SCRIPT bool reportsInGroup = true;

    /// Returns the Rigidbody that this collider belongs to. The result is empty for static ground.
    SCRIPT Ref<Rigidbody> get_rigidbody() const;
    /// Returns the bounding box in world space, even if the collider is disabled.
    SCRIPT Bounds get_bounds() const;
    /// Must be called after a change of the size, radius, points, center or depth. The new shape takes effect in the
    /// next fixed step or query.
    SCRIPT void ApplyShapeChange();

    void Enabled() override;
    void Disabled() override;

    static ColliderInteraction GetInteraction(const Collider& a, const Collider& b);

protected:
    /// A shape relative to `center`: its corners, a radius around them, and the total extent along the x axis.
    struct Shape {
        std::array<Vector3, Outline::kMaxCorners> corners;
        int count;
        float radius, depth;
    };
    virtual Shape get_shape() const = 0;

private:
    friend class Physics;
    friend class Rigidbody;
    friend class Solver;
    template <class T>
    friend class ComponentList;
    friend class ContactDispatcher;

    /// The properties that influence contacts, besides the shape.
    struct ContactProperties {
        float friction;
        bool isTrigger, solid, solidInGroup, reportsInGroup;
        int group;
        bool operator==(const ContactProperties&) const = default;
    };
    struct Location {
        const SceneObject* root;
        int layer;
        float x, halfDepth;  ///< center, and extent to each side, along the x axis
        bool operator==(const Location&) const = default;
    };

    Rigidbody* FindRigidbody() const;
    Outline get_worldOutline() const;
    /// Applies changes of the collider's fields and of its object to the simulation.
    void ApplyChangesToSimulation();
    void CreateOrMoveStaticBody();
    void CreateFixture();
    void RemoveFromSimulation();
    void StoreCallbackMask();

    SceneObject* sceneObject = nullptr;  // the collider's object; null while the collider is inactive
    size_t index = 0;                    // index in the solver's list of colliders
    uint32_t version = 0;                // version of the scene object at the last update; 0: an update is necessary
    ContactProperties contactProperties{};
    Location location{};
    Rigidbody* owner = nullptr;    // null for static ground
    b2Body* solverBody = nullptr;  // the body of `owner`, or a separate static body
    Outline outline;               // the shape relative to the body
    b2Fixture* fixture = nullptr;  // the solver's shape; null if it would have no size
    uint32_t callbackMask = 0;     // bit mask of all callbacks that components of this object or its body override
    uint32_t lastQueryNumber = 0;  // number of the last query that found this collider
};

/// A box that rotates with its object.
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

/// A capsule along the object's y axis.
class SCRIPT CapsuleCollider : public Collider {
public:
    SCRIPT float radius = 0.5f;
    SCRIPT float halfLength = 0.5f;  ///< from the center of the capsule to the center of a round end

protected:
    Shape get_shape() const override;
};

/// The convex hull of up to eight points. Concave shapes need several of these colliders.
class SCRIPT PolygonCollider : public Collider {
public:
    SCRIPT std::vector<Vector3> points;

protected:
    Shape get_shape() const override;
};

}  // namespace brawl::engine
