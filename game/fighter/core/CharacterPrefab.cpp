/*
 * Holds the one fighter template for the whole program and fires an event when it is set, so that
 * listeners learn when fighters can be created from it.
 */
#include "game/fighter/core/CharacterPrefab.h"

#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"

namespace brawl {

static Ref<SceneObject> prefab;

Ref<SceneObject> CharacterPrefab::get_Prefab() { return prefab; }

void CharacterPrefab::set_Prefab(Ref<SceneObject> value) {
    if (prefab) return;
    prefab = value;
    if (GameEntry::Event)
        GameEntry::Event->Fire(nullptr, ReferencePool::Acquire<GameRuntime::CharacterPrefabLoadedEventArgs>());
}

}  // namespace brawl
