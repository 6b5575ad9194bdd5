#pragma once
#include <string>
#include <vector>

#include "engine/render/Font.h"
#include "engine/render/Painter.h"

namespace brawl::engine {

enum class SCRIPT TextAlignment { Left, Centre, Right };

struct TextStyle {
    Ref<Font> font;  ///< empty = the default one
    float size = 24;
    bool bold = false;
    TextAlignment alignment = TextAlignment::Left;
    float width = 0;  ///< lines are broken to fit; 0 = only where the text says so
    float lineSpacing = 1;
    /// Obey <color=#rrggbb>, <size=30>, <b> and <i> with their closing tags.
    bool rich = true;
    bool onlyColors = false;  ///< of these the first alone
    bool operator==(const TextStyle&) const = default;
};

/// Text brought into lines. Lengths are in the units of the style's size; the text hangs below its origin, the upper
/// left corner.
class TextLayout {
public:
    /// Does nothing when neither text nor style changed. True when it did.
    bool Set(const std::string& text, const TextStyle& style);

    Vector2 get_size() const { return size; }
    int get_lineCount() const { return static_cast<int>(lines.size()); }
    bool get_empty() const { return characters.empty(); }
    /// Whether a word was longer than its line.
    bool get_cutsWords() const { return cutsWords; }

    struct Brush {
        Vector2 origin;       ///< upper left corner, in pixels
        Vector2 right{1, 0};  ///< one unit of the text, in pixels
        Vector2 up{0, 1};
        Color color;  ///< of text without a colour of its own
        Color tint;   ///< factor of all colours
        Color outlineColor{0, 0, 0, 1};
        float outline = 0;     ///< pixels
        Vector2 shadowOffset;  ///< pixels; none when zero
        Color shadowColor{0, 0, 0, 0.4f};
    };
    void Paint(Painter& painter, const Brush& brush) const;

    /// Where the writing mark stands before the byte `index` of the text: its upper end.
    Vector2 GetCaret(size_t index) const;
    /// The byte of the text nearest to a place.
    size_t FindCharacter(Vector2 place) const;

private:
    struct Character {
        Ref<Font> font;
        unsigned glyph;
        Vector2 place;  // the pen's, on the base line
        float advance, size;
        Color color;
        bool isColored, bold, italic, isSpace;
        size_t index;  // in the text
    };
    struct Line {
        size_t first, count;
        float top, height, left, width;
        size_t endIndex;  // in the text
    };
    struct Run;

    void Shape(const std::string& text, const std::vector<Run>& runs);
    void BreakLines();
    void PaintPass(Painter& painter, const Brush& brush, Vector2 offset, const Color* only, float outline) const;
    bool IsSeen(const Line& line, const Painter& painter, const Brush& brush) const;

    std::string text;
    TextStyle style;
    const hb_language_impl_t* language = nullptr;
    std::vector<Character> characters;
    std::vector<Line> lines;
    Vector2 size;
    bool laidOut = false, cutsWords = false;
};

}  // namespace brawl::engine
