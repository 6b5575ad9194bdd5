#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class WinCounterUI;

/// Lists the fighters of all players, in the order of the player slots. The entries of unused slots are empty. While a
/// player tests a map in the level editor, the list contains only the test fighter.
class SCRIPT ControllerHandler : public Component {
public:
    SCRIPT static Ref<ControllerHandler> get_Instance();
    SCRIPT static std::vector<Ref<Controller>> get_players();

    SCRIPT std::vector<Ref<Material>> colors;  ///< one for each player slot

    void Created() override;
    void Start() override;
    SCRIPT void OnPlayerRemoved();
    SCRIPT void SetTestPlayer(Ref<Controller> player);

private:
    static Ref<ControllerHandler> instance;
    std::vector<Ref<Controller>> m_testPlayers;
    Ref<WinCounterUI> win_counter_ui_;
};

}  // namespace brawl
