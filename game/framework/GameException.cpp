/*
 * Passes the message on to std::runtime_error, whose what() returns it.
 */
#include "game/framework/GameException.h"

namespace brawl {

GameException::GameException(const std::string& message) : std::runtime_error(message) {}

}  // namespace brawl
