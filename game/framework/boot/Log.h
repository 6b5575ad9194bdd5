#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"

namespace brawl {

enum class LogLevel { kDebug, kInfo, kWarning, kError, kFatal };

/// Where the framework's log goes.
class ILogHelper {
public:
    virtual ~ILogHelper();
    virtual void Log(LogLevel level, const std::string& message) = 0;
};

/// The framework's log. Formats name their arguments by number: "{0} of {1}". Without a helper it is silent. `Fatal`
/// ends the step that calls it, because the usual helper raises a GameException.
class SCRIPT Log {
public:
    using Text = const std::string&;
    using Texts = const std::vector<std::string>&;
    using Value = const engine::LuaValue&;  ///< scripts may log anything

    SCRIPT static void SetLogHelper(std::shared_ptr<ILogHelper> helper);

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

    /// The calls that led here, innermost first.
    SCRIPT static std::string Traceback();
};

/// "{0}" and the like replaced by the arguments; what has no argument stays as it is.
std::string Format(const std::string& format, const std::vector<std::string>& arguments);

}  // namespace brawl
