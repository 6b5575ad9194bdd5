/*
 * Gives each of the three character events an id that is derived from its C++ type. Subscribers
 * use the static get_EventID, while the event manager reads get_ID from the fired object. Both
 * return the same number, which is how an event finds its handlers.
 */
#include "game/framework/boot/CharacterEvents.h"

namespace brawl::GameRuntime {

template <class Event>
static int GetEventId() {
    // The hash can differ between runs of the program, so an id must not be saved or written as a
    // constant.
    return static_cast<int>(typeid(Event).hash_code());
}

CharacterForwardChangeEventArgs::CharacterForwardChangeEventArgs() = default;
int CharacterForwardChangeEventArgs::get_EventID() { return GetEventId<CharacterForwardChangeEventArgs>(); }
int CharacterForwardChangeEventArgs::get_ID() const { return get_EventID(); }
// Keeps a reused object from carrying the direction of the previous event.
void CharacterForwardChangeEventArgs::Clear() { LookingRight = false; }
CharacterForwardChangeEventArgs* CharacterForwardChangeEventArgs::Fill(bool lookingRight) {
    LookingRight = lookingRight;
    return this;
}

int CharacterMaterialChangeEventArgs::get_EventID() { return GetEventId<CharacterMaterialChangeEventArgs>(); }
int CharacterMaterialChangeEventArgs::get_ID() const { return get_EventID(); }
void CharacterMaterialChangeEventArgs::Clear() {}

int CharacterPrefabLoadedEventArgs::get_EventID() { return GetEventId<CharacterPrefabLoadedEventArgs>(); }
int CharacterPrefabLoadedEventArgs::get_ID() const { return get_EventID(); }
void CharacterPrefabLoadedEventArgs::Clear() {}

}  // namespace brawl::GameRuntime
