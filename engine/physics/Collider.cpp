/*
 * Keeps Box2D's bodies and fixtures in step with the fields of colliders and the transforms of
 * their objects. `ApplyChangesToSimulation` is the center: it detects a change, finds the
 * responsible body, converts the shape into an outline relative to that body, and replaces the
 * fixture if the result differs. Box2D works in the plane of the y and z axes, so the extent along
 * x is kept in `location` and compared in `GetInteraction`. `owner` decides who manages
 * `solverBody`: it is borrowed from a Rigidbody, or else a static body that the collider creates
 * and destroys itself.
 */
#include "engine/physics/Collider.h"

#include <box2d/b2_body.h>
#include <box2d/b2_circle_shape.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_polygon_shape.h>
#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Solver.h"
#include "engine/types/Type.h"

namespace brawl::engine {
namespace {

/// Creates a capsule from a polygon with two corners and a radius. `b2PolygonShape::Set` can't do this, because it
/// needs at least three corners.
b2PolygonShape CreateCapsule(b2Vec2 from, b2Vec2 to, float radius) {
    b2PolygonShape capsule;
    capsule.m_count = 2;
    capsule.m_vertices[0] = from;
    capsule.m_vertices[1] = to;
    // `b2Cross(edge, 1)` turns an edge clockwise by a quarter: from (0, -1) to (0, 1), the normal
    // is (1, 0). Both ends must differ, or the normal would have no direction.
    capsule.m_normals[0] = b2Cross(to - from, 1);
    capsule.m_normals[0].Normalize();
    capsule.m_normals[1] = -capsule.m_normals[0];
    capsule.m_centroid = 0.5f * (from + to);
    capsule.m_radius = radius;
    return capsule;
}

/// Creates a polygon from an outline, which is already convex. `b2PolygonShape::Set` would calculate the hull again,
/// and would end the program if the polygon is very thin. As with that function, the polygon begins with its rightmost
/// corner. Another first corner would change the order of contacts, and thereby the results of fights.
b2PolygonShape CreatePolygon(const Outline& outline) {
    b2PolygonShape polygon;
    polygon.m_count = outline.count;
    const auto begin = outline.corners.begin(), end = begin + outline.count;
    // Of several corners with the largest x, the one with the smallest y counts as the maximum:
    // (1, -1) wins over (1, 1).
    auto isBefore = [](b2Vec2 a, b2Vec2 b) { return a.x != b.x ? a.x < b.x : a.y > b.y; };
    std::rotate_copy(begin, std::max_element(begin, end, isBefore), end, polygon.m_vertices);
    for (int i = 0; i < outline.count; ++i) {
        const b2Vec2 edge = polygon.m_vertices[(i + 1) % outline.count] - polygon.m_vertices[i];
        // This normal points outward if the corners run counterclockwise.
        polygon.m_normals[i] = b2Cross(edge, 1);
        polygon.m_normals[i].Normalize();
    }
    return polygon;
}

uint32_t GetCallbackMask(const SceneObject& object) {
    uint32_t callbacks = 0;
    for (const Component* component : object.get_components()) callbacks |= component->get_type().callbacks;
    return callbacks;
}

}  // namespace

// A disabled collider has no `sceneObject`, so the search then goes through the scene's components
// instead.
Ref<Rigidbody> Collider::get_rigidbody() const {
    return sceneObject ? FindRigidbody() : GetComponentInParent<Rigidbody>().get();
}

// Calculates from the current fields and transform, not from the fixture. The x axis of the plane
// is the negative z axis of the world, so the limits swap: 2 to 5 in the plane becomes -5 to -2 in
// z.
Bounds Collider::get_bounds() const {
    const SceneObject& object = *get_object();
    Vector3 middle = object.TransformPoint(center);
    Outline worldOutline = get_worldOutline();
    if (worldOutline.count == 0) return {middle, Vector3()};
    b2Vec2 low = worldOutline.corners[0], high = low;
    for (int i = 1; i < worldOutline.count; ++i)
        low = b2Min(low, worldOutline.corners[i]), high = b2Max(high, worldOutline.corners[i]);
    float halfDepth = std::abs(object.get_lossyScale().x) * get_shape().depth / 2;
    return Bounds::Between({middle.x - halfDepth, low.y - worldOutline.radius, -high.x - worldOutline.radius},
                           {middle.x + halfDepth, high.y + worldOutline.radius, -low.x + worldOutline.radius});
}

// Creates no fixture yet. Version 0 makes the next `ApplyChangesToSimulation` build it.
void Collider::Enabled() {
    sceneObject = get_object().get();
    version = 0;
    sceneObject->IncludeInMovementCount();
    Solver::Get().colliders.Add(*this);
}

void Collider::Disabled() {
    RemoveFromSimulation();
    Solver::Get().colliders.Remove(*this);
    sceneObject = nullptr;
}

void Collider::ApplyShapeChange() {
    version = 0;
    if (sceneObject) sceneObject->IncludeInMovementCount();
}

// Reads the location stored by the last update, not the current transform. Depth ranges that
// merely touch don't count as overlapping: at x = 0 and x = 1 with half depths of 0.5, the
// colliders ignore each other.
ColliderInteraction Collider::GetInteraction(const Collider& a, const Collider& b) {
    if (!Physics::DoLayersCollide(a.location.layer, b.location.layer)) return ColliderInteraction::Ignore;
    if (std::abs(a.location.x - b.location.x) >= a.location.halfDepth + b.location.halfDepth)
        return ColliderInteraction::Ignore;
    bool sameGroup = a.group != 0 && a.group == b.group;
    if (sameGroup && a.location.root == b.location.root) return ColliderInteraction::Ignore;
    // A collider that isn't solid passes through others in any group. Within a group, one collider
    // without `solidInGroup` is enough to pass, and one with `reportsInGroup` is enough to report.
    bool passes = !a.solid || !b.solid || (sameGroup && !(a.solidInGroup && b.solidInGroup));
    if (!passes) return ColliderInteraction::Collide;
    return sameGroup && !a.reportsInGroup && !b.reportsInGroup ? ColliderInteraction::Ignore
                                                               : ColliderInteraction::ReportOnly;
}

// Begins at the object itself and climbs to the root. A Rigidbody without a solver body is
// skipped, so callers can use `body` of the result directly.
Rigidbody* Collider::FindRigidbody() const {
    for (const SceneObject* object = sceneObject; object; object = object->get_parent().get())
        for (Component* component : object->get_components())
            if (auto* found = dynamic_cast<Rigidbody*>(component); found && found->body) return found;
    return nullptr;
}

Outline Collider::get_worldOutline() const {
    const SceneObject& object = *get_object();
    Shape shape = get_shape();
    std::array<b2Vec2, Outline::kMaxCorners> corners;
    for (int i = 0; i < shape.count; ++i) corners[i] = ToPlane(object.TransformPoint(center + shape.corners[i]));
    Vector3 scale = object.get_lossyScale();
    // A round shape can't be stretched into an ellipse, so the larger scale wins: a radius of 0.5
    // with the scale (1, 2, 3) becomes 1.5. The scale along x doesn't affect the outline.
    return Outline::CreateHull(corners.data(), shape.count,
                               shape.radius * std::max(std::abs(scale.y), std::abs(scale.z)));
}

void Collider::ApplyChangesToSimulation() {
    // The order of arguments matters: `std::max(friction, 0.0f)` would return NaN, and `std::min`
    // would then make it 1000.
    friction = std::min(1e3f, std::max(0.0f, friction));  // NaN becomes 0
    ContactProperties wanted{friction, isTrigger, solid, solidInGroup, reportsInGroup, group};
    bool hasSameProperties = wanted == contactProperties;
    if (version == sceneObject->get_version() && hasSameProperties) return;
    // Stored before the checks below, so that an invalid shape throws once per change and not
    // again in each step.
    version = sceneObject->get_version();
    contactProperties = wanted;
    Outline worldOutline = get_worldOutline();
    if (!worldOutline.IsValid())
        throw std::invalid_argument(
            "ignored an invalid position or size; the collider keeps its last valid position and size");

    Rigidbody* body = FindRigidbody();
    // Must run while `owner` still names the old body, because the cleanup depends on it. It also
    // resets `version`, so the next call checks everything once more.
    if (body != owner) RemoveFromSimulation();
    owner = body;
    if (owner)
        solverBody = owner->body;
    else
        CreateOrMoveStaticBody();

    Location newLocation{sceneObject->get_root().get(), sceneObject->get_layer(), sceneObject->TransformPoint(center).x,
                         std::abs(sceneObject->get_lossyScale().x) * get_shape().depth / 2};
    Outline shape = worldOutline.InverseTransformed(solverBody->GetTransform());
    if (!shape.IsValid())
        throw std::invalid_argument(
            "ignored a position that is too far away from the body; the collider keeps its last valid position");
    // If the object moves together with its body, the relative outline differs just by rounding.
    // Keeping the fixture then also keeps its contacts, which Box2D would drop with it.
    if (fixture && hasSameProperties && newLocation == location && shape.IsNearlyEqualTo(outline)) return;
    location = newLocation;
    outline = shape;
    CreateFixture();
}

void Collider::CreateOrMoveStaticBody() {
    b2Vec2 position = ToValidPosition(sceneObject->get_position());
    float angle = GetValidAngle(sceneObject->get_rotation());
    if (!solverBody) {
        b2BodyDef fixed;
        fixed.position = position;
        fixed.angle = angle;
        solverBody = Solver::Get().world.CreateBody(&fixed);
    } else if (solverBody->GetPosition() != position || solverBody->GetAngle() != angle) {
        // `SetTransform` doesn't wake other bodies. The first call reaches those that lose their
        // support at the old place, the second those at the new place.
        Solver::Get().WakeBodiesNear(*solverBody);
        solverBody->SetTransform(position, angle);
        Solver::Get().WakeBodiesNear(*solverBody);
    }
}

void Collider::CreateFixture() {
    // The new outline replaces the whole fixture. If it has no size, `fixture` stays null.
    if (fixture) solverBody->DestroyFixture(fixture);
    fixture = nullptr;

    b2FixtureDef definition;
    definition.friction = friction;
    definition.isSensor = isTrigger;
    // Leads from a fixture back to its collider.
    definition.userData.pointer = reinterpret_cast<uintptr_t>(this);
    auto createFixture = [&](const b2Shape& shape) {
        // Box2D copies the shape in `CreateFixture`, so the pointer to a temporary shape is needed
        // just during the call.
        definition.shape = &shape;
        fixture = solverBody->CreateFixture(&definition);
    };
    const auto& corners = outline.corners;
    if (outline.count > 2) {
        createFixture(CreatePolygon(outline));
    } else if (outline.count == 2 && outline.radius > 0) {
        // A line with radius 0 gets no fixture, nor does a single point.
        createFixture(CreateCapsule(corners[0], corners[1], outline.radius));
    } else if (outline.count == 1 && outline.radius > 0) {
        b2CircleShape disc;
        disc.m_radius = outline.radius;
        disc.m_p = corners[0];
        createFixture(disc);
    }
    if (owner)
        owner->hasShapeChanged = true;
    else
        Solver::Get().WakeBodiesNear(*solverBody);
}

// On a borrowed body, just the own fixture may be destroyed, since the body belongs to the
// Rigidbody. Destroying a static body removes its fixture too. Calling this again has no further
// effect, because the pointers are cleared.
void Collider::RemoveFromSimulation() {
    if (solverBody && owner) {
        if (fixture) solverBody->DestroyFixture(fixture);
        owner->hasShapeChanged = true;
    } else if (solverBody) {
        Solver::Get().world.DestroyBody(solverBody);  // also wakes the bodies that lie on it
    }
    fixture = nullptr;
    owner = nullptr;
    solverBody = nullptr;
    version = 0;
}

// Needs an active collider with an up-to-date `owner`. The mask is a snapshot, so it must be
// stored again when components are added or removed.
void Collider::StoreCallbackMask() {
    callbackMask = GetCallbackMask(*sceneObject);
    if (owner && owner->sceneObject != sceneObject) callbackMask |= GetCallbackMask(*owner->sceneObject);
}

// Lists all eight corners, because a box that is tilted out of the plane can show six of them in
// its outline.
Collider::Shape BoxCollider::get_shape() const {
    Shape shape{{}, 0, 0, size.x};
    for (float x : {-0.5f, 0.5f})
        for (float y : {-0.5f, 0.5f})
            for (float z : {-0.5f, 0.5f}) shape.corners[shape.count++] = {x * size.x, y * size.y, z * size.z};
    return shape;
}

Collider::Shape CircleCollider::get_shape() const { return {{Vector3()}, 1, radius, depth}; }

// The radius is added at both ends: with the default values, the capsule is 2 units long.
Collider::Shape CapsuleCollider::get_shape() const {
    return {{Vector3(0, -halfLength, 0), Vector3(0, halfLength, 0)}, 2, radius, depth};
}

Collider::Shape PolygonCollider::get_shape() const {
    // The corners have a fixed capacity, so the check must come before the copy, which would
    // otherwise write past the end.
    if (points.size() > Outline::kMaxCorners)
        throw std::length_error(fmt::format("'{}': a PolygonCollider can have at most {} points, not {}", get_name(),
                                            Outline::kMaxCorners, points.size()));
    Shape shape{{}, static_cast<int>(points.size()), 0, depth};
    std::copy(points.begin(), points.end(), shape.corners.begin());
    return shape;
}

}  // namespace brawl::engine
