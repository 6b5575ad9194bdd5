#pragma once
#include <chrono>
#include <cstddef>

namespace brawl {

/// A server's guests are open files to the system, and a usual terminal allows 1,024 of them. Raises that limit to what
/// 2,000 guests need, if it may, and returns how many have room: some files stay for the server itself.
size_t HowManyMayCome();

/// Nobody takes all places: one address has 40, for many a house has only one. To be called when somebody has come in.
/// Where there are too many, one goes who has said nothing yet, or else the one who has been silent longest. False when
/// even that one has spoken within `patience`: then the newcomer should go.
bool ShareOutPlaces(std::chrono::milliseconds patience);

}  // namespace brawl
