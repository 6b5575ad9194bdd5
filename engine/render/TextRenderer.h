#pragma once
#include "engine/render/TextLayout.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

/// Draws a text in the scene. Its center is at the position of the object.
class SCRIPT TextRenderer : public Visual {
public:
    SCRIPT std::string text;
    Ref<Font> font;
    SCRIPT float size = 1;  ///< font size in world units
    SCRIPT Color color;
    SCRIPT bool richText = true;
    TextAlignment alignment = TextAlignment::Center;
    float width = 0;  ///< maximum width of a line in world units; longer lines are wrapped. 0: no limit

    /// Returns the width and height of the text in world units.
    Vector2 get_textSize() const;
    void Paint(Painter& painter, const View& view) const override;

private:
    void ArrangeText() const;

    mutable TextLayout layout;
};

}  // namespace brawl::engine
