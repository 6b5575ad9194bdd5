/*
 * Lets a second thread compare the frame counter with its last known value every 200 milliseconds.
 * While the counter stands still, blocked time adds up: after one second the content folders are
 * watched, after four a warning is logged, and a changed file then restarts the process. A new
 * frame resets all of this.
 */
#include "engine/scene/Watchdog.h"

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "engine/assets/ContentFolder.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"

namespace brawl::engine {

using namespace std::chrono_literals;

Watchdog::Watchdog(const std::vector<std::filesystem::path>& content) : content(content) {
    if (!content.empty()) thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
}

void Watchdog::Run(const std::stop_token& stop) {
    constexpr auto kInterval = 200ms, kWatchFilesAfter = 1000ms, kWarnAfter = 4000ms;
    std::mutex lock;
    std::condition_variable_any wakeUp;
    std::vector<std::unique_ptr<ContentFolder>> folders;  // watched only while the game is blocked
    unsigned lastFrameCount = 0;
    auto blockedTime = 0ms;
    bool hasChanges = false;
    // The predicate is always false, so only the interval or a stop request ends the wait. The
    // mutex protects no data; the condition variable needs it.
    for (std::unique_lock guard(lock); !stop.stop_requested();
         wakeUp.wait_for(guard, stop, kInterval, [] { return false; })) {
        if (unsigned now = frameCount.load(std::memory_order_relaxed); now != lastFrameCount) {
            lastFrameCount = now;
            blockedTime = 0ms;
            hasChanges = false;
            folders.clear();
            continue;
        }
        blockedTime += kInterval;
        // Equality works because the time grows in steps of 200 and meets 1000 once per
        // standstill. An interval that doesn't divide both limits would skip them.
        if (blockedTime == kWatchFilesAfter)
            for (const auto& folder : content)
                if (std::filesystem::is_directory(folder)) folders.push_back(std::make_unique<ContentFolder>(folder));
        // Remembers a file that was saved before the warning, so that the restart follows at four
        // seconds.
        for (const auto& folder : folders) hasChanges |= !folder->TakeChangedFiles().empty();
        if (blockedTime == kWarnAfter)
            Log::Warning(
                "The game doesn't respond any more. A script may contain an endless loop. The game starts again as "
                "soon as "
                "you save a corrected file. Press Ctrl+C twice to end it");
        if (hasChanges && blockedTime >= kWarnAfter) Application::RestartProcess();
    }
}

}  // namespace brawl::engine
