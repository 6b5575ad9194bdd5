#pragma once
#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

/// Writes to the engine's log, and turns fatal messages into exceptions.
class DefaultLogHelper : public ILogHelper {
public:
    DefaultLogHelper();
    void Log(LogLevel level, const std::string& message) override;
};

}  // namespace brawl::GameRuntime
