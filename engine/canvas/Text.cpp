#include "engine/canvas/Text.h"

#include <algorithm>

namespace brawl::engine {

TextStyle Text::MakeStyle(float width) const {
    TextStyle style;
    style.font = font;
    style.size = fontSize;
    style.bold = bold;
    style.alignment = alignment;
    style.width = width;
    style.lineSpacing = lineSpacing;
    style.rich = richText;
    style.onlyColors = onlyColors;
    return style;
}

void Text::Set(TextLayout& to, const TextStyle& style) const {
    auto isControl = [](char byte) { return static_cast<unsigned char>(byte) < ' ' || byte == 0x7f; };
    if (!singleLine || std::none_of(text.begin(), text.end(), isControl)) {
        to.Set(text, style);
        return;
    }
    std::string line = text;
    std::replace_if(line.begin(), line.end(), isControl, ' ');
    to.Set(line, style);
}

Vector2 Text::get_preferredSize() const {
    Ref<Rectangle> rectangle = get_rectangle();
    Set(measuring, MakeStyle(wraps && rectangle ? rectangle->get_width() : 0));
    return measuring.get_size();
}

void Text::LayOut(const Rect& rect) const {
    TextStyle style = MakeStyle(wraps ? rect.width : 0);
    Set(layout, style);
    if (!shrinksToFit) return;
    auto isTooLarge = [&] {
        Vector2 size = layout.get_size();
        bool cutsWords = layout.get_cutsWords() && style.size > fontSize * 0.6f;  // but for endless ones
        return size.x > rect.width || size.y > rect.height || cutsWords;
    };
    for (int tries = 0; tries < 12 && isTooLarge() && style.size > 6; ++tries) {
        style.size = std::max(6.f, style.size * 0.9f);
        Set(layout, style);
    }
}

void Text::LateUpdate() {
    if (onLayoutChanged.get_empty()) return;
    TextStyle style = MakeStyle(get_rectangle()->get_width());
    if (style == lastStyle && text == lastText) return;
    lastStyle = style;
    lastText = text;
    if (wasSeen) onLayoutChanged();
    wasSeen = true;
}

int Text::get_lineCount() const { return get_layout().get_lineCount(); }

const TextLayout& Text::get_layout() const {
    LayOut(get_rectangle()->get_rect());
    return layout;
}

Vector2 Text::get_layoutOrigin() const {
    Rect rect = get_rectangle()->get_rect();
    LayOut(rect);
    return OriginIn(rect);
}

Vector2 Text::OriginIn(const Rect& rect) const {
    Vector2 size = layout.get_size();
    float roomX = wraps ? 0 : rect.width - size.x, roomY = rect.height - size.y;
    float shareX = alignment == TextAlignment::Left ? 0 : alignment == TextAlignment::Centre ? 0.5f : 1;
    float shareY = verticalAlignment == VerticalAlignment::Top      ? 0
                   : verticalAlignment == VerticalAlignment::Middle ? 0.5f
                                                                    : 1;
    return {rect.x + roomX * shareX, rect.y + rect.height - roomY * shareY};
}

void Text::Paint(const Sheet& sheet) const {
    if (text.empty()) return;
    LayOut(sheet.rect);
    TextLayout::Brush brush;
    brush.origin = sheet.ToPixel(OriginIn(sheet.rect));
    brush.right = sheet.right;
    brush.up = sheet.up;
    brush.color = color;
    brush.tint = sheet.Apply(Color());
    brush.shadowColor.a *= color.a;
    brush.outline = outline * sheet.get_unit();
    brush.outlineColor = outlineColor;
    brush.outlineColor.a *= color.a;
    brush.shadowOffset = shadow * sheet.get_unit();
    layout.Paint(sheet.painter, brush);
}

}  // namespace brawl::engine
