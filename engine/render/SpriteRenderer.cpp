#include "engine/render/SpriteRenderer.h"

namespace brawl::engine {

RotatedRect SpriteRenderer::GetScreenRect(const View& view) const {
    Placement placement = GetInterpolatedPlacement(view);
    VisibleAxes facing = view.GetAxesFacingCamera(placement);
    Vector2 extent = size;
    Vector2 pivot(0.5f, 0.5f);
    if (sprite) {
        Rect part = sprite->get_part();
        extent = Vector2(part.width, part.height) / sprite->pixelsPerUnit;
        pivot = sprite->pivot;
    }
    RotatedRect frame;
    frame.right = view.WorldVectorToPixels(facing.right) * (extent.x / 2 * (flipX ? -1.f : 1.f));
    frame.up = view.WorldVectorToPixels(facing.up) * (extent.y / 2);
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
    style.outlineColor = style.color = style.lowColor = GetOutlineColor(style.color);
    style.outline = outline * view.scale;
    PaintShape(painter, view, style);
}

}  // namespace brawl::engine
