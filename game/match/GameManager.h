#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// The running match: who is alive, who killed whom.
class SCRIPT GameManager : public Component {
public:
    SCRIPT static bool inFight;
    SCRIPT static bool stillInMenu;  ///< before the first fight
    SCRIPT static Ref<GameManager> get_Instance();

    SCRIPT int RealivePlayerMaxHp = 150;
    SCRIPT std::vector<Ref<Controller>> playersAlive;
    SCRIPT CallbackList<> OnMatchEnded;

    void Created() override;

    /// Takes the fighter off the living and credits whoever hurt it last.
    SCRIPT void KillPlayer(Ref<Controller> dying);
    /// Counts the living anew; for a new map everybody lives again.
    SCRIPT void ReviveAllPlayers(bool newMap);
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT int GetPlayersAlive();

private:
    void Revive(Controller& player);
};

}  // namespace brawl
