#include "engine/scene/StandstillWatch.h"

#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <fstream>
#include <memory>
#include <mutex>
#include <string>

#include "engine/assets/ContentFolder.h"
#include "engine/console/Log.h"

namespace brawl::engine {

using namespace std::chrono_literals;

/// With the same options. Whatever the old one was doing ends here.
static void StartAnew() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::string line{std::istreambuf_iterator(file), {}};
    std::vector<char*> arguments;
    for (size_t at = 0; at < line.size(); at = line.find('\0', at) + 1) arguments.push_back(&line[at]);
    arguments.push_back(nullptr);
    execv("/proc/self/exe", arguments.data());
}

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
        if (still == kSuspicious)
            for (const auto& folder : content)
                if (std::filesystem::is_directory(folder)) folders.push_back(std::make_unique<ContentFolder>(folder));
        for (const auto& folder : folders) isMended |= !folder->TakeChanges().empty();
        if (still == kPatience)
            Log::Warning(
                "Nothing moves any more. Does a script go round without end? The game starts again as soon as a mended "
                "file is saved; Ctrl+C twice ends it");
        if (isMended && still >= kPatience) StartAnew();
    }
}

}  // namespace brawl::engine
