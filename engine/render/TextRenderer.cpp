#include "engine/render/TextRenderer.h"

namespace brawl::engine {

void TextRenderer::Paint(Painter& painter, const View& view) const {
    if (text.empty()) return;
    TextStyle style;
    style.font = font;
    style.size = size;
    style.alignment = alignment;
    style.width = width;
    style.rich = richText;
    layout.Set(text, style);

    Placement placement = PlacementIn(view);
    Facing facing = view.Face(placement);
    TextLayout::Brush brush;
    brush.right = view.ToPixels(facing.right);
    brush.up = view.ToPixels(facing.up);
    Vector2 extent = layout.get_size();
    if (width > 0) extent.x = width;
    brush.origin = view.ToPixel(placement.position) - brush.right * (extent.x / 2) + brush.up * (extent.y / 2);
    brush.color = MakeLook(color).color;
    brush.outline = outline * view.scale;
    brush.outlineColor = OutlineColorFor(brush.color);
    layout.Paint(painter, brush);
}

}  // namespace brawl::engine
