#pragma once
#include <chrono>

namespace brawl {

/// Nobody takes all places: one address has 40, for many a house has only one. To be called when somebody has come in.
/// Where there are too many, one goes who has said nothing yet, or else the one who has been silent longest. False when
/// even that one has spoken within `patience`: then the newcomer should go.
bool ShareOutPlaces(std::chrono::milliseconds patience);

}  // namespace brawl
