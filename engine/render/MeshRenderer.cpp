/*
 * Draws boxes, circles and polygons and calculates their bounds. Paint chooses between a picture,
 * a box with a top layer and a plain shape, while PaintOutline reuses PaintShape with other
 * colors. Boxes and circles go through GetScreenRect, which turns their size in the world into a
 * rectangle in pixels; polygon corners are converted one by one.
 */
#include "engine/render/MeshRenderer.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Triangulation.h"

namespace brawl::engine {

namespace {

std::vector<Vector2> corners;  // static, so that drawing doesn't allocate memory

}  // namespace

// Uses the object's current placement, not the interpolated one that drawing uses. A circle gets
// the bounds of its surrounding box.
Bounds MeshRenderer::get_bounds() const {
    Placement placement = Placement::FromObject(*get_object());
    Vector3 low(1e9f, 1e9f, 1e9f), high(-1e9f, -1e9f, -1e9f);
    auto add = [&](Vector3 local) {
        Vector3 p = placement.LocalToWorld(local);
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    };
    if (shape == Shape::Polygon)
        for (Vector3 point : points) add(point);
    else
        for (int corner = 0; corner < 8; ++corner)
            add(offset +
                Scale(size, {corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f}));
    // This happens for a polygon without points, which gets bounds at the object's position.
    if (low.x > high.x) return {placement.position, {}};
    return Bounds::Between(low, high);
}

RotatedRect MeshRenderer::GetScreenRect(const View& view) const {
    Placement placement = GetInterpolatedPlacement(view);
    Placement sized = placement;
    // Ignore the sign of the scale. Dragging one side of a block beyond the opposite side makes the scale negative, but
    // the layer of grass must stay on top.
    const Vector3& scale = placement.scale;
    sized.scale = Scale({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}, size);
    VisibleAxes facing = view.GetAxesFacingCamera(sized);
    // The axes are halved because a RotatedRect reaches from its center to its sides.
    return {view.WorldToPixel(placement.LocalToWorld(offset)), view.WorldVectorToPixels(facing.right) / 2,
            view.WorldVectorToPixels(facing.up) / 2};
}

void MeshRenderer::PaintShape(Painter& painter, const View& view, const ShapeStyle& style) const {
    if (shape != Shape::Polygon) {
        // The corner radius is limited to half the size of the box, so a very large radius creates a circle.
        painter.DrawBox(GetScreenRect(view), shape == Shape::Circle ? 1e6f : corner * view.scale, style);
        return;
    }
    Placement placement = GetInterpolatedPlacement(view);
    corners.clear();
    for (Vector3 point : points) corners.push_back(view.WorldToPixel(placement.LocalToWorld(point)));
    // The triangles are indices into the corners, so they stay usable while the object moves. They
    // are recalculated only if the points change.
    if (triangulated != points) {
        Triangulate(corners, triangles);
        triangulated = points;
    }
    painter.DrawPolygon(corners, triangles, style);
}

void MeshRenderer::PaintWithTexture(Painter& painter, const View& view, const Material& material) const {
    RotatedRect frame = GetScreenRect(view);
    Vector2 offset = material.get_textureOffset(), tiles(1, 1);
    // `right` and `up` are half the size, hence the 2: a frame 200 pixels wide with tiles of 50
    // pixels gives 100 * 2 / 50 = 4 repetitions.
    if (float tile = material.GetFloat("tile") * view.scale; tile > 0)
        tiles = Vector2(frame.right.get_magnitude(), frame.up.get_magnitude()) * (2 / tile);
    painter.DrawPicture(frame, *material.get_texture(), {offset.x, offset.y, tiles.x, tiles.y}, CreateStyle(color),
                        shape == Shape::Circle ? 1e6f : corner * view.scale);
}

// A textured box or circle ignores `lowColor`, the softness and the top layer. A polygon ignores
// the texture.
void MeshRenderer::Paint(Painter& painter, const View& view) const {
    if (sharedMaterial && sharedMaterial->get_texture() && shape != Shape::Polygon)
        return PaintWithTexture(painter, view, *sharedMaterial);
    ShapeStyle style = CreateStyle(color);
    if (lowColor.a > 0) style.lowColor = CreateStyle(lowColor).color;
    style.softness = softness * view.scale;
    if (shape == Shape::Box && topColor.a > 0)
        painter.DrawBoxWithTopLayer(GetScreenRect(view), corner * view.scale, style, topHeight * view.scale, topColor);
    else
        PaintShape(painter, view, style);
}

void MeshRenderer::PaintOutline(Painter& painter, const View& view) const {
    ShapeStyle style = CreateStyle(color);
    style.outlineColor = style.color = GetOutlineColor(style.color);
    // A gradient would give the lower edge another color than the rest of the outline.
    style.lowColor = {0, 0, 0, 0};
    style.outline = outline * view.scale;
    PaintShape(painter, view, style);
}

}  // namespace brawl::engine
