/*
 * Looks up colliders in the Box2D world that the solver holds, and passes steps, gravity and layer
 * settings on to it. Each query first collects candidates with `FindCollidersInBox`, which brings
 * the simulation up to date, and then tests the exact outlines in a callback. Ray and circle casts
 * go through `FindCollidersInPath`, which hands rays along the x axis to `FindCollidersAlongX`.
 * Overlap queries go through `FindCollidersInArea`. The shape tests are two-dimensional, and the
 * extent along the x axis is compared separately.
 */
#include "engine/physics/Physics.h"

#include <box2d/b2_body.h>
#include <box2d/b2_distance.h>
#include <box2d/b2_fixture.h>

#include <algorithm>
#include <stdexcept>

#include "engine/physics/Solver.h"

namespace brawl::engine {
namespace {

constexpr int kLayerCount = 32;
constexpr float kHalfRayDepth = 0.5f;  // rays and circles extend this far to each side along the x axis

// The bits mark ignored pairs rather than colliding ones, so the zeros at program start mean that
// all layers collide.
uint32_t ignoredLayers[kLayerCount];  // for each layer, a bit mask of the layers that it doesn't collide with

// Must run before a layer is used as an index or a shift count, because a shift by 32 or more is
// undefined.
void CheckLayers(int layerA, int layerB) {
    if (layerA < 0 || layerA >= kLayerCount || layerB < 0 || layerB >= kLayerCount)
        throw std::out_of_range("a layer must be a number from 0 to 31");
}

struct FixtureCollector : b2QueryCallback {
    std::vector<Collider*> colliders;
    bool ReportFixture(b2Fixture* fixture) override {
        colliders.push_back(&GetColliderOf(fixture));
        return true;
    }
};

// The sort is stable, so hits at the same distance stay in the order in which they were found.
void SortByDistance(std::vector<Hit>& hits) {
    std::stable_sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
}

}  // namespace

void Physics::Step() { Solver::Get().Step(); }

Vector3 Physics::get_gravity() { return FromPlane(Solver::Get().world.GetGravity()); }

// The x component must be a valid number as well, but it is then dropped, so `get_gravity` returns
// 0 for it.
void Physics::set_gravity(Vector3 newGravity) { Solver::Get().world.SetGravity(ToValidVector(newGravity)); }

void Physics::SetLayersCollide(int layerA, int layerB, bool doCollide) {
    CheckLayers(layerA, layerB);
    // Both directions are written to keep the table symmetric, so that `DoLayersCollide` can read
    // a single row. For layers 2 and 5, this changes bit 5 of row 2 and bit 2 of row 5.
    for (auto [one, other] : {std::pair(layerA, layerB), std::pair(layerB, layerA)})
        ignoredLayers[one] = doCollide ? ignoredLayers[one] & ~(1u << other) : ignoredLayers[one] | 1u << other;
}

bool Physics::DoLayersCollide(int layerA, int layerB) {
    CheckLayers(layerA, layerB);
    return !(ignoredLayers[layerA] >> layerB & 1);
}

// --- Queries

void Physics::FindCollidersInBox(b2Vec2 lowerCorner, b2Vec2 upperCorner, float centerX, float halfDepth, int layerMask,
                                 const std::function<void(Collider&, const Outline&)>& onFound) {
    // The collector is shared by all queries to reuse its memory. `onFound` must not start another
    // query, because that would clear the list while the loop below still reads it.
    static FixtureCollector fixtureCollector;
    static uint32_t queryNumber = 0;
    Solver::Get().UpdateSimulationIfSceneChanged();
    fixtureCollector.colliders.clear();
    // Box2D compares slightly enlarged bounding boxes, so this can report colliders that are just
    // outside the box. Callers have to test the outline themselves.
    Solver::Get().world.QueryAABB(&fixtureCollector, {lowerCorner, upperCorner});
    ++queryNumber;
    for (Collider* collider : fixtureCollector.colliders) {
        if (std::exchange(collider->lastQueryNumber, queryNumber) == queryNumber)
            continue;  // this query has already found the collider
        // `kAllLayers` is -1 and stays -1 when it is shifted to the right, so it lets each layer
        // pass.
        if (!(layerMask >> collider->location.layer & 1) || collider->isTrigger || !collider->solid) continue;
        // Extents that merely touch don't count. With half depths of 0.5 and 0.5, the centers must
        // be less than 1 apart.
        if (std::abs(collider->location.x - centerX) >= collider->location.halfDepth + halfDepth) continue;
        onFound(*collider, collider->outline.Transformed(collider->solverBody->GetTransform()));
    }
}

void Physics::FindCollidersInPath(Vector3 origin, float radius, Vector3 direction, float maxDistance, int layerMask,
                                  const HitCallback& onFound) {
    Vector3 normalizedDirection = direction.get_normalized();
    maxDistance = std::min(maxDistance, kMaxDistance);
    // The cast is calculated in the plane and then scaled back to the length of the ray. For the
    // direction (0.6, 0.8, 0), `planeFraction` is 0.8: a maximum distance of 10 covers 8 in the
    // plane, and a contact after 4 in the plane has the distance 5, where x has changed by 3.
    b2Vec2 from = ToPlane(origin), planeDirection = ToPlane(normalizedDirection);
    // The fraction of the ray's length that lies in the plane of the fight.
    float planeFraction = planeDirection.Normalize();
    // Such a ray hardly moves in the plane, and the division by `planeFraction` below would be
    // inaccurate or a division by 0.
    if (planeFraction < 1e-3f)
        return FindCollidersAlongX(origin, radius, normalizedDirection.x > 0, maxDistance, layerMask, onFound);
    b2Vec2 to = from + maxDistance * planeFraction * planeDirection, extent(radius, radius);
    FindCollidersInBox(
        b2Min(from, to) - extent, b2Max(from, to) + extent, origin.x, kHalfRayDepth, layerMask,
        [&](Collider& collider, const Outline& outline) {
            Outline::CircleHit firstContact;
            if (!outline.CastCircle(from, planeDirection, maxDistance * planeFraction, radius, firstContact)) return;
            float distance = firstContact.distance / planeFraction;
            // `from` plus the distance traveled is the center of the circle at the contact. The
            // touched point lies one radius from it, against the normal.
            b2Vec2 point = from + firstContact.distance * planeDirection - radius * firstContact.normal;
            onFound({&collider, collider.owner, FromPlane(point, origin.x + normalizedDirection.x * distance),
                     FromPlane(firstContact.normal), distance});
        });
}

void Physics::FindCollidersAlongX(Vector3 origin, float radius, bool forward, float maxDistance, int layerMask,
                                  const HitCallback& onFound) {
    b2Vec2 position = ToPlane(origin), extent(radius, radius);
    float sign = forward ? 1 : -1;
    // The half depth is `kMaxDistance`, so that the depth test doesn't reject colliders that the
    // ray can reach. The exact range is checked below.
    FindCollidersInBox(
        position - extent, position + extent, origin.x, kMaxDistance, layerMask,
        [&](Collider& collider, const Outline& outline) {
            if (b2Distance(outline.GetNearestPoint(position), position) > outline.radius + radius) return;
            // This is the face that looks towards the start of the ray. For a collider at x = 5
            // with a half depth of 0.5, a forward ray from 0 meets it at 4.5, and a backward ray
            // from 10 meets it at 5.5. Both distances are 4.5.
            float surfaceX = collider.location.x - sign * collider.location.halfDepth,
                  distance = sign * (surfaceX - origin.x);
            // The distance is negative if the face is behind the start, which also excludes
            // colliders that contain the start.
            if (distance < 0 || distance > maxDistance) return;
            onFound({&collider, collider.owner, {surfaceX, origin.y, origin.z}, {-sign, 0, 0}, distance});
        });
}

bool Physics::CircleCast(Vector3 origin, float radius, Vector3 direction, out<Hit> hit, float maxDistance,
                         int layerMask) {
    // The empty collider tells the callback that nothing has been found yet, and a cast without a
    // result leaves an empty hit.
    hit = {};
    FindCollidersInPath(origin, radius, direction, maxDistance, layerMask, [&](const Hit& next) {
        if (!hit.collider || next.distance < hit.distance) hit = next;
    });
    return bool(hit.collider);
}

bool Physics::Raycast(Vector3 origin, Vector3 direction, out<Hit> hit, float maxDistance, int layerMask) {
    return CircleCast(origin, 0, direction, hit, maxDistance, layerMask);
}

std::vector<Hit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float maxDistance, int layerMask) {
    std::vector<Hit> hits;
    FindCollidersInPath(origin, 0, direction, maxDistance, layerMask, [&](const Hit& hit) { hits.push_back(hit); });
    SortByDistance(hits);
    return hits;
}

std::vector<Hit> Physics::FindCollidersInArea(const Outline& area, Vector3 center, float halfDepth, int layerMask) {
    std::vector<Hit> hits;
    if (area.count == 0) return hits;  // `OverlapCollider` was called for a polygon without points
    b2Vec2 middle = ToPlane(center), low = area.corners[0], high = low;
    for (int i = 1; i < area.count; ++i) low = b2Min(low, area.corners[i]), high = b2Max(high, area.corners[i]);
    b2Vec2 extent(area.radius, area.radius);
    FindCollidersInBox(low - extent, high + extent, center.x, halfDepth, layerMask,
                       [&](Collider& collider, const Outline& outline) {
                           if (outline.count == 0) return;
                           b2DistanceInput input;
                           // The radii are left out here and added in the comparison below. The
                           // proxies only point to the corners, so both outlines must exist until
                           // the distance is calculated.
                           input.proxyA.Set(area.corners.data(), area.count, 0);
                           input.proxyB.Set(outline.corners.data(), outline.count, 0);
                           // Both outlines are already in the coordinates of the plane.
                           input.transformA.SetIdentity();
                           input.transformB.SetIdentity();
                           input.useRadii = false;
                           b2SimplexCache cache;
                           cache.count = 0;
                           b2DistanceOutput gap;
                           b2Distance(&gap, &cache, &input);
                           // Because of rounding errors, the distance between shapes with the same center can be more
                           // than 0.
                           constexpr float kTolerance = 1e-4f;
                           if (gap.distance > area.radius + outline.radius + kTolerance) return;

                           // These values remain if the center of the query is inside the
                           // collider.
                           Hit hit{&collider, collider.owner, center, {}, 0};
                           b2Vec2 nearest = outline.GetNearestPoint(middle), away = middle - nearest;
                           // `Normalize` returns the previous length. If the nearest corner is 3
                           // away and the collider's radius is 1, the distance is 2. It is
                           // measured from the center of the area, not from its edge, and
                           // determines the order of the results.
                           float distance = away.Normalize() - outline.radius;
                           if (distance > 0) {
                               hit.point = FromPlane(nearest + outline.radius * away, center.x);
                               hit.normal = FromPlane(away);
                               hit.distance = distance;
                           }
                           hits.push_back(hit);
                       });
    SortByDistance(hits);
    return hits;
}

// The radius is also the half depth, so the searched space is a cylinder along the x axis and not
// a ball.
std::vector<Hit> Physics::OverlapCircle(Vector3 center, float radius, int layerMask) {
    b2Vec2 middle = ToPlane(center);
    return FindCollidersInArea(Outline::CreateHull(&middle, 1, radius), center, radius, layerMask);
}

// The width of the box in the plane comes from `halfSize.z`, and `halfSize.x` is its half depth.
std::vector<Hit> Physics::OverlapBox(Vector3 center, Vector3 halfSize, float angle, int layerMask) {
    b2Transform placed(ToPlane(center), b2Rot(angle / kDegrees));
    b2Vec2 corners[] = {
        {-halfSize.z, -halfSize.y}, {halfSize.z, -halfSize.y}, {halfSize.z, halfSize.y}, {-halfSize.z, halfSize.y}};
    return FindCollidersInArea(Outline::CreateHull(corners, 4, 0).Transformed(placed), center, halfSize.x, layerMask);
}

std::vector<Hit> Physics::OverlapCollider(Ref<Collider> collider, int layerMask) {
    Bounds bounds = collider->get_bounds();
    std::vector<Hit> hits =
        FindCollidersInArea(collider->get_worldOutline(), bounds.center, bounds.size.x / 2, layerMask);
    // An enabled collider overlaps itself and would otherwise be part of its own result.
    std::erase_if(hits, [&](const Hit& hit) { return hit.collider == collider; });
    return hits;
}

}  // namespace brawl::engine
