/*
 * Copies the public fields into the mutable `layout` on each call, so that measuring and drawing
 * both see the current text, font and width.
 */
#include "engine/render/TextRenderer.h"

namespace brawl::engine {

void TextRenderer::ArrangeText() const {
    TextStyle style;
    style.font = font;
    style.size = size;
    style.alignment = alignment;
    style.width = width;
    style.supportsTags = richText;
    layout.SetText(text, style);
}

Vector2 TextRenderer::get_textSize() const {
    ArrangeText();
    return layout.get_size();
}

void TextRenderer::Paint(Painter& painter, const View& view) const {
    if (text.empty()) return;
    ArrangeText();

    Placement placement = GetInterpolatedPlacement(view);
    VisibleAxes facing = view.GetAxesFacingCamera(placement);
    TextLayout::TextBrush brush;
    brush.right = view.WorldVectorToPixels(facing.right);
    brush.up = view.WorldVectorToPixels(facing.up);
    Vector2 extent = layout.get_size();
    // With a maximum width, the whole line box is centered on the object, even if the text is
    // narrower.
    if (width > 0) extent.x = width;
    // Goes from the center to the upper left corner. An unrotated text of 4 x 2 units at 50 pixels
    // per unit starts 100 pixels left of the center and 50 above it.
    brush.origin = view.WorldToPixel(placement.position) - brush.right * (extent.x / 2) + brush.up * (extent.y / 2);
    brush.color = CreateStyle(color).color;
    brush.outline = outline * view.scale;
    brush.outlineColor = GetOutlineColor(brush.color);
    layout.Paint(painter, brush);
}

}  // namespace brawl::engine
