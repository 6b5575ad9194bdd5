#include "engine/canvas/Button.h"

namespace brawl::engine {

void Button::Click() {
    if (get_isInteractable()) onClick.Invoke();
}

void Button::OnPointerClick(PointerEventRef event) {
    if (event->button == 0) Click();
}

}  // namespace brawl::engine
