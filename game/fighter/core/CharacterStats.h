#pragma once
#include "game/Engine.h"

namespace brawl {

/// Counts what a fighter did in this match.
class CharacterStats : public Component {
public:
    int wins = 0;
    int kills = 0;
    int deaths = 0;
    int suicides = 0;
    int falls = 0;
    int crownSteals = 0;
    int bulletsHit = 0;
    int bulletsMissed = 0;
    int bulletsShot = 0;
    int blocks = 0;
    int punchesLanded = 0;
    int weaponsPickedUp = 0;
    int weaponsThrown = 0;

    /// One line for each counter.
    std::string GetString();
    void SetRandomStats();
};

}  // namespace brawl
