/*
 * Prints messages to standard error, counts errors and informs listeners. On the main thread,
 * Write calls the listeners directly; messages from other threads wait in a queue until
 * SendQueuedMessagesToListeners runs. No lock guards the listeners, so they must be added and
 * removed on the main thread.
 */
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

struct LogMessage {
    LogLevel level;
    std::string text, stack;
};

std::mutex messagesMutex;  // guards `queuedMessages` and `expectedErrors`
std::vector<LogMessage> queuedMessages;
std::vector<std::string> expectedErrors;
std::map<int, Log::Listener> listeners;
std::atomic<bool> enabled = true;
std::atomic<int> errorCount = 0;
// Set while static variables are initialized, which must therefore happen on the main thread.
const std::thread::id kMainThread = std::this_thread::get_id();

void CallListeners(const LogMessage& message) {
    auto listenersCopy = listeners;  // because listeners may remove themselves
    for (const auto& [number, listener] : listenersCopy) listener(message.level, message.text, message.stack);
}

bool IsExpected(const std::string& text) {
    std::lock_guard guard(messagesMutex);
    return std::ranges::any_of(expectedErrors,
                               [&](auto& expectedText) { return text.find(expectedText) != std::string::npos; });
}

}  // namespace

void Log::Write(LogLevel level, const std::string& text, const std::string& stackTrace) {
    // Depends on the order of LogLevel: errors, assertions and exceptions count, but infos and
    // warnings don't.
    if (level >= LogLevel::Error && !IsExpected(text)) ++errorCount;
    if (!enabled) return;
    // Indexed by LogLevel, so the order must match the enum.
    static constexpr const char* kNames[] = {"info", "warning", "error", "assert", "exception"};
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    fmt::print(stderr, "{:02}:{:02}:{:02}.{:03} {}: {}\n{}", local.tm_hour, local.tm_min, local.tm_sec,
               now.tv_nsec / 1000000, kNames[static_cast<int>(level)], text,
               stackTrace.empty() ? "" : stackTrace + "\n");
    if (std::this_thread::get_id() == kMainThread) {
        CallListeners({level, text, stackTrace});
        return;
    }
    std::lock_guard guard(messagesMutex);
    queuedMessages.push_back({level, text, stackTrace});
}

int Log::AddListener(Listener listener) {
    // Numbers start at 1 and aren't reused after a listener is removed.
    static int lastId = 0;
    listeners[++lastId] = std::move(listener);
    return lastId;
}

void Log::RemoveListener(int listenerId) { listeners.erase(listenerId); }

void Log::SendQueuedMessagesToListeners() {
    std::vector<LogMessage> messages;
    {
        std::lock_guard guard(messagesMutex);
        if (queuedMessages.empty()) return;
        // Swapping keeps the lock short. If it were held during the calls, a listener that logs an
        // error would block forever in IsExpected. Messages that arrive meanwhile wait for the
        // next call.
        messages.swap(queuedMessages);
    }
    for (const LogMessage& message : messages) CallListeners(message);
}

bool Log::get_enabled() { return enabled; }
void Log::set_enabled(bool isEnabled) { enabled = isEnabled; }
int Log::get_errorCount() { return errorCount; }

void Log::ExpectError(const std::string& errorText) {
    std::lock_guard guard(messagesMutex);
    expectedErrors.push_back(errorText);
}

}  // namespace brawl::engine
