#include "engine/physics/Physics.h"

#include <box2d/b2_body.h>
#include <box2d/b2_distance.h>
#include <box2d/b2_fixture.h>

#include <algorithm>
#include <stdexcept>

#include "engine/physics/Solver.h"

namespace brawl::engine {
namespace {

constexpr int kLayers = 32;
constexpr float kThick = 0.5f;  // rays and circles extend this far to each side along the x axis

uint32_t ignored[kLayers];  // for each layer, a bit mask of the layers that it doesn't collide with

void CheckLayers(int a, int b) {
    if (a < 0 || a >= kLayers || b < 0 || b >= kLayers) throw std::out_of_range("a layer is a number from 0 to 31");
}

struct Gatherer : b2QueryCallback {
    std::vector<Collider*> colliders;
    bool ReportFixture(b2Fixture* fixture) override {
        colliders.push_back(&ColliderOf(fixture));
        return true;
    }
};

void SortByDistance(std::vector<Hit>& hits) {
    std::stable_sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
}

}  // namespace

void Physics::Step() { Solver::Get().Step(); }

Vector3 Physics::get_gravity() { return FromPlane(Solver::Get().world.GetGravity()); }

void Physics::set_gravity(Vector3 to) { Solver::Get().world.SetGravity(Checked(to)); }

void Physics::SetLayersMeet(int a, int b, bool meet) {
    CheckLayers(a, b);
    for (auto [one, other] : {std::pair(a, b), std::pair(b, a)})
        ignored[one] = meet ? ignored[one] & ~(1u << other) : ignored[one] | 1u << other;
}

bool Physics::LayersMeet(int a, int b) {
    CheckLayers(a, b);
    return !(ignored[a] >> b & 1);
}

// --- Queries

void Physics::Search(b2Vec2 low, b2Vec2 high, float x, float reach, int layers,
                     const std::function<void(Collider&, const Outline&)>& found) {
    static Gatherer gatherer;
    static uint32_t query = 0;
    Solver::Get().FollowMoves();
    gatherer.colliders.clear();
    Solver::Get().world.QueryAABB(&gatherer, {low, high});
    ++query;
    for (Collider* collider : gatherer.colliders) {
        if (std::exchange(collider->query, query) == query) continue;  // this query has already found the collider
        if (!(layers >> collider->place.layer & 1) || collider->isTrigger || !collider->solid) continue;
        if (std::abs(collider->place.x - x) >= collider->place.reach + reach) continue;
        found(*collider, collider->outline.Moved(collider->carrier->GetTransform()));
    }
}

void Physics::Fly(Vector3 origin, float radius, Vector3 direction, float length, int layers, const Found& found) {
    Vector3 way = direction.get_normalized();
    length = std::min(length, kFar);
    b2Vec2 from = ToPlane(origin), flat = ToPlane(way);
    float share = flat.Normalize();  // the part of the ray's length that lies in the plane of the fight
    if (share < 1e-3f) return LookAlongX(origin, radius, way.x > 0, length, layers, found);
    b2Vec2 to = from + length * share * flat, wide(radius, radius);
    Search(b2Min(from, to) - wide, b2Max(from, to) + wide, origin.x, kThick, layers,
           [&](Collider& collider, const Outline& outline) {
               Outline::Touch touch;
               if (!outline.Stops(from, flat, length * share, radius, touch)) return;
               float distance = touch.distance / share;
               b2Vec2 point = from + touch.distance * flat - radius * touch.normal;
               found({&collider, collider.owner, FromPlane(point, origin.x + way.x * distance), FromPlane(touch.normal),
                      distance});
           });
}

void Physics::LookAlongX(Vector3 origin, float radius, bool forward, float length, int layers, const Found& found) {
    b2Vec2 at = ToPlane(origin), wide(radius, radius);
    float sign = forward ? 1 : -1;
    Search(at - wide, at + wide, origin.x, kFar, layers, [&](Collider& collider, const Outline& outline) {
        if (b2Distance(outline.Nearest(at), at) > outline.radius + radius) return;
        float face = collider.place.x - sign * collider.place.reach, distance = sign * (face - origin.x);
        if (distance < 0 || distance > length) return;
        found({&collider, collider.owner, {face, origin.y, origin.z}, {-sign, 0, 0}, distance});
    });
}

bool Physics::CircleCast(Vector3 origin, float radius, Vector3 direction, out<Hit> hit, float length, int layers) {
    hit = {};
    Fly(origin, radius, direction, length, layers, [&](const Hit& next) {
        if (!hit.collider || next.distance < hit.distance) hit = next;
    });
    return bool(hit.collider);
}

bool Physics::Raycast(Vector3 origin, Vector3 direction, out<Hit> hit, float length, int layers) {
    return CircleCast(origin, 0, direction, hit, length, layers);
}

std::vector<Hit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float length, int layers) {
    std::vector<Hit> hits;
    Fly(origin, 0, direction, length, layers, [&](const Hit& hit) { hits.push_back(hit); });
    SortByDistance(hits);
    return hits;
}

std::vector<Hit> Physics::Overlap(const Outline& area, Vector3 center, float reach, int layers) {
    std::vector<Hit> hits;
    if (area.count == 0) return hits;  // the collider to compare is a polygon without points
    b2Vec2 middle = ToPlane(center), low = area.corners[0], high = low;
    for (int i = 1; i < area.count; ++i) low = b2Min(low, area.corners[i]), high = b2Max(high, area.corners[i]);
    b2Vec2 wide(area.radius, area.radius);
    Search(low - wide, high + wide, center.x, reach, layers, [&](Collider& collider, const Outline& outline) {
        if (outline.count == 0) return;
        b2DistanceInput input;
        input.proxyA.Set(area.corners.data(), area.count, 0);
        input.proxyB.Set(outline.corners.data(), outline.count, 0);
        input.transformA.SetIdentity();
        input.transformB.SetIdentity();
        input.useRadii = false;
        b2SimplexCache cache;
        cache.count = 0;
        b2DistanceOutput apart;
        b2Distance(&apart, &cache, &input);
        if (apart.distance > area.radius + outline.radius) return;

        Hit hit{&collider, collider.owner, center, {}, 0};
        b2Vec2 core = outline.Nearest(middle), away = middle - core;
        float distance = away.Normalize() - outline.radius;
        if (distance > 0) {
            hit.point = FromPlane(core + outline.radius * away, center.x);
            hit.normal = FromPlane(away);
            hit.distance = distance;
        }
        hits.push_back(hit);
    });
    SortByDistance(hits);
    return hits;
}

std::vector<Hit> Physics::OverlapCircle(Vector3 center, float radius, int layers) {
    b2Vec2 middle = ToPlane(center);
    return Overlap(Outline::Around(&middle, 1, radius), center, radius, layers);
}

std::vector<Hit> Physics::OverlapBox(Vector3 center, Vector3 half, float angle, int layers) {
    b2Transform placed(ToPlane(center), b2Rot(angle / kDegrees));
    b2Vec2 corners[] = {{-half.z, -half.y}, {half.z, -half.y}, {half.z, half.y}, {-half.z, half.y}};
    return Overlap(Outline::Around(corners, 4, 0).Moved(placed), center, half.x, layers);
}

std::vector<Hit> Physics::OverlapCollider(Ref<Collider> collider, int layers) {
    Bounds bounds = collider->get_bounds();
    std::vector<Hit> hits = Overlap(collider->get_worldOutline(), bounds.center, bounds.size.x / 2, layers);
    std::erase_if(hits, [&](const Hit& hit) { return hit.collider == collider; });
    return hits;
}

}  // namespace brawl::engine
