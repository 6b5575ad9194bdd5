/*
 * Draws a sprite, circle or box and calculates the world box around it. Both start from the same
 * size and pivot, but the bounds use the object's own placement, while drawing uses the
 * interpolated one and converts it to pixels. Fill and outline share one path and differ only in
 * style.
 */
#include "engine/render/SpriteRenderer.h"

namespace brawl::engine {

std::pair<Vector2, Vector2> SpriteRenderer::GetSizeAndPivot() const {
    if (!sprite) return {size, Vector2(0.5f, 0.5f)};
    Rect part = sprite->get_part();
    return {Vector2(part.width, part.height) / sprite->pixelsPerUnit, sprite->pivot};
}

Bounds SpriteRenderer::get_bounds() const {
    auto [extent, pivot] = GetSizeAndPivot();
    Placement placement = Placement::FromObject(*get_object());
    Bounds bounds{placement.position, {}};
    // The corners lie at -pivot and 1 - pivot times the size: pivot 0.25 and width 4 give -1 and
    // 3.
    for (float right : {-pivot.x, 1 - pivot.x})
        for (float up : {-pivot.y, 1 - pivot.y}) {
            Vector3 corner(0, up * extent.y, right * extent.x * (flipX ? 1.f : -1.f));
            bounds = bounds.Union({placement.LocalToWorld(corner), {}});
        }
    return bounds;
}

RotatedRect SpriteRenderer::GetScreenRect(const View& view) const {
    Placement placement = GetInterpolatedPlacement(view);
    VisibleAxes facing = view.GetAxesFacingCamera(placement);
    auto [extent, pivot] = GetSizeAndPivot();
    RotatedRect frame;
    frame.right = view.WorldVectorToPixels(facing.right) * (extent.x / 2 * (flipX ? -1.f : 1.f));
    frame.up = view.WorldVectorToPixels(facing.up) * (extent.y / 2);
    // The axes are half the size, so pivot 0.25 moves the center by 0.5 * right, a quarter of the
    // width. `frame.right` already contains the flip, so the pivot stays in place.
    frame.center =
        view.WorldToPixel(placement.position) + frame.right * (1 - 2 * pivot.x) + frame.up * (1 - 2 * pivot.y);
    return frame;
}

void SpriteRenderer::PaintShape(Painter& painter, const View& view, const ShapeStyle& style) const {
    RotatedRect frame = GetScreenRect(view);
    if (sprite && sprite->get_texture())
        painter.DrawPicture(frame, *sprite->get_texture(), sprite->get_textureArea(), style);
    else if (shape == Shape::Circle)
        painter.DrawBox(frame, 1e6f, style);
    else if (shape == Shape::Box)
        painter.DrawBox(frame, corner * view.scale, style);
}

void SpriteRenderer::Paint(Painter& painter, const View& view) const { PaintShape(painter, view, CreateStyle(color)); }

void SpriteRenderer::PaintOutline(Painter& painter, const View& view) const {
    if (sprite) return;  // sprites have no outline, because the edge of the visible part isn't known
    ShapeStyle style = CreateStyle(color);
    // The right side is evaluated first, from the unchanged color.
    style.outlineColor = style.color = style.lowColor = GetOutlineColor(style.color);
    style.outline = outline * view.scale;
    PaintShape(painter, view, style);
}

}  // namespace brawl::engine
