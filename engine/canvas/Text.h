#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/render/TextLayout.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// Words on the interface. With `richText`, <color=#ff0000>, <size=30>, <b> and <i> are obeyed. What strangers wrote
/// gets `onlyColors`, and their names neither, but `singleLine`.
class SCRIPT Text : public Graphic, public Sized {
public:
    enum class VerticalAlignment { Top, Middle, Bottom };

    SCRIPT std::string text;
    SCRIPT Ref<Font> font;  ///< empty: the default one
    SCRIPT float fontSize = 24;
    SCRIPT TextAlignment alignment = TextAlignment::Centre;
    VerticalAlignment verticalAlignment = VerticalAlignment::Middle;
    SCRIPT bool richText = true;
    SCRIPT bool onlyColors = false;
    SCRIPT bool singleLine = false;  ///< line breaks and other control characters are blanks
    bool bold = false;
    bool wraps = true;          ///< breaks lines at the rectangle's width
    bool shrinksToFit = false;  ///< makes the text smaller when it doesn't fit
    float lineSpacing = 1;
    SCRIPT Color outlineColor{0, 0, 0, 1};
    float outline = 0;  ///< canvas units
    Vector2 shadow;     ///< canvas units

    /// Told once per frame in which text, font, size or rectangle became different.
    CallbackList<> onLayoutChanged;

    SCRIPT const std::string& get_text() const { return text; }
    SCRIPT void set_text(std::string to) { text = std::move(to); }
    Vector2 get_preferredSize() const override;
    SCRIPT int get_lineCount() const;
    /// As it is drawn now.
    const TextLayout& get_layout() const;
    /// The layout's upper left corner, in own units around the pivot.
    Vector2 get_layoutOrigin() const;

    void LateUpdate() override;
    void Paint(const Sheet& sheet) const override;

private:
    TextStyle MakeStyle(float width) const;
    void Set(TextLayout& layout, const TextStyle& style) const;
    void LayOut(const Rect& rect) const;
    Vector2 OriginIn(const Rect& rect) const;

    mutable TextLayout layout, measuring;
    TextStyle lastStyle;
    std::string lastText;
    bool wasSeen = false;
};

}  // namespace brawl::engine
