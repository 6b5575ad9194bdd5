#pragma once
#include "game/Engine.h"

namespace brawl {

/// Names of the events about online play that go to whoever counts them.
class AnalyticsEvents {
public:
    static std::string get_NEVER_GOT_TO_PLAY_ONLINE();
    static std::string get_CONNECTION_ERROR_EVENT();
    static std::string get_CONNECTION_SUCCESSFUL_EVENT();
};

/// Remembers what kind of match ended last.
class AnalytcisTrigger : public Component {
public:
    bool IsNetworkMatch = false;
    bool IsCustomMatch = false;

    static Ref<AnalytcisTrigger> get_Instance();
    void Created() override;
    void OnMatchEnd(bool network, bool customMap);
};

}  // namespace brawl
