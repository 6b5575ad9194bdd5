#include "engine/render/Triangulation.h"

#include <algorithm>

namespace brawl::engine {

namespace {

float Side(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

}  // namespace

// This is the ear clipping algorithm. It repeatedly cuts off a corner whose triangle contains no other corner.
void Triangulate(std::span<const Vector2> outline, std::vector<uint32_t>& triangles) {
    triangles.clear();
    static std::vector<uint32_t> left;  // static, so that drawing doesn't allocate memory
    left.resize(outline.size());
    float area = 0;
    for (uint32_t i = 0; i < left.size(); ++i) {
        left[i] = i;
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += a.x * b.y - a.y * b.x;
    }
    float turn = area < 0 ? -1.f : 1.f;
    auto isEar = [&](size_t i) {
        uint32_t a = left[(i + left.size() - 1) % left.size()], b = left[i], c = left[(i + 1) % left.size()];
        if (Side(outline[a], outline[b], outline[c]) * turn <= 0) return false;
        return std::none_of(left.begin(), left.end(), [&](uint32_t p) {
            return p != a && p != b && p != c && Side(outline[a], outline[b], outline[p]) * turn >= 0 &&
                   Side(outline[b], outline[c], outline[p]) * turn >= 0 &&
                   Side(outline[c], outline[a], outline[p]) * turn >= 0;
        });
    };
    while (left.size() > 2) {
        size_t ear = 0;
        while (ear < left.size() && !isEar(ear)) ++ear;
        if (ear == left.size()) ear = 0;  // the polygon's sides cross each other, so cut off any corner
        triangles.insert(triangles.end(),
                         {left[(ear + left.size() - 1) % left.size()], left[ear], left[(ear + 1) % left.size()]});
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
    }
}

}  // namespace brawl::engine
