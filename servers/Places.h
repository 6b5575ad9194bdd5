#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "servers/Tally.h"

namespace brawl {

/// Nobody takes all places: one address has 40, for many a house has only one. Where there are more guests than places,
/// whoever has most gives up some. First goes who says nothing, then who has been silent longest.
class Places {
public:
    /// Who has spoken within `patience` stays when others of the same address come.
    explicit Places(std::chrono::milliseconds patience = {}, size_t most = SIZE_MAX);

    /// Takes in some of those who wait at a door, and returns those who may stay. Who is here already is heard in
    /// between, however many come: looking at all takes a tenth of the time at most, else newcomers are only counted.
    std::vector<int> LetIn(int listener);

    /// Lets in who comes to a door and says something, until it is closed. `receive` gets the connection; if it returns
    /// false, it is asked again a moment later. Who has left again costs next to nothing.
    void Welcome(int listener, const std::stop_token& closed, const std::function<bool(int guest)>& receive);

private:
    void ShareOut(int newcomer = -1);  // lets go of those who are too many
    bool Look(int newcomer = -1);      // does so unless that took too much time lately
    bool MayStay(int newcomer);

    const std::chrono::milliseconds patience;
    const size_t most;
    std::map<std::string, size_t> taken;  // places, by address
    size_t share = 0;                     // as many may each address have for now
    Tally looking;                        // seconds that it took
    double lastLook = 0;
    bool hasUnseen = false;  // somebody was only counted
};

/// Clients speak first, so the system leaves those outside who say nothing. They cost the server no time at all.
void ExpectWords(int listener);

/// Whoever came in by that port goes.
void LetAllGo(int port);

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
