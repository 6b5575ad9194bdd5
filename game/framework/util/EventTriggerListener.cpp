/*
 * Forwards pointer, drag, scroll and selection events to callbacks that scripts can set, and
 * passes the listener's own object along with each event. `CallListener` is the common way out for
 * all of them. The start and end of a drag and the mouse wheel can also go on to a scroll view
 * found among the parents. The opacity functions at the end are separate from the events and share
 * the recorded `alpha`.
 */
#include "game/framework/util/EventTriggerListener.h"

#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "engine/scene/Scene.h"
#include "game/framework/util/ObjectExtensions.h"

namespace brawl {

using engine::PointerEventRef, engine::ScrollView;

Ref<EventTriggerListener> EventTriggerListener::Get(Ref<SceneObject> object) {
    return ObjectExtensions::FetchComponent<EventTriggerListener>(object);
}

// Unlike `Get`, this doesn't create a listener, so an object without one is left as it is.
void EventTriggerListener::Remove(Ref<SceneObject> object) {
    if (Ref<EventTriggerListener> listener = object->GetComponent<EventTriggerListener>())
        engine::Scene::Destroy(listener);
}

void EventTriggerListener::AddToggleListener(Ref<engine::Toggle> toggle, engine::Callback<bool> onChange) {
    toggle->AddListener(std::move(onChange));
}

void EventTriggerListener::CallListener(const Listener& listener, const PointerEventRef& event) {
    listener(get_object(), event);
}

void EventTriggerListener::Enabled() { CallListener(onEnable, nullptr); }
void EventTriggerListener::Disabled() { CallListener(onDisable, nullptr); }
void EventTriggerListener::OnPointerClick(PointerEventRef event) { CallListener(onClick, event); }
void EventTriggerListener::OnPointerDown(PointerEventRef event) { CallListener(onDown, event); }
void EventTriggerListener::OnPointerUp(PointerEventRef event) { CallListener(onUp, event); }
void EventTriggerListener::OnPointerEnter(PointerEventRef event) { CallListener(onEnter, event); }
void EventTriggerListener::OnPointerExit(PointerEventRef event) { CallListener(onExit, event); }
void EventTriggerListener::OnDrag(PointerEventRef event) { CallListener(onDrag, event); }

// Returns the current state of the mouse pointer. Selection events have no pointer data of their own, because they can
// come from a gamepad.
static PointerEventRef GetPointer() {
    Ref<engine::EventSystem> events = engine::EventSystem::get_current();
    // Without an event system the pointer is null, so selection callbacks must allow for that.
    return events ? events->get_pointer() : nullptr;
}

void EventTriggerListener::OnSelect() { CallListener(onSelect, GetPointer()); }
void EventTriggerListener::OnDeselect() { CallListener(onDeselect, GetPointer()); }
void EventTriggerListener::OnUpdateSelected() { CallListener(onUpdateSelect, GetPointer()); }

void EventTriggerListener::OnBeginDrag(PointerEventRef event) {
    CallListener(onBeginDrag, event);
    Ref<ScrollView> scrollView = GetComponentInParent<ScrollView>();
    if (!scrollView || !event) return;
    // The event now names the scroll view as the dragged object, so the rest of the drag goes to
    // the view instead of this listener. The script's callback has already run and saw the event
    // before this change.
    event->dragged = scrollView->get_object();
    scrollView->OnBeginDrag(event);
}

void EventTriggerListener::OnEndDrag(PointerEventRef event) {
    CallListener(onEndDrag, event);
    Ref<ScrollView> scrollView = GetComponentInParent<ScrollView>();
    if (!scrollView || !event) return;
    event->dragged = scrollView->get_object();
    scrollView->OnEndDrag(event);
}

// A callback replaces the scrolling of the view here, whereas `onBeginDrag` and `onEndDrag` run in
// addition to it.
void EventTriggerListener::OnScroll(PointerEventRef event) {
    if (onScroll) return CallListener(onScroll, event);
    if (Ref<ScrollView> scrollView = GetComponentInParent<ScrollView>(); scrollView && event)
        scrollView->OnScroll(event);
}

// Without an image, the earlier value stays, which is 0.5 at first.
void EventTriggerListener::RecordInitA() {
    if (Ref<engine::Image> image = GetComponent<engine::Image>()) alpha = image->color.a;
}

void EventTriggerListener::InteractionColorA(Ref<SceneObject> gameObject, float alpha) {
    Ref<engine::Image> image = gameObject->GetComponent<engine::Image>();
    if (!image) return;
    float recorded = this->alpha;
    // The image turns white, and a recorded opacity of 0 stays 0. With 0.5 recorded, an `alpha` of
    // 1 gives 1, and 0.3 gives 0.5 again.
    image->color = Color(1, 1, 1, recorded == 0 ? 0 : alpha == 1 ? 1 : recorded);
}

void EventTriggerListener::InteractionColorAForScroll(Ref<SceneObject> gameObject, float alpha) {
    if (Ref<SceneObject> touch = gameObject->Find("touch")) InteractionColorA(touch, alpha);
}

}  // namespace brawl
