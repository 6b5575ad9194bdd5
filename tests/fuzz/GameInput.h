#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "game/Engine.h"

namespace brawl {

using FuzzInput = std::vector<uint8_t>;

/// Runs the whole game as a fuzz test. Starts `setupScript`, waits for `setupSeconds`, and then calls `playInput` for
/// one input of the fuzzer after another. The game isn't restarted between two inputs, so an error may also depend on
/// earlier inputs.
int RunGameFuzzer(int argumentCount, char** arguments, const std::string& setupScript, float setupSeconds,
                  Routine (*playInput)(const FuzzInput&));

}  // namespace brawl
