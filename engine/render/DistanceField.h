#pragma once
#include <cstdint>
#include <vector>

namespace brawl::engine {

/// How far each place is from the edge of a shape that was drawn with smooth edges: 128 on the edge, more inside, 0 and
/// 255 from `spread` pixels on. From such a picture the shape can be drawn in any size, and with an outline.
struct DistanceField {
    /// `cover` tells how much of each pixel the shape fills; rows are `pitch` bytes apart, the lowest one last. The
    /// result is larger by `spread` pixels on all sides, its lowest row comes first.
    DistanceField(const uint8_t* cover, int width, int height, int pitch, int spread);

    int width, height;
    std::vector<uint8_t> values;
};

}  // namespace brawl::engine
