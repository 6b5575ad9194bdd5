#include "engine/canvas/Menu.h"

#include <algorithm>

#include "engine/store/Settings.h"

namespace brawl::engine {

namespace {

std::vector<Menu*> open;

}  // namespace

Ref<Menu> Menu::get_current() { return open.empty() ? nullptr : open.back(); }

void Menu::Enabled() {
    open.push_back(this);
    lastSelected = nullptr;
}

/// What was chosen in it outlives a crash.
void Menu::Disabled() {
    std::erase(open, this);
    Settings::Save();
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
