/*
 * Blends two placements for frames between game steps, and finds the two scaled axes that span the
 * visible side of a flat object.
 */
#include "engine/render/View.h"

#include <cmath>

namespace brawl::engine {

Placement Lerp(const Placement& a, const Placement& b, float t) {
    if (t >= 1) return b;
    return {Lerp(a.position, b.position, t),
            a.rotation == b.rotation ? b.rotation : Quaternion::Slerp(a.rotation, b.rotation, t),
            Lerp(a.scale, b.scale, t)};
}

VisibleAxes View::GetAxesFacingCamera(const Placement& placement) const {
    Vector3 x = placement.rotation * Vector3(1, 0, 0), y = placement.rotation * Vector3(0, 1, 0),
            z = placement.rotation * Vector3(0, 0, 1);
    // The axis most parallel to the view direction is left out, whatever its sign. If the camera
    // looks along z at an unrotated object, x and y remain.
    float alongX = std::abs(Dot(x, forward)), alongY = std::abs(Dot(y, forward)), alongZ = std::abs(Dot(z, forward));
    const Vector3& scale = placement.scale;
    if (alongX >= alongY && alongX >= alongZ) return {z * -scale.z, y * scale.y};
    if (alongZ >= alongY) return {x * scale.x, y * scale.y};
    return {x * scale.x, z * scale.z};
}

}  // namespace brawl::engine
