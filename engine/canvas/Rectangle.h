#pragma once
#include <array>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// The position and size of an interface element. They are relative to two anchor points in the parent's rectangle,
/// which are given as fractions from its lower left corner. If both anchors are equal, the element has a fixed size.
/// Otherwise it is resized together with its parent.
///
/// The position of the scene object is that of the pivot. Code can change either this position or `anchoredPosition`;
/// the other one is updated in the next frame.
class SCRIPT Rectangle : public Component {
public:
    SCRIPT Vector2 anchorMin{0.5f, 0.5f};
    SCRIPT Vector2 anchorMax{0.5f, 0.5f};
    SCRIPT Vector2 pivot{0.5f, 0.5f};    ///< the point of the element that is positioned, as fractions of its size
    SCRIPT Vector2 anchoredPosition;     ///< the position of the pivot, relative to the anchors
    SCRIPT Vector2 sizeDelta{100, 100};  ///< the size, minus the distance between the anchors

    SCRIPT Vector2 get_size() const;
    /// Changes `sizeDelta`, but not the anchors.
    SCRIPT void set_size(Vector2 to);
    SCRIPT float get_width() const { return get_size().x; }
    SCRIPT float get_height() const { return get_size().y; }
    /// Returns the rectangle relative to the pivot, in its own units.
    Rect get_rect() const;
    /// The offsets from the anchors to the lower left corner (min) and the upper right corner (max).
    SCRIPT Vector2 get_offsetMin() const;
    SCRIPT void set_offsetMin(Vector2 to);
    SCRIPT Vector2 get_offsetMax() const;
    SCRIPT void set_offsetMax(Vector2 to);
    /// Makes the element as large as its parent.
    SCRIPT void StretchToParent();

    /// Returns the corners in screen pixels: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> get_worldCorners() const;
    SCRIPT Vector2 ScreenToLocal(Vector2 screen) const;
    SCRIPT bool Contains(Vector2 screen) const;

    Ref<Rectangle> get_parentRectangle() const;
    /// Moves the object to the position that the anchors require. If other code has moved the object,
    /// `anchoredPosition` is updated instead.
    SCRIPT void UpdateLayout();

private:
    Vector2 GetAnchorPoint() const;

    Vector2 lastAnchored, lastPlace;
    bool isUpdated = false;
};

}  // namespace brawl::engine
