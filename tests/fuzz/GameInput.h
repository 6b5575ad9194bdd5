#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "game/Engine.h"

namespace brawl {

using Thought = std::vector<uint8_t>;

/// Runs the whole game with a script that prepares it. After `seconds`, it plays one after another what the fuzzer
/// thinks of. Nothing is built anew in between, so a find may need what came before it.
int FuzzGame(int count, char** arguments, const std::string& script, float seconds, Routine (*play)(const Thought&));

}  // namespace brawl
