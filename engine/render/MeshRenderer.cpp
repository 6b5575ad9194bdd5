#include "engine/render/MeshRenderer.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

namespace {

std::vector<Vector2> corners;  // reused, so that drawing allocates nothing

float Side(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// Cuts off one corner after the other whose triangle holds no other point.
void Triangulate(const std::vector<Vector2>& outline, std::vector<uint32_t>& triangles) {
    triangles.clear();
    std::vector<uint32_t> left(outline.size());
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
        if (ear == left.size()) ear = 0;  // crossed outline: any corner will do
        triangles.insert(triangles.end(),
                         {left[(ear + left.size() - 1) % left.size()], left[ear], left[(ear + 1) % left.size()]});
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
    }
}

}  // namespace

Bounds MeshRenderer::get_bounds() const {
    Placement placement = Placement::Of(*get_object());
    Vector3 low(1e9f, 1e9f, 1e9f), high(-1e9f, -1e9f, -1e9f);
    auto add = [&](Vector3 local) {
        Vector3 p = placement.Apply(local);
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    };
    if (shape == Shape::Polygon)
        for (Vector3 point : points) add(point);
    else
        for (int corner = 0; corner < 8; ++corner)
            add(offset +
                Scale(size, {corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f}));
    if (low.x > high.x) return {placement.position, {}};
    return Bounds::Between(low, high);
}

Frame MeshRenderer::FrameIn(const View& view) const {
    Placement placement = PlacementIn(view);
    Placement sized = placement;
    sized.scale = Scale(placement.scale, size);
    Facing facing = view.Face(sized);
    return {view.ToPixel(placement.Apply(offset)), view.ToPixels(facing.right) / 2, view.ToPixels(facing.up) / 2};
}

void MeshRenderer::PaintShape(Painter& painter, const View& view, const Look& look) const {
    if (shape != Shape::Polygon) {
        painter.Box(FrameIn(view), shape == Shape::Circle ? 1e6f : corner * view.scale, look);
        return;
    }
    Placement placement = PlacementIn(view);
    corners.clear();
    for (Vector3 point : points) corners.push_back(view.ToPixel(placement.Apply(point)));
    if (triangulated != points) {
        Triangulate(corners, triangles);
        triangulated = points;
    }
    painter.Polygon(corners, triangles, look);
}

void MeshRenderer::Paint(Painter& painter, const View& view) const {
    PaintShape(painter, view, MakeLook(color, view));
    if (shape != Shape::Box || topColor.a <= 0) return;
    Frame frame = FrameIn(view);
    float height = frame.up.get_magnitude() * 2, layer = std::min(topHeight * view.scale, height);
    if (height <= 0) return;
    float share = layer / height;
    frame.centre += frame.up * (1 - share);
    frame.up *= share;
    painter.Box(frame, corner * view.scale, {.color = topColor});
}

void MeshRenderer::PaintOutline(Painter& painter, const View& view) const {
    Look look = MakeLook(color, view);
    look.outlineColor = look.color = OutlineColorFor(look.color);
    look.lowColor = {0, 0, 0, 0};
    look.outline = outline * view.scale;
    PaintShape(painter, view, look);
}

}  // namespace brawl::engine
