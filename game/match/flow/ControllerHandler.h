#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Who plays. Entries may be empty.
class SCRIPT ControllerHandler : public Component {
public:
    SCRIPT static Ref<ControllerHandler> get_Instance();
    SCRIPT static std::vector<Ref<Controller>> get_players();

    Ref<Controller> testPlayer;  ///< while a map is tried in the editor, nobody else plays

    void Created() override;
};

}  // namespace brawl
