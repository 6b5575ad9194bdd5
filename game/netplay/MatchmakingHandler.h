#pragma once
#include "game/Engine.h"

namespace brawl {

enum class SCRIPT ELobbyType { Private, FriendsOnly, Public, Invisible };

/// Whether the current match is played online; nearly everybody asks. The lobby of the desktop store that it also names
/// doesn't exist here, so this device is never inside one.
class SCRIPT MatchmakingHandler : public Component {
public:
    SCRIPT static bool HasSuccededJoining;
    bool mRunningOnSockets = false;

    SCRIPT static bool get_IsNetworkMatch();
    SCRIPT static void SetNetworkMatch(bool v);
    SCRIPT static bool get_HasTriedJoiningOnline();
    SCRIPT static ELobbyType get_LobbyType();
    SCRIPT static Ref<MatchmakingHandler> get_Instance();
    SCRIPT static bool get_RunningOnSockets();

    void Created() override;
    SCRIPT bool get_IsInsideLobby();
    SCRIPT bool get_IsHost();
    SCRIPT uint64_t get_CurrentLobby();
    SCRIPT uint64_t get_LobbyOwner();
    /// Leaves the lobby; false when the game isn't restarted for it.
    SCRIPT bool Disconnect(bool showScreen);
};

/// What a lobby tells of itself.
class BrawlweaveConstants {
public:
    static std::string get_LOBBY_TYPE_KEY();
    static std::string get_VERSION_KEY();
    static std::string get_VERSION_VALUE();
};

}  // namespace brawl
