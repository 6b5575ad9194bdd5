#pragma once
#include "game/Engine.h"

namespace brawl {

enum class SCRIPT ELobbyType { Private, FriendsOnly, Public, Invisible };

/// Stores whether the current match is played online. The lobby functions are meant for a desktop game store, which
/// isn't supported, so the player is never in such a lobby.
class SCRIPT MatchmakingHandler : public Component {
public:
    SCRIPT static bool HasSuccededJoining;
    bool mRunningOnSockets = false;

    SCRIPT static bool get_IsNetworkMatch();
    SCRIPT static void SetNetworkMatch(bool v);
    SCRIPT static bool get_HasTriedJoiningOnline();
    SCRIPT static ELobbyType get_LobbyType();
    SCRIPT static Ref<MatchmakingHandler> get_Instance();

    void Created() override;
    SCRIPT bool get_IsHost();
    /// Leaves the store's lobby. Returns whether the game restarts because of this, which is never the case.
    SCRIPT bool Disconnect(bool showScreen);

    // --- Only for external scripts and patches
    SCRIPT static bool get_RunningOnSockets();
    SCRIPT bool get_IsInsideLobby();
    SCRIPT uint64_t get_CurrentLobby();
    SCRIPT uint64_t get_LobbyOwner();

private:
    static Ref<MatchmakingHandler> instance;
};

/// Names and values of the properties of a store lobby. Only for external scripts and patches.
class BrawlweaveConstants {
public:
    static std::string get_LOBBY_TYPE_KEY();
    static std::string get_VERSION_KEY();
    static std::string get_VERSION_VALUE();
};

}  // namespace brawl
