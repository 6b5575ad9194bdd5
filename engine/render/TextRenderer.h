#pragma once
#include "engine/render/TextLayout.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

/// Text in the world, centred on its object.
class SCRIPT TextRenderer : public Visual {
public:
    SCRIPT std::string text;
    Ref<Font> font;
    SCRIPT float size = 1;  ///< height of a line, in world units
    SCRIPT Color color;
    SCRIPT bool richText = true;
    TextAlignment alignment = TextAlignment::Centre;
    float width = 0;  ///< lines are broken to fit; 0 = never

    void Paint(Painter& painter, const View& view) const override;

private:
    mutable TextLayout layout;
};

}  // namespace brawl::engine
