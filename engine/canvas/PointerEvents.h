#pragma once
#include <memory>

#include "engine/render/Camera.h"

namespace brawl::engine {

/// The state of a mouse or finger on the user interface. Between press and release, all callbacks receive the same
/// event object and may change it. For example, a callback can pass a drag on to another object by storing this object
/// in `dragged`.
class SCRIPT PointerEvent {
public:
    SCRIPT Vector2 position;  ///< in screen pixels
    SCRIPT Vector2 delta;     ///< the movement since the last frame
    SCRIPT Vector2 pressPosition;
    SCRIPT Vector2 scroll;            ///< in mouse wheel steps
    SCRIPT int button = 0;            ///< 0: left, 1: right, 2: middle
    SCRIPT int pointerId = -1;        ///< -1 for the mouse or the first finger
    SCRIPT Ref<SceneObject> hovered;  ///< the topmost element under the pointer
    SCRIPT Ref<SceneObject> pressed;  ///< the object that receives the press and release events
    SCRIPT Ref<SceneObject> dragged;  ///< the object that receives the drag events
    SCRIPT bool isDragging = false;
    SCRIPT Ref<Camera> pressCamera;  ///< always empty, because interfaces aren't drawn by a camera
    Ref<SceneObject> lastClicked;    ///< the value of `pressed` during the last click
    double lastClickTime = -1;       ///< in unscaled time; -1: the next click doesn't belong to a double-click
};
using PointerEventRef = std::shared_ptr<PointerEvent>;

// To receive pointer events, a component implements one of the interfaces below. An event is sent to the element under
// the pointer, or to the nearest parent that implements the interface. Hover events are sent to the element
// and all its parents.

class PointerHover {
public:
    virtual ~PointerHover() = default;
    virtual void OnPointerEnter(PointerEventRef event) = 0;
    virtual void OnPointerExit(PointerEventRef event) = 0;
};

class PointerPress {
public:
    virtual ~PointerPress() = default;
    virtual void OnPointerDown(PointerEventRef event) = 0;
    virtual void OnPointerUp(PointerEventRef event) = 0;
};

/// Receives clicks. In a click, the pointer is pressed and released on the same element without a drag in between.
class PointerClick {
public:
    virtual ~PointerClick() = default;
    virtual void OnPointerClick(PointerEventRef event) = 0;
};

class PointerDrag {
public:
    virtual ~PointerDrag() = default;
    virtual void OnPressBeforeDrag(PointerEventRef) {}  ///< the pointer was pressed, but hasn't moved yet
    virtual void OnBeginDrag(PointerEventRef event) = 0;
    virtual void OnDrag(PointerEventRef event) = 0;
    virtual void OnEndDrag(PointerEventRef event) = 0;
};

class PointerScroll {
public:
    virtual ~PointerScroll() = default;
    virtual void OnScroll(PointerEventRef event) = 0;
};

/// Receives a notification when the element is selected or deselected for keyboard and gamepad input.
class Selection {
public:
    virtual ~Selection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
    virtual void OnUpdateSelected() {}  ///< called once per frame while the element is selected
};

}  // namespace brawl::engine
