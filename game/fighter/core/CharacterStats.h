#pragma once
#include "game/Engine.h"

namespace brawl {

/// Counts what a fighter has done in the current match.
class SCRIPT CharacterStats : public Component {
public:
    SCRIPT int wins = 0;
    SCRIPT int kills = 0;
    SCRIPT int deaths = 0;
    SCRIPT int suicides = 0;
    SCRIPT int falls = 0;
    SCRIPT int crownSteals = 0;
    SCRIPT int bulletsHit = 0;
    SCRIPT int bulletsMissed = 0;
    SCRIPT int bulletsShot = 0;
    SCRIPT int blocks = 0;
    SCRIPT int punchesLanded = 0;
    SCRIPT int weaponsPickedUp = 0;
    SCRIPT int weaponsThrown = 0;

    /// Returns all counters as text, one per line.
    std::string GetString();
    void SetRandomStats();
};

}  // namespace brawl
