#pragma once
#include <fmt/format.h>

#include <functional>
#include <string>

#include "engine/types/Script.h"

namespace brawl::engine {

enum class LogLevel { Info, Warning, Error, Assert, Exception };

/// Writes messages to standard error, and sends them to listeners such as the console. Messages can come from any
/// thread. Listeners are always called on the main thread, at most one frame later.
class SCRIPT Log {
public:
    template <class... Args>
    static void Info(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogLevel::Info, fmt::format(text, std::forward<Args>(args)...));
    }
    template <class... Args>
    static void Warning(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogLevel::Warning, fmt::format(text, std::forward<Args>(args)...));
    }
    template <class... Args>
    static void Error(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogLevel::Error, fmt::format(text, std::forward<Args>(args)...));
    }

    static void Write(LogLevel level, const std::string& text, const std::string& stackTrace = {});

    using Listener = std::function<void(LogLevel, const std::string& text, const std::string& stack)>;
    /// Adds a function that is called for each message. Returns a number with which the function can be removed again.
    static int AddListener(Listener listener);
    static void RemoveListener(int listenerId);
    /// Calls the listeners for messages from other threads. Must be called once per frame on the main thread.
    static void SendQueuedMessagesToListeners();

    /// If the log is disabled, it discards all messages, but still counts errors.
    static bool get_enabled();
    static void set_enabled(bool isEnabled);
    /// Returns how many errors, failed assertions and exceptions were logged since the start. Expected ones don't
    /// count.
    static int get_errorCount();
    /// Tells the log to expect errors that contain this text, so that they aren't counted. Tests use this if they cause
    /// errors on purpose.
    SCRIPT static void ExpectError(const std::string& errorText);
};

}  // namespace brawl::engine
