#pragma once
#include "game/Engine.h"

namespace brawl {

/// What the winner's banner may read.
class Vicotory : public Component {
public:
    std::vector<std::string> standard;

    std::string GetRandomWinText();
};

/// Marks the text of that banner.
class WinText : public Component {};

}  // namespace brawl
