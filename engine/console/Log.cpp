#include "engine/console/Log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <ctime>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace brawl::engine {
namespace {

struct Line {
    LogLevel level;
    std::string text, stack;
};

std::mutex lock;  // guards `waiting` and `expected`
std::vector<Line> waiting;
std::vector<std::string> expected;
std::map<int, Log::Listener> listeners;
std::atomic<bool> enabled = true;
std::atomic<int> errors = 0;
const std::thread::id mainThread = std::this_thread::get_id();

void Tell(const Line& line) {
    auto now = listeners;  // a copy, because listeners may remove themselves
    for (const auto& [number, listener] : now) listener(line.level, line.text, line.stack);
}

bool IsExpected(const std::string& text) {
    std::lock_guard guard(lock);
    return std::ranges::any_of(expected, [&](auto& words) { return text.find(words) != std::string::npos; });
}

}  // namespace

void Log::Write(LogLevel level, const std::string& text, const std::string& stack) {
    if (level >= LogLevel::Error && !IsExpected(text)) ++errors;
    if (!enabled) return;
    static constexpr const char* kNames[] = {"info", "warning", "error", "assert", "exception"};
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    fmt::print(stderr, "{:02}:{:02}:{:02}.{:03} {}: {}\n{}", local.tm_hour, local.tm_min, local.tm_sec,
               now.tv_nsec / 1000000, kNames[static_cast<int>(level)], text, stack.empty() ? "" : stack + "\n");
    if (std::this_thread::get_id() == mainThread) {
        Tell({level, text, stack});
        return;
    }
    std::lock_guard guard(lock);
    waiting.push_back({level, text, stack});
}

int Log::Listen(Listener listener) {
    static int last = 0;
    listeners[++last] = std::move(listener);
    return last;
}

void Log::Unlisten(int listener) { listeners.erase(listener); }

void Log::Deliver() {
    std::vector<Line> lines;
    {
        std::lock_guard guard(lock);
        if (waiting.empty()) return;
        lines.swap(waiting);
    }
    for (const Line& line : lines) Tell(line);
}

bool Log::get_enabled() { return enabled; }
void Log::set_enabled(bool to) { enabled = to; }
int Log::get_errorCount() { return errors; }

void Log::Expect(const std::string& words) {
    std::lock_guard guard(lock);
    expected.push_back(words);
}

}  // namespace brawl::engine
