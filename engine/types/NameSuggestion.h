#pragma once
#include <string>
#include <string_view>

namespace brawl::engine {

/// Finds the existing name that is most similar to a misspelt one, for error messages.
class NameSuggestion {
public:
    explicit NameSuggestion(std::string_view wanted);
    void AddCandidate(std::string_view name);
    bool HasMatch() const;
    /// Returns a text like `; did you mean "height"?`, or an empty text if no name is similar enough.
    std::string get_hint() const;

private:
    std::string wanted;  // in lower case
    std::string best;
    size_t bestDistance;
};

}  // namespace brawl::engine
