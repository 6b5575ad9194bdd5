#include "engine/types/Vector.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace brawl::engine {

constexpr float kTiny = 1e-5f;

const Vector3 Vector3::zero{0, 0, 0}, Vector3::one{1, 1, 1}, Vector3::up{0, 1, 0}, Vector3::down{0, -1, 0},
    Vector3::forward{0, 0, 1}, Vector3::back{0, 0, -1}, Vector3::right{1, 0, 0}, Vector3::left{-1, 0, 0};

Vector2 Vector2::get_normalized() const {
    float length = get_magnitude();
    return length > kTiny ? *this / length : Vector2();
}

Vector3 Vector3::get_normalized() const {
    float length = get_magnitude();
    return length > kTiny ? *this / length : Vector3();
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    float half = degrees / kDegrees / 2;
    axis = axis.get_normalized() * std::sin(half);
    return {axis.x, axis.y, axis.z, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    return AngleAxis(degrees.y, Vector3::up) * AngleAxis(degrees.x, Vector3::right) *
           AngleAxis(degrees.z, Vector3::forward);
}

Vector3 Quaternion::get_eulerAngles() const {
    Vector3 forward = *this * Vector3::forward;
    float sine = Clamp(-forward.y, -1, 1);
    float pitch = std::asin(sine), yaw, roll;
    if (std::abs(sine) > 0.99999f) {  // gimbal lock: when looking up or down, yaw and roll are the same
        Vector3 right = *this * Vector3::right;
        yaw = std::atan2(-right.z, right.x);
        roll = 0;
    } else {
        yaw = std::atan2(forward.x, forward.z);
        roll = std::atan2((*this * Vector3::right).y, (*this * Vector3::up).y);
    }
    auto positive = [](float radians) {
        float degrees = std::fmod(radians * kDegrees, 360.0f);
        if (degrees < 0) degrees += 360;
        return degrees >= 360 ? 0 : degrees;
    };
    return {positive(pitch), positive(yaw), positive(roll)};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = forward.get_normalized();
    if (z == Vector3::zero) return {};
    Vector3 x = Cross(up, z).get_normalized();
    if (x == Vector3::zero) return FromToRotation(Vector3::forward, z);
    Vector3 y = Cross(z, x);
    float trace = x.x + y.y + z.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x >= y.y && x.x >= z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (x.y + y.x) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y >= z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(x.y + y.x) / s, s / 4, (y.z + z.y) / s, (z.x - x.z) / s};
    }
    float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (y.z + z.y) / s, s / 4, (x.y - y.x) / s};
}

Quaternion Quaternion::FromToRotation(Vector3 from, Vector3 to) {
    from = from.get_normalized();
    to = to.get_normalized();
    float dot = Dot(from, to);
    if (dot < -0.99999f) {  // opposite directions: any perpendicular axis is correct
        Vector3 axis = Cross(Vector3::right, from);
        if (axis.get_sqrMagnitude() < kTiny) axis = Cross(Vector3::up, from);
        return AngleAxis(180, axis);
    }
    Vector3 axis = Cross(from, to);
    return Quaternion(axis.x, axis.y, axis.z, 1 + dot).get_normalized();
}

Quaternion Quaternion::Slerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    if (dot < 0) b = {-b.x, -b.y, -b.z, -b.w}, dot = -dot;
    float fromA = 1 - t, fromB = t;
    if (dot < 0.9995f) {
        float angle = std::acos(dot), sine = std::sin(angle);
        fromA = std::sin((1 - t) * angle) / sine;
        fromB = std::sin(t * angle) / sine;
    }
    return Quaternion(a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                      a.w * fromA + b.w * fromB)
        .get_normalized();
}

float Quaternion::Angle(Quaternion a, Quaternion b) {
    float dot = std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
    return 2 * std::acos(std::min(dot, 1.0f)) * kDegrees;
}

float Angle(Vector3 a, Vector3 b) {
    float lengths = std::sqrt(a.get_sqrMagnitude() * b.get_sqrMagnitude());
    return lengths < 1e-15f ? 0 : std::acos(Clamp(Dot(a, b) / lengths, -1, 1)) * kDegrees;
}

float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

Vector3 MoveTowards(Vector3 from, Vector3 to, float step) {
    Vector3 way = to - from;
    float distance = way.get_magnitude();
    return distance <= step || distance == 0 ? to : from + way / distance * step;
}

float MoveTowards(float from, float to, float step) {
    return std::abs(to - from) <= step ? to : from + (to > from ? step : -step);
}

bool ParseColor(std::string_view text, Color& color) {
    static constexpr std::pair<std::string_view, Color> kNames[] = {
        {"white", {1, 1, 1}}, {"black", {0, 0, 0}},   {"red", {1, 0, 0}},        {"green", {0, 0.5f, 0}},
        {"blue", {0, 0, 1}},  {"yellow", {1, 1, 0}},  {"orange", {1, 0.65f, 0}}, {"grey", {0.5f, 0.5f, 0.5f}},
        {"cyan", {0, 1, 1}},  {"magenta", {1, 0, 1}}, {"lime", {0, 1, 0}},       {"purple", {0.5f, 0, 0.5f}},
    };
    for (const auto& [name, value] : kNames)
        if (text == name) return color = value, true;
    if (text.size() != 7 && text.size() != 9) return false;
    uint32_t bits = 0;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (text[0] != '#' || error != std::errc() || end != text.data() + text.size()) return false;
    if (text.size() == 7) bits = bits << 8 | 0xff;
    color = {(bits >> 24) / 255.f, (bits >> 16 & 255) / 255.f, (bits >> 8 & 255) / 255.f, (bits & 255) / 255.f};
    return true;
}

}  // namespace brawl::engine
