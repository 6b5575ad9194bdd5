#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"

namespace brawl {

enum class LogLevel { kDebug, kInfo, kWarning, kError, kFatal };

/// Writes the messages of the framework's log to their destination, for example to the engine's log.
class ILogHelper {
public:
    virtual ~ILogHelper();
    virtual void Log(LogLevel level, const std::string& message) = 0;
};

/// The log of the framework. Formats refer to their arguments by number, for example "{0} of {1}". Messages are ignored
/// until `SetLogHelper` is called. `Fatal` throws a GameException if the default helper is used.
class SCRIPT Log {
public:
    using Text = const std::string&;
    using Texts = const std::vector<std::string>&;
    using Value = const engine::LuaValue&;  ///< for scripts, which can log values of any type

    SCRIPT static void SetLogHelper(std::shared_ptr<ILogHelper> newHelper);

    SCRIPT static void Debug(Text message);
    SCRIPT static void Debug(Text format, Text first, Text second = {}, Text third = {});
    SCRIPT static void Debug(Text format, Texts arguments);
    SCRIPT static void Debug(Value format, Value first = {}, Value second = {}, Value third = {});
    SCRIPT static void Info(Text message);
    SCRIPT static void Info(Text format, Text first, Text second = {}, Text third = {});
    SCRIPT static void Info(Text format, Texts arguments);
    SCRIPT static void Info(Value format, Value first = {}, Value second = {}, Value third = {});
    SCRIPT static void Warning(Text message);
    SCRIPT static void Warning(Text format, Text first, Text second = {}, Text third = {});
    SCRIPT static void Warning(Text format, Texts arguments);
    SCRIPT static void Warning(Value format, Value first = {}, Value second = {}, Value third = {});
    SCRIPT static void Error(Text message);
    SCRIPT static void Error(Text format, Text first, Text second = {}, Text third = {});
    SCRIPT static void Error(Text format, Texts arguments);
    SCRIPT static void Error(Value format, Value first = {}, Value second = {}, Value third = {});
    SCRIPT static void Fatal(Text message);
    SCRIPT static void Fatal(Text format, Text first, Text second = {}, Text third = {});
    SCRIPT static void Fatal(Text format, Texts arguments);
    SCRIPT static void Fatal(Value format, Value first = {}, Value second = {}, Value third = {});

    /// Returns the call stack as text. The innermost call comes first.
    SCRIPT static std::string Traceback();
};

/// Replaces "{0}", "{1}" and so on with the arguments. Placeholders without an argument stay in the text.
std::string Format(const std::string& format, const std::vector<std::string>& arguments);

}  // namespace brawl
