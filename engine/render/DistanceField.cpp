#include "engine/render/DistanceField.h"

#include <algorithm>
#include <cmath>

#include "engine/types/Vector.h"

namespace brawl::engine {

namespace {

// A straight piece of the shape's edge, which lies within one pixel.
struct Piece {
    Vector2 middle, inward;  // `inward` has length 1
};

// Returns the distance from the center of a pixel to a straight edge through this pixel. `cover` is the part of the
// pixel inside the shape, from 0 to 1. The result is negative if the center is inside.
float DistanceOf(Vector2 inward, float cover) {
    float steep = std::max(std::abs(inward.x), std::abs(inward.y)),
          flat = std::min(std::abs(inward.x), std::abs(inward.y));
    float corner = flat / steep / 2;  // the covered part if the edge goes through a corner of the pixel
    if (cover < corner) return (steep + flat) / 2 - std::sqrt(2 * steep * flat * cover);
    if (cover > 1 - corner) return std::sqrt(2 * steep * flat * (1 - cover)) - (steep + flat) / 2;
    return (0.5f - cover) * steep;
}

// Returns the squared distance from a point to a piece of the edge. Each piece is one pixel long. If it were a single
// point, slanted edges would look wavy.
inline float SquareDistance(Vector2 place, const Piece& piece) {
    Vector2 way = place - piece.middle;
    float across = way.x * piece.inward.x + way.y * piece.inward.y;
    float along = std::max(0.f, std::abs(way.x * piece.inward.y - way.y * piece.inward.x) - 0.5f);
    return across * across + along * along;
}

}  // namespace

DistanceField::DistanceField(const uint8_t* cover, int coverWidth, int coverHeight, int pitch, int spread)
    : width(coverWidth + 2 * spread), height(coverHeight + 2 * spread), values(size_t(width) * height) {
    constexpr int kNone = -1;
    struct Place {
        float cover = 0, squareDistance = 1e9f;
        int piece = kNone;  // index of the nearest piece of the edge
    };
    // `places` has a border of empty pixels, so that every pixel has eight neighbors. Both lists are static, so that
    // the next character reuses their memory.
    static std::vector<Place> places;
    static std::vector<Piece> pieces;
    const int stride = width + 2;
    places.assign(size_t(stride) * (height + 2), {});
    pieces.clear();
    auto at = [&](int x, int y) { return &places[size_t(y + 1) * stride + x + 1]; };
    for (int y = 0; y < coverHeight; ++y)
        for (int x = 0; x < coverWidth; ++x)
            at(x + spread, coverHeight - 1 - y + spread)->cover = static_cast<float>(cover[y * pitch + x]) / 255;

    for (int y = spread; y < height - spread; ++y)
        for (int x = spread; x < width - spread; ++x) {
            Place* here = at(x, y);
            if (here->cover == 0) continue;
            float left = here[-1].cover, right = here[1].cover;
            float low = here[-stride].cover, high = here[stride].cover;
            if (here->cover == 1 && left > 0 && right > 0 && low > 0 && high > 0) continue;
            float falling = here[1 - stride].cover - here[stride - 1].cover;
            float rising = here[stride + 1].cover - here[-stride - 1].cover;
            constexpr float kStraight = 1.41421356f;  // direct neighbors have more weight than diagonal ones
            Vector2 inward((right - left) * kStraight + rising + falling, (high - low) * kStraight + rising - falling);
            float length = inward.get_magnitude();
            // The direction of the edge is unclear, so use only the pieces of the neighbors.
            if (length < 1e-4f) continue;
            inward = inward / length;
            here->piece = static_cast<int>(pieces.size());
            pieces.push_back({Vector2(x, y) + inward * DistanceOf(inward, here->cover), inward});
            here->squareDistance = SquareDistance(Vector2(x, y), pieces.back());
        }

    // Find the nearest piece of the edge for all other pixels. Each pixel compares its own nearest piece with those of
    // its neighbors: first in all rows from bottom to top, then from top to bottom.
    auto ask = [&](int x, int y, std::initializer_list<int> neighbours) {
        Place* here = at(x, y);
        for (int neighbour : neighbours) {
            int piece = here[neighbour].piece;
            if (piece == kNone || piece == here->piece) continue;
            float squareDistance = SquareDistance(Vector2(x, y), pieces[piece]);
            if (squareDistance >= here->squareDistance) continue;
            here->squareDistance = squareDistance;
            here->piece = piece;
        }
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) ask(x, y, {-stride - 1, -stride, -stride + 1, -1});
        for (int x = width - 1; x >= 0; --x) ask(x, y, {1});
    }
    for (int y = height - 1; y >= 0; --y) {
        for (int x = width - 1; x >= 0; --x) ask(x, y, {stride + 1, stride, stride - 1, 1});
        for (int x = 0; x < width; ++x) ask(x, y, {-1});
    }

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Place& place = *at(x, y);
            float distance = std::sqrt(place.squareDistance) * (place.cover < 0.5f ? -1.f : 1.f);
            values[size_t(y) * width + x] = static_cast<uint8_t>(Clamp(128 + distance * 128 / spread, 0.f, 255.f));
        }
}

}  // namespace brawl::engine
