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

std::mutex linesMutex;  // guards `queuedLines` and `expectedErrors`
std::vector<Line> queuedLines;
std::vector<std::string> expectedErrors;
std::map<int, Log::Listener> listeners;
std::atomic<bool> enabled = true;
std::atomic<int> errorCount = 0;
const std::thread::id mainThread = std::this_thread::get_id();

void CallListeners(const Line& line) {
    auto now = listeners;  // a copy, because listeners may remove themselves
    for (const auto& [number, listener] : now) listener(line.level, line.text, line.stack);
}

bool IsExpected(const std::string& text) {
    std::lock_guard guard(linesMutex);
    return std::ranges::any_of(expectedErrors,
                               [&](auto& expectedText) { return text.find(expectedText) != std::string::npos; });
}

}  // namespace

void Log::Write(LogLevel level, const std::string& text, const std::string& stackTrace) {
    if (level >= LogLevel::Error && !IsExpected(text)) ++errorCount;
    if (!enabled) return;
    static constexpr const char* kNames[] = {"info", "warning", "error", "assert", "exception"};
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    fmt::print(stderr, "{:02}:{:02}:{:02}.{:03} {}: {}\n{}", local.tm_hour, local.tm_min, local.tm_sec,
               now.tv_nsec / 1000000, kNames[static_cast<int>(level)], text,
               stackTrace.empty() ? "" : stackTrace + "\n");
    if (std::this_thread::get_id() == mainThread) {
        CallListeners({level, text, stackTrace});
        return;
    }
    std::lock_guard guard(linesMutex);
    queuedLines.push_back({level, text, stackTrace});
}

int Log::AddListener(Listener listener) {
    static int last = 0;
    listeners[++last] = std::move(listener);
    return last;
}

void Log::RemoveListener(int listenerId) { listeners.erase(listenerId); }

void Log::SendQueuedMessagesToListeners() {
    std::vector<Line> lines;
    {
        std::lock_guard guard(linesMutex);
        if (queuedLines.empty()) return;
        lines.swap(queuedLines);
    }
    for (const Line& line : lines) CallListeners(line);
}

bool Log::get_enabled() { return enabled; }
void Log::set_enabled(bool isEnabled) { enabled = isEnabled; }
int Log::get_errorCount() { return errorCount; }

void Log::ExpectError(const std::string& errorText) {
    std::lock_guard guard(linesMutex);
    expectedErrors.push_back(errorText);
}

}  // namespace brawl::engine
