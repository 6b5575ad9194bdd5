#pragma once
#include <atomic>
#include <filesystem>
#include <thread>
#include <vector>

namespace brawl::engine {

/// Helps developers when a script contains an endless loop, which blocks the whole game. A separate thread detects this
/// and logs a warning. It restarts the program as soon as a content file is saved.
class Watchdog {
public:
    /// Starts to watch the game. Does nothing if `content` is empty.
    explicit Watchdog(const std::vector<std::filesystem::path>& content);
    /// Tells the watchdog that the game is still running. Must be called in every frame.
    void SendHeartbeat() { frameCount.fetch_add(1, std::memory_order_relaxed); }

private:
    void Run(const std::stop_token& stop);

    std::vector<std::filesystem::path> content;
    std::atomic<unsigned> frameCount = 0;
    std::jthread thread;  // must be the last member, so that the thread ends before the other members are destroyed
};

}  // namespace brawl::engine
