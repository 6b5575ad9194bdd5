/*
 * Lays out a text in its rectangle and draws it. Painting and the queries about lines run
 * ArrangeText first, which builds a style from the fields, fills `layout` and can shrink the font;
 * GetUpperLeftTextCorner then relies on the size of that layout. Preferred sizes use a second
 * layout, so that measuring doesn't disturb the arranged one. LateUpdate compares style and text
 * with the stored ones to notify listeners.
 */
#include "engine/canvas/Text.h"

#include <hb.h>

#include <algorithm>
#include <string_view>

namespace brawl::engine {

/// Returns whether the game's language is Arabic, Persian, Hebrew or Urdu. Mods can add these languages.
static bool IsLanguageRightToLeft() {
    // HarfBuzz returns null instead of a string for an invalid language, and a string_view can't
    // be built from null.
    if (!Font::get_language()) return false;
    const std::string_view code = std::string_view(hb_language_to_string(Font::get_language())).substr(0, 2);
    return code == "ar" || code == "fa" || code == "he" || code == "ur";
}

TextStyle Text::MakeStyle(float maxLineWidth) const {
    TextStyle style;
    style.font = font;
    style.size = fontSize;
    style.bold = bold;
    style.alignment = alignment;
    style.width = maxLineWidth;
    style.lineSpacing = lineSpacing;
    style.supportsTags = richText;
    style.supportsOnlyColorTags = onlyColors;
    // Some sentences may not be translated, so their direction depends on the first letter.
    const bool followsFirstLetter = direction == ReadingDirection::LeftToRight && IsLanguageRightToLeft();
    style.direction = followsFirstLetter ? ReadingDirection::FromFirstLetter : direction;
    return style;
}

void Text::CopyTextToLayout(TextLayout& targetLayout, const TextStyle& style) const {
    // Without the cast, the bytes of non-ASCII letters in UTF-8 would be negative where char is
    // signed, and would count as control characters.
    auto isControl = [](char byte) { return static_cast<unsigned char>(byte) < ' ' || byte == 0x7f; };
    if (!singleLine || std::none_of(text.begin(), text.end(), isControl)) {
        targetLayout.SetText(text, style);
        return;
    }
    std::string line = text;
    std::replace_if(line.begin(), line.end(), isControl, ' ');
    targetLayout.SetText(line, style);
}

Vector2 Text::get_preferredSize() const {
    Ref<Rectangle> rectangle = get_rectangle();
    // Measures with the full `fontSize`, even if `shrinksToFit` is set. The width 0 stands for
    // unwrapped lines.
    CopyTextToLayout(measuringLayout, MakeStyle(wraps && rectangle ? rectangle->get_width() : 0));
    return measuringLayout.get_size();
}

void Text::ArrangeText(const Rect& rect) const {
    TextStyle style = MakeStyle(wraps ? rect.width : 0);
    CopyTextToLayout(layout, style);
    if (!shrinksToFit) return;
    auto isTooLarge = [&] {
        Vector2 size = layout.get_size();
        // Words may be broken if the text is already much smaller than `fontSize`, because a word may be extremely
        // long.
        bool cutsWords = layout.get_splitsWords() && style.size > fontSize * 0.6f;
        return size.x > rect.width || size.y > rect.height || cutsWords;
    };
    // Each try takes off 10 %, but stops at 6. A size of 12 gets there on the seventh try, while
    // 24 only comes down to about 6.8 after all twelve. A text that is still too large keeps the
    // last size.
    for (int tries = 0; tries < 12 && isTooLarge() && style.size > 6; ++tries) {
        style.size = std::max(6.f, style.size * 0.9f);
        CopyTextToLayout(layout, style);
    }
}

void Text::LateUpdate() {
    if (onLayoutChanged.get_empty()) return;
    TextStyle style = MakeStyle(get_rectangle()->get_width());
    if (style == lastStyle && text == lastText) return;
    // Stored before the call, so a style change made by a listener is reported in the next frame.
    // The first difference is only recorded, because no earlier layout exists.
    lastStyle = style;
    if (hasLastLayout) onLayoutChanged();
    hasLastLayout = true;
    lastText = text;  // after the call, in which a listener may change the text
}

int Text::get_lineCount() const { return get_layout().get_lineCount(); }

const TextLayout& Text::get_layout() const {
    ArrangeText(get_rectangle()->get_rect());
    return layout;
}

Vector2 Text::get_layoutOrigin() const {
    Rect rect = get_rectangle()->get_rect();
    ArrangeText(rect);
    return GetUpperLeftTextCorner(rect);
}

Vector2 Text::GetUpperLeftTextCorner(const Rect& rect) const {
    Vector2 size = layout.get_size();
    // An unwrapped text of width 80 in a rectangle of width 200 has 120 left, so centering moves
    // it by 60. A wrapped text starts at the left edge, and its style carries the alignment.
    float remainingWidth = wraps ? 0 : rect.width - size.x, remainingHeight = rect.height - size.y;
    float fractionX = alignment == TextAlignment::Left ? 0 : alignment == TextAlignment::Center ? 0.5f : 1;
    float fractionY = verticalAlignment == VerticalAlignment::Top      ? 0
                      : verticalAlignment == VerticalAlignment::Middle ? 0.5f
                                                                       : 1;
    // The y axis points up, so the text hangs down from the upper edge at `rect.y + rect.height`.
    return {rect.x + remainingWidth * fractionX, rect.y + rect.height - remainingHeight * fractionY};
}

void Text::Paint(const PaintContext& context) const {
    if (text.empty()) return;
    ArrangeText(context.rect);
    TextLayout::TextBrush brush;
    brush.origin = context.ToPixelPosition(GetUpperLeftTextCorner(context.rect));
    brush.right = context.right;
    brush.up = context.up;
    brush.color = color;
    brush.tint = context.Apply(Color());
    // The shadow and the outline fade together with the text color.
    brush.shadowColor.a *= color.a;
    brush.outline = outline * context.get_unit();
    brush.outlineColor = outlineColor;
    brush.outlineColor.a *= color.a;
    brush.shadowOffset = shadow * context.get_unit();
    layout.Paint(context.painter, brush);
}

}  // namespace brawl::engine
