#pragma once
#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

/// Writes messages to the engine's log. Throws fatal messages as GameException instead.
class DefaultLogHelper : public ILogHelper {
public:
    DefaultLogHelper();
    void Log(LogLevel level, const std::string& message) override;
};

}  // namespace brawl::GameRuntime
