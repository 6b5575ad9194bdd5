/*
 * Picks a random winner text, or an empty one if none exist.
 */
#include "game/match/flow/Vicotory.h"

namespace brawl {

std::string Vicotory::GetRandomWinText() {
    return standard.empty() ? std::string() : standard[Random::RangeInt(0, static_cast<int>(standard.size()))];
}

}  // namespace brawl
