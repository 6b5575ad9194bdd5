/*
 * Collects the references to the framework's components in one place, then starts the services
 * that aren't part of the registry. Start relies on the components having registered themselves in
 * Created. Its low kOrder makes it run before the Start of other components, which can then use
 * the references without looking them up.
 */
#include "game/framework/boot/GameEntry.h"

#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/ObjectPoolComponent.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/lua/ProcedureComponent.h"
#include "game/framework/resources/DownloadComponent.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/presentation/sound/AudioManager.h"
#include "game/sdk/Faultwren.h"
#include "game/sdk/manager/SDKManager.h"
#include "game/social_ui/api/UmboComponent.h"

namespace brawl {

using GameRuntime::GameComponentManager;

Ref<GameRuntime::BaseComponent> GameEntry::Base;
Ref<GameRuntime::DownloadComponent> GameEntry::Download;
Ref<GameRuntime::EventComponent> GameEntry::Event;
Ref<GameRuntime::LuaComponent> GameEntry::Lua;
Ref<GameRuntime::ObjectPoolComponent> GameEntry::ObjectPool;
Ref<GameRuntime::ResourceComponent> GameEntry::Resource;
Ref<GameRuntime::ProcedureComponent> GameEntry::Procedure;
Ref<Umbo::Ventrel::UmboComponent> GameEntry::Umbo;
Ref<AudioManager> GameEntry::audioManager;

void GameEntry::Start() {
    // Looked up through this component and not through GameComponentManager, which only knows
    // classes derived from GameComponent.
    audioManager = GetComponent<AudioManager>();
    Base = GameComponentManager::GetComponent<GameRuntime::BaseComponent>();
    // Stays empty if the scene has no such component, so code that also runs without the framework
    // has to check the reference.
    Download = GameComponentManager::GetComponent<GameRuntime::DownloadComponent>();
    Event = GameComponentManager::GetComponent<GameRuntime::EventComponent>();
    Lua = GameComponentManager::GetComponent<GameRuntime::LuaComponent>();
    ObjectPool = GameComponentManager::GetComponent<GameRuntime::ObjectPoolComponent>();
    Resource = GameComponentManager::GetComponent<GameRuntime::ResourceComponent>();
    Procedure = GameComponentManager::GetComponent<GameRuntime::ProcedureComponent>();
    // This component isn't looked up. The reference is whatever the start call returns.
    Umbo = brawl::Umbo::Ventrel::UmboComponent::StartVentrel("brawlweave");
    // Without an SDK instance, the initialization is skipped and the start goes on.
    if (auto sdk = SDKManager::get_Instance()) sdk->Init();
    Tovakit::Ventrel3d::Faultwren::startWren4CS();
}

}  // namespace brawl
