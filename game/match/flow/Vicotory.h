#pragma once
#include "game/Engine.h"

namespace brawl {

/// Contains the texts for the banner that announces a winner.
class Vicotory : public Component {
public:
    std::vector<std::string> standard;

    std::string GetRandomWinText();
};

/// Marks the text object of the banner that announces a winner.
class WinText : public Component {};

}  // namespace brawl
