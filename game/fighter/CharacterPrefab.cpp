/*
 * Keeps one shared prefab and fires an event when it is set.
 */
#include "game/fighter/CharacterPrefab.h"

#include "game/framework/CharacterEvents.h"
#include "game/framework/EventComponent.h"
#include "game/framework/GameEntry.h"

namespace brawl {

static Ref<SceneObject> prefab;

Ref<SceneObject> CharacterPrefab::get_Prefab() { return prefab; }

void CharacterPrefab::set_Prefab(Ref<SceneObject> value) {
    // Once a prefab is stored, later calls neither replace it nor fire the event again.
    if (prefab) return;
    prefab = value;
    if (GameEntry::Event)
        GameEntry::Event->Fire(nullptr, ReferencePool::Acquire<GameRuntime::CharacterPrefabLoadedEventArgs>());
}

}  // namespace brawl
