#pragma once
#include "engine/canvas/Rectangle.h"
#include "engine/render/Painter.h"
#include "engine/render/Texture.h"

namespace brawl::engine {

/// Where an element is drawn.
struct Sheet {
    Painter& painter;
    Rect rect;          ///< of the element, in its own units around `origin`
    Vector2 origin;     ///< the pivot, in pixels
    Vector2 right, up;  ///< one unit, in pixels
    float opacity;
    Color tint;  ///< from the control that the element belongs to

    float get_unit() const { return up.get_magnitude(); }
    Vector2 ToPixel(Vector2 local) const { return origin + right * local.x + up * local.y; }
    Frame ToFrame(const Rect& part) const {
        return {ToPixel({part.x + part.width / 2, part.y + part.height / 2}), right * (part.width / 2),
                up * (part.height / 2)};
    }
    Color Apply(Color color) const {
        color = color * tint;
        color.a *= opacity;
        return color;
    }
};

/// An element that is seen.
class SCRIPT Graphic : public Component {
public:
    SCRIPT Color color;
    SCRIPT bool catchesPointer = true;  ///< what lies behind it isn't reached
    Color tint;                         ///< set by the control that the element belongs to

    virtual void Paint(const Sheet& sheet) const = 0;
    /// The picture it shows; empty when it shows none.
    SCRIPT virtual Ref<Texture> get_mainTexture() const { return nullptr; }
    Ref<Rectangle> get_rectangle() const { return GetComponent<Rectangle>(); }
};

/// What an element would like to measure; layouts ask for it.
class Sized {
public:
    virtual ~Sized() = default;
    /// Negative: no wish.
    virtual Vector2 get_preferredSize() const = 0;
};

}  // namespace brawl::engine
