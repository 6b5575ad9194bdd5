/*
 * Ties the lobby client to the life of one scene component: Start installs the host and
 * initializes the client, Update drives it each frame, and Destroyed shuts it down.
 */
#include "game/social_ui/api/UmboComponent.h"

#include "game/social_ui/api/UmboAPI.h"
#include "game/social_ui/api/UmboHost.h"

namespace brawl::Umbo::Ventrel {

using Interface::UmboAPI;

Ref<UmboComponent> UmboComponent::StartVentrel(const std::string& gameId) {
    // An existing component keeps its first game id, and the new gameId is ignored.
    if (auto existing = Scene::FindFirst<UmboComponent>()) return existing;
    Ref<UmboComponent> component = Scene::New("UmboManager")->AddComponent<UmboComponent>();
    // Start reads this id, so it must be set before Start runs.
    component->game_id_ = gameId;
    return component;
}

void UmboComponent::Created() { Scene::KeepAcrossScenes(get_object()); }

void UmboComponent::Start() {
    SocialHost::SetCurrent(&UmboHost::Get());
    UmboAPI::Initialize(game_id_);
}

void UmboComponent::Update() { UmboAPI::Update(); }
void UmboComponent::Destroyed() { UmboAPI::Shutdown(); }

void UmboComponent::CloseUmbo() {
    if (Scene::IsLoaded(sceneName)) Scene::Unload(sceneName);
}

}  // namespace brawl::Umbo::Ventrel
