/*
 * Turns the lobby's game message into the values that a profile shows, and formats the play times
 * as text. The constructor does the conversions once, and the getters only format the stored
 * numbers.
 */
#include "game/lobby/models/UmboGameEntry.h"

#include <chrono>

#include "common/common.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"

namespace brawl::Umbo {

GameEntry::GameEntry(const common::Game& game)
    : gameId(game.game_id()),
      name(game.name()),
      icon(game.icon()),
      isPlaying(game.is_playing()),
      playTime(game.play_time() / 1000),
      lastPlayDate(game.last_online_time()) {
    // Replaces a missing name with a localized default title.
    if (name.empty()) name = SocialHost::GetCurrent().GetText(UmboText::GameTitle, {});
    // Without a team, teamId and teamMembers stay empty.
    if (!game.has_team()) return;
    teamId = game.team().team_id();
    teamMembers.assign(game.team().members().begin(), game.team().members().end());
    if (game.team().game_id() != gameId)
        UmboLogger::LogError(UmboText::Format("队伍的游戏gameid不匹配，teamid={0}, gameid={1}", {teamId, gameId}));
}

int32_t GameEntry::GetPlayHours() const { return static_cast<int32_t>(playTime / 3600); }

// Both units round down: 3599 seconds give "59m", 3600 give "1h" and 7199 still give "1h".
std::string GameEntry::GetPlayTimeContent() const {
    return playTime >= 3600 ? std::to_string(playTime / 3600) + "h" : std::to_string(playTime / 60) + "m";
}

std::string GameEntry::GetLastPlayTimeContent() const {
    const auto elapsed = SocialHost::GetCurrent().Now() - SocialHost::ToTimePoint(lastPlayDate, 1000);
    // Counts complete periods of 24 hours, so 47 hours give 1.
    const auto days = std::chrono::duration_cast<std::chrono::days>(elapsed).count();
    return SocialHost::GetCurrent().GetText(UmboText::LastLogin, {std::to_string(days)});
}

}  // namespace brawl::Umbo
