/*
 * Turns clicks, submits and left or right steps into calls to the button's listeners, but only
 * while it is interactable.
 */
#include "engine/canvas/Button.h"

#include "engine/canvas/EventSystem.h"

namespace brawl::engine {

void Button::Click() {
    if (get_isInteractable()) onClick.Invoke();
}

void Button::OnPointerClick(PointerEventRef event) {
    if (event->button == 0) Click();
}

bool Button::TryUseDirection(Vector2 direction) {
    if (direction.x == 0 || onValueStep.get_empty()) return false;
    if (get_isInteractable()) {
        onValueStep(direction.x < 0 ? -1 : 1);
        if (Ref<EventSystem> events = EventSystem::get_current()) events->onMove.Invoke();
    }
    // Also true for a disabled button, which therefore keeps the selection.
    return true;
}

}  // namespace brawl::engine
