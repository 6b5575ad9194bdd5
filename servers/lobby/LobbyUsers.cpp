#include "servers/lobby/LobbyUsers.h"

#include <algorithm>
#include <functional>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/store/Json.h"
#include "servers/SanitizeText.h"

namespace brawl {

using namespace Tovakit;

namespace {

constexpr size_t maxAnswerBytes = 1'000'000;
constexpr size_t maxNameBytes = 96;       // the game's text field allows 24 characters
constexpr size_t maxIntroBytes = 240;     // the game's text field allows 60 characters
constexpr int maxSettings = 20;           // the game has fewer; limited, because other users' games load all of them
constexpr size_t maxProfileBytes = 2048;  // for the same reason
constexpr int64_t maxCandidates = 1000;   // for recommendations
constexpr double followsPerSecond = 1, followBurst = 50;  // per account, as each change notifies others

/// Sanitizes the nickname in a profile's extra data, because other users see it. Only the client itself uses the rest.
std::string SanitizeExtra(const std::string& extra) {
    try {
        nlohmann::json json = engine::ReadJson(extra);
        nlohmann::json& name = json.at("nickName");
        name = SanitizeText(name, maxNameBytes);
        return json.dump();
    } catch (const nlohmann::json::exception&) {
        return extra;
    }
}

}  // namespace

LobbyUsers::LobbyUsers(const LobbySettings& settings, LobbyState& state, LobbyChat& chat, LobbyTeams& teams)
    : gameId(settings.gameId), gameName(settings.gameName), state(state), chat(chat), teams(teams) {
    for (const LobbyNeighbour& neighbour : settings.neighbours) AddNeighbour(neighbour);
    for (const LobbyAccount& account : settings.accounts) AddUser(account.aid, account.name);
}

void LobbyUsers::AddNeighbour(const LobbyNeighbour& neighbour) {
    if (neighbour.greets) greeters.push_back(neighbour.aid);
    if (state.UserExists(neighbour.aid)) return;
    state.database.Run(
        "INSERT INTO users (aid, name, icon, nation, intro, gender) VALUES (?, ?, ?, ?, ?, ?)",
        {neighbour.aid, neighbour.name, neighbour.icon, neighbour.nation, neighbour.intro, neighbour.gender});
    for (const std::string& target : neighbour.follows)
        state.database.Run("INSERT OR IGNORE INTO follows VALUES (?, ?)", {neighbour.aid, target});
}

void LobbyUsers::AddUser(const std::string& aid, const std::string& name) {
    if (state.UserExists(aid)) return;
    // Choose one of 14 pictures, so that new users don't all look the same before they select their own.
    const std::string picture = std::to_string(101 + std::hash<std::string>()(aid) % 14).substr(1);  // 01 to 14
    state.database.Run("INSERT INTO users (aid, name, icon) VALUES (?, ?, ?)",
                       {aid, name.empty() ? aid : name, "img_touxiang_a" + picture});
    for (const std::string& greeter : greeters)
        state.database.Run("INSERT OR IGNORE INTO follows VALUES (?, ?)", {greeter, aid});
}

void LobbyUsers::SetOnline(const std::string& aid) {
    if (state.online.insert(aid).second) {
        state.database.Run("UPDATE users SET seen = ? WHERE aid = ?", {LobbyState::Now(), aid});
        NotifyStatusChange(aid);
    }
    PushOnlineCount(aid);
}

void LobbyUsers::SetOffline(const std::string& aid) {
    if (state.online.erase(aid) == 0) return;
    const int64_t now = LobbyState::Now();
    // max() prevents a negative time if the clock was set back.
    state.database.Run("UPDATE users SET played = played + max(? - seen, 0), seen = ? WHERE aid = ?", {now, now, aid});
    NotifyStatusChange(aid);
}

/// Notifies others that a user is now online or offline: the user's followers, the teammates, and the teammates'
/// followers, because the profiles of teammates change, too.
void LobbyUsers::NotifyStatusChange(const std::string& aid) {
    NotifyFollowers(aid);
    const common::Team team = teams.DescribeTeam(teams.TeamOf(aid));
    for (const std::string& teammate : team.members())
        if (teammate != aid && state.online.contains(teammate)) {
            PushProfile(teammate, DescribeUser(aid));  // teammates needn't follow each other
            NotifyFollowers(teammate);
        }
}

user::C_LOGIN_RESPONSE LobbyUsers::Login(const std::string& caller) {
    user::C_LOGIN_RESPONSE reply;
    *reply.mutable_client_info() = DescribeUser(caller, caller);
    return reply;
}

// The request contains either the whole profile or only the extra data. An empty request deletes the extra data.
user::C_UPDATE_PROFILE_RESPONSE LobbyUsers::UpdateProfile(const std::string& caller,
                                                          const user::S_UPDATE_PROFILE_REQUEST& request) {
    if (request.ByteSizeLong() > maxProfileBytes) throw LobbyRefusal(ERR_USER_UPDATE, "the profile is too large");
    if (!request.extra().empty() || request.ByteSizeLong() == 0) {
        state.database.Run("UPDATE users SET extra = ? WHERE aid = ?", {SanitizeExtra(request.extra()), caller});
        NotifyFollowers(caller);
        return {};
    }
    const std::string name = SanitizeText(request.name(), maxNameBytes);
    if (name.empty()) throw LobbyRefusal(ERR_USER_UPDATE, "the name contains no visible characters");
    if (request.config_size() > maxSettings) throw LobbyRefusal(ERR_USER_UPDATE, "the profile has too many settings");
    state.database.Run("UPDATE users SET name = ?, icon = ?, nation = ?, intro = ?, gender = ? WHERE aid = ?",
                       {name, request.icon(), request.national_area(), SanitizeText(request.intro(), maxIntroBytes),
                        request.gender(), caller});
    state.database.Run("DELETE FROM refusals WHERE aid = ?", {caller});
    for (const auto& [setting, refused] : request.config())
        state.database.Run("INSERT INTO refusals VALUES (?, ?, ?)", {caller, setting, int64_t{refused}});
    NotifyFollowers(caller);
    return {};
}

user::C_GET_USER_RESPONSE LobbyUsers::GetUser(const std::string& caller, const user::S_GET_USER_REQUEST& request) {
    user::C_GET_USER_RESPONSE reply;
    if (state.UserExists(request.aid()))
        *reply.mutable_client_info() = DescribeUser(request.aid(), caller);
    else
        reply.set_errorcode(ERR_AID_NOT_FOUND);
    return reply;
}

user::C_QUERY_USER LobbyUsers::QueryUsers(const std::string& caller, const user::S_QUERY_USER& request) {
    AccountIds known;
    for (const std::string& aid : request.aids())
        if (std::ranges::find(known, aid) == known.end() && state.UserExists(aid)) known.push_back(aid);
    user::C_QUERY_USER reply;
    AddProfiles(known, 0, LobbyState::maxPageSize, caller, reply.mutable_users());
    return reply;
}

/// Recommends users whom this user doesn't follow yet. Those who are online come first. Apart from that, the order is
/// random, because the game asks for the first page again when the player wants to see others. If there are many users,
/// only some of them are considered, beginning at a random one.
user::C_RECOMMEND_USER LobbyUsers::RecommendUsers(const std::string& caller, const user::S_RECOMMEND_USER& request) {
    AccountIds candidates(state.online.begin(), state.online.end());
    std::ranges::shuffle(candidates, std::random_device());
    for (const std::string& aid : state.QueryAccountIds(
             "SELECT aid FROM (SELECT aid FROM users WHERE rowid >"
             " (SELECT abs(random()) % (max(max(rowid) - ?1, 0) + 1) FROM users) ORDER BY rowid LIMIT ?1)"
             " ORDER BY random()",
             {maxCandidates}))
        if (!state.online.contains(aid)) candidates.push_back(aid);
    AccountIds known = state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY target", {caller});
    std::erase_if(candidates,
                  [&](const std::string& aid) { return aid == caller || std::ranges::binary_search(known, aid); });
    user::C_RECOMMEND_USER reply;
    reply.set_next_cursor(AddProfiles(candidates, request.cursor(), request.limit(), caller, reply.mutable_users()));
    return reply;
}

/// Finds users by a part of their name. The order is: users who are online, exact matches, older accounts.
user::C_FUZZY_QUERY_USER LobbyUsers::SearchUsers(const std::string& caller, const user::S_FUZZY_QUERY_USER& request) {
    AccountIds found = state.QueryAccountIds(
        "SELECT aid FROM users WHERE instr(fold(name), fold(?1)) > 0 ORDER BY fold(name) != fold(?1), rowid",
        {request.q()});
    std::ranges::stable_partition(found, [this](const std::string& aid) { return state.online.contains(aid); });
    user::C_FUZZY_QUERY_USER reply;
    reply.set_next_cursor(AddProfiles(found, request.cursor(), request.limit(), caller, reply.mutable_users()));
    return reply;
}

common::ClientInfo LobbyUsers::DescribeUser(const std::string& aid, const std::string& viewer) {
    common::ClientInfo info = DescribeUser(aid);
    AddViewerDetails(viewer, info);
    return info;
}

/// Returns the part of a profile that is the same for all viewers.
common::ClientInfo LobbyUsers::DescribeUser(const std::string& aid) {
    const auto row = state.database
                         .Run(
                             "SELECT name, icon, nation, intro, gender, extra, seen, played,"
                             " (SELECT count(*) FROM follows WHERE target = ?1),"
                             " (SELECT count(*) FROM follows WHERE aid = ?1) FROM users WHERE aid = ?1",
                             {aid})
                         .at(0);
    common::ClientInfo info;
    info.set_aid(aid);
    info.set_name(row.Text(0));
    info.set_icon(row.Text(1));
    info.set_national_area(row.Text(2));
    info.set_intro(row.Text(3));
    info.set_gender(row.Text(4));
    info.set_extra(row.Text(5));
    info.set_fans_count(static_cast<int32_t>(row.Number(8)));
    info.set_follow_count(static_cast<int32_t>(row.Number(9)));
    info.set_friends_count(CountFriends(aid, row.Number(8), row.Number(9)));
    info.set_is_online(state.online.contains(aid));
    for (const auto& refusal : state.database.Run("SELECT setting, refused FROM refusals WHERE aid = ?", {aid}))
        (*info.mutable_config())[refusal.Text(0)] = refusal.Number(1) != 0;

    if (!info.is_online() && row.Number(6) == 0) return info;  // has never been online
    common::Game& game = (*info.mutable_games())[gameId];
    game.set_game_id(gameId);
    game.set_name(gameName);
    game.set_is_playing(info.is_online());
    game.set_last_online_time(info.is_online() ? LobbyState::Now() : row.Number(6));
    game.set_play_time(row.Number(7) +
                       (info.is_online() ? std::max(LobbyState::Now() - row.Number(6), int64_t{0}) : 0));
    return info;
}

/// Adds the part of a profile that depends on the viewer: who follows whom, and what the viewer may know about the
/// team.
void LobbyUsers::AddViewerDetails(const std::string& viewer, common::ClientInfo& info) {
    const std::string& aid = info.aid();
    const auto row = state.database
                         .Run(
                             "SELECT EXISTS (SELECT 1 FROM follows WHERE aid = ?2 AND target = ?1),"
                             " EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = ?2)",
                             {aid, viewer})
                         .at(0);
    common::Relation& relation = *info.mutable_relation();
    const bool follows = row.Number(0) != 0, isFollowed = row.Number(1) != 0;
    relation.set_is_confirmed(true);
    relation.set_relation(follows      ? isFollowed ? common::RELATION_BIFOLLOW : common::RELATION_FOLLOW
                          : isFollowed ? common::RELATION_FAN
                                       : common::RELATION_NONE);
    relation.set_target(aid);
    relation.set_view_aid(viewer);

    const int64_t team = teams.TeamOf(aid);
    if (team == 0 || info.games().empty()) return;
    common::SimpleTeamInfo& shown = *(*info.mutable_games())[gameId].mutable_team();
    shown.set_team_id(teams.VisibleTeamId(team, viewer));
    shown.set_game_id(gameId);
    // If a user seems to be alone, the viewer's game offers to invite them. Otherwise it offers to ask for a place in
    // their team, which a member must accept. So show the other members only if one of them is online.
    if (viewer == aid || teams.HasOnlineTeammate(team, aid))
        *shown.mutable_members() = teams.DescribeTeam(team).members();
    else
        shown.add_members(aid);
}

/// Counts the users who follow this one and are followed back. Searches the shorter one of both lists, because the list
/// of followed users is very long for some neighbours.
int32_t LobbyUsers::CountFriends(const std::string& aid, int64_t fans, int64_t follows) {
    if (std::min(fans, follows) == 0) return 0;
    const char* count = fans < follows ? "SELECT count(*) FROM follows a WHERE target = ?1"
                                         " AND EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = a.aid)"
                                       : "SELECT count(*) FROM follows a WHERE aid = ?1"
                                         " AND EXISTS (SELECT 1 FROM follows WHERE aid = a.target AND target = ?1)";
    return static_cast<int32_t>(state.database.Run(count, {aid})[0].Number(0));
}

/// Adds one page of profiles to `users` and returns the cursor of the next page. The page has fewer profiles than
/// requested if the answer would become too large.
int32_t LobbyUsers::AddProfiles(const AccountIds& all, int32_t cursor, int32_t limit, const std::string& viewer,
                                google::protobuf::RepeatedPtrField<common::ClientInfo>* users) {
    const auto [page, next] = LobbyState::GetPage(all, cursor, limit);
    size_t bytes = 0;
    for (const std::string& aid : page) {
        if (bytes > maxAnswerBytes) return std::max(cursor, 0) + users->size();
        common::ClientInfo& user = *users->Add();
        user = DescribeUser(aid, viewer);
        bytes += user.ByteSizeLong();
    }
    return next;
}

void LobbyUsers::NotifyFollowers(const std::string& aid) {
    const common::ClientInfo info = DescribeUser(aid);
    for (const std::string& follower : state.QueryAccountIds("SELECT aid FROM follows WHERE target = ?", {aid})) {
        if (!state.online.contains(follower)) continue;
        PushProfile(follower, info);
        PushOnlineCount(follower);
    }
}

void LobbyUsers::SendFollowedProfiles(const std::string& aid) {
    for (const std::string& target : state.QueryAccountIds("SELECT target FROM follows WHERE aid = ?", {aid}))
        PushProfile(aid, DescribeUser(target));
}

void LobbyUsers::PushProfile(const std::string& viewer, const common::ClientInfo& info) {
    user::C_ONLINE_STATUS status;
    *status.mutable_client_info() = info;
    AddViewerDetails(viewer, *status.mutable_client_info());
    state.Push(viewer, pellobby_online_status_change, status);
}

void LobbyUsers::PushOnlineCount(const std::string& aid) {
    const AccountIds follows = state.QueryAccountIds("SELECT target FROM follows WHERE aid = ?", {aid});
    user::C_GET_ONLINE_FRIEND_COUNT count;
    count.set_aid(aid);
    count.set_followcount(static_cast<int32_t>(follows.size()));
    count.set_onlinecount(static_cast<int32_t>(
        std::ranges::count_if(follows, [this](const std::string& target) { return state.online.contains(target); })));
    state.Push(aid, pellobby_on_get_online_friend_count, count);
}

relation::C_RELATION_RESPONSE LobbyUsers::UpdateRelation(const std::string& caller,
                                                         const relation::S_RELATION_REQUEST& request) {
    relation::C_RELATION_RESPONSE reply;
    const std::string& target = request.target();
    if (target == caller || !state.UserExists(target)) {
        reply.set_errorcode(target == caller ? ERR_RELATION_UPDATE : ERR_AID_NOT_FOUND);
        return reply;
    }
    const bool follows =
        !state.database.Run("SELECT 1 FROM follows WHERE aid = ? AND target = ?", {caller, target}).empty();
    if (follows != request.delete_()) return reply;
    if (!followLimits[caller].Allow(1, followsPerSecond, followBurst)) {
        reply.set_errorcode(ERR_RELATION_UPDATE);
        return reply;
    }
    state.database.Run(
        request.delete_() ? "DELETE FROM follows WHERE aid = ? AND target = ?" : "INSERT INTO follows VALUES (?, ?)",
        {caller, target});

    relation::C_ON_RELATION_UPDATE update;
    *update.mutable_user() = DescribeUser(caller, target);
    update.set_changeinfo(request.delete_() ? relation::UNFOLLOW : relation::FOLLOW);
    state.Push(target, pellobby_on_update_relation, update);
    if (!request.delete_()) {
        const nlohmann::json notice = {
            {"aid", caller}, {"target", target}, {"ts", LobbyState::Now()}, {"weight", 0}, {"delete", false}};
        chat.PostNotice(caller, target, notice.dump(), common::MESSAGE_RELATION);
    }
    return reply;
}

relation::C_GET_FANS_RESPONSE LobbyUsers::GetFans(const std::string& caller,
                                                  const relation::S_GET_FANS_REQUEST& request) {
    const AccountIds fans = state.QueryAccountIds("SELECT aid FROM follows WHERE target = ? ORDER BY rowid", {caller});
    relation::C_GET_FANS_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(AddProfiles(fans, request.cursor(), request.limit(), caller, data.mutable_users()));
    data.set_count(static_cast<int32_t>(fans.size()));
    return reply;
}

relation::C_GET_FOLLOW_RESPONSE LobbyUsers::GetFollows(const std::string& caller,
                                                       const relation::S_GET_FOLLOW_REQUEST& request) {
    const AccountIds follows =
        state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {caller});
    relation::C_GET_FOLLOW_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(AddProfiles(follows, request.cursor(), request.limit(), caller, data.mutable_users()));
    data.set_count(static_cast<int32_t>(follows.size()));
    return reply;
}

/// Answers with the id of a job. The profiles follow in separate messages with the same id.
relation::C_GET_ALL_FOLLOW LobbyUsers::GetAllFollows(const std::string& caller,
                                                     const relation::S_GET_ALL_FOLLOW& request) {
    relation::C_GET_ALL_FOLLOW reply;
    reply.set_batchjobid(caller + "-" + std::to_string(LobbyState::Now()));
    const AccountIds follows =
        state.QueryAccountIds("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {caller});
    for (int32_t cursor = 0; cursor >= 0 && !follows.empty();) {
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid(reply.batchjobid());
        cursor = AddProfiles(follows, cursor, request.batchsize(), caller, batch.mutable_users());
        state.Push(caller, pellobby_on_get_all_follows, batch);
    }
    return reply;
}

}  // namespace brawl
