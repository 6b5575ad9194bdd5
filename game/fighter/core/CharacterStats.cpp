/*
 * Formats the counters of a fighter as text and can fill some of them with random numbers.
 */
#include "game/fighter/core/CharacterStats.h"

#include <fmt/format.h>

namespace brawl {

std::string CharacterStats::GetString() {
    // The arguments must stay in the order of the labels, because each placeholder takes the next
    // one.
    return fmt::format(
        "Wins: {}\nKills: {}\nDeaths: {}\nSuicides: {}\nFalls: {}\nCrownSteals: {}\nBulletsHit: {}\n"
        "BulletsMissed: {}\nBulletsShot: {}\nBlocks: {}\nPunchesLanded: {}\nWeaponsPickedUp: {}\nWeaponsThrown: {}",
        wins, kills, deaths, suicides, falls, crownSteals, bulletsHit, bulletsMissed, bulletsShot, blocks,
        punchesLanded, weaponsPickedUp, weaponsThrown);
}

void CharacterStats::SetRandomStats() {
    for (int* count : {&wins, &kills, &deaths, &suicides, &crownSteals}) *count = Random::RangeInt(0, 10);
}

}  // namespace brawl
