#include "engine/types/Guess.h"

#include <algorithm>
#include <cctype>
#include <numeric>
#include <vector>

namespace brawl::engine {

static std::string Small(std::string_view name) {
    std::string small(name);
    std::ranges::transform(small, small.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return small;
}

/// How many letters are missing, too many, or others.
static size_t CountWrong(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);  // for the beginning of `a`, against each beginning of `b`
    std::iota(row.begin(), row.end(), 0);
    for (size_t i = 0; i < a.size(); ++i) {
        size_t aside = std::exchange(row[0], i + 1);
        for (size_t k = 0; k < b.size(); ++k) {
            const size_t replaced = aside + (a[i] != b[k]);
            aside = row[k + 1];
            row[k + 1] = std::min({replaced, row[k] + 1, row[k + 1] + 1});
        }
    }
    return row.back();
}

/// With more than a third of its letters wrong, a name is another one.
Guess::Guess(std::string_view wanted) : wanted(Small(wanted)), leastWrong((wanted.size() + 1) / 3 + 1) {}

void Guess::Try(std::string_view name) {
    const size_t wrong = CountWrong(wanted, Small(name));
    if (wrong >= leastWrong) return;
    leastWrong = wrong;
    best = name;
}

bool Guess::Found() const { return !best.empty(); }
std::string Guess::Words() const { return best.empty() ? "" : "; did you mean \"" + best + "\"?"; }

}  // namespace brawl::engine
