#pragma once
#include <memory>

#include "engine/render/Camera.h"

namespace brawl::engine {

/// What a pointer does on the interface, as long as it stays pressed: one object for press, drag and release. Those who
/// are told may change it: whoever puts an object into `dragged` hands the drag over to it.
class SCRIPT PointerEvent {
public:
    SCRIPT Vector2 position;  ///< pixels of the screen
    SCRIPT Vector2 delta;     ///< since the last frame
    SCRIPT Vector2 pressPosition;
    SCRIPT Vector2 scroll;            ///< notches of the wheel
    SCRIPT int button = 0;            ///< 0 left, 1 right, 2 middle
    SCRIPT int pointerId = -1;        ///< -1: the mouse or the first finger
    SCRIPT Ref<SceneObject> hovered;  ///< the foremost element below it
    SCRIPT Ref<SceneObject> pressed;  ///< that took the press
    SCRIPT Ref<SceneObject> dragged;  ///< that gets the drag
    SCRIPT bool isDragging = false;
    SCRIPT Ref<Camera> pressCamera;  ///< empty: interfaces lie on the screen itself
};
using PointerEventRef = std::shared_ptr<PointerEvent>;

// A component hears of pointers by deriving from what it cares about. An event goes to the element under the pointer,
// or to the nearest one above it in the tree that cares.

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

/// Pressed and released on the same element, without a drag in between.
class PointerClick {
public:
    virtual ~PointerClick() = default;
    virtual void OnPointerClick(PointerEventRef event) = 0;
};

class PointerDrag {
public:
    virtual ~PointerDrag() = default;
    virtual void OnPotentialDrag(PointerEventRef) {}  ///< pressed, but not moved yet
    virtual void OnBeginDrag(PointerEventRef event) = 0;
    virtual void OnDrag(PointerEventRef event) = 0;
    virtual void OnEndDrag(PointerEventRef event) = 0;
};

class PointerScroll {
public:
    virtual ~PointerScroll() = default;
    virtual void OnScroll(PointerEventRef event) = 0;
};

/// The element that keyboard and gamepad act on.
class Selection {
public:
    virtual ~Selection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
    virtual void OnUpdateSelected() {}  ///< once per frame while selected
};

}  // namespace brawl::engine
