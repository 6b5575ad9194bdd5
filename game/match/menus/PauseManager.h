#pragma once
#include "game/Engine.h"

namespace brawl {

class PauseManager : public Component {
public:
    static bool isPaused;
};

}  // namespace brawl
