#pragma once
#include <array>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// The place of an interface element. Its edges hang on two anchors in the parent's rectangle, given in fractions from
/// the lower left corner. With both anchors on one point the element keeps its size; between them it stretches.
///
/// The object's own position is that of the pivot. Code may move either: the object, or `anchoredPosition`.
class SCRIPT Rectangle : public Component {
public:
    SCRIPT Vector2 anchorMin{0.5f, 0.5f};
    SCRIPT Vector2 anchorMax{0.5f, 0.5f};
    SCRIPT Vector2 pivot{0.5f, 0.5f};    ///< the point that is placed, in fractions of the own rectangle
    SCRIPT Vector2 anchoredPosition;     ///< of the pivot, from where the anchors want it
    SCRIPT Vector2 sizeDelta{100, 100};  ///< what the size has beyond the anchors' distance

    SCRIPT Vector2 get_size() const;
    /// Keeps the anchors.
    SCRIPT void set_size(Vector2 to);
    SCRIPT float get_width() const { return get_size().x; }
    SCRIPT float get_height() const { return get_size().y; }
    /// Around the pivot, in own units.
    Rect get_rect() const;
    /// Ways from the anchors to the lower left and the upper right corner.
    SCRIPT Vector2 get_offsetMin() const;
    SCRIPT void set_offsetMin(Vector2 to);
    SCRIPT Vector2 get_offsetMax() const;
    SCRIPT void set_offsetMax(Vector2 to);
    /// Fills the parent.
    SCRIPT void Stretch();

    /// In pixels of the screen: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> get_worldCorners() const;
    SCRIPT Vector2 ScreenToLocal(Vector2 screen) const;
    SCRIPT bool Contains(Vector2 screen) const;

    Ref<Rectangle> get_parentRectangle() const;
    /// Moves the object to where the anchors want it, or takes over where someone else has moved it.
    SCRIPT void Arrange();

private:
    Vector2 AnchorPoint() const;

    Vector2 lastAnchored, lastPlace;
    bool arranged = false;
};

}  // namespace brawl::engine
