#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/render/TextLayout.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// Shows a text. With `richText`, the text can contain the tags <color=#ff0000>, <size=30>, <b> and <i>.
/// - For texts that other players wrote, set `onlyColors`, which allows only the color tag.
/// - For the names of players, set `singleLine` and disable `richText`.
class SCRIPT Text : public Graphic, public Sized {
public:
    enum class VerticalAlignment { Top, Middle, Bottom };

    SCRIPT std::string text;
    SCRIPT Ref<Font> font;  ///< the default font if empty
    SCRIPT float fontSize = 24;
    SCRIPT TextAlignment alignment = TextAlignment::Center;
    VerticalAlignment verticalAlignment = VerticalAlignment::Middle;
    SCRIPT bool richText = true;
    SCRIPT bool onlyColors = false;
    SCRIPT bool singleLine = false;  ///< replaces line breaks and other control characters by spaces
    bool bold = false;
    bool wraps = true;  ///< breaks lines at the width of the rectangle
    /// The game's own sentences follow the language of the game, even if they begin with the Hebrew name of a player.
    /// Set `FromFirstLetter` for sentences that players write.
    ReadingDirection direction = ReadingDirection::LeftToRight;
    bool shrinksToFit = false;  ///< reduces the font size if the text doesn't fit into the rectangle
    float lineSpacing = 1;
    SCRIPT Color outlineColor{0, 0, 0, 1};
    float outline = 0;  ///< the width in canvas units
    Vector2 shadow;     ///< the offset in canvas units

    /// Called when the text, its font, its size or the width of the rectangle has changed, at most once per frame.
    CallbackList<> onLayoutChanged;

    SCRIPT const std::string& get_text() const { return text; }
    SCRIPT void set_text(std::string to) { text = std::move(to); }
    Vector2 get_preferredSize() const override;
    SCRIPT int get_lineCount() const;
    /// Returns the positions of the lines and characters.
    const TextLayout& get_layout() const;
    /// Returns the upper left corner of the text, relative to the element's pivot.
    Vector2 get_layoutOrigin() const;

    void LateUpdate() override;
    void Paint(const PaintContext& context) const override;

private:
    TextStyle MakeStyle(float maxLineWidth) const;
    void CopyTextToLayout(TextLayout& targetLayout, const TextStyle& style) const;
    void ArrangeText(const Rect& rect) const;
    Vector2 GetUpperLeftTextCorner(const Rect& rect) const;

    mutable TextLayout layout, measuringLayout;
    TextStyle lastStyle;
    std::string lastText;
    bool hasLastLayout = false;  // true if `lastStyle` and `lastText` were set
};

}  // namespace brawl::engine
