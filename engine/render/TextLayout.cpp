#include "engine/render/TextLayout.h"

#include <hb.h>

#include <algorithm>
#include <charconv>

#include "engine/render/Material.h"

namespace brawl::engine {

struct TextLayout::Run {
    size_t begin, end;  // byte indexes in the text
    Ref<Font> font;
    float size;
    Color color;
    bool isColored, bold, italic;
    bool isBreak = false;    // this is a line break
    int directionLevel = 0;  // see TextDirection.h
};

namespace {

constexpr unsigned kNoGlyph = ~0u;
constexpr float kBoldness = 0.022f;  // added to the outline of bold characters, as a fraction of the font size
constexpr float kSlant = 0.2f;       // how far italic characters lean to the right, per unit of their height

uint32_t DecodeCharacter(const std::string& text, size_t index, size_t& length) {
    auto byte = [&](size_t i) { return index + i < text.size() ? static_cast<unsigned char>(text[index + i]) : 0u; };
    uint32_t first = byte(0);
    length = first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
    length = std::min(length, text.size() - index);
    switch (length) {
        case 1: return first;
        case 2: return (first & 31) << 6 | (byte(1) & 63);
        case 3: return (first & 15) << 12 | (byte(1) & 63) << 6 | (byte(2) & 63);
        default: return (first & 7) << 18 | (byte(1) & 63) << 12 | (byte(2) & 63) << 6 | (byte(3) & 63);
    }
}

constexpr uint32_t kZeroWidthSpace = 0x200b;  // separates words in languages without visible spaces

// Returns whether a line can be wrapped before this character even if there is no space. This is allowed for Chinese,
// Japanese and Korean characters, but not for commas, closing brackets and the like.
bool CanWrapBefore(const std::string& text, size_t index) {
    size_t length;
    uint32_t character = DecodeCharacter(text, index, length);
    constexpr std::u32string_view kNeverFirst = U"、。，！？；：）」』】》〉々ー";
    return character >= 0x2e80 && character < 0xff60 && kNeverFirst.find(character) == kNeverFirst.npos;
}

// Returns whether a character is never drawn itself, and only influences the characters beside it.
bool IsInvisible(uint32_t character) {
    return (character >= 0xfe00 && character < 0xfe10) ||
           hb_unicode_general_category(hb_unicode_funcs_get_default(), character) == HB_UNICODE_GENERAL_CATEGORY_FORMAT;
}

bool IsAccent(uint32_t character) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
        case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK: return true;
        default: return false;
    }
}

// Returns the character at `index` with its accents, because one font must draw all of them. Moves `index` to the next
// character.
std::u32string ReadCharacterWithAccents(const std::string& text, size_t& index) {
    size_t length;
    std::u32string character{DecodeCharacter(text, index, length)};
    index += length;
    while (index < text.size()) {
        uint32_t next = DecodeCharacter(text, index, length);
        bool isInvisible = IsInvisible(next);
        if (!isInvisible && !IsAccent(next)) break;
        if (!isInvisible) character.push_back(next);
        index += length;
    }
    return character;
}

bool IsSpace(const std::string& text, size_t index) {
    size_t length;
    uint32_t character = DecodeCharacter(text, index, length);
    return character <= ' ' || character == kZeroWidthSpace;
}

struct Format {
    float size;
    bool bold;
    bool italic = false, isColored = false;
    Color color = {};
};

// Applies a tag such as `color=#ff0000` or `/b` to the following text. Returns false if the tag isn't supported, so
// that it is displayed as text.
bool ApplyTag(std::string_view tag, bool onlyColors, std::vector<Format>& formats,
              std::vector<std::string_view>& openTags) {
    if (tag.starts_with('/')) {
        if (openTags.empty() || openTags.back() != tag.substr(1)) return false;
        openTags.pop_back();
        formats.pop_back();
        return true;
    }
    Format next = formats.back();
    std::string_view name = tag.substr(0, tag.find('='));
    std::string_view value = name.size() < tag.size() ? tag.substr(name.size() + 1) : std::string_view();
    if (onlyColors && name != "color") return false;
    if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    if (name == "b" && value.empty())
        next.bold = true;
    else if (name == "i" && value.empty())
        next.italic = true;
    else if (name == "size") {
        int size = 0;
        if (std::from_chars(value.data(), value.data() + value.size(), size).ec != std::errc() || size <= 0)
            return false;
        next.size = static_cast<float>(size);
    } else if (name == "color" && ParseColor(value, next.color))
        next.isColored = true;
    else
        return false;
    openTags.push_back(name);
    formats.push_back(next);
    return true;
}

}  // namespace

/// Joins neighboring runs that look the same, because the font must know which characters are beside each other.
std::vector<TextLayout::Run> TextLayout::JoinSimilarRuns(const std::vector<Run>& runs) {
    std::vector<Run> joined;
    for (const Run& run : runs) {
        Run* last = joined.empty() ? nullptr : &joined.back();
        if (last && last->end == run.begin && !last->isBreak && !run.isBreak && last->font == run.font &&
            last->size == run.size && last->color == run.color && last->isColored == run.isColored &&
            last->bold == run.bold && last->italic == run.italic && last->directionLevel == run.directionLevel)
            last->end = run.end;
        else
            joined.push_back(run);
    }
    return joined;
}

bool TextLayout::SetText(const std::string& newText, const TextStyle& newStyle) {
    if (isArranged && text == newText && style == newStyle && language == Font::get_language()) return false;
    isArranged = true;
    language = Font::get_language();
    text = newText;
    style = newStyle;

    Ref<Font> defaultFont = style.font ? style.font : Font::get_default();
    std::vector<Run> runs;  // one for each character
    std::u32string baseCharacters;
    std::vector<Format> formats{{style.size, style.bold}};
    std::vector<std::string_view> openTags;
    for (size_t i = 0; i < text.size();) {
        if (style.supportsTags && text[i] == '<') {
            size_t end = text.find('>', i);
            std::string_view tag = std::string_view(text).substr(i + 1, end - i - 1);
            if (end != std::string::npos && ApplyTag(tag, style.supportsOnlyColorTags, formats, openTags)) {
                i = end + 1;
                continue;
            }
        }
        size_t begin = i;
        std::u32string character = ReadCharacterWithAccents(text, i);
        const Format& current = formats.back();
        Ref<Font> font = character[0] < ' ' ? defaultFont : defaultFont->FindFontFor(character);
        Run run{begin,
                i,
                font,
                current.size,
                current.color,
                current.isColored,
                current.bold,
                current.italic,
                character[0] == '\n'};
        runs.push_back(run);
        baseCharacters += character[0];
    }
    const std::vector<int> directionLevels = FindDirectionLevels(baseCharacters);
    for (size_t i = 0; i < runs.size(); ++i) runs[i].directionLevel = directionLevels[i];
    ConvertTextToGlyphs(text, JoinSimilarRuns(runs));
    WrapLines();
    return true;
}

void TextLayout::ConvertTextToGlyphs(const std::string& newText, const std::vector<Run>& styledRuns) {
    static hb_buffer_t* buffer = hb_buffer_create();
    characters.clear();
    for (const Run& run : styledRuns) {
        Character character{run.font,      kNoGlyph, {},         0,    run.size,  run.color,
                            run.isColored, run.bold, run.italic, true, run.begin, run.directionLevel};
        if (run.isBreak) {
            characters.push_back(character);
            continue;
        }
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, newText.data(), static_cast<int>(newText.size()), static_cast<unsigned>(run.begin),
                           static_cast<int>(run.end - run.begin));
        if (language) hb_buffer_set_language(buffer, language);
        const bool isRightToLeft = IsRightToLeft(run.directionLevel);
        hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(run.font->get_shaper(), buffer, nullptr, 0);
        unsigned count;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* glyphPositions = hb_buffer_get_glyph_positions(buffer, nullptr);
        for (unsigned drawn = 0; drawn < count; ++drawn) {
            const unsigned i = isRightToLeft ? count - 1 - drawn : drawn;  // lines are wrapped in reading order
            character.glyph = glyphs[i].codepoint;
            character.index = glyphs[i].cluster;
            character.isSpace = IsSpace(newText, character.index);
            character.advance = glyphPositions[i].x_advance / 65536.f * run.size;
            character.position = {glyphPositions[i].x_offset / 65536.f * run.size,
                                  glyphPositions[i].y_offset / 65536.f * run.size};
            characters.push_back(character);
        }
    }
}

/// Returns the characters of a line in the order in which they are drawn.
std::vector<TextLayout::Character*> TextLayout::SortFromLeftToRight(size_t first, size_t end) {
    size_t textEnd = end;
    while (textEnd > first && characters[textEnd - 1].isSpace) --textEnd;
    int lowest = textEnd > first ? characters[first].directionLevel : 0, highest = lowest;
    for (size_t i = first; i < textEnd; ++i) {
        lowest = std::min(lowest, characters[i].directionLevel);
        highest = std::max(highest, characters[i].directionLevel);
    }
    std::vector<Character*> sorted;
    for (size_t i = first; i < end; ++i) {
        if (i >= textEnd) characters[i].directionLevel = lowest;  // the spaces at the end of a line follow its text
        sorted.push_back(&characters[i]);
    }
    for (int level = highest; level > 0; --level) {
        auto isHigher = [&](const Character* c) { return c->directionLevel >= level; };
        for (auto part = sorted.begin(); part != sorted.end();) {
            part = std::find_if(part, sorted.end(), isHigher);
            const auto partEnd = std::find_if_not(part, sorted.end(), isHigher);
            std::reverse(part, partEnd);
            part = partEnd;
        }
    }
    return sorted;
}

void TextLayout::WrapLines() {
    lines.clear();
    size = {};
    splitsWords = false;
    size_t first = 0;
    float top = 0;
    auto finishLine = [&](size_t end, size_t endIndex) {
        Ref<Font> font = style.font ? style.font : Font::get_default();
        float height = 0, ascent = 0, width = 0, pen = 0;
        for (size_t i = first; i < end; ++i) {
            const Character& c = characters[i];
            height = std::max(height, c.font->get_lineHeight() * c.size);
            ascent = std::max(ascent, c.font->get_ascent() * c.size);
        }
        if (height == 0) {
            height = font->get_lineHeight() * style.size;
            ascent = font->get_ascent() * style.size;
        }
        const std::vector<Character*> sorted = SortFromLeftToRight(first, end);
        // The spaces at the end of a line take no space. In Arabic and Hebrew lines, they are on the left of the text.
        for (size_t i = 0; i < sorted.size() && sorted[i]->isSpace && IsRightToLeft(sorted[i]->directionLevel); ++i)
            pen -= sorted[i]->advance;
        for (Character* c : sorted) {
            c->position = {pen + c->position.x, c->position.y - top - ascent};
            pen += c->advance;
            if (!c->isSpace) width = pen;
        }
        lines.push_back({first, end - first, top, height, 0, width, endIndex});
        size.x = std::max(size.x, width);
        top += height * style.lineSpacing;
        size.y = top - height * (style.lineSpacing - 1);
        first = end;
    };

    float width = 0;
    size_t lastBreak = 0;  // index of the last character before which the line can be wrapped
    for (size_t i = 0; i < characters.size(); ++i) {
        const Character& c = characters[i];
        if (c.glyph == kNoGlyph) {
            finishLine(i + 1, c.index);
            width = 0;
            lastBreak = i + 1;
            continue;
        }
        if (i > first && (characters[i - 1].isSpace || CanWrapBefore(text, c.index))) lastBreak = i;
        width += c.advance;
        if (style.width > 0 && width > style.width + 0.01f && !c.isSpace && i > first) {
            bool splitsWord = lastBreak <= first;  // a single word is longer than the line
            size_t end = splitsWord ? i : lastBreak;
            splitsWords |= splitsWord;
            finishLine(end, characters[end].index);
            width = 0;
            for (size_t k = end; k <= i; ++k) width += characters[k].advance;
        }
    }
    finishLine(characters.size(), text.size());

    float lineWidth = style.width > 0 ? style.width : size.x;
    for (Line& line : lines) {
        float freeSpaceOnLeft = style.alignment == TextAlignment::Left     ? 0
                                : style.alignment == TextAlignment::Center ? 0.5f
                                                                           : 1;
        line.left = (lineWidth - line.width) * freeSpaceOnLeft;
        for (size_t i = 0; i < line.count; ++i) characters[line.first + i].position.x += line.left;
    }
}

void TextLayout::Paint(Painter& painter, const TextBrush& brush) const {
    bool shadow = brush.shadowOffset != Vector2() && brush.shadowColor.a > 0;
    if (shadow) PaintCharacters(painter, brush, brush.shadowOffset, &brush.shadowColor, brush.outline);
    if (brush.outline > 0) PaintCharacters(painter, brush, {}, &brush.outlineColor, brush.outline);
    PaintCharacters(painter, brush, {}, nullptr, 0);
}

void TextLayout::PaintCharacters(Painter& painter, const TextBrush& brush, Vector2 offset, const Color* singleColor,
                                 float outlineWidth) const {
    float unit = brush.up.get_magnitude();
    for (const Line& line : lines) {
        if (!IsLineVisible(line, painter, brush)) continue;
        for (size_t i = line.first; i < line.first + line.count; ++i) {
            const Character& c = characters[i];
            if (c.glyph == kNoGlyph || c.isSpace) continue;
            const Font::Glyph& glyph = c.font->GetGlyph(c.glyph);
            if (!glyph.texture) continue;
            ShapeStyle shapeStyle;
            shapeStyle.color = (singleColor ? *singleColor : c.isColored ? c.color : brush.color) * brush.tint;
            shapeStyle.outlineColor = shapeStyle.color;
            float range = Font::get_distanceRange() * c.size * unit;
            float maxOutline = std::max(0.f, range / 2 - 1);  // the font texture contains no greater distances
            shapeStyle.outline = std::min(outlineWidth + (c.bold ? kBoldness * c.size * unit : 0), maxOutline);
            Vector2 half(glyph.bounds.width * c.size / 2, glyph.bounds.height * c.size / 2);
            Vector2 middle(c.position.x + glyph.bounds.x * c.size + half.x,
                           c.position.y + glyph.bounds.y * c.size + half.y);
            if (c.italic) middle.x += (middle.y - c.position.y) * kSlant;
            RotatedRect frame{brush.origin + offset + brush.right * middle.x + brush.up * middle.y,
                              brush.right * half.x, brush.up * half.y};
            if (c.italic) frame.up += brush.right * (half.y * kSlant);
            painter.DrawGlyph(frame, glyph.texture, glyph.textureArea, range, shapeStyle);
        }
    }
}

// Returns whether a line is visible inside the clip rectangle. Hidden lines aren't drawn, and their characters needn't
// be rendered into the font texture.
bool TextLayout::IsLineVisible(const Line& line, const Painter& painter, const TextBrush& brush) const {
    Vector2 half(line.width / 2, line.height / 2);
    RotatedRect frame{brush.origin + brush.right * (line.left + half.x) - brush.up * (line.top + half.y),
                      brush.right * half.x, brush.up * half.y};
    // Enlarge the line, because accents, italic characters, outlines and shadows extend beyond it.
    return painter.IsVisible(frame, line.height * brush.up.get_magnitude() + brush.shadowOffset.get_magnitude());
}

float TextLayout::GetWidth(size_t beginIndex, size_t endIndex) const {
    float width = 0;
    for (const Character& c : characters)
        if (c.index >= beginIndex && c.index < endIndex) width += c.advance;
    return width;
}

bool TextLayout::get_isRightToLeft() const {
    return std::ranges::all_of(characters, [](const Character& c) { return c.directionLevel > 0; });
}

Vector2 TextLayout::GetCursorPosition(size_t byteIndex) const {
    for (const Line& line : lines) {
        bool isLast = &line == &lines.back();
        for (size_t i = line.first; i < line.first + line.count; ++i)
            if (characters[i].index >= byteIndex) return {characters[i].get_start(), -line.top};
        if (!isLast) continue;
        if (line.count == 0) return {line.left, -line.top};
        return {characters[line.first + line.count - 1].get_end(), -line.top};
    }
    return {};
}

size_t TextLayout::FindCursorIndex(Vector2 position) const {
    for (const Line& line : lines) {
        if (-position.y > line.top + line.height && &line != &lines.back()) continue;
        if (line.count == 0) return line.endIndex;
        size_t nearest = line.endIndex;
        float distance = std::abs(position.x - characters[line.first + line.count - 1].get_end());
        for (size_t i = line.first; i < line.first + line.count; ++i) {
            const Character& c = characters[i];
            if (std::abs(position.x - c.get_start()) >= distance) continue;
            nearest = c.index;
            distance = std::abs(position.x - c.get_start());
        }
        return nearest;
    }
    return 0;
}

}  // namespace brawl::engine
