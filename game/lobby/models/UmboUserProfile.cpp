/*
 * Turns the lobby's ClientInfo messages into the state of one user and derives from it what panels
 * show, such as relation flags, privacy answers, the current game and the team.
 * UpdateProfileFromClientInfo is the full path, while UmboUser calls the editable and read-only
 * halves separately so that an old answer can't overwrite a change that is still unconfirmed.
 * Edited fields go back to the lobby as one update, and the extra JSON has its own request. The
 * team getters all read currentGame, so they depend on SetGames having chosen an entry.
 */
#include "game/lobby/models/UmboUserProfile.h"

#include <exception>
#include <nlohmann/json.hpp>

#include "common/common.pb.h"
#include "engine/store/Json.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboSettings.h"

namespace brawl {

namespace {

std::string GetTextOrDefault(const std::string& text, const char* defaultText) {
    return text.empty() ? defaultText : text;
}

}  // namespace

UmboID::UmboID() {}
void UmboID::AssignStr(const std::string& newId) { content = newId; }
const std::string& UmboID::GetString() const { return content; }

UmboUserExtra::UmboUserExtra() {}

// An empty text returns early and keeps the current nickname, whereas a valid object without the
// key "nickName" sets it to an empty text. JSON of the wrong type also throws and ends in the log.
void UmboUserExtra::SetContent(const std::string& json) {
    if (json.empty()) return;
    try {
        nickName = engine::ReadJson(json).value("nickName", "");
    } catch (const std::exception& error) {
        UmboLogger::LogError(std::string("Ignored invalid extra data in a user's profile: ") + error.what());
    }
}

// Gives the form that SetContent reads: the nickname Countess becomes {"nickName":"Countess"}.
// Without a nickname the result is an empty text, not an empty object.
std::string UmboUserExtra::GetContent() const {
    return nickName.empty() ? "" : nlohmann::json{{"nickName", nickName}}.dump();
}

UmboUserBase::UmboUserBase() {}
UmboUserProfile::UmboUserProfile() {}

const std::string& UmboUserProfile::get_Aid() const { return id.GetString(); }

std::string UmboUserProfile::GetViewName() const {
    return extra.nickName.empty() ? name : name + "(" + extra.nickName + ")";
}

// The id is assigned here and not in the two setters, so a refresh through them leaves the account
// id alone.
void UmboUserProfile::UpdateProfileFromClientInfo(const common::ClientInfo* userInfo) {
    if (!userInfo) return;
    id.AssignStr(userInfo->aid());
    SetEditableData(*userInfo);
    SetReadOnlyData(*userInfo);
}

void UmboUserProfile::SetEditableData(const common::ClientInfo& userInfo) {
    name = userInfo.name();
    icon = GetTextOrDefault(userInfo.icon(), "img_touxiang_a00");
    nation = GetTextOrDefault(userInfo.national_area(), "United Nations");
    gender = GetTextOrDefault(userInfo.gender(), "Secret");
    intro = userInfo.intro();
    SetConfigs({userInfo.config().begin(), userInfo.config().end()});
    // The raw text is kept even if SetContent can't parse it, so extraContent and extra.nickName
    // may differ.
    extraContent = userInfo.extra();
    extra.SetContent(extraContent);
}

void UmboUserProfile::SetReadOnlyData(const common::ClientInfo& userInfo) {
    fansCount = userInfo.fans_count();
    followsCount = userInfo.follow_count();
    friendsCount = userInfo.friends_count();
    is_online = userInfo.is_online();
    // Only a confirmed relation is passed on; otherwise a default message takes its place.
    SetRelation(userInfo.relation().is_confirmed() ? userInfo.relation() : common::Relation());
    // GetGames returns pointers into userInfo, so the map must be used while that message is alive
    // and unchanged.
    SetGames(GetGames(userInfo));
}

void UmboUserProfile::SetRelation(const common::Relation& relation) {
    // The lobby sends one value for both directions. RELATION_BIFOLLOW sets both flags, and
    // RELATION_FAN sets only is_fan.
    const bool isMutual = relation.relation() == common::RELATION_BIFOLLOW;
    SetRelationFlags(isMutual || relation.relation() == common::RELATION_FOLLOW,
                     isMutual || relation.relation() == common::RELATION_FAN);
}

void UmboUserProfile::SetRelationFlags(bool isFollowed, bool isFan) {
    is_follow = isFollowed;
    is_fan = isFan;
    is_friend = isFollowed && isFan;
}

void UmboUserProfile::SetConfigs(const std::map<std::string, bool>& settings) {
    configs.clear();
    // Only these four keys survive; other keys from the lobby, or set earlier by SetConfig, are
    // dropped.
    for (const std::string& key : {SettingKey::ReceiveOnlineNotify, SettingKey::ReceiveOtherInvite,
                                   SettingKey::ReceiveChatMessage, SettingKey::ReceiveStrangerMessage}) {
        const auto found = settings.find(key);
        configs[key] = found != settings.end() && found->second;
    }
}

void UmboUserProfile::SetConfig(const std::string& key, bool isRefused) { configs[key] = isRefused; }

bool UmboUserProfile::GetConfigValue(const std::string& key) const {
    const auto found = configs.find(key);
    // An unknown key counts as refused, so the getters below answer false until a setting has been
    // stored.
    return found == configs.end() || found->second;
}

bool UmboUserProfile::get_IsReceiveOnlineNotify() const { return !GetConfigValue(SettingKey::ReceiveOnlineNotify); }
bool UmboUserProfile::get_IsReceiveOtherInvite() const { return !GetConfigValue(SettingKey::ReceiveOtherInvite); }
bool UmboUserProfile::get_IsReceiveStrangerMessage() const {
    return !GetConfigValue(SettingKey::ReceiveStrangerMessage);
}

std::map<std::string, const common::Game*> GetGames(const common::ClientInfo& userInfo) {
    std::map<std::string, const common::Game*> games;
    for (const auto& [key, game] : userInfo.games()) games[key] = &game;
    return games;
}

void UmboUserProfile::SetGames(const std::map<std::string, const common::Game*>& playedGames) {
    games.clear();
    currentGame = nullptr;
    for (const auto& [key, game] : playedGames) {
        const auto entry = games[key] = std::make_shared<Umbo::GameEntry>(*game);
        // The first entry in key order is the fallback, and an entry of this game replaces it.
        // With the keys a, b and c, where b is this game, currentGame goes from a to b and stays
        // there, because c doesn't match.
        if (!currentGame || entry->gameId == UmboPelLobby::get_GameId()) currentGame = entry;
    }
}

std::vector<std::shared_ptr<Umbo::GameEntry>> UmboUserProfile::GetGameList() const {
    std::vector<std::shared_ptr<Umbo::GameEntry>> list;
    for (const auto& [key, game] : games) list.push_back(game);
    return list;
}

std::string UmboUserProfile::get_playingGameId() const { return currentGame ? currentGame->gameId : ""; }

// An online user without any game entry is therefore shown with this game's title.
std::string UmboUserProfile::get_playingGameName() const {
    return currentGame ? currentGame->name : SocialHost::GetCurrent().GetText(UmboText::GameTitle, {});
}

std::string UmboUserProfile::GetPlayStateString() const {
    return is_online ? get_playingGameName() : SocialHost::GetCurrent().GetText(UmboText::Offline, {});
}

// Writes into the entry that the games map shares, so GetGameList shows the new team too. The next
// SetGames builds new entries and discards these values.
void UmboUserProfile::SetCurrentTeam(const std::string& teamId, const std::vector<std::string>& members) {
    if (!currentGame) return;
    currentGame->teamId = teamId;
    currentGame->teamMembers = members;
}

std::string UmboUserProfile::get_playingTeamId() const { return currentGame ? currentGame->teamId : ""; }
bool UmboUserProfile::get_hasPlayingTeam() const { return !get_playingTeamId().empty(); }

int32_t UmboUserProfile::get_teamMemberCount() const {
    // A team id can only come from currentGame, so the pointer isn't null in this branch.
    return get_hasPlayingTeam() ? static_cast<int32_t>(currentGame->teamMembers.size()) : 0;
}

// A team with one member doesn't count, since nobody else is in it.
bool UmboUserProfile::get_hasValidTeamMembers() const { return get_teamMemberCount() > 1; }

void UmboUserProfile::UpdateUserInfo2Server() const {
    LobbyArguments settings;
    for (const auto& [key, isRefused] : configs) settings.emplace_back(key, isRefused);
    UmboPelLobby::PelLobbyUpdateUser(name, icon, nation, intro, settings, gender);
}

void UmboUserProfile::UpdateUserExtra() const { UmboPelLobby::PelLobbyUpdateUserExtra(extra.GetContent()); }

}  // namespace brawl
