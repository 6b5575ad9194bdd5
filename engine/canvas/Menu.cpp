#include "engine/canvas/Menu.h"

#include <algorithm>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/store/Settings.h"

namespace brawl::engine {

namespace {

std::vector<Menu*> open;

}  // namespace

Ref<Menu> Menu::get_current() { return open.empty() ? nullptr : open.back(); }

/// Takes the keyboard from who was typing elsewhere.
void Menu::Enabled() {
    open.push_back(this);
    lastSelected = nullptr;
    Ref<EventSystem> events = EventSystem::get_current();
    Ref<Selectable> field = events && get_hearsKeys() ? events->get_typesInto() : nullptr;
    if (field && !Holds(*field->get_object())) events->set_selected(nullptr);
}

/// What was chosen in it outlives a crash. A field that went with it would go on taking every key.
void Menu::Disabled() {
    std::erase(open, this);
    Ref<EventSystem> events = EventSystem::get_current();
    if (Ref<SceneObject> selected = events ? events->get_selected() : nullptr; selected && Holds(*selected))
        events->set_selected(nullptr);
    Settings::Save();
}

bool Menu::get_hearsKeys() const { return !owner || !owner->get_device(); }

bool Menu::Hears(const std::shared_ptr<Gamepad>& pad) const { return !owner || owner->Hears(pad); }

Push Menu::Read(const Binding& binding) const {
    auto* control = std::get_if<GamepadControl>(&binding);
    if (!control) return get_hearsKeys() ? Input::Read(binding) : Push();
    float now = 0, before = 0;
    for (const std::shared_ptr<Gamepad>& pad : Input::get_gamepads()) {
        if (!Hears(pad)) continue;
        now = std::max(now, pad->Get(*control).get_value());
        before = std::max(before, pad->Get(*control).get_before());
    }
    return {now, before};
}

bool Menu::Holds(const SceneObject& control) const {
    Ref<SceneObject> own = get_object();
    for (const SceneObject* object = &control; object; object = object->get_parent().get())
        if (object == own.get()) return true;
    return false;
}

Ref<SceneObject> Menu::FindStart() const {
    for (const Ref<SceneObject>& object : {lastSelected, first ? first->get_object() : nullptr})
        if (Ref<Selectable> control = object ? object->GetComponent<Selectable>() : nullptr)
            if (control->get_isInteractable()) return object;
    return Selectable::FindStart(*this);
}

}  // namespace brawl::engine
