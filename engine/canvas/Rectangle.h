#pragma once
#include <array>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// The position and size of an interface element. They are relative to two anchor points in the parent's rectangle. The
/// anchors are fractions of the parent's size, starting at its lower left corner. If both anchors are equal, the
/// element has a fixed size. Otherwise it is resized together with its parent.
///
/// The scene object is at the position of the pivot. Code can change either the object's position or
/// `anchoredPosition`. The other value is updated at the end of the frame.
class SCRIPT Rectangle : public Component {
public:
    SCRIPT Vector2 anchorMin{0.5f, 0.5f};
    SCRIPT Vector2 anchorMax{0.5f, 0.5f};
    SCRIPT Vector2 pivot{0.5f, 0.5f};    ///< the point of the element that is positioned, as fractions of its size
    SCRIPT Vector2 anchoredPosition;     ///< the position of the pivot, relative to the anchors
    SCRIPT Vector2 sizeDelta{100, 100};  ///< the size, minus the distance between the anchors

    SCRIPT Vector2 get_size() const;
    /// Sets the size by changing `sizeDelta`. The anchors stay the same.
    SCRIPT void set_size(Vector2 to);
    SCRIPT float get_width() const { return get_size().x; }
    SCRIPT float get_height() const { return get_size().y; }
    /// Returns the rectangle in local coordinates, relative to the pivot.
    Rect get_rect() const;
    /// `offsetMin` is the distance from `anchorMin` to the lower left corner. `offsetMax` is the distance from
    /// `anchorMax` to the upper right corner.
    SCRIPT Vector2 get_offsetMin() const;
    SCRIPT void set_offsetMin(Vector2 to);
    SCRIPT Vector2 get_offsetMax() const;
    SCRIPT void set_offsetMax(Vector2 to);
    /// Makes the element as large as its parent.
    SCRIPT void StretchToParent();

    /// Returns the corners in screen pixels: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> get_worldCorners() const;
    SCRIPT Vector2 ScreenToLocal(Vector2 screenPosition) const;
    SCRIPT bool Contains(Vector2 screenPosition) const;

    Ref<Rectangle> get_parentRectangle() const;
    /// Moves the object to the position that results from `anchoredPosition`. If other code has moved the object,
    /// updates `anchoredPosition` instead.
    SCRIPT void SyncPositionWithObject();

private:
    Vector2 GetAnchorPointInParent() const;

    Vector2 lastAnchoredPosition, lastObjectPosition;
    bool wasSynced = false;
};

}  // namespace brawl::engine
