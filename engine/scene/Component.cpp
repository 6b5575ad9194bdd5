/*
 * Forwards a component's name, lookups, enabled state and routines to its object, the loop and the
 * routine scheduler.
 */
#include "engine/scene/Component.h"

#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"

namespace brawl::engine {

std::string Component::get_name() const { return object ? object->get_name() : std::string(); }
void Component::set_name(std::string to) { object->set_name(std::move(to)); }

// While the object is inactive or missing, enabling only stores the flag.
void Component::set_enabled(bool to) {
    if (enabled == to) return;
    enabled = to;
    if (!to)
        Loop::DisableComponent(*this);
    else if (object && object->get_activeInHierarchy())
        Loop::EnableComponents({this});
}

Ref<Component> Component::GetComponent(const Type& type) const { return object->GetComponent(type); }

// A component that is being destroyed, or has no active object, returns the routine without
// starting it.
Routine Component::StartRoutine(Routine routine) {
    if (object && object->get_activeInHierarchy() && !destroying) Routines::Start(routine, this);
    return routine;
}

void Component::StopRoutines() { Routines::StopAll(*this); }

}  // namespace brawl::engine
