#include "engine/render/Triangulation.h"

#include <algorithm>

namespace brawl::engine {

namespace {

// Returns a positive number if `c` is on the left of the line from `a` to `b`, and a negative one if it is on the
// right.
float GetSide(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

}  // namespace

// This is the ear clipping algorithm. It repeatedly cuts off a corner whose triangle contains no other corner.
void Triangulate(std::span<const Vector2> outline, std::vector<uint32_t>& triangles) {
    triangles.clear();
    static std::vector<uint32_t> remaining;  // static, so that drawing doesn't allocate memory
    remaining.resize(outline.size());
    float area = 0;
    for (uint32_t i = 0; i < remaining.size(); ++i) {
        remaining[i] = i;
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += a.x * b.y - a.y * b.x;
    }
    float orientation = area < 0 ? -1.f : 1.f;
    auto isEar = [&](size_t i) {
        uint32_t a = remaining[(i + remaining.size() - 1) % remaining.size()], b = remaining[i],
                 c = remaining[(i + 1) % remaining.size()];
        if (GetSide(outline[a], outline[b], outline[c]) * orientation <= 0) return false;
        return std::none_of(remaining.begin(), remaining.end(), [&](uint32_t p) {
            return p != a && p != b && p != c && GetSide(outline[a], outline[b], outline[p]) * orientation >= 0 &&
                   GetSide(outline[b], outline[c], outline[p]) * orientation >= 0 &&
                   GetSide(outline[c], outline[a], outline[p]) * orientation >= 0;
        });
    };
    while (remaining.size() > 2) {
        size_t ear = 0;
        while (ear < remaining.size() && !isEar(ear)) ++ear;
        if (ear == remaining.size()) ear = 0;  // the polygon's sides cross each other, so cut off any corner
        triangles.insert(triangles.end(), {remaining[(ear + remaining.size() - 1) % remaining.size()], remaining[ear],
                                           remaining[(ear + 1) % remaining.size()]});
        remaining.erase(remaining.begin() + static_cast<std::ptrdiff_t>(ear));
    }
}

}  // namespace brawl::engine
