#pragma once
#include "game/Engine.h"

namespace brawl {

/// The names of events in online matches. The game itself doesn't use this class.
class AnalyticsEvents {
public:
    static std::string get_NEVER_GOT_TO_PLAY_ONLINE();
    static std::string get_CONNECTION_ERROR_EVENT();
    static std::string get_CONNECTION_SUCCESSFUL_EVENT();
};

/// Stores whether the last match was an online match, and whether it was on a custom map. The game itself never calls
/// OnMatchEnd.
class AnalytcisTrigger : public Component {
public:
    bool IsNetworkMatch = false;
    bool IsCustomMatch = false;

    static Ref<AnalytcisTrigger> get_Instance();
    void Created() override;
    void OnMatchEnd(bool network, bool customMap);
};

}  // namespace brawl
