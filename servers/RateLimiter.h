#pragma once
#include <algorithm>
#include <chrono>

namespace brawl {

/// Limits how much a client may do per second, such as sending bytes or creating accounts (a "leaky bucket").
class RateLimiter {
public:
    /// Returns whether the client may use this amount now, and counts the amount if so. `maxPerSecond` is the highest
    /// average rate, `burst` the largest amount that is allowed at one moment.
    bool Allow(double amount, double maxPerSecond, double burst) {
        auto now = std::chrono::steady_clock::now();
        usedAmount = std::max(0.0, usedAmount - maxPerSecond * std::chrono::duration<double>(now - lastUpdate).count());
        lastUpdate = now;
        if (usedAmount + amount > burst) return false;
        usedAmount += amount;
        return true;
    }

private:
    double usedAmount = 0;
    std::chrono::steady_clock::time_point lastUpdate = std::chrono::steady_clock::now();
};

}  // namespace brawl
