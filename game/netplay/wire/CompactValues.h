#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

// Small numbers for the network: two decimals of a value times 100, or a large one divided by 100. Of a place or
// direction in the world they keep the part in the play plane.

/// Two numbers of 16 bits. What doesn't fit wraps.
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

/// Two numbers of 8 bits. What doesn't fit becomes the largest or smallest; large ones wrap.
class SCRIPT ByteVector2 {
public:
    explicit ByteVector2(Vector3 v);
    explicit ByteVector2(Vector2 v);
    /// A large one, whatever the flag says.
    ByteVector2(Vector3 v, bool bigNumbers);
    ByteVector2(int xValue, int yValue);

    int8_t get_X() const;
    int8_t get_Y() const;
    bool get_UsingBigNumbers() const;
    Vector3 ToVector3() const;

private:
    int8_t mXValue, mYValue;
};

/// A push as messages carry it. The strongest don't wrap, or they would pull.
ByteVector2 InHundreds(Vector3 force);

/// One number of 8 bits, times 10.
class SCRIPT ByteFloat {
public:
    explicit ByteFloat(float value);
    int8_t get_Value() const;

private:
    int8_t mValue;
};

}  // namespace brawl
