#include "engine/physics/Outline.h"

#include <box2d/b2_settings.h>

#include <algorithm>
#include <numbers>

namespace brawl::engine {
namespace {

constexpr float kMergeDistance = b2_linearSlop / 2;  // points with a smaller distance are merged
constexpr float kPi = std::numbers::pi_v<float>;

b2Vec2 GetNearestPointOnEdge(b2Vec2 a, b2Vec2 b, b2Vec2 point) {
    b2Vec2 along = b - a;
    float squaredLength = along.LengthSquared();
    return squaredLength == 0 ? a : a + std::clamp(b2Dot(point - a, along) / squaredLength, 0.0f, 1.0f) * along;
}

}  // namespace

Outline Outline::CreateHull(const b2Vec2* points, int pointCount, float cornerRadius) {
    std::array<b2Vec2, kMaxCorners> sorted;
    int sortedCount = 0;
    for (int i = 0; i < pointCount && sortedCount < kMaxCorners; ++i) {
        auto isSamePoint = [&](b2Vec2 p) { return b2DistanceSquared(p, points[i]) < kMergeDistance * kMergeDistance; };
        if (std::none_of(sorted.begin(), sorted.begin() + sortedCount, isSamePoint)) sorted[sortedCount++] = points[i];
    }
    std::sort(sorted.begin(), sorted.begin() + sortedCount,
              [](b2Vec2 a, b2Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });

    // Create the convex hull: first its lower side from left to right, then its upper side from right to left. Points
    // that don't bend the hull outwards are left out.
    std::array<b2Vec2, 2 * kMaxCorners> hull;
    int hullCount = 0;
    auto addToHull = [&](b2Vec2 p, int minCount) {
        while (hullCount >= minCount &&
               b2Cross(hull[hullCount - 1] - hull[hullCount - 2], p - hull[hullCount - 1]) < 1e-5f)
            --hullCount;
        hull[hullCount++] = p;
    };
    for (int i = 0; i < sortedCount; ++i) addToHull(sorted[i], 2);
    int lowerCount = hullCount;
    for (int i = sortedCount - 2; i >= 0; --i) addToHull(sorted[i], lowerCount + 1);
    if (hullCount > 1) --hullCount;  // the last corner equals the first one

    Outline outline;
    outline.count = std::min(hullCount, kMaxCorners);
    std::copy_n(hull.begin(), outline.count, outline.corners.begin());
    outline.radius = cornerRadius;
    return outline;
}

bool Outline::IsValid() const {
    return std::abs(radius) <= kMaxCoordinate && std::all_of(corners.begin(), corners.begin() + count, IsValidPosition);
}

bool Outline::IsNearlyEqualTo(const Outline& other) const {
    if (count != other.count || std::abs(radius - other.radius) > 1e-4f) return false;
    for (int i = 0; i < count; ++i)
        if (b2DistanceSquared(corners[i], other.corners[i]) > 1e-8f) return false;
    return true;
}

b2Vec2 Outline::GetNearestPoint(b2Vec2 point) const {
    bool inside = count > 2;
    b2Vec2 nearest = corners[0];
    float leastSquaredDistance = b2DistanceSquared(nearest, point);
    for (int i = 0; i < count && count > 1; ++i) {
        b2Vec2 a = corners[i], b = corners[(i + 1) % count];
        if (b2Cross(b - a, point - a) < 0) inside = false;
        b2Vec2 nearestOnEdge = GetNearestPointOnEdge(a, b, point);
        float squaredDistance = b2DistanceSquared(nearestOnEdge, point);
        if (squaredDistance < leastSquaredDistance) leastSquaredDistance = squaredDistance, nearest = nearestOnEdge;
    }
    return inside ? point : nearest;
}

Outline Outline::Transformed(const b2Transform& transform) const {
    Outline moved = *this;
    for (int i = 0; i < count; ++i) moved.corners[i] = b2Mul(transform, corners[i]);
    return moved;
}

Outline Outline::InverseTransformed(const b2Transform& transform) const {
    Outline moved = *this;
    for (int i = 0; i < count; ++i) moved.corners[i] = b2MulT(transform, corners[i]);
    return moved;
}

Outline::MassData Outline::CalculateMassData() const {
    if (count == 0) return {0, {0, 0}, 0};
    float discArea = kPi * radius * radius;
    if (count == 1) return {discArea, corners[0], radius * radius / 2};
    if (count == 2) {
        // A capsule consists of a bar and two half discs at its ends.
        float halfLength = (corners[1] - corners[0]).Length() / 2, barArea = 4 * halfLength * radius;
        float endInertia = radius * radius / 2 + halfLength * halfLength + 8 * halfLength * radius / (3 * kPi);
        float area = barArea + discArea;
        return {
            area, 0.5f * (corners[0] + corners[1]),
            area == 0 ? 0 : (barArea * (halfLength * halfLength + radius * radius) / 3 + discArea * endInertia) / area};
    }
    // Divide the polygon into triangles that share its first corner, and add up their values.
    float area = 0, moment = 0;
    b2Vec2 center(0, 0);
    for (int i = 1; i + 1 < count; ++i) {
        b2Vec2 a = corners[i] - corners[0], b = corners[i + 1] - corners[0];
        float triangleArea = std::max(0.0f, b2Cross(a, b) / 2);  // only rounding errors can make the area negative
        area += triangleArea;
        center += triangleArea / 3 * (a + b);
        moment += triangleArea / 6 * (b2Dot(a, a) + b2Dot(a, b) + b2Dot(b, b));
    }
    center *= 1 / area;
    return {area, corners[0] + center, moment / area - center.LengthSquared()};
}

bool Outline::CastCircle(b2Vec2 start, b2Vec2 direction, float length, float circleRadius,
                         CircleHit& firstContact) const {
    // Move the circle in several steps. Imagine a line through the nearest point of the shape, at a right angle to the
    // direction to this point. The whole shape is behind this line, so the circle can move up to the line without
    // touching the shape. From there, search for the nearest point again.
    float totalRadius = radius + circleRadius, travelled = 0;
    for (int i = 0; i < 50; ++i) {
        b2Vec2 position = start + travelled * direction, difference = position - GetNearestPoint(position);
        float distance = difference.Length();
        if (i == 0 && distance <= totalRadius) return false;
        if (distance > 0) firstContact.normal = 1 / distance * difference;
        if (distance <= totalRadius + 1e-4f) {
            firstContact.distance = travelled;
            return true;
        }
        float approach = -b2Dot(direction, firstContact.normal);
        if (approach <= 0) return false;
        travelled += (distance - totalRadius) / approach;
        if (travelled > length) return false;
    }
    return false;
}

}  // namespace brawl::engine
