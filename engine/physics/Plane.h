#pragma once
#include <box2d/b2_math.h>

#include <cmath>
#include <stdexcept>

#include "engine/types/Vector.h"

namespace brawl::engine {

// The solver simulates the plane of the fight as the camera sees it. Its x axis points to the right of the screen (-z
// in the scene), its y axis points up, and positive angles turn around the scene's +x axis. The solver doesn't know the
// scene's x axis, which points into the screen.

inline b2Vec2 ToPlane(Vector3 v) { return {-v.z, v.y}; }
/// Converts a vector that comes from a script or template. Throws an exception if it contains NaN or a very large
/// number, because contacts would spread the invalid value to other bodies.
inline b2Vec2 Checked(Vector3 v) {
    constexpr float most = 1e9f;
    if (!(std::abs(v.x) <= most && std::abs(v.y) <= most && std::abs(v.z) <= most))
        throw std::invalid_argument("physics were given a value that is too large or not a number");
    return ToPlane(v);
}
/// The maximum coordinate and size in the simulation. The squares of much larger numbers are infinite, and the solver
/// would end the program.
constexpr float kFarthest = 1e6f;
inline bool IsPlace(b2Vec2 at) { return std::abs(at.x) <= kFarthest && std::abs(at.y) <= kFarthest; }
inline b2Vec2 CheckedPlace(Vector3 at) {
    if (!IsPlace(ToPlane(at))) throw std::invalid_argument("physics were given a place that is too far away or none");
    return ToPlane(at);
}
inline Vector3 FromPlane(b2Vec2 v, float x = 0) { return {x, v.y, -v.x}; }
inline Quaternion TurnAboutX(float angle) { return {std::sin(angle / 2), 0, 0, std::cos(angle / 2)}; }
/// Returns the angle by which a rotation turns around the x axis, from -pi to pi. Rotations around other axes are
/// ignored.
inline float AngleAboutX(Quaternion q) {
    if (q.x * q.x + q.w * q.w < 1e-9f) return 0;
    return 2 * (q.w < 0 ? std::atan2(-q.x, -q.w) : std::atan2(q.x, q.w));
}
inline float CheckedAngle(Quaternion q) {
    float angle = AngleAboutX(q);
    if (!std::isfinite(angle)) throw std::invalid_argument("has a rotation that is not a number");
    return angle;
}

}  // namespace brawl::engine
