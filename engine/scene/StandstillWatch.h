#pragma once
#include <atomic>
#include <filesystem>
#include <thread>
#include <vector>

namespace brawl::engine {

/// For developers: a script that goes round without end stops everything, and nothing can interrupt it. This tells so
/// from a thread of its own, and starts the program anew as soon as a file is saved.
class StandstillWatch {
public:
    /// Watches nothing without folders.
    explicit StandstillWatch(const std::vector<std::filesystem::path>& content);
    /// The game moves. To be called in every frame.
    void Beat() { beats.fetch_add(1, std::memory_order_relaxed); }

private:
    void Run(const std::stop_token& stop);

    std::vector<std::filesystem::path> content;
    std::atomic<unsigned> beats = 0;
    std::jthread thread;  // the last: it ends before the rest goes
};

}  // namespace brawl::engine
