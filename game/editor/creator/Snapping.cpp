#include "game/editor/creator/Snapping.h"

namespace brawl::LevelEditor {

constexpr float kMaxDistance = 0.5f;

static float ClampBetween(float value, float a, float b) { return Clamp(value, std::min(a, b), std::max(a, b)); }

// --- Faces

SnapAxis SnapFace::GetAxis() const {
    const auto& [a, b] = Face;
    return a == b ? SnapAxis::Both : a.x == b.x ? SnapAxis::YAxis : SnapAxis::XAxis;
}

Vector2 SnapFace::GetClosestPoint(Vector2 point) const {
    const auto& [a, b] = Face;
    return {ClampBetween(point.x, a.x, b.x), ClampBetween(point.y, a.y, b.y)};
}

SnapPosition FindClosestFace(const std::vector<SnapFace>& faces, const std::vector<Vector2>& corners, SnapMask brush) {
    SnapPosition closest;
    for (const SnapFace& face : faces) {
        if (face.Mask != SnapMask::None && face.Mask != brush) continue;
        for (size_t i = 0; i < corners.size(); ++i) {
            float distance = (corners[i] - face.GetClosestPoint(corners[i])).get_magnitude();
            if (distance < closest.distance) closest = {face, i, distance};
        }
    }
    return closest;
}

// --- Snap positions

Vector2 SnapPosition::GetOffset(const std::vector<Vector2>& corners) const {
    Vector2 offset = face.Face.Vec_A - corners[cornerNumber];
    if (face.GetAxis() == SnapAxis::XAxis) offset.x = 0;
    if (face.GetAxis() == SnapAxis::YAxis) offset.y = 0;
    return offset;
}

bool SnapPosition::IsStillHeld(const std::vector<Vector2>& corners, const std::optional<SnapPosition>& closest) const {
    constexpr float kMaxCornerDistance = 1, kMaxFaceDistance = 2;  // between the pointer and the new object
    bool isCorner = face.GetAxis() == SnapAxis::Both;
    Vector2 offset = GetOffset(corners);
    float pointerDistance = offset.get_magnitude();
    if (pointerDistance > (isCorner ? kMaxCornerDistance : kMaxFaceDistance)) return false;
    // The object moves along a face together with the pointer, until no part of the object touches the face.
    Vector2 center = (corners.front() + corners.back()) / 2 + offset, toCorner = (corners.front() - corners.back()) / 2;
    bool touchesFace = (center - face.GetClosestPoint(center)).get_magnitude() <= toCorner.get_magnitude();
    if (!isCorner && !touchesFace) return false;
    if (!closest) return true;
    // A corner replaces a face. Another position of the same type must be closer by this distance, so that the object
    // doesn't jump back and forth when the hand trembles.
    constexpr float kMinDifference = 0.05f;
    bool isOtherCorner = closest->face.GetAxis() == SnapAxis::Both;
    return isCorner == isOtherCorner ? closest->distance > pointerDistance - kMinDifference : isCorner;
}

// --- Geometry

void SnapGeometry::AddBox(Vector3 center, Vector3 size, SnapMask topSnapMask) {
    float left = center.z - size.z / 2, right = center.z + size.z / 2;
    float top = center.y + size.y / 2, bottom = center.y - size.y / 2;
    Vector2 topLeft{left, top}, topRight{right, top}, bottomLeft{left, bottom}, bottomRight{right, bottom};
    for (Vector2 corner : {topLeft, topRight}) corners.push_back({{corner, corner}, topSnapMask});
    for (Vector2 corner : {bottomLeft, bottomRight}) corners.push_back({{corner, corner}});
    faces.push_back({{topLeft, topRight}, topSnapMask});
    for (Vector2Pair side : {Vector2Pair{topLeft, bottomLeft}, {topRight, bottomRight}, {bottomLeft, bottomRight}})
        faces.push_back({side});
}

std::optional<SnapPosition> SnapGeometry::FindClosest(const std::vector<Vector2>& newCorners, SnapMask brush) const {
    SnapPosition corner = FindClosestFace(corners, newCorners, brush);
    if (corner.distance <= kMaxDistance) return corner;
    SnapPosition face = FindClosestFace(faces, newCorners, brush);
    // New ground aligns with each close face. Otherwise, there would often be a narrow gap between two blocks.
    bool isNearCorner = brush != SnapMask::Drag && corner.distance - face.distance <= kMaxDistance;
    if (face.distance > kMaxDistance || isNearCorner) return {};
    return face;
}

}  // namespace brawl::LevelEditor
