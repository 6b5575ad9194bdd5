#include "engine/render/SpriteRenderer.h"

namespace brawl::engine {

Frame SpriteRenderer::FrameIn(const View& view) const {
    Placement placement = PlacementIn(view);
    Facing facing = view.Face(placement);
    Vector2 extent = size;
    Vector2 pivot(0.5f, 0.5f);
    if (sprite) {
        Rect part = sprite->get_part();
        extent = Vector2(part.width, part.height) / sprite->pixelsPerUnit;
        pivot = sprite->pivot;
    }
    Frame frame;
    frame.right = view.ToPixels(facing.right) * (extent.x / 2 * (flipX ? -1.f : 1.f));
    frame.up = view.ToPixels(facing.up) * (extent.y / 2);
    frame.centre = view.ToPixel(placement.position) + frame.right * (1 - 2 * pivot.x) + frame.up * (1 - 2 * pivot.y);
    return frame;
}

void SpriteRenderer::PaintShape(Painter& painter, const View& view, const Look& look) const {
    Frame frame = FrameIn(view);
    if (sprite && sprite->get_texture())
        painter.Picture(frame, *sprite->get_texture(), sprite->get_fractions(), look);
    else if (shape == Shape::Circle)
        painter.Box(frame, 1e6f, look);
    else if (shape == Shape::Box)
        painter.Box(frame, corner * view.scale, look);
}

void SpriteRenderer::Paint(Painter& painter, const View& view) const { PaintShape(painter, view, MakeLook(color)); }

void SpriteRenderer::PaintOutline(Painter& painter, const View& view) const {
    if (sprite) return;  // sprites have no outline, because the edge of the visible part isn't known
    Look look = MakeLook(color);
    look.outlineColor = look.color = look.lowColor = OutlineColorFor(look.color);
    look.outline = outline * view.scale;
    PaintShape(painter, view, look);
}

}  // namespace brawl::engine
