#include "engine/types/NameSuggestion.h"

#include <algorithm>
#include <cctype>
#include <numeric>
#include <utility>
#include <vector>

namespace brawl::engine {

static std::string ToLower(std::string_view name) {
    std::string lower(name);
    std::ranges::transform(lower, lower.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return lower;
}

/// Returns the edit distance: how many characters must be inserted, removed or replaced to turn `a` into `b`.
static size_t GetEditDistance(std::string_view a, std::string_view b) {
    // row[k] is the distance between the first `i` characters of `a` and the first `k` characters of `b`.
    std::vector<size_t> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (size_t i = 0; i < a.size(); ++i) {
        size_t diagonal = std::exchange(row[0], i + 1);
        for (size_t k = 0; k < b.size(); ++k) {
            const size_t replaced = diagonal + (a[i] != b[k]);
            diagonal = row[k + 1];
            row[k + 1] = std::min({replaced, row[k] + 1, row[k + 1] + 1});
        }
    }
    return row.back();
}

/// Suggests a name only if at most about a third of its characters are different from `wanted`.
NameSuggestion::NameSuggestion(std::string_view wanted)
    : wanted(ToLower(wanted)), bestDistance((wanted.size() + 1) / 3 + 1) {}

void NameSuggestion::AddCandidate(std::string_view name) {
    const size_t distance = GetEditDistance(wanted, ToLower(name));
    if (distance >= bestDistance) return;
    bestDistance = distance;
    best = name;
}

bool NameSuggestion::HasMatch() const { return !best.empty(); }
std::string NameSuggestion::get_hint() const { return best.empty() ? "" : "; did you mean \"" + best + "\"?"; }

}  // namespace brawl::engine
