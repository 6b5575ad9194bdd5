#pragma once
#include "engine/canvas/Rectangle.h"
#include "engine/render/Painter.h"
#include "engine/render/Texture.h"

namespace brawl::engine {

/// Describes where and how an element is drawn.
struct PaintContext {
    Painter& painter;
    Rect rect;          ///< the element's rectangle, in its own units relative to `origin`
    Vector2 origin;     ///< the position of the pivot, in pixels
    Vector2 right, up;  ///< the length and direction of one unit, in pixels
    float opacity;
    Color tint;  ///< the color of the control that the element belongs to, see `Selectable`

    /// Returns the number of pixels per canvas unit.
    float get_unit() const { return up.get_magnitude(); }
    Vector2 ToPixelPosition(Vector2 localPosition) const {
        return origin + right * localPosition.x + up * localPosition.y;
    }
    RotatedRect ToPixelRectangle(const Rect& localRect) const {
        return {ToPixelPosition({localRect.x + localRect.width / 2, localRect.y + localRect.height / 2}),
                right * (localRect.width / 2), up * (localRect.height / 2)};
    }
    Color Apply(Color color) const {
        color = color * tint;
        color.a *= opacity;
        return color;
    }
};

/// The base class of all visible elements.
class SCRIPT Graphic : public Component {
public:
    SCRIPT Color color;
    SCRIPT bool catchesPointer = true;  ///< the element receives pointer events, and elements behind it don't
    Color tint;                         ///< set by the control that the element belongs to

    virtual void Paint(const PaintContext& context) const = 0;
    /// Returns the texture that the element shows, or null if it has none.
    SCRIPT virtual Ref<Texture> get_mainTexture() const { return nullptr; }
    Ref<Rectangle> get_rectangle() const { return GetComponent<Rectangle>(); }
};

/// An interface for components that have a preferred size. Layouts use this size.
class Sized {
public:
    virtual ~Sized() = default;
    /// Returns the preferred width and height. A negative value means that the component has no preference.
    virtual Vector2 get_preferredSize() const = 0;
};

}  // namespace brawl::engine
