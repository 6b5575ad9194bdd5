#include "engine/render/TextLayout.h"

#include <fribidi.h>
#include <hb.h>

#include <algorithm>
#include <charconv>
#include <numeric>
#include <span>
#include <tuple>

#include "engine/render/Material.h"

namespace brawl::engine {

struct TextLayout::Run {
    size_t begin, end;  // byte indexes in the text
    Ref<Font> font;
    float size;
    Color color;
    bool isColored, bold, italic;
    bool isBreak = false;  // this is a line break
};

namespace {

constexpr unsigned kNoGlyph = ~0u;
// Width that is added to the outline of bold characters, as a fraction of the font size. The fonts for other writing
// systems get less, because the gaps of some Korean, Chinese and Japanese characters would disappear.
constexpr float kBoldness = 0.022f, kBoldnessOfOtherFonts = 0.008f;
constexpr float kSlant = 0.2f;  // how far italic characters lean to the right, per unit of their height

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

// Returns whether a line can be wrapped before this character even if there is no space. This is allowed for Chinese
// and Japanese characters, but not for commas, closing brackets and the like. Korean words are separated by spaces.
bool CanWrapBefore(const std::string& text, size_t index) {
    size_t length;
    uint32_t character = DecodeCharacter(text, index, length);
    constexpr std::u32string_view kNeverFirst = U"、。，！？；：）」』】》〉々ー";
    const bool isKorean = character >= 0xac00 && character < 0xd7b0;
    return character >= 0x2e80 && character < 0xff60 && !isKorean && kNeverFirst.find(character) == kNeverFirst.npos;
}

// Returns whether a line can be wrapped after this space. French texts also have spaces inside quotation marks and
// before some punctuation marks, which would otherwise stand alone on the next line.
bool CanWrapAfterSpace(std::string_view text, size_t index) {
    const std::string_view following = text.substr(index + 1);
    const bool isBeforePunctuation = !following.empty() && std::string_view("!?:;").find(following[0]) != text.npos;
    return !isBeforePunctuation && !following.starts_with("»") && !text.substr(0, index).ends_with("«");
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

// Returns whether a character is read from right to left, like Arabic and Hebrew letters. All of them follow U+0590.
bool IsRightToLeftLetter(uint32_t character) {
    return character >= 0x590 && FRIBIDI_IS_RTL(fribidi_get_bidi_type(character));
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

bool TextLayout::SetText(const std::string& newText, const TextStyle& newStyle) {
    if (isArranged && text == newText && style == newStyle && language == Font::get_language()) return false;
    isArranged = true;
    language = Font::get_language();
    text = newText;
    style = newStyle;

    Ref<Font> defaultFont = style.font ? style.font : Font::get_default();
    std::vector<Run> runs;
    bool hasRightToLeftParts = style.direction == ReadingDirection::RightToLeft;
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
        hasRightToLeftParts |= IsRightToLeftLetter(character[0]);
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
        Run* last = runs.empty() ? nullptr : &runs.back();
        if (last && last->end == begin && !last->isBreak && !run.isBreak && last->font == font &&
            last->size == run.size && last->color == run.color && last->isColored == run.isColored &&
            last->bold == run.bold && last->italic == run.italic)
            last->end = run.end;
        else
            runs.push_back(run);
    }
    directionLevels.clear();
    isRightToLeft = false;
    if (hasRightToLeftParts) {
        FindDirectionLevels(runs);
        SplitRunsByDirection(runs);
    }
    ConvertTextToGlyphs(text, runs);
    WrapLines();
    if (!directionLevels.empty())
        for (Line& line : lines) ReverseRightToLeftParts(line);
    return true;
}

/// Determines the reading direction of each character with the Unicode Bidirectional Algorithm.
void TextLayout::FindDirectionLevels(const std::vector<Run>& runs) {
    // The algorithm ignores the type BN. Use it for tags and for all but the first byte of each character. Also ignore
    // invisible characters, because some of them would reverse the words behind a player's name.
    std::vector<FriBidiCharType> types(text.size(), FRIBIDI_TYPE_BN);
    std::vector<FriBidiBracketType> brackets(text.size(), FRIBIDI_NO_BRACKET);
    for (const Run& run : runs)
        for (size_t i = run.begin, length; i < run.end; i += length) {
            const uint32_t character = DecodeCharacter(text, i, length);
            if (IsInvisible(character)) continue;
            types[i] = fribidi_get_bidi_type(character);
            brackets[i] = fribidi_get_bracket(character);
        }
    const FriBidiParType wantedDirection = style.direction == ReadingDirection::LeftToRight   ? FRIBIDI_PAR_LTR
                                           : style.direction == ReadingDirection::RightToLeft ? FRIBIDI_PAR_RTL
                                                                                              : FRIBIDI_PAR_ON;
    directionLevels.resize(text.size());
    for (size_t begin = 0, end; begin < text.size(); begin = end) {
        end = std::min(text.find('\n', begin), text.size() - 1) + 1;
        FriBidiParType direction = wantedDirection;  // replaced by the real direction of the paragraph
        if (!fribidi_get_par_embedding_levels_ex(&types[begin], &brackets[begin], static_cast<int>(end - begin),
                                                 &direction, &directionLevels[begin]))
            throw std::bad_alloc();
        if (begin == 0) isRightToLeft = FRIBIDI_IS_RTL(direction);
    }
    // Ignored bytes belong to the character before them.
    for (size_t i = 1; i < text.size(); ++i)
        if (types[i] == FRIBIDI_TYPE_BN) directionLevels[i] = directionLevels[i - 1];
}

/// Splits runs where the direction changes, because a font can draw only one direction at a time.
void TextLayout::SplitRunsByDirection(std::vector<Run>& runs) const {
    std::vector<Run> parts;
    for (const Run& run : runs)
        for (size_t i = run.begin; i < run.end; ++i) {
            if (i == run.begin || directionLevels[i] != directionLevels[i - 1]) {
                parts.push_back(run);
                parts.back().begin = i;
            }
            parts.back().end = i + 1;
        }
    runs = std::move(parts);
}

void TextLayout::ConvertTextToGlyphs(const std::string& newText, const std::vector<Run>& styledRuns) {
    static hb_buffer_t* buffer = hb_buffer_create();
    characters.clear();
    for (const Run& run : styledRuns) {
        Character character{run.font,      kNoGlyph, {},         0,    run.size, run.color,
                            run.isColored, run.bold, run.italic, true, run.begin};
        if (run.isBreak) {
            characters.push_back(character);
            continue;
        }
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, newText.data(), static_cast<int>(newText.size()), static_cast<unsigned>(run.begin),
                           static_cast<int>(run.end - run.begin));
        if (language) hb_buffer_set_language(buffer, language);
        const bool isReversed = IsRightToLeft(run.begin);
        hb_buffer_set_direction(buffer, isReversed ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(run.font->get_shaper(), buffer, nullptr, 0);
        if (isReversed) hb_buffer_reverse(buffer);  // back to reading order, in which lines are wrapped
        unsigned count;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* glyphPositions = hb_buffer_get_glyph_positions(buffer, nullptr);
        for (unsigned i = 0; i < count; ++i) {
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
            pen += c.advance;
            if (!c.isSpace) width = pen;
        }
        if (height == 0) {
            height = font->get_lineHeight() * style.size;
            ascent = font->get_ascent() * style.size;
        }
        pen = 0;
        for (size_t i = first; i < end; ++i) {
            Character& c = characters[i];
            c.position = {pen + c.position.x, c.position.y - top - ascent};
            pen += c.advance;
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
        const bool canWrap = i > first && (characters[i - 1].isSpace ? CanWrapAfterSpace(text, characters[i - 1].index)
                                                                     : CanWrapBefore(text, c.index));
        if (canWrap) lastBreak = i;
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

/// Reverses the parts of a line that are read from right to left. Before, all characters follow each other from left to
/// right.
void TextLayout::ReverseRightToLeftParts(Line& line) {
    if (line.count == 0) return;
    const std::span<Character> lineCharacters(&characters[line.first], line.count);
    std::vector<int8_t> levels;
    for (const Character& c : lineCharacters) levels.push_back(directionLevels[c.index]);
    const bool hasFixedDirection = style.direction != ReadingDirection::FromFirstLetter;
    const int8_t lineLevel = hasFixedDirection ? isRightToLeft : std::ranges::min(levels);
    line.isRightToLeft = lineLevel % 2 == 1;
    // Put spaces at the end of the line behind its text. Otherwise they could be between two words.
    for (size_t i = line.count; i > 0 && lineCharacters[i - 1].isSpace; --i)
        levels[i - 1] = directionLevels[lineCharacters[i - 1].index] = lineLevel;

    std::vector<int> order(line.count);  // indexes of the characters from left to right
    std::iota(order.begin(), order.end(), 0);
    const std::vector<FriBidiCharType> types(line.count, FRIBIDI_TYPE_ON);
    std::ignore = fribidi_reorder_line(0, types.data(), static_cast<int>(line.count), 0, FRIBIDI_PAR_ON, levels.data(),
                                       nullptr, order.data());
    float pen = 0;
    for (Character& c : lineCharacters) {
        c.position.x -= pen;
        pen += c.advance;
    }
    // Put spaces at the end of a line outside of its area, like in other languages. In a text without a maximum width,
    // they stay inside, because the text cursor would leave a text field otherwise.
    pen = line.isRightToLeft && style.width > 0 ? line.width - pen : 0;
    for (int i : order) {
        lineCharacters[i].position.x += pen;
        pen += lineCharacters[i].advance;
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
    const Font* defaultFont = Font::get_default().get();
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
            const float boldness = !c.bold ? 0 : c.font == defaultFont ? kBoldness : kBoldnessOfOtherFonts;
            shapeStyle.outline = std::min(outlineWidth + boldness * c.size * unit, maxOutline);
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

std::pair<float, float> TextLayout::GetHorizontalRange(size_t beginIndex, size_t endIndex) const {
    float left = GetCursorPosition(beginIndex).x;
    if (directionLevels.empty()) return {left, GetCursorPosition(endIndex).x};
    float right = left;
    for (const Character& c : characters)
        if (c.index >= beginIndex && c.index < endIndex) {
            left = std::min(left, c.position.x);
            right = std::max(right, c.position.x + c.advance);
        }
    return {left, right};
}

Vector2 TextLayout::GetCursorPosition(size_t byteIndex) const {
    for (const Line& line : lines) {
        bool isLast = &line == &lines.back();
        for (size_t i = line.first; i < line.first + line.count; ++i)
            if (characters[i].index >= byteIndex) return {GetStart(characters[i]), -line.top};
        if (!isLast) continue;
        if (line.count == 0) return {line.left, -line.top};
        return {GetEnd(characters[line.first + line.count - 1]), -line.top};
    }
    return {};
}

size_t TextLayout::FindCursorIndex(Vector2 position) const {
    for (const Line& line : lines) {
        if (-position.y > line.top + line.height && &line != &lines.back()) continue;
        if (!directionLevels.empty()) return FindNearestCursorIndex(line, position.x);
        for (size_t i = line.first; i < line.first + line.count; ++i) {
            const Character& c = characters[i];
            if (c.glyph == kNoGlyph || position.x < c.position.x + c.advance / 2) return c.index;
        }
        return line.endIndex;
    }
    return 0;
}

/// Compares all positions of the text cursor in a line, because they aren't sorted if the reading direction changes.
size_t TextLayout::FindNearestCursorIndex(const Line& line, float x) const {
    const bool isBehindLine = line.isRightToLeft ? x < line.left : x > line.left + line.width;
    if (line.count == 0 || isBehindLine) return line.endIndex;
    size_t nearest = line.endIndex;
    float distance = std::abs(x - GetEnd(characters[line.first + line.count - 1]));
    for (size_t i = line.first; i < line.first + line.count; ++i) {
        const float newDistance = std::abs(x - GetCursorPosition(characters[i].index).x);
        if (newDistance >= distance) continue;
        nearest = characters[i].index;
        distance = newDistance;
    }
    return nearest;
}

}  // namespace brawl::engine
