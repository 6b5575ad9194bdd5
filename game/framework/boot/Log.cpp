/*
 * Turns messages and numbered formats into plain text and hands them, with their level, to a
 * single shared helper. Text formats go straight through `Format`, while script values are
 * converted to text first. Both routes end in the two-argument `Write`, which drops the message if
 * no helper is set. The text is built before that check, so a dropped message still costs its
 * formatting.
 */
#include "game/framework/boot/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <charconv>

namespace brawl {

static std::shared_ptr<ILogHelper> logHelper;

ILogHelper::~ILogHelper() = default;

void Log::SetLogHelper(std::shared_ptr<ILogHelper> newHelper) { logHelper = std::move(newHelper); }

static void Write(LogLevel level, const std::string& message) {
    // The local copy keeps the helper alive until its `Log` returns, even if that call replaces
    // the shared helper through `SetLogHelper`.
    if (auto keep = logHelper) keep->Log(level, message);
}

// Passes three arguments in every case, so "{1}" and "{2}" are replaced by the text of the default
// value if the caller left them out, while "{3}" stays as it is.
static void Write(LogLevel level, Log::Value format, Log::Value first, Log::Value second, Log::Value third) {
    Write(level, Format(format.ToText(), {first.ToText(), second.ToText(), third.ToText()}));
}

// A lone text doesn't pass through `Format`, so braces in it are logged unchanged. The same holds
// for the other levels.
void Log::Debug(Text message) { Write(LogLevel::kDebug, message); }
void Log::Debug(Text format, Text first, Text second, Text third) {
    Write(LogLevel::kDebug, Format(format, {first, second, third}));
}
void Log::Debug(Text format, Texts arguments) { Write(LogLevel::kDebug, Format(format, arguments)); }
void Log::Debug(Value format, Value first, Value second, Value third) {
    Write(LogLevel::kDebug, format, first, second, third);
}

void Log::Info(Text message) { Write(LogLevel::kInfo, message); }
void Log::Info(Text format, Text first, Text second, Text third) {
    Write(LogLevel::kInfo, Format(format, {first, second, third}));
}
void Log::Info(Text format, Texts arguments) { Write(LogLevel::kInfo, Format(format, arguments)); }
void Log::Info(Value format, Value first, Value second, Value third) {
    Write(LogLevel::kInfo, format, first, second, third);
}

void Log::Warning(Text message) { Write(LogLevel::kWarning, message); }
void Log::Warning(Text format, Text first, Text second, Text third) {
    Write(LogLevel::kWarning, Format(format, {first, second, third}));
}
void Log::Warning(Text format, Texts arguments) { Write(LogLevel::kWarning, Format(format, arguments)); }
void Log::Warning(Value format, Value first, Value second, Value third) {
    Write(LogLevel::kWarning, format, first, second, third);
}

void Log::Error(Text message) { Write(LogLevel::kError, message); }
void Log::Error(Text format, Text first, Text second, Text third) {
    Write(LogLevel::kError, Format(format, {first, second, third}));
}
void Log::Error(Text format, Texts arguments) { Write(LogLevel::kError, Format(format, arguments)); }
void Log::Error(Value format, Value first, Value second, Value third) {
    Write(LogLevel::kError, format, first, second, third);
}

void Log::Fatal(Text message) { Write(LogLevel::kFatal, message); }
void Log::Fatal(Text format, Text first, Text second, Text third) {
    Write(LogLevel::kFatal, Format(format, {first, second, third}));
}
void Log::Fatal(Text format, Texts arguments) { Write(LogLevel::kFatal, Format(format, arguments)); }
void Log::Fatal(Value format, Value first, Value second, Value third) {
    Write(LogLevel::kFatal, format, first, second, third);
}

// Looks up the symbol of each return address and splits its name at the last "::", so
// "brawl::Log::Info(...)" becomes the fullname "brawl::Log" and the function "Info". At most 64
// frames are captured, including this one.
std::string Log::Traceback() {
    void* frames[64];
    int count = backtrace(frames, 64);
    std::string text;
    for (int i = 1; i < count; ++i) {  // begins with 1 to leave out this function
        // Zeroed, so that a failed lookup leaves a null name, which becomes an empty text below.
        Dl_info info{};
        dladdr(frames[i], &info);
        std::string full = info.dli_sname ? info.dli_sname : "";
        int status = -1;
        // Names that aren't mangled C++ names, such as those of C functions, give null here and
        // are used as they are.
        if (char* plain = abi::__cxa_demangle(full.c_str(), nullptr, nullptr, &status)) {
            full = std::string(plain).substr(0, std::string(plain).find('('));
            // The demangler allocates its result with malloc, so the caller has to free it.
            free(plain);
        }
        size_t colons = full.rfind("::");
        std::string method = colons == std::string::npos ? full : full.substr(colons + 2);
        text += "\r\n FileName= fullname=" + (colons == std::string::npos ? "" : full.substr(0, colons)) +
                " function=" + method + " FileLineNumber=0";
    }
    return text;
}

// Copies the text between placeholders and looks up each number in `arguments`: "{0} of {1}" with
// "3" and "8" gives "3 of 8". Without a complete pair of braces, the rest is copied unchanged.
std::string Format(const std::string& format, const std::vector<std::string>& arguments) {
    std::string text;
    for (size_t at = 0; at < format.size();) {
        size_t open = format.find('{', at), close = format.find('}', open);
        if (open == std::string::npos || close == std::string::npos) return text + format.substr(at);
        size_t number = 0;
        const char* end = format.data() + close;
        // The number must fill the whole space between the braces, so "{0x}" stays in the text.
        // The length check is needed for "{}", where the parser stops at `end` without having read
        // a digit.
        bool isNumber = std::from_chars(format.data() + open + 1, end, number).ptr == end && close > open + 1;
        text += format.substr(at, open - at);
        text += isNumber && number < arguments.size() ? arguments[number] : format.substr(open, close - open + 1);
        // Continues after the placeholder in `format`, so braces inside an inserted argument are
        // not replaced in turn.
        at = close + 1;
    }
    return text;
}

}  // namespace brawl
