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

/// Shows an object after a while, and may ask the scripts for the player's own fighter.
class EnableObject : public Component {
public:
    bool createPlayer = false;
    float delayTime = 1;  ///< real seconds before the player comes
    float delay = 0;      ///< real seconds before `go` is shown
    Ref<SceneObject> go;

    void Start() override;

private:
    Routine CreatePlayer();
    Routine EnableObj();
};

/// An opening that is seen once. Whoever comes back finds it gone, and the music playing.
class DisableIfPlayed : public Component {
public:
    static bool hasPlayed;

    void Start() override;
    void Disabled() override;
};

}  // namespace brawl
