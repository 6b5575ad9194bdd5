#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class Controller;

/// How many rounds each player has won, if the player wants to see that.
class SCRIPT WinCounterUI : public Component {
public:
    std::vector<Ref<engine::Text>> mPlayerWinTexts;  ///< one for each slot
    std::vector<Color> mPlayerColors;
    bool isEnabled = false;

    void Start() override;
    void ToggleWinCounterVisibility(bool isVisible);
    void IncrementWinCounter(Ref<Controller> winner);
    SCRIPT void RefreshWinTexts();
};

}  // namespace brawl
