/*
 * Keeps profiles and the table of who follows whom in the database, and turns them into answers
 * and pushes. Arrive and Leave change `state.online`; while a user is online, the column `seen`
 * holds the time of arrival, and afterwards that of departure. Describe builds what everybody sees
 * of a user, ShowTo adds what depends on the viewer, and DescribePage does both for a list.
 * Changes are stored first and announced afterwards, because the announcements read the database
 * and `online` again.
 */
#include "servers/lobby/LobbyPeople.h"

#include <algorithm>
#include <functional>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/store/Json.h"
#include "servers/Name.h"

namespace brawl {

using namespace Tovakit;

namespace {

constexpr size_t largestAnswer = 1'000'000;
constexpr size_t longestName = 96;         // bytes; the game's own field takes 24 characters
constexpr size_t longestIntro = 240;       // and this one 60
constexpr int mostSettings = 20;           // the game has a handful, and whoever looks at the profile gets all
constexpr size_t largestProfile = 2048;    // for the same reason
constexpr int64_t mostRecommended = 1000;  // users among whom the lobby looks for strangers
constexpr double followsPerSecond = 1, followsAtOnce = 50;  // whoever is followed hears of each change

/// The text is the client's own affair, but for the nickname in it, which others see.
std::string TidyExtra(const std::string& extra) {
    try {
        nlohmann::json json = engine::ReadJson(extra);
        // An extra without a nickName, or with one that isn't a string, throws here and is kept as
        // it came by the handler below.
        nlohmann::json& name = json.at("nickName");
        name = TidyName(name, longestName);
        return json.dump();
    } catch (const nlohmann::json::exception&) {
        return extra;
    }
}

}  // namespace

LobbyPeople::LobbyPeople(const LobbySettings& settings, LobbyState& state, LobbyChat& chat, LobbyTeams& teams)
    : gameId(settings.gameId), gameName(settings.gameName), state(state), chat(chat), teams(teams) {
    // Neighbours come before accounts, because Know lets the greeters follow a new account, and
    // Settle is what collects the greeters.
    for (const LobbyNeighbour& neighbour : settings.neighbours) Settle(neighbour);
    for (const LobbyAccount& account : settings.accounts) Know(account.aid, account.name);
}

void LobbyPeople::Settle(const LobbyNeighbour& neighbour) {
    // This comes before the check for an existing row: the list of greeters lives in memory only
    // and is needed even when the neighbour is already stored.
    if (neighbour.greets) greeters.push_back(neighbour.aid);
    if (state.Exists(neighbour.aid)) return;
    state.database.Ask(
        "INSERT INTO users (aid, name, icon, nation, intro, gender) VALUES (?, ?, ?, ?, ?, ?)",
        {neighbour.aid, neighbour.name, neighbour.icon, neighbour.nation, neighbour.intro, neighbour.gender});
    // Reached only when the neighbour's row is new, so a later call doesn't bring back follows
    // that have been removed since.
    for (const std::string& target : neighbour.follows)
        state.database.Ask("INSERT OR IGNORE INTO follows VALUES (?, ?)", {neighbour.aid, target});
}

void LobbyPeople::Know(const std::string& aid, const std::string& name) {
    // An account that exists keeps its name and icon, so this may be called again for the same
    // account.
    if (state.Exists(aid)) return;
    // A face until its user chooses one: newcomers shouldn't all look the same.
    const std::string face = std::to_string(101 + std::hash<std::string>()(aid) % 14).substr(1);  // 01 to 14
    // Adding 101 and cutting the first digit keeps the leading zero: a remainder of 4 gives 105,
    // then "05" and the icon "img_touxiang_a05". The same hash gives the same face.
    state.database.Ask("INSERT INTO users (aid, name, icon) VALUES (?, ?, ?)",
                       {aid, name.empty() ? aid : name, "img_touxiang_a" + face});
    for (const std::string& greeter : greeters)
        state.database.Ask("INSERT OR IGNORE INTO follows VALUES (?, ?)", {greeter, aid});
}

void LobbyPeople::Arrive(const std::string& aid) {
    // The insertion succeeds only if the user was offline. A repeated Arrive therefore leaves
    // `seen` alone, which would otherwise lose the play time since the first one, and followers
    // aren't told twice. The online count below is pushed in either case.
    if (state.online.insert(aid).second) {
        state.database.Ask("UPDATE users SET seen = ? WHERE aid = ?", {LobbyState::Now(), aid});
        TellOfComing(aid);
    }
    PushOnlineCount(aid);
}

void LobbyPeople::Leave(const std::string& aid) {
    // For a user who isn't online nothing happens; otherwise a second Leave would count the time
    // since the first one as played.
    if (state.online.erase(aid) == 0) return;
    // Read once, so that the time added to `played` ends exactly where the new `seen` begins. SQL
    // computes both new values from the old row, so the subtraction still uses the time of
    // arrival.
    const int64_t now = LobbyState::Now();
    // A clock that was set back takes no time away.
    state.database.Ask("UPDATE users SET played = played + max(? - seen, 0), seen = ? WHERE aid = ?", {now, now, aid});
    TellOfComing(aid);
}

/// The user's followers, and those of teammates, who have more or less company now.
void LobbyPeople::TellOfComing(const std::string& aid) {
    // Arrive and Leave have already updated `online` and `seen`, so the descriptions made from
    // here on show the new state.
    TellFollowers(aid);
    const common::Team team = teams.DescribeTeam(teams.TeamOf(aid));
    for (const std::string& mate : team.members())
        if (mate != aid && state.online.contains(mate)) {
            PushStatus(mate, Describe(aid));  // who may not follow
            TellFollowers(mate);
        }
}

// Only describes the user, as seen by themselves. It doesn't put anybody online; that is what
// Arrive does.
user::C_LOGIN_RESPONSE LobbyPeople::Login(const std::string& me) {
    user::C_LOGIN_RESPONSE reply;
    *reply.mutable_client_info() = Describe(me, me);
    return reply;
}

// The client sends either its whole profile or the extra record alone; an empty one clears it.
user::C_UPDATE_PROFILE_RESPONSE LobbyPeople::UpdateProfile(const std::string& me,
                                                           const user::S_UPDATE_PROFILE_REQUEST& request) {
    // The size is checked before either branch, so it limits the extra record as well as the full
    // profile.
    if (request.ByteSizeLong() > largestProfile) throw LobbyRefusal(ERR_USER_UPDATE, "so much nobody reads");
    // Protobuf doesn't send empty fields, so a request to clear the extra arrives with no bytes at
    // all. A request with a name but no extra takes the other path and leaves the stored extra as
    // it is; one with both stores the extra alone.
    if (!request.extra().empty() || request.ByteSizeLong() == 0) {
        state.database.Ask("UPDATE users SET extra = ? WHERE aid = ?", {TidyExtra(request.extra()), me});
        TellFollowers(me);
        return {};
    }
    const std::string name = TidyName(request.name(), longestName);
    // Checked after tidying, so that a name of which TidyName leaves nothing is refused too.
    if (name.empty()) throw LobbyRefusal(ERR_USER_UPDATE, "a user needs a name");
    // The last of the checks. They all come before the first write, so a refused request leaves
    // the profile unchanged.
    if (request.config_size() > mostSettings) throw LobbyRefusal(ERR_USER_UPDATE, "so many settings nobody has");
    state.database.Ask(
        "UPDATE users SET name = ?, icon = ?, nation = ?, intro = ?, gender = ? WHERE aid = ?",
        {name, request.icon(), request.national_area(), TidyName(request.intro(), longestIntro), request.gender(), me});
    // The new settings replace the old ones completely: a setting that the request doesn't mention
    // is forgotten. The keys of a protobuf map are unique, so the loop inserts no setting twice.
    state.database.Ask("DELETE FROM refusals WHERE aid = ?", {me});
    for (const auto& [setting, refused] : request.config())
        state.database.Ask("INSERT INTO refusals VALUES (?, ?, ?)", {me, setting, int64_t{refused}});
    TellFollowers(me);
    return {};
}

user::C_GET_USER_RESPONSE LobbyPeople::GetUser(const std::string& me, const user::S_GET_USER_REQUEST& request) {
    user::C_GET_USER_RESPONSE reply;
    // Describe needs a row for the account, so an unknown one has to be caught here and gets an
    // error code.
    if (state.Exists(request.aid()))
        *reply.mutable_client_info() = Describe(request.aid(), me);
    else
        reply.set_errorcode(ERR_AID_NOT_FOUND);
    return reply;
}

user::C_QUERY_USER LobbyPeople::QueryUsers(const std::string& me, const user::S_QUERY_USER& request) {
    // Drops unknown and repeated accounts but keeps the order of the request: A, B, A and an
    // unknown X become A, B.
    LobbyAids known;
    for (const std::string& aid : request.aids())
        if (std::ranges::find(known, aid) == known.end() && state.Exists(aid)) known.push_back(aid);
    user::C_QUERY_USER reply;
    DescribePage(known, 0, LobbyState::largestPage, me, reply.mutable_users());
    return reply;
}

/// Whom the user doesn't follow yet, those online first. The game asks for the first page only, also when it wants
/// others: so of many the lobby looks at some, anywhere among them.
user::C_RECOMMEND_USER LobbyPeople::Recommend(const std::string& me, const user::S_RECOMMEND_USER& request) {
    // Those online are taken from memory and shuffled, so that they don't appear in the order of
    // their ids. The sample from the database is appended behind them, without those who are
    // online, so nobody is listed twice.
    LobbyAids strangers(state.online.begin(), state.online.end());
    std::ranges::shuffle(strangers, std::random_device());
    // The inner query picks a random starting point that still leaves a full sample behind it.
    // With a highest rowid of 5000 the remainder is 0 to 4000, and 4000 selects the rows from 4001
    // to 5000. With 600 the remainder is always 0, so all users are looked at.
    for (const std::string& aid :
         state.AskAids("SELECT aid FROM (SELECT aid FROM users WHERE rowid >"
                       " (SELECT abs(random()) % (max(max(rowid) - ?1, 0) + 1) FROM users) ORDER BY rowid LIMIT ?1)"
                       " ORDER BY random()",
                       {mostRecommended}))
        if (!state.online.contains(aid)) strangers.push_back(aid);
    // Sorted by target because binary_search below needs an ordered list.
    LobbyAids known = state.AskAids("SELECT target FROM follows WHERE aid = ? ORDER BY target", {me});
    std::erase_if(strangers,
                  [&](const std::string& aid) { return aid == me || std::ranges::binary_search(known, aid); });
    user::C_RECOMMEND_USER reply;
    reply.set_next_cursor(DescribePage(strangers, request.cursor(), request.limit(), me, reply.mutable_users()));
    return reply;
}

/// Several may have that name. Those online come first, and whoever has had it longest before those who took it later.
user::C_FUZZY_QUERY_USER LobbyPeople::Search(const std::string& me, const user::S_FUZZY_QUERY_USER& request) {
    // instr looks for the text as it is, whereas LIKE would treat % and _ as wildcards. The
    // comparison in ORDER BY is 0 for a whole name and 1 for a part of one, so exact matches come
    // first, then lower rowids.
    LobbyAids found = state.AskAids(
        "SELECT aid FROM users WHERE instr(fold(name), fold(?1)) > 0 ORDER BY fold(name) != fold(?1), rowid",
        {request.q()});
    // Has to be stable, or the order of the query would be lost within the two groups. Being
    // online outweighs the match: an online "Annabel" comes before an offline "Anna" when somebody
    // searches for "Anna".
    std::ranges::stable_partition(found, [this](const std::string& aid) { return state.online.contains(aid); });
    user::C_FUZZY_QUERY_USER reply;
    reply.set_next_cursor(DescribePage(found, request.cursor(), request.limit(), me, reply.mutable_users()));
    return reply;
}

// Joins the two halves of a description. TellFollowers uses them separately, so that the part that
// is the same for everybody is read once and not for each follower.
common::ClientInfo LobbyPeople::Describe(const std::string& aid, const std::string& viewer) {
    common::ClientInfo info = Describe(aid);
    ShowTo(viewer, info);
    return info;
}

/// As anybody sees the user.
common::ClientInfo LobbyPeople::Describe(const std::string& aid) {
    // The code below reads the columns by position: 6 is `seen`, 7 is `played`, 8 the number of
    // followers and 9 the number of those followed. A new column belongs at the end, or these
    // numbers have to change too. The account must exist, because `at(0)` needs a row.
    const auto row = state.database
                         .Ask(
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
    for (const auto& refusal : state.database.Ask("SELECT setting, refused FROM refusals WHERE aid = ?", {aid}))
        (*info.mutable_config())[refusal.Text(0)] = refusal.Number(1) != 0;

    if (!info.is_online() && row.Number(6) == 0) return info;  // never played
    common::Game& game = (*info.mutable_games())[gameId];
    game.set_game_id(gameId);
    game.set_name(gameName);
    game.set_is_playing(info.is_online());
    game.set_last_online_time(info.is_online() ? LobbyState::Now() : row.Number(6));
    // `played` holds finished visits only, so the current one is added while the user is online.
    // With 200 played, arrival at 1000 and the time now 1600, this gives 800. Leave stores the
    // same sum later.
    game.set_play_time(row.Number(7) +
                       (info.is_online() ? std::max(LobbyState::Now() - row.Number(6), int64_t{0}) : 0));
    return info;
}

/// Adds what depends on who looks: how the two are related, and what others may know of a team.
void LobbyPeople::ShowTo(const std::string& viewer, common::ClientInfo& info) {
    const std::string& aid = info.aid();
    const auto row = state.database
                         .Ask(
                             "SELECT EXISTS (SELECT 1 FROM follows WHERE aid = ?2 AND target = ?1),"
                             " EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = ?2)",
                             {aid, viewer})
                         .at(0);
    common::Relation& relation = *info.mutable_relation();
    // Both are seen from the viewer. If A looks at B and only B follows A, the row is 0, 1, and B
    // is shown to A as a fan.
    const bool follows = row.Number(0) != 0, isFollowed = row.Number(1) != 0;
    relation.set_is_confirmed(true);
    relation.set_relation(follows      ? isFollowed ? common::RELATION_BIFOLLOW : common::RELATION_FOLLOW
                          : isFollowed ? common::RELATION_FAN
                                       : common::RELATION_NONE);
    relation.set_target(aid);
    relation.set_view_aid(viewer);

    const int64_t team = teams.TeamOf(aid);
    // Whoever has never played has no entry in `games`. The access by `gameId` below would create
    // an empty one, so a team isn't shown without it.
    if (team == 0 || info.games().empty()) return;
    common::SimpleTeamInfo& shown = *(*info.mutable_games())[gameId].mutable_team();
    shown.set_team_id(teams.TellId(team, viewer));
    shown.set_game_id(gameId);
    // Others invite whoever waits alone, and ask to be let in where there is company.
    if (viewer == aid || teams.HasCompany(team, aid))
        *shown.mutable_members() = teams.DescribeTeam(team).members();
    else
        shown.add_members(aid);
}

/// Along the shorter of the two lists: whoever greets newcomers follows everybody.
int32_t LobbyPeople::CountFriends(const std::string& aid, int64_t fans, int64_t follows) {
    // A friend is somebody who follows back and so stands in both lists. If one of them is empty,
    // there is none, and the query is spared.
    if (std::min(fans, follows) == 0) return 0;
    // Each row of the chosen list costs one lookup in the other direction. With 5 followers and
    // 10,000 followed, that is 5 lookups instead of 10,000. The outer table needs the alias `a`,
    // because the inner query reads the same table and a plain `aid` there would mean its own
    // column.
    const char* count = fans < follows ? "SELECT count(*) FROM follows a WHERE target = ?1"
                                         " AND EXISTS (SELECT 1 FROM follows WHERE aid = ?1 AND target = a.aid)"
                                       : "SELECT count(*) FROM follows a WHERE aid = ?1"
                                         " AND EXISTS (SELECT 1 FROM follows WHERE aid = a.target AND target = ?1)";
    return static_cast<int32_t>(state.database.Ask(count, {aid})[0].Number(0));
}

/// Returns the cursor of the next page. A page ends early when it grows too large for one answer.
int32_t LobbyPeople::DescribePage(const LobbyAids& all, int32_t cursor, int32_t limit, const std::string& viewer,
                                  google::protobuf::RepeatedPtrField<common::ClientInfo>* users) {
    // Callers pass on `next` as the cursor of the following page; AllFollows takes a negative one
    // as the end.
    const auto [page, next] = LobbyState::Page(all, cursor, limit);
    size_t bytes = 0;
    for (const std::string& aid : page) {
        // The size is checked before a user is added, so the first one always fits, and a page may
        // exceed the limit by one description. The cursor then points to the first user left out:
        // starting at 40 with 12 described, it is 52. A negative cursor counts as 0. This needs
        // `users` to be empty at the start.
        if (bytes > largestAnswer) return std::max(cursor, 0) + users->size();
        common::ClientInfo& user = *users->Add();
        user = Describe(aid, viewer);
        bytes += user.ByteSizeLong();
    }
    return next;
}

void LobbyPeople::TellFollowers(const std::string& aid) {
    // Made without a viewer, because PushStatus adds that part for each follower.
    const common::ClientInfo info = Describe(aid);
    for (const std::string& follower : state.AskAids("SELECT aid FROM follows WHERE target = ?", {aid})) {
        if (!state.online.contains(follower)) continue;
        PushStatus(follower, info);
        // The user may have come or gone, which changes how many of those the follower follows are
        // online.
        PushOnlineCount(follower);
    }
}

void LobbyPeople::TellStates(const std::string& aid) {
    // Sends one push for each account followed, offline ones included, and without pages.
    for (const std::string& target : state.AskAids("SELECT target FROM follows WHERE aid = ?", {aid}))
        PushStatus(aid, Describe(target));
}

void LobbyPeople::PushStatus(const std::string& viewer, const common::ClientInfo& info) {
    user::C_ONLINE_STATUS status;
    *status.mutable_client_info() = info;
    // Works on the copy inside `status`. If it changed `info`, the relation and team shown to one
    // follower would be carried over to the next one in TellFollowers.
    ShowTo(viewer, *status.mutable_client_info());
    state.Push(viewer, pellobby_online_status_change, status);
}

void LobbyPeople::PushOnlineCount(const std::string& aid) {
    // The count covers everybody the user follows, whether or not they follow back, although the
    // message speaks of friends.
    const LobbyAids follows = state.AskAids("SELECT target FROM follows WHERE aid = ?", {aid});
    user::C_GET_ONLINE_FRIEND_COUNT count;
    count.set_aid(aid);
    count.set_followcount(static_cast<int32_t>(follows.size()));
    count.set_onlinecount(static_cast<int32_t>(
        std::ranges::count_if(follows, [this](const std::string& target) { return state.online.contains(target); })));
    state.Push(aid, pellobby_on_get_online_friend_count, count);
}

relation::C_RELATION_RESPONSE LobbyPeople::Follow(const std::string& me, const relation::S_RELATION_REQUEST& request) {
    relation::C_RELATION_RESPONSE reply;
    const std::string& target = request.target();
    // Nobody can follow themselves. An unknown target gets a different error code, so the two
    // cases can be told apart.
    if (target == me || !state.Exists(target)) {
        reply.set_errorcode(target == me ? ERR_RELATION_UPDATE : ERR_AID_NOT_FOUND);
        return reply;
    }
    const bool follows =
        !state.database.Ask("SELECT 1 FROM follows WHERE aid = ? AND target = ?", {me, target}).empty();
    // Returns when the table already is as requested: following somebody already followed, or
    // unfollowing somebody who isn't. The reply has no error code, the target hears nothing, and
    // the limit below isn't touched.
    if (follows != request.delete_()) return reply;
    // Follows and unfollows draw on the same tally, so switching back and forth uses it up as
    // well.
    if (!changes[me].Allows(1, followsPerSecond, followsAtOnce)) {
        reply.set_errorcode(ERR_RELATION_UPDATE);
        return reply;
    }
    state.database.Ask(
        request.delete_() ? "DELETE FROM follows WHERE aid = ? AND target = ?" : "INSERT INTO follows VALUES (?, ?)",
        {me, target});

    // Described after the change in the table, so the target sees the new relation in it.
    relation::C_ON_RELATION_UPDATE update;
    *update.mutable_user() = Describe(me, target);
    update.set_changeinfo(request.delete_() ? relation::UNFOLLOW : relation::FOLLOW);
    state.Push(target, pellobby_on_update_relation, update);
    if (!request.delete_()) {
        // Nlohmann's library turns a list of pairs that start with a string into an object. An
        // unfollow sends no such notice, only the push above.
        const nlohmann::json notice = {
            {"aid", me}, {"target", target}, {"ts", LobbyState::Now()}, {"weight", 0}, {"delete", false}};
        chat.Notify(me, target, notice.dump(), common::MESSAGE_RELATION);
    }
    return reply;
}

relation::C_GET_FANS_RESPONSE LobbyPeople::Fans(const std::string& me, const relation::S_GET_FANS_REQUEST& request) {
    // By rowid, so that new followers come at the end and don't shift the pages that a client has
    // yet to fetch.
    const LobbyAids fans = state.AskAids("SELECT aid FROM follows WHERE target = ? ORDER BY rowid", {me});
    relation::C_GET_FANS_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(DescribePage(fans, request.cursor(), request.limit(), me, data.mutable_users()));
    // The number of all followers, not of those on this page.
    data.set_count(static_cast<int32_t>(fans.size()));
    return reply;
}

relation::C_GET_FOLLOW_RESPONSE LobbyPeople::Follows(const std::string& me,
                                                     const relation::S_GET_FOLLOW_REQUEST& request) {
    // The counterpart of Fans: the same table read in the other direction, with the same order and
    // paging.
    const LobbyAids follows = state.AskAids("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {me});
    relation::C_GET_FOLLOW_RESPONSE reply;
    auto& data = *reply.mutable_data();
    data.set_next_cursor(DescribePage(follows, request.cursor(), request.limit(), me, data.mutable_users()));
    data.set_count(static_cast<int32_t>(follows.size()));
    return reply;
}

/// Answers with the name of a job, whose batches follow as pushes.
relation::C_GET_ALL_FOLLOW LobbyPeople::AllFollows(const std::string& me, const relation::S_GET_ALL_FOLLOW& request) {
    relation::C_GET_ALL_FOLLOW reply;
    reply.set_batchjobid(me + "-" + std::to_string(LobbyState::Now()));
    // Read once for all batches, so a change of the table can't make a batch skip or repeat
    // somebody.
    const LobbyAids follows = state.AskAids("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {me});
    // An empty list sends no batch at all; the client gets just the job's name.
    for (int32_t cursor = 0; cursor >= 0 && !follows.empty();) {
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid(reply.batchjobid());
        // When DescribePage ends a batch early because of its size, the returned cursor lets the
        // next batch continue right there, so large profiles lead to more batches and not to
        // missing users.
        cursor = DescribePage(follows, cursor, request.batchsize(), me, batch.mutable_users());
        state.Push(me, pellobby_on_get_all_follows, batch);
    }
    return reply;
}

}  // namespace brawl
