#include "engine/physics/Outline.h"

#include <box2d/b2_settings.h>

#include <algorithm>
#include <numbers>

namespace brawl::engine {
namespace {

constexpr float kSame = b2_linearSlop / 2;  // points with a smaller distance are merged
constexpr float kPi = std::numbers::pi_v<float>;

b2Vec2 NearestOnEdge(b2Vec2 a, b2Vec2 b, b2Vec2 to) {
    b2Vec2 along = b - a;
    float length2 = along.LengthSquared();
    return length2 == 0 ? a : a + std::clamp(b2Dot(to - a, along) / length2, 0.0f, 1.0f) * along;
}

}  // namespace

Outline Outline::Around(const b2Vec2* points, int count, float radius) {
    std::array<b2Vec2, kMost> sorted;
    int different = 0;
    for (int i = 0; i < count && different < kMost; ++i) {
        auto same = [&](b2Vec2 p) { return b2DistanceSquared(p, points[i]) < kSame * kSame; };
        if (std::none_of(sorted.begin(), sorted.begin() + different, same)) sorted[different++] = points[i];
    }
    std::sort(sorted.begin(), sorted.begin() + different,
              [](b2Vec2 a, b2Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });

    // Create the convex hull: first its lower side from left to right, then its upper side from right to left. Points
    // that don't bend the hull outwards are left out.
    std::array<b2Vec2, 2 * kMost> hull;
    int made = 0;
    auto add = [&](b2Vec2 p, int keep) {
        while (made >= keep && b2Cross(hull[made - 1] - hull[made - 2], p - hull[made - 1]) < 1e-5f) --made;
        hull[made++] = p;
    };
    for (int i = 0; i < different; ++i) add(sorted[i], 2);
    int lower = made;
    for (int i = different - 2; i >= 0; --i) add(sorted[i], lower + 1);
    if (made > 1) --made;  // the last corner equals the first one

    Outline outline;
    outline.count = std::min(made, kMost);
    std::copy_n(hull.begin(), outline.count, outline.corners.begin());
    outline.radius = radius;
    return outline;
}

bool Outline::IsValid() const {
    return std::abs(radius) <= kFarthest && std::all_of(corners.begin(), corners.begin() + count, IsPlace);
}

bool Outline::Resembles(const Outline& other) const {
    if (count != other.count || std::abs(radius - other.radius) > 1e-4f) return false;
    for (int i = 0; i < count; ++i)
        if (b2DistanceSquared(corners[i], other.corners[i]) > 1e-8f) return false;
    return true;
}

b2Vec2 Outline::Nearest(b2Vec2 to) const {
    bool inside = count > 2;
    b2Vec2 nearest = corners[0];
    float least = b2DistanceSquared(nearest, to);
    for (int i = 0; i < count && count > 1; ++i) {
        b2Vec2 a = corners[i], b = corners[(i + 1) % count];
        if (b2Cross(b - a, to - a) < 0) inside = false;
        b2Vec2 point = NearestOnEdge(a, b, to);
        float distance = b2DistanceSquared(point, to);
        if (distance < least) least = distance, nearest = point;
    }
    return inside ? to : nearest;
}

Outline Outline::Moved(const b2Transform& by) const {
    Outline moved = *this;
    for (int i = 0; i < count; ++i) moved.corners[i] = b2Mul(by, corners[i]);
    return moved;
}

Outline Outline::MovedBack(const b2Transform& by) const {
    Outline moved = *this;
    for (int i = 0; i < count; ++i) moved.corners[i] = b2MulT(by, corners[i]);
    return moved;
}

Outline::Weight Outline::Weigh() const {
    if (count == 0) return {0, {0, 0}, 0};
    float disc = kPi * radius * radius;
    if (count == 1) return {disc, corners[0], radius * radius / 2};
    if (count == 2) {
        float half = (corners[1] - corners[0]).Length() / 2, bar = 4 * half * radius;
        float ends = radius * radius / 2 + half * half + 8 * half * radius / (3 * kPi);
        float area = bar + disc;
        return {area, 0.5f * (corners[0] + corners[1]),
                area == 0 ? 0 : (bar * (half * half + radius * radius) / 3 + disc * ends) / area};
    }
    // Divide the polygon into triangles that share its first corner, and add up their values.
    float area = 0, moment = 0;
    b2Vec2 center(0, 0);
    for (int i = 1; i + 1 < count; ++i) {
        b2Vec2 a = corners[i] - corners[0], b = corners[i + 1] - corners[0];
        float triangle = std::max(0.0f, b2Cross(a, b) / 2);  // only rounding errors can make the area negative
        area += triangle;
        center += triangle / 3 * (a + b);
        moment += triangle / 6 * (b2Dot(a, a) + b2Dot(a, b) + b2Dot(b, b));
    }
    center *= 1 / area;
    return {area, corners[0] + center, moment / area - center.LengthSquared()};
}

bool Outline::Stops(b2Vec2 from, b2Vec2 direction, float length, float discRadius, Touch& touch) const {
    // Move the circle in several steps. Imagine a line through the nearest point of the shape, at a right angle to the
    // direction to this point. The whole shape is behind this line, so the circle can move up to the line without
    // touching the shape. From there, search for the nearest point again.
    float wide = radius + discRadius, gone = 0;
    for (int i = 0; i < 50; ++i) {
        b2Vec2 at = from + gone * direction, apart = at - Nearest(at);
        float distance = apart.Length();
        if (i == 0 && distance <= wide) return false;
        if (distance > 0) touch.normal = 1 / distance * apart;
        if (distance <= wide + 1e-4f) {
            touch.distance = gone;
            return true;
        }
        float approach = -b2Dot(direction, touch.normal);
        if (approach <= 0) return false;
        gone += (distance - wide) / approach;
        if (gone > length) return false;
    }
    return false;
}

}  // namespace brawl::engine
