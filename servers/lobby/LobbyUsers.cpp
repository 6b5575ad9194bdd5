#include "servers/lobby/LobbyUsers.h"

#include <algorithm>
#include <functional>
#include <iostream>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/store/Json.h"
#include "engine/types/SanitizeText.h"

namespace brawl {

using namespace Tovakit;

namespace {

constexpr size_t kMaxAnswerBytes = 1'000'000;
constexpr size_t kMaxNameBytes = 96;                        // the game's text field allows 24 characters
constexpr size_t kMaxIntroBytes = 240;                      // the game's text field allows 60 characters
constexpr int kMaxSettings = 20;                            // per user; the game has fewer
constexpr size_t kMaxProfileBytes = 2048;                   // other users' games load whole profiles
constexpr int64_t kMaxCandidates = 1000;                    // users who are considered for recommendations
constexpr double kFollowsPerSecond = 1, kFollowBurst = 50;  // per account; each change notifies others

/// Sanitizes the nickname in a profile's extra data, because other users see it. The rest of the data is only used by
/// the user's own client.
std::string SanitizeExtra(const std::string& extra) {
    try {
        nlohmann::json json = engine::ReadJson(extra);
        nlohmann::json& name = json.at("nickName");
        name = SanitizeText(name, kMaxNameBytes);
        return json.dump();
    } catch (const nlohmann::json::exception&) {
        return extra;
    }
}

}  // namespace

LobbyUsers::LobbyUsers(const LobbySettings& settings, LobbyState& state, LobbyChat& chat, LobbyTeams& teams)
    : gameId(settings.gameId), gameName(settings.gameName), state(state), chat(chat), teams(teams) {
    RemoveInventedUsers(settings.accounts);
    for (const LobbyAccount& account : settings.accounts) AddUser(account.aid, account.name);
}

/// Deletes two kinds of users who were never online: those that older versions have invented, and the test accounts of
/// lobby.json. Test accounts stay if they are in `testAccounts`, which is empty when other computers can connect.
void LobbyUsers::RemoveInventedUsers(const std::vector<LobbyAccount>& testAccounts) {
    for (const std::string& aid : state.QueryAccountIds(
             "SELECT aid FROM users WHERE seen = 0 AND (aid GLOB 'neighbour-*' OR aid GLOB '[1-4]')", {})) {
        if (std::ranges::find(testAccounts, aid, &LobbyAccount::aid) != testAccounts.end()) continue;
        state.database.Run("DELETE FROM follows WHERE aid = ?1 OR target = ?1", {aid});
        state.database.Run("DELETE FROM users WHERE aid = ?", {aid});
    }
}

void LobbyUsers::AddUser(const std::string& accountId, const std::string& name) {
    if (state.UserExists(accountId)) return;
    // Choose one of 14 pictures, so that new users don't all look the same before they select their own.
    const std::string picture = std::to_string(101 + std::hash<std::string>()(accountId) % 14).substr(1);  // 01 to 14
    state.database.Run("INSERT INTO users (aid, name, icon) VALUES (?, ?, ?)",
                       {accountId, name.empty() ? accountId : name, "img_touxiang_a" + picture});
}

void LobbyUsers::SetOnline(const std::string& accountId) {
    if (state.online.try_emplace(accountId, LobbyState::Now()).second) {
        TrySaveTimeOnline(accountId, 0);
        AnnounceOnlineStatus(accountId);
    }
    SendOnlineFriendCount(accountId);
}

void LobbyUsers::SetOffline(const std::string& accountId) {
    const int64_t played = GetTimeSinceLogin(accountId);
    if (state.online.erase(accountId) == 0) return;
    TrySaveTimeOnline(accountId, played);
    AnnounceOnlineStatus(accountId);
}

/// Returns the milliseconds since the user has come online, or 0 if the user is offline.
int64_t LobbyUsers::GetTimeSinceLogin(const std::string& accountId) const {
    const auto login = state.online.find(accountId);
    // max() prevents a negative time if the clock was set back.
    return login == state.online.end() ? 0 : std::max(LobbyState::Now() - login->second, int64_t{0});
}

/// Saves that the user is online now, and adds milliseconds to the user's play time. Errors are only logged, so that
/// players can log in and see who is online even if the disk is full.
void LobbyUsers::TrySaveTimeOnline(const std::string& accountId, int64_t addedPlayTime) {
    try {
        state.database.Run("UPDATE users SET played = played + ?, seen = ? WHERE aid = ?",
                           {addedPlayTime, LobbyState::Now(), accountId});
    } catch (const std::exception& failure) {
        std::cerr << "lobby: " << failure.what() << std::endl;
    }
}

/// Tells the followers and teammates of a user that the user is now online or offline. The profiles of the teammates
/// change, too, so their followers also receive them.
void LobbyUsers::AnnounceOnlineStatus(const std::string& accountId) {
    SendProfileToFollowers(accountId);
    const common::Team team = teams.LoadTeam(teams.GetTeamNumber(accountId));
    for (const std::string& teammate : team.members())
        if (teammate != accountId && state.online.contains(teammate)) {
            SendProfile(teammate, LoadProfile(accountId));  // even if the teammate doesn't follow the user
            SendProfileToFollowers(teammate);
        }
}

user::C_LOGIN_RESPONSE LobbyUsers::Login(const std::string& callerId) {
    user::C_LOGIN_RESPONSE reply;
    *reply.mutable_client_info() = LoadProfile(callerId, callerId);
    return reply;
}

// Changes the caller's profile. The request contains either the whole profile or only the field "extra". An empty
// request deletes this field.
user::C_UPDATE_PROFILE_RESPONSE LobbyUsers::UpdateProfile(const std::string& callerId,
                                                          const user::S_UPDATE_PROFILE_REQUEST& request) {
    if (request.ByteSizeLong() > kMaxProfileBytes) throw LobbyRefusal(ERR_USER_UPDATE, "the profile is too large");
    if (!request.extra().empty() || request.ByteSizeLong() == 0) {
        state.database.Run("UPDATE users SET extra = ? WHERE aid = ?", {SanitizeExtra(request.extra()), callerId});
        SendProfileToFollowers(callerId);
        return {};
    }
    const std::string name = SanitizeText(request.name(), kMaxNameBytes);
    if (name.empty()) throw LobbyRefusal(ERR_USER_UPDATE, "the name contains no visible characters");
    if (request.config_size() > kMaxSettings) throw LobbyRefusal(ERR_USER_UPDATE, "the profile has too many settings");
    state.database.Run("UPDATE users SET name = ?, icon = ?, nation = ?, intro = ?, gender = ? WHERE aid = ?",
                       {name, request.icon(), request.national_area(), SanitizeText(request.intro(), kMaxIntroBytes),
                        request.gender(), callerId});
    state.database.Run("DELETE FROM refusals WHERE aid = ?", {callerId});
    for (const auto& [setting, refused] : request.config())
        state.database.Run("INSERT INTO refusals VALUES (?, ?, ?)", {callerId, setting, int64_t{refused}});
    SendProfileToFollowers(callerId);
    return {};
}

user::C_GET_USER_RESPONSE LobbyUsers::GetUser(const std::string& callerId, const user::S_GET_USER_REQUEST& request) {
    user::C_GET_USER_RESPONSE reply;
    if (state.UserExists(request.aid()))
        *reply.mutable_client_info() = LoadProfile(request.aid(), callerId);
    else
        reply.set_errorcode(ERR_AID_NOT_FOUND);
    return reply;
}

user::C_QUERY_USER LobbyUsers::QueryUsers(const std::string& callerId, const user::S_QUERY_USER& request) {
    AccountIds known;
    for (const std::string& aid : request.aids())
        if (std::ranges::find(known, aid) == known.end() && state.UserExists(aid)) known.push_back(aid);
    user::C_QUERY_USER reply;
    AddProfiles(known, 0, LobbyState::kMaxPageSize, callerId, reply.mutable_users());
    return reply;
}

/// Recommends users whom the caller doesn't follow yet. Users who are online come first. Otherwise, the order is
/// random, because the game requests the first page again when the player wants to see other users. If there are many
/// users, only some of them are considered, beginning at a random one.
user::C_RECOMMEND_USER LobbyUsers::RecommendUsers(const std::string& callerId, const user::S_RECOMMEND_USER& request) {
    AccountIds candidates;
    for (const auto& [accountId, loginTime] : state.online) candidates.push_back(accountId);
    std::ranges::shuffle(candidates, std::random_device());
    for (const std::string& aid : state.QueryAccountIds(
             "SELECT aid FROM (SELECT aid FROM users WHERE rowid >"
             " (SELECT abs(random()) % (max(max(rowid) - ?1, 0) + 1) FROM users) ORDER BY rowid LIMIT ?1)"
             " ORDER BY random()",
             {kMaxCandidates}))
        if (!state.online.contains(aid)) candidates.push_back(aid);
    AccountIds known = state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY target", {callerId});
    std::erase_if(candidates,
                  [&](const std::string& aid) { return aid == callerId || std::ranges::binary_search(known, aid); });
    user::C_RECOMMEND_USER reply;
    reply.set_next_cursor(AddProfiles(candidates, request.cursor(), request.limit(), callerId, reply.mutable_users()));
    return reply;
}

/// Finds users by a part of their name. Users who are online come first, then exact matches, then older accounts.
user::C_FUZZY_QUERY_USER LobbyUsers::SearchUsers(const std::string& callerId, const user::S_FUZZY_QUERY_USER& request) {
    AccountIds found = state.QueryAccountIds(
        "SELECT aid FROM users WHERE instr(fold(name), fold(?1)) > 0 ORDER BY fold(name) != fold(?1), rowid",
        {request.q()});
    std::ranges::stable_partition(found, [this](const std::string& aid) { return state.online.contains(aid); });
    user::C_FUZZY_QUERY_USER reply;
    reply.set_next_cursor(AddProfiles(found, request.cursor(), request.limit(), callerId, reply.mutable_users()));
    return reply;
}

common::ClientInfo LobbyUsers::LoadProfile(const std::string& accountId, const std::string& viewerId) {
    common::ClientInfo info = LoadProfile(accountId);
    PersonalizeProfile(viewerId, info);
    return info;
}

/// Loads a profile without the data that depends on the viewer. `PersonalizeProfile` adds this data.
common::ClientInfo LobbyUsers::LoadProfile(const std::string& accountId) {
    const auto row = state.database
                         .Run(
                             "SELECT name, icon, nation, intro, gender, extra, seen, played,"
                             " (SELECT count(*) FROM follows WHERE target = ?1),"
                             " (SELECT count(*) FROM follows WHERE aid = ?1) FROM users WHERE aid = ?1",
                             {accountId})
                         .at(0);
    common::ClientInfo info;
    info.set_aid(accountId);
    info.set_name(row.Text(0));
    info.set_icon(row.Text(1));
    info.set_national_area(row.Text(2));
    info.set_intro(row.Text(3));
    info.set_gender(row.Text(4));
    info.set_extra(row.Text(5));
    info.set_fans_count(static_cast<int32_t>(row.Number(8)));
    info.set_follow_count(static_cast<int32_t>(row.Number(9)));
    info.set_friends_count(CountFriends(accountId, row.Number(8), row.Number(9)));
    info.set_is_online(state.online.contains(accountId));
    for (const auto& refusal : state.database.Run("SELECT setting, refused FROM refusals WHERE aid = ?", {accountId}))
        (*info.mutable_config())[refusal.Text(0)] = refusal.Number(1) != 0;

    if (!info.is_online() && row.Number(6) == 0) return info;  // has never been online
    common::Game& game = (*info.mutable_games())[gameId];
    game.set_game_id(gameId);
    game.set_name(gameName);
    game.set_is_playing(info.is_online());
    game.set_last_online_time(info.is_online() ? LobbyState::Now() : row.Number(6));
    game.set_play_time(row.Number(7) + GetTimeSinceLogin(accountId));
    return info;
}

/// Adds the part of a profile that depends on the viewer: whether the two users follow each other, and what the viewer
/// may know about the user's team.
void LobbyUsers::PersonalizeProfile(const std::string& viewerId, common::ClientInfo& profile) {
    const std::string& aid = profile.aid();
    const auto row = state.database
                         .Run(
                             "SELECT EXISTS (SELECT 1 FROM follows WHERE aid = ?2 AND target = ?1),"
                             " EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = ?2)",
                             {aid, viewerId})
                         .at(0);
    common::Relation& relation = *profile.mutable_relation();
    const bool follows = row.Number(0) != 0, isFollowed = row.Number(1) != 0;
    relation.set_is_confirmed(true);
    relation.set_relation(follows      ? isFollowed ? common::RELATION_BIFOLLOW : common::RELATION_FOLLOW
                          : isFollowed ? common::RELATION_FAN
                                       : common::RELATION_NONE);
    relation.set_target(aid);
    relation.set_view_aid(viewerId);

    const int64_t team = teams.GetTeamNumber(aid);
    if (team == 0 || profile.games().empty()) return;
    common::SimpleTeamInfo& shown = *(*profile.mutable_games())[gameId].mutable_team();
    shown.set_team_id(teams.GetTeamIdIfMember(team, viewerId));
    shown.set_game_id(gameId);
    // If all other members of the team are offline, hide them, so that the viewer can invite the user. For a user whose
    // profile contains other members, the viewer's game shows a button to join the team instead of one to invite.
    if (viewerId == aid || teams.HasOnlineTeammate(team, aid))
        *shown.mutable_members() = teams.LoadTeam(team).members();
    else
        shown.add_members(aid);
}

/// Counts the friends of a user. Two users are friends if they follow each other. Searches the shorter of the two
/// lists, because the other one can be very long.
int32_t LobbyUsers::CountFriends(const std::string& accountId, int64_t followerCount, int64_t followedCount) {
    if (std::min(followerCount, followedCount) == 0) return 0;
    const char* count = followerCount < followedCount
                            ? "SELECT count(*) FROM follows a WHERE target = ?1"
                              " AND EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = a.aid)"
                            : "SELECT count(*) FROM follows a WHERE aid = ?1"
                              " AND EXISTS (SELECT 1 FROM follows WHERE aid = a.target AND target = ?1)";
    return static_cast<int32_t>(state.database.Run(count, {accountId})[0].Number(0));
}

/// Adds one page of profiles to `users` and returns the cursor of the next page. The page is shorter than requested if
/// the answer would become too large.
int32_t LobbyUsers::AddProfiles(const AccountIds& all, int32_t cursor, int32_t limit, const std::string& viewerId,
                                google::protobuf::RepeatedPtrField<common::ClientInfo>* users) {
    const auto [page, next] = LobbyState::GetPage(all, cursor, limit);
    size_t bytes = 0;
    for (const std::string& aid : page) {
        if (bytes > kMaxAnswerBytes) return std::max(cursor, 0) + users->size();
        common::ClientInfo& user = *users->Add();
        user = LoadProfile(aid, viewerId);
        bytes += user.ByteSizeLong();
    }
    return next;
}

void LobbyUsers::SendProfileToFollowers(const std::string& accountId) {
    const common::ClientInfo info = LoadProfile(accountId);
    for (const std::string& follower : state.QueryAccountIds("SELECT aid FROM follows WHERE target = ?", {accountId})) {
        if (!state.online.contains(follower)) continue;
        SendProfile(follower, info);
        SendOnlineFriendCount(follower);
    }
}

void LobbyUsers::SendFollowedProfiles(const std::string& followerId) {
    for (const std::string& target : state.QueryAccountIds("SELECT target FROM follows WHERE aid = ?", {followerId}))
        SendProfile(followerId, LoadProfile(target));
}

void LobbyUsers::SendProfile(const std::string& viewerId, const common::ClientInfo& profile) {
    user::C_ONLINE_STATUS status;
    *status.mutable_client_info() = profile;
    PersonalizeProfile(viewerId, *status.mutable_client_info());
    state.AddPush(viewerId, pellobby_online_status_change, status);
}

void LobbyUsers::SendOnlineFriendCount(const std::string& accountId) {
    const AccountIds follows = state.QueryAccountIds("SELECT target FROM follows WHERE aid = ?", {accountId});
    user::C_GET_ONLINE_FRIEND_COUNT count;
    count.set_aid(accountId);
    count.set_followcount(static_cast<int32_t>(follows.size()));
    count.set_onlinecount(static_cast<int32_t>(
        std::ranges::count_if(follows, [this](const std::string& target) { return state.online.contains(target); })));
    state.AddPush(accountId, pellobby_on_get_online_friend_count, count);
}

relation::C_RELATION_RESPONSE LobbyUsers::UpdateRelation(const std::string& callerId,
                                                         const relation::S_RELATION_REQUEST& request) {
    relation::C_RELATION_RESPONSE reply;
    const std::string& target = request.target();
    if (target == callerId || !state.UserExists(target)) {
        reply.set_errorcode(target == callerId ? ERR_RELATION_UPDATE : ERR_AID_NOT_FOUND);
        return reply;
    }
    const bool follows =
        !state.database.Run("SELECT 1 FROM follows WHERE aid = ? AND target = ?", {callerId, target}).empty();
    if (follows != request.delete_()) return reply;
    if (!followLimits[callerId].Allow(1, kFollowsPerSecond, kFollowBurst)) {
        reply.set_errorcode(ERR_RELATION_UPDATE);
        return reply;
    }
    state.database.Run(
        request.delete_() ? "DELETE FROM follows WHERE aid = ? AND target = ?" : "INSERT INTO follows VALUES (?, ?)",
        {callerId, target});

    relation::C_ON_RELATION_UPDATE update;
    *update.mutable_user() = LoadProfile(callerId, target);
    update.set_changeinfo(request.delete_() ? relation::UNFOLLOW : relation::FOLLOW);
    state.AddPush(target, pellobby_on_update_relation, update);
    if (!request.delete_()) {
        const nlohmann::json notice = {
            {"aid", callerId}, {"target", target}, {"ts", LobbyState::Now()}, {"weight", 0}, {"delete", false}};
        chat.PostAutomaticMessage(callerId, target, notice.dump(), common::MESSAGE_RELATION);
    }
    return reply;
}

/// Returns one page of the caller's followers. The newest ones come first.
relation::C_GET_FANS_RESPONSE LobbyUsers::GetFans(const std::string& callerId,
                                                  const relation::S_GET_FANS_REQUEST& request) {
    const AccountIds fans =
        state.QueryAccountIds("SELECT aid FROM follows WHERE target = ? ORDER BY rowid DESC", {callerId});
    relation::C_GET_FANS_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(AddProfiles(fans, request.cursor(), request.limit(), callerId, data.mutable_users()));
    data.set_count(static_cast<int32_t>(fans.size()));
    return reply;
}

relation::C_GET_FOLLOW_RESPONSE LobbyUsers::GetFollows(const std::string& callerId,
                                                       const relation::S_GET_FOLLOW_REQUEST& request) {
    const AccountIds follows =
        state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {callerId});
    relation::C_GET_FOLLOW_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(AddProfiles(follows, request.cursor(), request.limit(), callerId, data.mutable_users()));
    data.set_count(static_cast<int32_t>(follows.size()));
    return reply;
}

/// Sends the caller the profiles of all followed users, in several messages. The answer only contains the id of these
/// messages.
relation::C_GET_ALL_FOLLOW LobbyUsers::GetAllFollows(const std::string& callerId,
                                                     const relation::S_GET_ALL_FOLLOW& request) {
    relation::C_GET_ALL_FOLLOW reply;
    reply.set_batchjobid(callerId + "-" + std::to_string(LobbyState::Now()));
    const AccountIds follows =
        state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {callerId});
    for (int32_t cursor = 0; cursor >= 0 && !follows.empty();) {
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid(reply.batchjobid());
        cursor = AddProfiles(follows, cursor, request.batchsize(), callerId, batch.mutable_users());
        state.AddPush(callerId, pellobby_on_get_all_follows, batch);
    }
    return reply;
}

}  // namespace brawl
