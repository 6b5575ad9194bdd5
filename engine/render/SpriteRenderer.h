#pragma once
#include "engine/render/Visual.h"
#include "engine/types/Bounds.h"

namespace brawl::engine {

/// Draws a sprite in the scene. Without a sprite, it can draw a circle or a box.
class SCRIPT SpriteRenderer : public Visual {
public:
    enum class Shape { None, Circle, Box };

    SCRIPT Ref<Sprite> sprite;
    SCRIPT Color color;
    Shape shape = Shape::None;  ///< drawn if there is no sprite
    SCRIPT Vector2 size{1, 1};  ///< size of the circle or box; a sprite has the size of its picture
    float corner = 0;           ///< corner radius of the box
    SCRIPT bool flipX = false;

    /// Returns the box around the sprite in world coordinates.
    Bounds get_bounds() const;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    /// Returns the size in world units, and the pivot as a fraction of this size.
    std::pair<Vector2, Vector2> GetSizeAndPivot() const;
    RotatedRect GetScreenRect(const View& view) const;
    void PaintShape(Painter& painter, const View& view, const ShapeStyle& style) const;
};

}  // namespace brawl::engine
