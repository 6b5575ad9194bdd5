#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// A bar with a handle that shows and sets a position from 0 to 1.
class SCRIPT Scrollbar : public Selectable, public PointerDrag {
public:
    Ref<Rectangle> handle;  ///< its parent is the way that it moves on
    bool isHorizontal = false;
    SCRIPT CallbackList<float> onValueChanged;

    SCRIPT float get_value() const { return value; }
    SCRIPT void set_value(float to);
    /// Tells nobody.
    void ShowValue(float to);
    /// Share of the way that the handle covers.
    SCRIPT float get_size() const { return size; }
    SCRIPT void set_size(float to);

    void Enabled() override;
    void OnPointerDown(PointerEventRef event) override;
    void OnBeginDrag(PointerEventRef event) override;
    void OnDrag(PointerEventRef event) override;
    void OnEndDrag(PointerEventRef) override {}
    bool OnMove(Vector2 direction) override;

private:
    void Show();
    float PositionOf(const PointerEvent& event) const;

    float value = 0, size = 0.2f;
    float grip = 0;  // where on the handle the pointer holds it
};

/// Shows a part of what lies in it, and can bring the rest into sight.
class SCRIPT ScrollArea : public Component {
public:
    struct Hidden {
        float above = 0, below = 0;  ///< in units
    };

    /// Moves the element into sight in all areas that it lies in.
    static void Reveal(const SceneObject& element);
    /// Where the list goes on, it ends in the shade with an arrow: cut exactly below a row, it would look complete.
    void PaintEdges(const Sheet& sheet) const;

protected:
    virtual Hidden get_hidden() const = 0;
    virtual void ScrollTo(const Rectangle& element) = 0;
    /// How far the element would have to move into the view; one larger than the view shows its left and upper edge.
    static Vector2 WayIntoSight(const Rectangle& element, const Rectangle& view);
};

/// Shows a part of its content, which can be dragged and wheeled. Pulled past an edge, it springs back.
class SCRIPT ScrollView : public ScrollArea, public PointerDrag, public PointerScroll {
public:
    static constexpr int Order = 10001;  // after the canvas has arranged what is to be scrolled

    SCRIPT Ref<Rectangle> content;
    SCRIPT Ref<Rectangle> viewport;  ///< the content's parent; empty: the own rectangle
    SCRIPT bool horizontal = false;
    SCRIPT bool vertical = true;
    bool bounded = true;  ///< false: the content may be dragged anywhere
    bool elastic = true;
    bool inertia = true;
    float sensitivity = 40;  ///< units for one notch of the wheel
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    CallbackList<Vector2> onValueChanged;  ///< the normalized position

    /// 0 at the left and at the bottom, 1 at the right and at the top; beyond while it is pulled past an edge.
    SCRIPT Vector2 get_normalizedPosition() const;
    SCRIPT float get_horizontalNormalizedPosition() const { return get_normalizedPosition().x; }
    SCRIPT float get_verticalNormalizedPosition() const { return get_normalizedPosition().y; }
    SCRIPT void set_horizontalNormalizedPosition(float to);
    SCRIPT void set_verticalNormalizedPosition(float to);
    SCRIPT void StopMovement() { velocity = {}; }
    SCRIPT bool get_isDragged() const { return isDragging; }

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void OnPotentialDrag(PointerEventRef) override { StopMovement(); }
    void OnBeginDrag(PointerEventRef event) override;
    void OnDrag(PointerEventRef event) override;
    void OnEndDrag(PointerEventRef event) override;
    void OnScroll(PointerEventRef event) override;

private:
    const Rectangle& View() const;
    Rect ContentRect() const;
    /// How far the content would have to move to leave no gap.
    Vector2 Overshoot(Vector2 moved = {}) const;
    void MoveContent(Vector2 to);
    Hidden get_hidden() const override;
    void ScrollTo(const Rectangle& element) override;

    Vector2 velocity, lastPosition, shown;
    Vector2 dragStart, contentStart;
    bool isDragging = false;
};

}  // namespace brawl::engine
