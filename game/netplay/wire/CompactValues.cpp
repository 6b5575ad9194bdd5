#include "game/netplay/wire/CompactValues.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace brawl {

/// Rounds a number as the network protocol requires: to seven significant digits first, then to the given number of
/// decimals, with halves away from zero. Rounding the binary value directly would give another result for some numbers,
/// for example 0.28 instead of 0.29 for 0.285.
static float RoundDecimals(float value, int decimals) {
    char formatted[32];
    std::snprintf(formatted, sizeof(formatted), "%.6e", value);
    double scale = decimals == 1 ? 10 : 100;
    // The last factor corrects rounding errors of binary numbers: 0.285 * 100 is slightly less than 28.5.
    double scaled = std::strtod(formatted, nullptr) * scale * (1 + 1e-12);
    return static_cast<float>(std::round(scaled) / scale);
}

/// Returns the integer part, or 0 if the value is too large or not a number.
static int ToInteger(float value) { return std::abs(value) < 0x1p31f ? static_cast<int>(value) : 0; }
static int MultiplyBy100(float value) { return ToInteger(RoundDecimals(value, 2) * 100.0f); }
static int DivideBy100(float value) { return ToInteger(RoundDecimals(value, 2) / 100.0f); }
static int8_t LimitToByte(int value) { return static_cast<int8_t>(std::clamp(value, -128, 127)); }

ShortVector2::ShortVector2(Vector3 v, bool bigNumbers)
    : ShortVector2(bigNumbers ? DivideBy100(v.y) : MultiplyBy100(v.y),
                   bigNumbers ? DivideBy100(v.z) : MultiplyBy100(v.z)) {}
ShortVector2::ShortVector2(Vector2 v) : ShortVector2(MultiplyBy100(v.x), MultiplyBy100(v.y)) {}
ShortVector2::ShortVector2(int xValue, int yValue)
    : mXValue(static_cast<int16_t>(xValue)), mYValue(static_cast<int16_t>(yValue)) {}
int16_t ShortVector2::get_X() const { return mXValue; }
int16_t ShortVector2::get_Y() const { return mYValue; }
Vector3 ShortVector2::ToVector3() const { return FromHundredths(mXValue, mYValue); }
std::string ShortVector2::ToString() const {
    char text[96];
    std::snprintf(text, sizeof(text), "(%d,%d)  Fracotred: (%g,%g)", mXValue, mYValue, mXValue / 100.0,
                  mYValue / 100.0);
    return text;
}

ByteVector2::ByteVector2(Vector3 v) : ByteVector2(Vector2(v.y, v.z)) {}
ByteVector2::ByteVector2(Vector2 v)
    : mXValue(LimitToByte(MultiplyBy100(v.x))), mYValue(LimitToByte(MultiplyBy100(v.y))) {}
ByteVector2::ByteVector2(Vector3 v, bool) : ByteVector2(DivideBy100(v.y), DivideBy100(v.z)) {}
ByteVector2::ByteVector2(int xValue, int yValue)
    : mXValue(static_cast<int8_t>(xValue)), mYValue(static_cast<int8_t>(yValue)) {}
int8_t ByteVector2::get_X() const { return mXValue; }
int8_t ByteVector2::get_Y() const { return mYValue; }
bool ByteVector2::get_UsingBigNumbers() const { return false; }
Vector3 ByteVector2::ToVector3() const { return FromHundredths(mXValue, mYValue); }

float FromHundredths(float value) { return value / 100; }
Vector3 FromHundredths(float y, float z) { return {0, FromHundredths(y), FromHundredths(z)}; }

ByteVector2 ToCompactForce(Vector3 force) {
    constexpr float kMaxForce = 12700;
    return ByteVector2(Vector3(0, Clamp(force.y, -kMaxForce, kMaxForce), Clamp(force.z, -kMaxForce, kMaxForce)), true);
}
Vector3 FromCompactForce(float y, float z) { return {0, y * 100, z * 100}; }

constexpr float kShotScale = 10000;
Vector2 ToTenThousandths(Vector3 value) {
    return Vector2(std::round(value.y * kShotScale), std::round(value.z * kShotScale));
}
Vector2 FromTenThousandths(float y, float z) { return Vector2(y, z) / kShotScale; }

ByteFloat::ByteFloat(float value) : mValue(LimitToByte(ToInteger(RoundDecimals(value, 1) * 10.0f))) {}
int8_t ByteFloat::get_Value() const { return mValue; }

}  // namespace brawl
