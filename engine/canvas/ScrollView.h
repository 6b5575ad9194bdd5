#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// A bar with a handle that shows a position from 0 to 1 and lets the player change it.
class SCRIPT Scrollbar : public Selectable, public PointerDrag {
public:
    Ref<Rectangle> handle;  ///< moves within the rectangle of its parent
    bool isHorizontal = false;
    SCRIPT CallbackList<float> onValueChanged;

    SCRIPT float get_value() const { return value; }
    SCRIPT void set_value(float to);
    /// Changes the value without calling `onValueChanged`.
    void SetValueWithoutNotify(float to);
    /// The length of the handle, as a fraction of the bar.
    SCRIPT float get_size() const { return size; }
    SCRIPT void set_size(float to);

    void Enabled() override;
    void OnPointerDown(PointerEventRef event) override;
    void OnBeginDrag(PointerEventRef event) override;
    void OnDrag(PointerEventRef event) override;
    void OnEndDrag(PointerEventRef) override {}
    bool OnMove(Vector2 direction) override;

private:
    void UpdateHandle();
    float GetPointerPosition(const PointerEvent& event) const;

    float value = 0, size = 0.2f;
    float grip = 0;  // the position on the handle where the pointer pressed it
};

/// The base class of elements that show only a part of their content and can scroll to the rest.
class SCRIPT ScrollArea : public Component {
public:
    struct Hidden {
        float above = 0, below = 0;  ///< the height of the hidden content, in canvas units
    };

    /// Scrolls to the element in all scroll areas that contain it.
    static void ScrollIntoView(const SceneObject& element);
    /// Draws a shadow with an arrow at the edges where the list continues. Otherwise a list that is cut exactly between
    /// two rows would look complete.
    void PaintScrollHints(const PaintContext& context) const;

protected:
    virtual Hidden get_hidden() const = 0;
    virtual void ScrollTo(const Rectangle& element) = 0;
    /// Returns how far the content has to move to make the element visible. If the element is larger than the view, its
    /// upper left corner becomes visible.
    static Vector2 GetOffsetIntoView(const Rectangle& element, const Rectangle& view);
};

/// Shows a part of its content, which can be scrolled by dragging and with the mouse wheel. Content that is dragged
/// past its edge springs back.
class SCRIPT ScrollView : public ScrollArea, public PointerDrag, public PointerScroll {
public:
    static constexpr int Order = 10001;  // runs after the canvas has updated the layout of the content

    SCRIPT Ref<Rectangle> content;
    /// The visible area, which is the parent of the content; if empty, the view's own rectangle.
    SCRIPT Ref<Rectangle> viewport;
    SCRIPT bool horizontal = false;
    SCRIPT bool vertical = true;
    bool bounded = true;  ///< if false, the content can be dragged anywhere
    bool elastic = true;
    bool inertia = true;
    float sensitivity = 40;  ///< the scroll distance per mouse wheel step, in canvas units
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    CallbackList<Vector2> onValueChanged;  ///< called with the normalized position

    /// Returns the scroll position: 0 at the left and bottom edge, 1 at the right and top edge. It is outside of this
    /// range while the content is dragged past an edge.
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
    const Rectangle& GetViewport() const;
    Rect GetContentRect() const;
    /// Returns how far the content must move so that there is no gap between its edge and the edge of the view.
    Vector2 GetOvershoot(Vector2 moved = {}) const;
    void MoveContent(Vector2 to);
    Hidden get_hidden() const override;
    void ScrollTo(const Rectangle& element) override;

    Vector2 velocity, lastPosition, shown;
    Vector2 dragStart, contentStart;
    bool isDragging = false;
};

}  // namespace brawl::engine
