#pragma once
#include <stdexcept>

namespace brawl {

/// An error in the game framework, for example a missing module or an invalid argument.
class GameException : public std::runtime_error {
public:
    explicit GameException(const std::string& message = "");
};

}  // namespace brawl
