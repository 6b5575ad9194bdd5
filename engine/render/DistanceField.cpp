#include "engine/render/DistanceField.h"

#include <algorithm>
#include <cmath>

#include "engine/types/Vector.h"

namespace brawl::engine {

namespace {

// A straight piece of the shape's edge, which lies within one pixel.
struct EdgePiece {
    Vector2 middle, inward;  // `inward` has length 1
};

// Returns the distance from the center of a pixel to a straight edge through this pixel. `coverage` is the part of the
// pixel inside the shape, from 0 to 1. The result is negative if the center is inside.
float GetDistanceFromEdge(Vector2 inward, float coverage) {
    float longSide = std::max(std::abs(inward.x), std::abs(inward.y)),
          shortSide = std::min(std::abs(inward.x), std::abs(inward.y));
    float corner = shortSide / longSide / 2;  // the covered part if the edge goes through a corner of the pixel
    if (coverage < corner) return (longSide + shortSide) / 2 - std::sqrt(2 * longSide * shortSide * coverage);
    if (coverage > 1 - corner) return std::sqrt(2 * longSide * shortSide * (1 - coverage)) - (longSide + shortSide) / 2;
    return (0.5f - coverage) * longSide;
}

// Returns the squared distance from a point to a piece of the edge. Each piece is one pixel long. If it were a single
// point, slanted edges would look wavy.
inline float GetSquaredDistance(Vector2 point, const EdgePiece& piece) {
    Vector2 difference = point - piece.middle;
    float across = difference.x * piece.inward.x + difference.y * piece.inward.y;
    float along = std::max(0.f, std::abs(difference.x * piece.inward.y - difference.y * piece.inward.x) - 0.5f);
    return across * across + along * along;
}

}  // namespace

DistanceField::DistanceField(const uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int spread)
    : width(shapeWidth + 2 * spread), height(shapeHeight + 2 * spread), values(size_t(width) * height) {
    constexpr int kNone = -1;
    struct Pixel {
        float coverage = 0, squareDistance = 1e9f;
        int nearestPiece = kNone;  // index of the nearest piece of the edge
    };
    // `pixels` has a border of empty pixels, so that every pixel has eight neighbors. Both lists are static, so that
    // the next character reuses their memory.
    static std::vector<Pixel> pixels;
    static std::vector<EdgePiece> pieces;
    const int stride = width + 2;
    pixels.assign(size_t(stride) * (height + 2), {});
    pieces.clear();
    auto pixelAt = [&](int x, int y) { return &pixels[size_t(y + 1) * stride + x + 1]; };
    for (int y = 0; y < shapeHeight; ++y)
        for (int x = 0; x < shapeWidth; ++x)
            pixelAt(x + spread, shapeHeight - 1 - y + spread)->coverage =
                static_cast<float>(coverage[y * pitch + x]) / 255;

    for (int y = spread; y < height - spread; ++y)
        for (int x = spread; x < width - spread; ++x) {
            Pixel* center = pixelAt(x, y);
            if (center->coverage == 0) continue;
            float left = center[-1].coverage, right = center[1].coverage;
            float low = center[-stride].coverage, high = center[stride].coverage;
            if (center->coverage == 1 && left > 0 && right > 0 && low > 0 && high > 0) continue;
            float falling = center[1 - stride].coverage - center[stride - 1].coverage;
            float rising = center[stride + 1].coverage - center[-stride - 1].coverage;
            constexpr float kStraight = 1.41421356f;  // direct neighbors have more weight than diagonal ones
            Vector2 inward((right - left) * kStraight + rising + falling, (high - low) * kStraight + rising - falling);
            float length = inward.get_magnitude();
            // Skip this pixel if the direction of the edge is unclear. The pixel gets its nearest piece from a
            // neighbor.
            if (length < 1e-4f) continue;
            inward = inward / length;
            center->nearestPiece = static_cast<int>(pieces.size());
            pieces.push_back({Vector2(x, y) + inward * GetDistanceFromEdge(inward, center->coverage), inward});
            center->squareDistance = GetSquaredDistance(Vector2(x, y), pieces.back());
        }

    // Find the nearest piece of the edge for all other pixels. Each pixel compares its own nearest piece with those of
    // its neighbors: first in all rows from bottom to top, then from top to bottom.
    auto compareWithNeighbors = [&](int x, int y, std::initializer_list<int> neighborOffsets) {
        Pixel* center = pixelAt(x, y);
        for (int neighborOffset : neighborOffsets) {
            int nearestPiece = center[neighborOffset].nearestPiece;
            if (nearestPiece == kNone || nearestPiece == center->nearestPiece) continue;
            float squareDistance = GetSquaredDistance(Vector2(x, y), pieces[nearestPiece]);
            if (squareDistance >= center->squareDistance) continue;
            center->squareDistance = squareDistance;
            center->nearestPiece = nearestPiece;
        }
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) compareWithNeighbors(x, y, {-stride - 1, -stride, -stride + 1, -1});
        for (int x = width - 1; x >= 0; --x) compareWithNeighbors(x, y, {1});
    }
    for (int y = height - 1; y >= 0; --y) {
        for (int x = width - 1; x >= 0; --x) compareWithNeighbors(x, y, {stride + 1, stride, stride - 1, 1});
        for (int x = 0; x < width; ++x) compareWithNeighbors(x, y, {-1});
    }

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Pixel& pixel = *pixelAt(x, y);
            float distance = std::sqrt(pixel.squareDistance) * (pixel.coverage < 0.5f ? -1.f : 1.f);
            values[size_t(y) * width + x] = static_cast<uint8_t>(Clamp(128 + distance * 128 / spread, 0.f, 255.f));
        }
}

}  // namespace brawl::engine
