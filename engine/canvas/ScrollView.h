#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// A bar with a handle. The handle shows a position from 0 to 1, and the player can drag it.
class SCRIPT Scrollbar : public Selectable, public PointerDrag {
public:
    Ref<Rectangle> handle;  ///< moves within the rectangle of its parent
    bool isHorizontal = false;
    SCRIPT CallbackList<float> onValueChanged;

    SCRIPT float get_value() const { return value; }
    SCRIPT void set_value(float to);
    /// Changes the value without calling `onValueChanged`.
    void SetValueWithoutNotify(float newValue);
    /// The length of the handle, as a fraction of the bar.
    SCRIPT float get_size() const { return size; }
    SCRIPT void set_size(float to);

    void Enabled() override;
    void OnPointerDown(PointerEventRef event) override;
    void OnBeginDrag(PointerEventRef event) override;
    void OnDrag(PointerEventRef event) override;
    void OnEndDrag(PointerEventRef) override {}
    bool TryUseDirection(Vector2 direction) override;

private:
    void UpdateHandle();
    float GetNormalizedPointerPosition(const PointerEvent& event) const;

    float value = 0, size = 0.2f;
    float grip = 0;  // the position on the handle at which the player drags it
};

/// The base class of elements with content that can be scrolled.
class SCRIPT ScrollArea : public Component {
public:
    struct Hidden {
        float above = 0, below = 0;  ///< the height of the hidden content, in canvas units
    };

    /// Scrolls until the element is visible. If it is inside several scroll areas, all of them are scrolled.
    static void ScrollIntoView(const SceneObject& element);
    /// Draws a shadow with an arrow at the upper or lower edge if there is hidden content in this direction.
    void PaintScrollArrows(const PaintContext& context) const;

protected:
    virtual Hidden get_hidden() const = 0;
    virtual void ScrollTo(const Rectangle& element) = 0;
    /// Returns how far the content has to move to make the element visible. If the element is larger than the view, its
    /// upper left corner becomes visible.
    static Vector2 GetScrollOffsetToShow(const Rectangle& element, const Rectangle& view);
};

/// Shows a part of its content. The player can scroll by dragging the content or with the mouse wheel.
class SCRIPT ScrollView : public ScrollArea, public PointerDrag, public PointerScroll {
public:
    static constexpr int kOrder = 10001;  // runs after the canvas has updated the layout of the content

    SCRIPT Ref<Rectangle> content;
    /// The visible area, which must be the parent of the content. If it isn't set, the view's own rectangle is used.
    SCRIPT Ref<Rectangle> viewport;
    SCRIPT bool horizontal = false;
    SCRIPT bool vertical = true;
    bool bounded = true;     ///< if false, the content can be dragged anywhere
    bool elastic = true;     ///< the content can be dragged past its edge, and springs back
    bool inertia = true;     ///< the content continues to move after a drag
    float sensitivity = 40;  ///< the scroll distance per mouse wheel step, in canvas units
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    CallbackList<Vector2> onValueChanged;  ///< called with the normalized position

    /// Returns the scroll position: 0 at the left and lower edge, 1 at the right and upper edge. While the content is
    /// dragged past an edge, the position is below 0 or above 1.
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
    void OnPressBeforeDrag(PointerEventRef) override { StopMovement(); }
    void OnBeginDrag(PointerEventRef event) override;
    void OnDrag(PointerEventRef event) override;
    void OnEndDrag(PointerEventRef event) override;
    void OnScroll(PointerEventRef event) override;

private:
    const Rectangle& GetViewport() const;
    Rect GetContentRect() const;
    /// Returns how far the content has to move back if it is past its edge after `plannedMove`. Returns zero if there
    /// is no gap between the content and the edge of the view.
    Vector2 GetOvershoot(Vector2 plannedMove = {}) const;
    void MoveContent(Vector2 newPosition);
    Hidden get_hidden() const override;
    void ScrollTo(const Rectangle& element) override;

    Vector2 velocity, lastPosition, lastNotifiedPosition;
    Vector2 dragStart, contentStart;  // positions of the pointer and the content at the beginning of the drag
    bool isDragging = false;
};

}  // namespace brawl::engine
