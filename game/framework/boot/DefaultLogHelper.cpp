/*
 * Sends each message to the engine's log function for its level.
 */
#include "game/framework/boot/DefaultLogHelper.h"

#include "engine/console/Log.h"
#include "game/framework/boot/GameException.h"

namespace brawl::GameRuntime {

DefaultLogHelper::DefaultLogHelper() = default;

void DefaultLogHelper::Log(LogLevel level, const std::string& message) {
    using EngineLog = engine::Log;
    switch (level) {
        // The message is passed as an argument, not as the format, so braces in its text are
        // printed unchanged.
        case LogLevel::kDebug: return EngineLog::Info("<color=#888888>{}</color>", message);
        case LogLevel::kInfo: return EngineLog::Info("{}", message);
        case LogLevel::kWarning: return EngineLog::Warning("{}", message);
        case LogLevel::kError: return EngineLog::Error("{}", message);
        // Nothing is logged here. The caller's work stops unless the exception is caught.
        case LogLevel::kFatal: throw GameException(message);
    }
}

}  // namespace brawl::GameRuntime
