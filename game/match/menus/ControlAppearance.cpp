/*
 * Shows the state of controls: a toggle's by an animation, a button's by its text colour.
 * ToggleAnimation takes over the toggle's state once in Start; later changes arrive through
 * set_IsOn. WhiteTextOnHover sets the colour again in Update, so a colour set by other calls lasts
 * until then.
 */
#include "game/match/menus/ControlAppearance.h"

#include "engine/canvas/Animator.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"

namespace brawl {

using engine::EventSystem, engine::PointerEventRef;

// --- ToggleAnimation

void ToggleAnimation::Start() { set_IsOn(toggle->get_isOn()); }
bool ToggleAnimation::get_IsOn() { return on; }

void ToggleAnimation::set_IsOn(bool to) {
    on = to;
    myAnimator->SetBool("IsOn", on);
    myAnimator->Play(on ? "On" : "Off");
}

// --- WhiteTextOnHover

Ref<SceneObject> WhiteTextOnHover::CURRENTLY_SELECTED;

void WhiteTextOnHover::Start() { m_text = GetComponentInChildren<engine::Text>(); }

void WhiteTextOnHover::Update() {
    Ref<EventSystem> events = EventSystem::get_current();
    // Without an event system, the colour stays as it is.
    if (!events) return;
    if (events->IsHovered(get_object()) || events->get_selected() == get_object())
        BeginHover();
    else
        EndHover();
}

void WhiteTextOnHover::OnPointerEnter(PointerEventRef) { BeginHover(); }
// The object stored in CURRENTLY_SELECTED stays black when the pointer leaves it.
void WhiteTextOnHover::OnPointerExit(PointerEventRef) {
    if (CURRENTLY_SELECTED != get_object()) EndHover();
}
void WhiteTextOnHover::BeginHover() {
    if (m_text) m_text->color = Color(0, 0, 0);
}
void WhiteTextOnHover::EndHover() {
    if (m_text) m_text->color = Color(1, 1, 1);
}
void WhiteTextOnHover::BeginSelect() { BeginHover(); }
void WhiteTextOnHover::EndSelect() { EndHover(); }

}  // namespace brawl
