#pragma once
#include <cmath>
#include <string_view>

#include "engine/types/Script.h"

namespace brawl::engine {

// The world uses left-handed coordinates: y points up, the camera looks along +x, and the right side of the screen is
// -z. All angles are in degrees.

constexpr float kDegrees = 57.295779513f;  ///< degrees in one radian

struct SCRIPT Vector2 {
    float x = 0, y = 0;

    Vector2() = default;
    constexpr Vector2(float x, float y) : x(x), y(y) {}

    SCRIPT float get_magnitude() const { return std::sqrt(x * x + y * y); }
    SCRIPT Vector2 get_normalized() const;
    bool operator==(const Vector2&) const = default;
};

struct SCRIPT Vector3 {
    float x = 0, y = 0, z = 0;

    Vector3() = default;
    constexpr Vector3(float x, float y, float z) : x(x), y(y), z(z) {}

    SCRIPT float get_magnitude() const { return std::sqrt(x * x + y * y + z * z); }
    SCRIPT float get_sqrMagnitude() const { return x * x + y * y + z * z; }
    /// Returns a vector with the same direction and length 1, or zero if this vector is nearly zero.
    SCRIPT Vector3 get_normalized() const;
    bool operator==(const Vector3&) const = default;

    static const Vector3 zero, one, up, down, forward, back, right, left;
};

struct SCRIPT Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    Vector4() = default;
    constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
    bool operator==(const Vector4&) const = default;
};

struct SCRIPT Color {
    float r = 1, g = 1, b = 1, a = 1;

    Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    bool operator==(const Color&) const = default;
};

struct SCRIPT Rect {
    float x = 0, y = 0, width = 0, height = 0;

    Rect() = default;
    constexpr Rect(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
    bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    bool operator==(const Rect&) const = default;
};

struct SCRIPT Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    Quaternion() = default;
    constexpr Quaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

    /// Returns a rotation around the z axis, then around the x axis, and then around the y axis.
    SCRIPT static Quaternion Euler(Vector3 degrees);
    SCRIPT static Quaternion AngleAxis(float degrees, Vector3 axis);
    /// Returns the rotation that turns the z axis towards `forward`. Returns no rotation if `forward` is zero.
    SCRIPT static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3(0, 1, 0));
    /// Returns the shortest rotation that turns the direction `from` into the direction `to`.
    SCRIPT static Quaternion FromToRotation(Vector3 from, Vector3 to);
    SCRIPT static Quaternion Slerp(Quaternion a, Quaternion b, float t);
    /// Returns the angle between two rotations in degrees.
    SCRIPT static float Angle(Quaternion a, Quaternion b);

    /// Returns the angles in degrees. Each angle is at least 0 and less than 360.
    SCRIPT Vector3 get_eulerAngles() const;
    SCRIPT Quaternion get_inverse() const { return {-x, -y, -z, w}; }
    Quaternion get_normalized() const {
        constexpr float kTiny = 1e-5f;
        float square = x * x + y * y + z * z + w * w;
        if (square < kTiny * kTiny) return {};
        // Avoid the slow square root if the length is almost 1, which is the usual case.
        float by = std::abs(square - 1) < 1e-3f ? 1.5f - square / 2 : 1 / std::sqrt(square);
        return {x * by, y * by, z * by, w * by};
    }
    bool operator==(const Quaternion&) const = default;
};

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
constexpr Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
constexpr Vector2& operator-=(Vector2& a, Vector2 b) { return a = a - b; }
constexpr Vector2& operator*=(Vector2& a, float f) { return a = a * f; }

constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
constexpr Vector3& operator+=(Vector3& a, Vector3 b) { return a = a + b; }
constexpr Vector3& operator-=(Vector3& a, Vector3 b) { return a = a - b; }
constexpr Vector3& operator*=(Vector3& a, float f) { return a = a * f; }

constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
/// Reads a color from "#rrggbb", "#rrggbbaa" or a name such as "red". Returns false if the text isn't a color.
bool ParseColor(std::string_view text, Color& color);

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
/// Combines two rotations and normalizes the result. Otherwise rounding errors would add up in rotating objects, until
/// their rotations become infinite.
inline Quaternion operator*(Quaternion a, Quaternion b) {
    return Quaternion(a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
                      a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
        .get_normalized();
}
/// Rotates a vector.
constexpr Vector3 operator*(Quaternion q, Vector3 v) {
    Vector3 axis(q.x, q.y, q.z);
    Vector3 t = Cross(axis, v) * 2;
    return v + t * q.w + Cross(axis, t);
}
/// Multiplies two vectors component by component.
constexpr Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
inline float Distance(Vector3 a, Vector3 b) { return (a - b).get_magnitude(); }
/// Returns the angle between two directions, from 0 to 180 degrees. Returns 0 if one of the vectors is zero.
float Angle(Vector3 a, Vector3 b);
/// Returns the angle from `a` to `b`, from -180 to 180 degrees. The sign shows the direction of the rotation around
/// `axis`.
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis);

constexpr float Clamp(float v, float low, float high) { return v < low ? low : v > high ? high : v; }
constexpr float Clamp01(float v) { return Clamp(v, 0, 1); }
/// Interpolates linearly from `a` to `b`. All `Lerp` functions limit `t` to the range from 0 to 1.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * Clamp01(t); }
constexpr Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * Clamp01(t); }
constexpr Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}
Vector3 MoveTowards(Vector3 from, Vector3 to, float step);
float MoveTowards(float from, float to, float step);

}  // namespace brawl::engine
