#pragma once
#include <box2d/b2_math.h>

#include <cmath>
#include <stdexcept>

#include "engine/types/Vector.h"

namespace brawl::engine {

// The solver simulates the plane of the fight as the camera sees it. Its x axis points to the right of the screen (-z
// in the scene), its y axis points up, and positive angles turn around the scene's +x axis. The solver doesn't know the
// scene's x axis, which points into the screen.

inline b2Vec2 ToPlane(Vector3 worldVector) { return {-worldVector.z, worldVector.y}; }
/// Converts a vector that comes from a script or template. Throws an exception if it contains NaN or a very large
/// number, because contacts would spread the invalid value to other bodies.
inline b2Vec2 ToValidVector(Vector3 worldVector) {
    constexpr float kMaxNumber = 1e9f;
    if (!(std::abs(worldVector.x) <= kMaxNumber && std::abs(worldVector.y) <= kMaxNumber &&
          std::abs(worldVector.z) <= kMaxNumber))
        throw std::invalid_argument("the vector must contain finite numbers up to 1e9");
    return ToPlane(worldVector);
}
/// The maximum coordinate and size in the simulation. The squares of much larger numbers are infinite, and the solver
/// would end the program.
constexpr float kMaxCoordinate = 1e6f;
inline bool IsValidPosition(b2Vec2 position) {
    return std::abs(position.x) <= kMaxCoordinate && std::abs(position.y) <= kMaxCoordinate;
}
inline b2Vec2 ToValidPosition(Vector3 position) {
    if (!IsValidPosition(ToPlane(position)))
        throw std::invalid_argument("the position must be at most 1e6 away from the origin");
    return ToPlane(position);
}
inline Vector3 FromPlane(b2Vec2 planeVector, float depth = 0) { return {depth, planeVector.y, -planeVector.x}; }
inline Quaternion CreateRotationAboutX(float radians) { return {std::sin(radians / 2), 0, 0, std::cos(radians / 2)}; }
/// Returns the angle by which a rotation turns around the x axis, from -pi to pi. Rotations around other axes are
/// ignored.
inline float GetAngleAboutX(Quaternion rotation) {
    if (rotation.x * rotation.x + rotation.w * rotation.w < 1e-9f) return 0;
    return 2 * (rotation.w < 0 ? std::atan2(-rotation.x, -rotation.w) : std::atan2(rotation.x, rotation.w));
}
inline float GetValidAngle(Quaternion rotation) {
    float angle = GetAngleAboutX(rotation);
    if (!std::isfinite(angle)) throw std::invalid_argument("the rotation must contain finite numbers");
    return angle;
}

}  // namespace brawl::engine
