/*
 * Holds the static references through which other code reaches the components of the framework.
 * The components register themselves with GameComponentManager when they are created, and Start
 * then looks them up by class and stores the results here. A reference read before Start has run
 * is still empty.
 */
#include "game/framework/GameEntry.h"

#include "game/framework/BaseComponent.h"
#include "game/framework/EventComponent.h"
#include "game/framework/LuaComponent.h"
#include "game/framework/ObjectPoolComponent.h"
#include "game/framework/ProcedureComponent.h"
#include "game/framework/ResourceComponent.h"
#include "game/presentation/AudioManager.h"

namespace brawl {

using GameRuntime::GameComponentManager;

Ref<GameRuntime::BaseComponent> GameEntry::Base;
Ref<GameRuntime::DownloadComponent> GameEntry::Download;
Ref<GameRuntime::EventComponent> GameEntry::Event;
Ref<GameRuntime::LuaComponent> GameEntry::Lua;
Ref<GameRuntime::ObjectPoolComponent> GameEntry::ObjectPool;
Ref<GameRuntime::ResourceComponent> GameEntry::Resource;
Ref<GameRuntime::ProcedureComponent> GameEntry::Procedure;
Ref<UmboComponent> GameEntry::Umbo;
Ref<AudioManager> GameEntry::audioManager;

void GameEntry::Start() {
    // This one comes from the component's own lookup, not from the framework's registry.
    audioManager = GetComponent<AudioManager>();
    // The lookup yields an empty reference if no component of the class is registered.
    Base = GameComponentManager::GetComponent<GameRuntime::BaseComponent>();
    Event = GameComponentManager::GetComponent<GameRuntime::EventComponent>();
    Lua = GameComponentManager::GetComponent<GameRuntime::LuaComponent>();
    ObjectPool = GameComponentManager::GetComponent<GameRuntime::ObjectPoolComponent>();
    Resource = GameComponentManager::GetComponent<GameRuntime::ResourceComponent>();
    Procedure = GameComponentManager::GetComponent<GameRuntime::ProcedureComponent>();
}

}  // namespace brawl
