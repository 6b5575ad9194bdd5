#pragma once
#include <cstdint>
#include <vector>

namespace brawl::engine {

/// A picture that contains the distance of each pixel from the edge of a shape. The value is 128 on the edge, higher
/// inside the shape, and lower outside. At a distance of `spread` pixels it reaches 255 or 0. With these distances, the
/// shape can be drawn in any size and with an outline.
struct DistanceField {
    /// Calculates the distances from an ordinary picture of the shape. `coverage` contains how much of each pixel is
    /// inside the shape, from 0 to 255. Its rows are `pitch` bytes apart, and the top row comes first. The result is
    /// larger by `spread` pixels on each side, and its lowest row comes first.
    DistanceField(const uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int spread);

    int width, height;
    std::vector<uint8_t> values;
};

}  // namespace brawl::engine
