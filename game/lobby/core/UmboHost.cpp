/*
 * Connects the lobby to the engine's log and settings through one shared instance; lines are
 * passed as arguments, so braces in them aren't read as placeholders.
 */
#include "game/lobby/core/UmboHost.h"

#include "engine/console/Log.h"
#include "engine/store/Settings.h"

namespace brawl {

UmboHost& UmboHost::Get() {
    static UmboHost host;
    return host;
}

void UmboHost::Log(const std::string& line) { engine::Log::Info("{}", line); }
void UmboHost::LogError(const std::string& line) { engine::Log::Error("{}", line); }

bool UmboHost::AllowsPlainText() { return engine::Settings::GetInt("LobbyPlainText") != 0; }

}  // namespace brawl
