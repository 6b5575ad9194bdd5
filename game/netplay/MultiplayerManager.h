#pragma once
#include <map>

#include "game/Engine.h"

namespace brawl {

class Controller;

/// Which fighter sits in which of the four player slots, online and offline.
class SCRIPT MultiplayerManager : public Component {
public:
    SCRIPT std::map<int, int> gid_2_player_index_;  ///< global id to slot

    SCRIPT static Ref<MultiplayerManager> get_Instance();

    void Created() override;
    /// Throws when its playerID is no slot.
    SCRIPT void AddPlayer(Ref<Controller> player);
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT Ref<Controller> GetPlayerController(int globalid);
    SCRIPT std::vector<Ref<Controller>> get_PlayerControllers();

private:
    std::vector<Ref<Controller>> m_Players = std::vector<Ref<Controller>>(4);
};

}  // namespace brawl
