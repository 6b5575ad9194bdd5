#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

// These classes and functions convert vectors to whole numbers for network messages, and convert received numbers back.
// Small values are multiplied by 100 to keep two decimals, large values are divided by 100. Of a Vector3, only y and z
// are sent, because all fights take place in this plane.

/// Two 16-bit numbers. Values that are too large wrap around.
class SCRIPT ShortVector2 {
public:
    ShortVector2(Vector3 v, bool bigNumbers);
    explicit ShortVector2(Vector2 v);
    ShortVector2(int xValue, int yValue);

    int16_t get_X() const;
    int16_t get_Y() const;
    Vector3 ToVector3() const;
    std::string ToString() const;

private:
    int16_t mXValue, mYValue;
};

/// Two 8-bit numbers. Values that don't fit are limited to the valid range. In the form for large values, they wrap
/// around instead.
class SCRIPT ByteVector2 {
public:
    explicit ByteVector2(Vector3 v);
    explicit ByteVector2(Vector2 v);
    /// Stores a large vector, which is divided by 100. The value of "bigNumbers" is ignored.
    ByteVector2(Vector3 v, bool bigNumbers);
    ByteVector2(int xValue, int yValue);

    int8_t get_X() const;
    int8_t get_Y() const;
    bool get_UsingBigNumbers() const;
    Vector3 ToVector3() const;

private:
    int8_t mXValue, mYValue;
};

/// Converts a received number that ShortVector2 or ByteVector2 has multiplied by 100.
float FromHundredths(float value);
/// Converts a received position or direction that ShortVector2 or ByteVector2 has multiplied by 100.
Vector3 FromHundredths(float y, float z);

/// Converts a force to hundreds for a network message. Limits it to the valid range, because a strong force would
/// otherwise wrap around and pull instead of push.
ByteVector2 ToCompactForce(Vector3 force);
/// Converts a received force that was sent in hundreds.
Vector3 FromCompactForce(float y, float z);

/// Converts the position or direction of a shot to ten-thousandths for a network message. The result contains the y and
/// z coordinates as whole numbers. If a received position is converted again, the result is the same.
Vector2 ToTenThousandths(Vector3 value);
/// Converts a received position or direction of a shot that was sent in ten-thousandths.
Vector2 FromTenThousandths(float y, float z);

/// An 8-bit number that stores a value multiplied by 10. Values are limited to the valid range.
class SCRIPT ByteFloat {
public:
    explicit ByteFloat(float value);
    int8_t get_Value() const;

private:
    int8_t mValue;
};

}  // namespace brawl
