#pragma once
#include <fmt/format.h>

#include <functional>
#include <string>

#include "engine/types/Script.h"

namespace brawl::engine {

enum class LogLevel { Info, Warning, Error, Assert, Exception };

/// The program's log: standard error, and whoever listens. Lines may come from any thread; listeners hear them on the
/// main thread, at the latest one frame later.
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

    /// `stack` is shown by the console on request.
    static void Write(LogLevel level, const std::string& text, const std::string& stack = {});

    using Listener = std::function<void(LogLevel, const std::string& text, const std::string& stack)>;
    /// Returns a number for `Unlisten`.
    static int Listen(Listener listener);
    static void Unlisten(int listener);
    /// Hands over what other threads wrote; called once per frame.
    static void Deliver();

    static bool get_enabled();
    static void set_enabled(bool to);
    /// Errors, assertions and exceptions since the start, without those that were expected.
    static int get_errorCount();
    /// From now on, errors with these words in them are part of what a script tries out.
    SCRIPT static void Expect(const std::string& words);
};

}  // namespace brawl::engine
