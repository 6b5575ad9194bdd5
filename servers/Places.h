#pragma once
#include <chrono>
#include <map>
#include <mutex>
#include <string>
#include <thread>

namespace brawl {

/// Nobody takes all places: one address has 40, for many a house has only one. To be called when somebody has come in.
/// Where there are too many, one of the others goes who has said nothing yet, or else the one who has been silent
/// longest. False when even that one has spoken within `patience`: then the newcomer should go.
bool ShareOutPlaces(std::chrono::milliseconds patience);

/// As long as it lives, one address may send so many bytes; whoever says most there is let go first. For a library that
/// keeps what comes until a request is whole, and only then looks how large it is.
class FloodGuard {
public:
    FloodGuard(double perSecond, double atOnce);

    /// False for a moment after somebody of the same address was let go: mostly it is that one again.
    bool MayEnter(int newcomer);

private:
    void Watch(const std::stop_token& ended);

    const double perSecond, atOnce;  // bytes
    std::mutex mutex;
    std::map<std::string, std::chrono::steady_clock::time_point> lately;  // when somebody was let go, by address
    std::jthread thread;
};

}  // namespace brawl
