#pragma once
#include <stdexcept>

namespace brawl {

/// The framework's own failures.
class GameException : public std::runtime_error {
public:
    explicit GameException(const std::string& message = "");
};

}  // namespace brawl
