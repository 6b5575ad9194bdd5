/*
 * Hands the message to std::runtime_error, so that handlers can read it with what().
 */
#include "game/framework/boot/GameException.h"

namespace brawl {

GameException::GameException(const std::string& message) : std::runtime_error(message) {}

}  // namespace brawl
