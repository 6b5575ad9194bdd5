#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class WinCounterUI;

/// Who plays: the fighters in the player slots, or in the editor whoever tries out the map. Entries may be empty.
class SCRIPT ControllerHandler : public Component {
public:
    SCRIPT static Ref<ControllerHandler> get_Instance();
    SCRIPT static std::vector<Ref<Controller>> get_players();

    SCRIPT std::vector<Ref<Material>> colors;  ///< of the slots

    void Created() override;
    void Start() override;
    SCRIPT void OnPlayerRemoved();
    SCRIPT void SetTestPlayer(Ref<Controller> player);

private:
    std::vector<Ref<Controller>> m_testPlayers;
    Ref<WinCounterUI> win_counter_ui_;
};

}  // namespace brawl
