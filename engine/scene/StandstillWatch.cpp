/*
 * Runs a thread that compares the beat counter with its last value every 200 ms. While the counter
 * stands still, it adds up the time, starts to look for changed files after one second and warns
 * after four. From then on, a change begins the program anew; a new beat resets it all.
 */
#include "engine/scene/StandstillWatch.h"

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "engine/assets/ContentFolder.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"

namespace brawl::engine {

using namespace std::chrono_literals;

StandstillWatch::StandstillWatch(const std::vector<std::filesystem::path>& content) : content(content) {
    if (!content.empty()) thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
}

void StandstillWatch::Run(const std::stop_token& stop) {
    constexpr auto kPause = 200ms, kSuspicious = 1000ms, kPatience = 4000ms;
    std::mutex lock;
    std::condition_variable_any bell;
    std::vector<std::unique_ptr<ContentFolder>> folders;  // while nothing moves
    unsigned seen = 0;
    auto still = 0ms;
    bool isMended = false;
    for (std::unique_lock own(lock); !stop.stop_requested(); bell.wait_for(own, stop, kPause, [] { return false; })) {
        if (unsigned now = beats.load(std::memory_order_relaxed); now != seen) {
            seen = now;
            still = 0ms;
            isMended = false;
            folders.clear();
            continue;
        }
        still += kPause;
        // True once per standstill, as `still` grows in steps of `kPause`. Both limits must remain
        // multiples of it, or the comparisons never match.
        if (still == kSuspicious)
            for (const auto& folder : content)
                if (std::filesystem::is_directory(folder)) folders.push_back(std::make_unique<ContentFolder>(folder));
        // A change seen before `kPatience` is remembered and takes effect then.
        for (const auto& folder : folders) isMended |= !folder->TakeChanges().empty();
        if (still == kPatience)
            Log::Warning(
                "Nothing moves any more. Does a script go round without end? The game starts again as soon as a mended "
                "file is saved; Ctrl+C twice ends it");
        if (isMended && still >= kPatience) Application::BeginAnew();
    }
}

}  // namespace brawl::engine
