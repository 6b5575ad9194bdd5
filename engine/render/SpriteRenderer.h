#pragma once
#include "engine/render/Visual.h"

namespace brawl::engine {

/// A flat picture in the world, or one of two plain shapes that need none.
class SCRIPT SpriteRenderer : public Visual {
public:
    enum class Shape { None, Circle, Box };

    SCRIPT Ref<Sprite> sprite;
    SCRIPT Color color;
    Shape shape = Shape::None;  ///< drawn while there is no sprite
    SCRIPT Vector2 size{1, 1};  ///< of the shape; sprites have the size of their picture
    float corner = 0;           ///< rounding of the box
    SCRIPT bool flipX = false;

    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    Frame FrameIn(const View& view) const;
    void PaintShape(Painter& painter, const View& view, const Look& look) const;
};

}  // namespace brawl::engine
