#pragma once
#include "game/Engine.h"

namespace brawl {

/// The names of events in online matches. Only for external scripts and patches.
class AnalyticsEvents {
public:
    static std::string get_NEVER_GOT_TO_PLAY_ONLINE();
    static std::string get_CONNECTION_ERROR_EVENT();
    static std::string get_CONNECTION_SUCCESSFUL_EVENT();
};

/// Stores whether the last match was an online match, and whether it was on a custom map.
class AnalytcisTrigger : public Component {
public:
    bool IsNetworkMatch = false;
    bool IsCustomMatch = false;

    static Ref<AnalytcisTrigger> get_Instance();
    void Created() override;

    // --- Only for external scripts and patches
    void OnMatchEnd(bool network, bool customMap);
};

}  // namespace brawl
