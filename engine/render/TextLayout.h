#pragma once
#include <string>
#include <utility>
#include <vector>

#include "engine/render/Font.h"
#include "engine/render/Painter.h"

namespace brawl::engine {

enum class SCRIPT TextAlignment { Left, Center, Right };
enum class ReadingDirection { FromFirstLetter, LeftToRight, RightToLeft };

struct TextStyle {
    Ref<Font> font;  ///< empty: the default font
    float size = 24;
    bool bold = false;
    TextAlignment alignment = TextAlignment::Left;
    float width = 0;  ///< maximum width of a line; longer lines are wrapped. 0: no limit
    float lineSpacing = 1;
    /// If true, the tags <color=#rrggbb>, <size=30>, <b> and <i> change the text until their closing tag.
    bool supportsTags = true;
    bool supportsOnlyColorTags = false;  ///< true: the other tags are displayed as text
    ReadingDirection direction = ReadingDirection::FromFirstLetter;
    bool operator==(const TextStyle&) const = default;
};

/// Arranges a text in lines and draws it. Lengths have the same unit as the font size. The origin is the upper left
/// corner of the text, and the y axis points up.
class TextLayout {
public:
    /// Arranges a new text. Returns false if this wasn't necessary, because neither the text nor the style has changed.
    bool SetText(const std::string& newText, const TextStyle& newStyle);

    Vector2 get_size() const { return size; }
    int get_lineCount() const { return static_cast<int>(lines.size()); }
    bool get_empty() const { return characters.empty(); }
    /// Returns whether a word had to be split because it was longer than a line.
    bool get_splitsWords() const { return splitsWords; }
    /// Returns whether the text is read from right to left, like Arabic and Hebrew. It can contain English words.
    bool get_isRightToLeft() const { return isRightToLeft; }

    struct TextBrush {
        Vector2 origin;       ///< upper left corner of the text, in pixels
        Vector2 right{1, 0};  ///< one unit of the text to the right, in pixels
        Vector2 up{0, 1};
        Color color;  ///< color of text without a <color> tag
        Color tint;   ///< factor for all colors
        Color outlineColor{0, 0, 0, 1};
        float outline = 0;     ///< width in pixels
        Vector2 shadowOffset;  ///< in pixels; zero: no shadow
        Color shadowColor{0, 0, 0, 0.4f};
    };
    void Paint(Painter& painter, const TextBrush& brush) const;

    /// Returns how much space the characters between two byte indexes take if they are in one line.
    float GetWidth(size_t beginIndex, size_t endIndex) const;
    /// Returns the left and the right end of the characters between two byte indexes. If the text mixes English with
    /// Arabic or Hebrew words, other characters can be between these ends, too.
    std::pair<float, float> GetHorizontalRange(size_t beginIndex, size_t endIndex) const;
    /// Returns the position of the text cursor before the byte with this index. The result is the upper end of the
    /// cursor.
    Vector2 GetCursorPosition(size_t byteIndex) const;
    /// Returns the byte index at which the text cursor must stand after a click at this position.
    size_t FindCursorIndex(Vector2 position) const;

private:
    struct Character {
        Ref<Font> font;
        unsigned glyph;
        Vector2 position;  // position of the pen on the baseline
        float advance, size;
        Color color;
        bool isColored, bold, italic, isSpace;
        size_t index;  // byte index in the text
    };
    struct Line {
        size_t first, count;
        float top, height, left, width;
        size_t endIndex;  // byte index in the text
        bool isRightToLeft = false;
    };
    struct Run;

    bool IsRightToLeft(size_t byteIndex) const {
        return !directionLevels.empty() && directionLevels[byteIndex] % 2 == 1;
    }
    /// Returns the horizontal position of the text cursor before a character.
    float GetStart(const Character& c) const { return c.position.x + (IsRightToLeft(c.index) ? c.advance : 0); }
    /// Returns the horizontal position of the text cursor behind a character.
    float GetEnd(const Character& c) const { return c.position.x + (IsRightToLeft(c.index) ? 0 : c.advance); }

    void FindDirectionLevels(const std::vector<Run>& runs);
    void SplitRunsByDirection(std::vector<Run>& runs) const;
    void ConvertTextToGlyphs(const std::string& newText, const std::vector<Run>& styledRuns);
    void WrapLines();
    void ReverseRightToLeftParts(Line& line);
    size_t FindNearestCursorIndex(const Line& line, float x) const;
    void PaintCharacters(Painter& painter, const TextBrush& brush, Vector2 offset, const Color* singleColor,
                         float outlineWidth) const;
    bool IsLineVisible(const Line& line, const Painter& painter, const TextBrush& brush) const;

    std::string text;
    TextStyle style;
    const hb_language_impl_t* language = nullptr;
    std::vector<Character> characters;  // in reading order
    std::vector<Line> lines;
    Vector2 size;
    bool isArranged = false, splitsWords = false;
    bool isRightToLeft = false;  // whether the first paragraph is read from right to left
    // The reading direction of each byte. Parts with an odd level are read from right to left. A part with a higher
    // level lies within a part with a lower one: an English word in a Hebrew sentence has level 2. The list is empty if
    // the whole text is read from left to right.
    std::vector<int8_t> directionLevels;
};

}  // namespace brawl::engine
