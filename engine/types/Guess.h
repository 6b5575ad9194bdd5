#pragma once
#include <string>
#include <string_view>

namespace brawl::engine {

/// For a name that there isn't: which of those there are was meant?
class Guess {
public:
    explicit Guess(std::string_view wanted);
    void Try(std::string_view name);
    bool Found() const;
    /// `; did you mean "height"?`, or nothing when no name was near.
    std::string Words() const;

private:
    std::string wanted;  // in small letters
    std::string best;
    size_t leastWrong;
};

}  // namespace brawl::engine
