#pragma once
#include <algorithm>
#include <chrono>

namespace brawl {

/// How much somebody did lately. What is over fades as fast as it may be done, so only who overdoes it is noticed.
class Tally {
public:
    /// False when there was more than `perSecond` for a while, or more than `atOnce` in a moment. What isn't allowed
    /// doesn't count.
    bool Allows(double amount, double perSecond, double atOnce) {
        auto now = std::chrono::steady_clock::now();
        recent = std::max(0.0, recent - perSecond * std::chrono::duration<double>(now - since).count());
        since = now;
        if (recent + amount > atOnce) return false;
        recent += amount;
        return true;
    }

private:
    double recent = 0;
    std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();
};

}  // namespace brawl
