#include "game/editor/creator/Snapping.h"

namespace brawl::LevelEditor {

constexpr float kMaxDistance = 0.5f;

static float ClampBetween(float value, float a, float b) { return Clamp(value, std::min(a, b), std::max(a, b)); }

SnapAxis SnapFace::GetAxis() const { return Face.Vec_A.x == Face.Vec_B.x ? SnapAxis::YAxis : SnapAxis::XAxis; }

Vector2 SnapFace::GetClosestPoint(Vector2 point) const {
    const auto& [a, b] = Face;
    if (GetAxis() == SnapAxis::YAxis) return {a.x, ClampBetween(point.y, a.y, b.y)};
    return {ClampBetween(point.x, a.x, b.x), a.y};
}

void SnapPosition::SetNewDiff(Vector3 diff) { Difference = diff; }

bool SnapPosition::HasReachedThreshold(Vector3 pointer, float threshold) {
    if (Type == SnapType::Face) {
        Point = Axis == SnapAxis::XAxis ? Vector3(0, Point.y, pointer.z) : Vector3(0, pointer.y, Point.z);
        Vector2 closest = SnapFace{Face}.GetClosestPoint({Point.z, Point.y});
        bool touchesFace = Distance(Point, {0, closest.y, closest.x}) <= Difference.get_magnitude();
        return !touchesFace || Distance(pointer, Point) > 2 * threshold;
    }
    return Vector3(0, pointer.y - Point.y, pointer.z - Point.z).get_magnitude() > threshold;
}

void SnapGeometry::AddBox(Vector3 center, Vector3 size, SnapMask topSnapMask, SnapMask otherSidesSnapMask) {
    float left = center.z - size.z / 2, right = center.z + size.z / 2;
    float top = center.y + size.y / 2, bottom = center.y - size.y / 2;
    Vector2 topLeft{left, top}, topRight{right, top}, bottomLeft{left, bottom}, bottomRight{right, bottom};
    corners.insert(corners.end(), {{topLeft, topSnapMask},
                                   {topRight, topSnapMask},
                                   {bottomLeft, otherSidesSnapMask},
                                   {bottomRight, otherSidesSnapMask}});
    faces.insert(faces.end(), {{{topLeft, topRight}, topSnapMask},
                               {{topLeft, bottomLeft}, otherSidesSnapMask},
                               {{topRight, bottomRight}, otherSidesSnapMask},
                               {{bottomLeft, bottomRight}, otherSidesSnapMask}});
}

std::optional<SnapGeometry::SnapResult> SnapGeometry::FindClosest(const std::vector<Vector2>& snappingPoints,
                                                                  SnapMask brush, const std::vector<Vector2>* grid,
                                                                  bool prefersCorners) const {
    if (snappingPoints.empty()) return {};
    SnapResult corner, face;
    auto checkCorner = [&](Vector2 point) {
        for (Vector2 snappingPoint : snappingPoints) {
            float distance = (snappingPoint - point).get_magnitude();
            if (distance < corner.distance) corner = {{.Point = {0, point.y, point.x}}, snappingPoint, distance};
        }
    };
    auto mayUse = [&](SnapMask mask) { return mask == SnapMask::None || mask == brush; };
    if (grid)
        for (Vector2 point : *grid) checkCorner({point.y, point.x});
    else
        for (const SnapCorner& snapCorner : corners)
            if (mayUse(snapCorner.Mask)) checkCorner(snapCorner.Point);
    if (grid || corner.distance <= kMaxDistance) return corner;
    for (const SnapFace& snapFace : faces) {
        if (!mayUse(snapFace.Mask)) continue;
        for (Vector2 snappingPoint : snappingPoints) {
            Vector2 closest = snapFace.GetClosestPoint(snappingPoint);
            float distance = (snappingPoint - closest).get_magnitude();
            if (distance >= face.distance) continue;
            face = {{{0, closest.y, closest.x}, snapFace.Face, {}, snapFace.GetAxis(), SnapType::Face},
                    snappingPoint,
                    distance};
        }
    }
    bool isNearCorner = corner.distance - face.distance <= kMaxDistance;
    if (face.distance > kMaxDistance || (prefersCorners && isNearCorner)) return {};
    return face;
}

}  // namespace brawl::LevelEditor
