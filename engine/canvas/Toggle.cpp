/*
 * Switches toggles on and off and keeps their groups consistent. Clicks and submits go through
 * set_isOn, which can refuse a change, and otherwise stores it, switches off the rest of the group
 * and calls this toggle's listeners last.
 */
#include "engine/canvas/Toggle.h"

#include <algorithm>

namespace brawl::engine {

void Toggle::Created() { isOn = startsOn; }

void Toggle::Enabled() {
    Selectable::Enabled();
    SetIsOnWithoutNotify(isOn);
}

void Toggle::SetIsOnWithoutNotify(bool newValue) {
    isOn = newValue;
    if (mark) mark->get_object()->SetActive(isOn);
    if (!group) return;
    std::vector<Ref<Toggle>>& others = group->toggles;
    // Enabled also gets here, so the search prevents duplicates when a toggle is enabled again.
    if (std::find(others.begin(), others.end(), this) == others.end()) others.push_back(this);
}

void Toggle::set_isOn(bool to) {
    if (to == isOn) return;
    if (!to && group && !group->allowsNone && group->get_active() == this) return;
    SetIsOnWithoutNotify(to);
    if (to && group) {
        // Loops over a copy, because listeners may cause toggles to join the group.
        for (const Ref<Toggle>& other : std::vector(group->toggles))
            if (other && other != this && other->isOn) {
                // set_isOn could refuse this, because `other` may still be the first active toggle
                // in the list.
                other->SetIsOnWithoutNotify(false);
                other->onValueChanged(false);
                other->onChanged.Invoke();
            }
    }
    onValueChanged(isOn);
    onChanged.Invoke();
}

void Toggle::ToggleState() {
    if (get_isInteractable()) set_isOn(!isOn);
}

void Toggle::OnPointerClick(PointerEventRef event) {
    if (event->button == 0) ToggleState();
}

void Toggle::OnSubmit() { ToggleState(); }

void ToggleGroup::SetAllOff() {
    bool before = allowsNone;
    // Otherwise set_isOn would refuse to switch off the active toggle.
    allowsNone = true;
    for (const Ref<Toggle>& toggle : std::vector(toggles))
        if (toggle) toggle->set_isOn(false);
    allowsNone = before;
}

Ref<Toggle> ToggleGroup::get_active() const {
    for (const Ref<Toggle>& toggle : toggles)
        if (toggle && toggle->get_isOn()) return toggle;
    return nullptr;
}

}  // namespace brawl::engine
