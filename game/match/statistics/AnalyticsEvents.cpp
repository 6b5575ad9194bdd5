/*
 * Returns fixed names for three connection events and keeps one shared component that remembers
 * what kind of match ended last.
 */
#include "game/match/statistics/AnalyticsEvents.h"

namespace brawl {

std::string AnalyticsEvents::get_NEVER_GOT_TO_PLAY_ONLINE() { return "NeverGotToPlayOnline"; }
std::string AnalyticsEvents::get_CONNECTION_ERROR_EVENT() { return "ConnectionError"; }
std::string AnalyticsEvents::get_CONNECTION_SUCCESSFUL_EVENT() { return "ConnectionSuccessful"; }

static Ref<AnalytcisTrigger> trigger;

Ref<AnalytcisTrigger> AnalytcisTrigger::get_Instance() { return trigger; }

void AnalytcisTrigger::Created() {
    // The first component created becomes the shared one; a later one removes its whole object.
    if (trigger)
        Scene::Destroy(get_object());
    else
        trigger = this;
}

void AnalytcisTrigger::OnMatchEnd(bool network, bool customMap) {
    IsCustomMatch = customMap;
    IsNetworkMatch = network;
}

}  // namespace brawl
