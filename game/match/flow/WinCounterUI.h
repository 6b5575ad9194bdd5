#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class Controller;

/// Shows how many rounds each player has won, if the "Show Wins" option is on.
class SCRIPT WinCounterUI : public Component {
public:
    std::vector<Ref<engine::Text>> mPlayerWinTexts;  ///< one for each player slot
    std::vector<Color> mPlayerColors;
    bool isEnabled = false;

    void Start() override;
    void ToggleWinCounterVisibility(bool isVisible);
    void IncrementWinCounter(Ref<Controller> winner);
    SCRIPT void RefreshWinTexts();
};

}  // namespace brawl
