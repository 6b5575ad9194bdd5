#include "game/framework/boot/CharacterEvents.h"

namespace brawl::GameRuntime {

/// Returns the id of an event class.
template <class Event>
static int NumberOf() {
    return static_cast<int>(typeid(Event).hash_code());
}

CharacterForwardChangeEventArgs::CharacterForwardChangeEventArgs() = default;
int CharacterForwardChangeEventArgs::get_EventID() { return NumberOf<CharacterForwardChangeEventArgs>(); }
int CharacterForwardChangeEventArgs::get_ID() const { return get_EventID(); }
void CharacterForwardChangeEventArgs::Clear() { LookingRight = false; }
CharacterForwardChangeEventArgs* CharacterForwardChangeEventArgs::Fill(bool lookingRight) {
    LookingRight = lookingRight;
    return this;
}

int CharacterMaterialChangeEventArgs::get_EventID() { return NumberOf<CharacterMaterialChangeEventArgs>(); }
int CharacterMaterialChangeEventArgs::get_ID() const { return get_EventID(); }
void CharacterMaterialChangeEventArgs::Clear() {}

int CharacterPrefabLoadedEventArgs::get_EventID() { return NumberOf<CharacterPrefabLoadedEventArgs>(); }
int CharacterPrefabLoadedEventArgs::get_ID() const { return get_EventID(); }
void CharacterPrefabLoadedEventArgs::Clear() {}

}  // namespace brawl::GameRuntime
