/*
 * Supplies the names of online play events and the code of three small scene components.
 * AnalytcisTrigger keeps one shared instance that holds the kind of the last match. EnableObject
 * starts up to two independent timers, and DisableIfPlayed uses a static flag to skip an object
 * that has been shown before.
 */
#include "game/match/flow/MatchPieces.h"

#include "game/framework/lua/ISceneManager.h"
#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

std::string AnalyticsEvents::get_NEVER_GOT_TO_PLAY_ONLINE() { return "NeverGotToPlayOnline"; }
std::string AnalyticsEvents::get_CONNECTION_ERROR_EVENT() { return "ConnectionError"; }
std::string AnalyticsEvents::get_CONNECTION_SUCCESSFUL_EVENT() { return "ConnectionSuccessful"; }

static Ref<AnalytcisTrigger> trigger;

Ref<AnalytcisTrigger> AnalytcisTrigger::get_Instance() { return trigger; }

void AnalytcisTrigger::Created() {
    // The first instance stays; a later one destroys its own object, so the stored values survive.
    if (trigger)
        Scene::Destroy(get_object());
    else
        trigger = this;
}

void AnalytcisTrigger::OnMatchEnd(bool network, bool customMap) {
    IsCustomMatch = customMap;
    IsNetworkMatch = network;
}

void EnableObject::Start() {
    if (createPlayer) StartRoutine(CreatePlayer());
    StartRoutine(EnableObj());
}

Routine EnableObject::CreatePlayer() {
    co_await RealSeconds{delayTime};
    Corvale::ISceneManager::Get().CreateMainPlayer();
}

Routine EnableObject::EnableObj() {
    co_await RealSeconds{delay};
    if (go) go->SetActive(true);
}

bool DisableIfPlayed::hasPlayed = false;

// The flag is static, so it outlives the object that set it.
void DisableIfPlayed::Start() {
    if (!hasPlayed) return;
    get_object()->SetActive(false);
    if (auto music = Scene::FindFirst<MusicHandler>()) music->StartMusic();
}

void DisableIfPlayed::Disabled() { hasPlayed = true; }

}  // namespace brawl
