#include "servers/lobby/Lobby.h"

#include <sodium.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <nlohmann/json.hpp>
#include <utility>

#include "game/lobby/LobbyMessage.h"
#include "gate/gate.pb.h"

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int teamSize = 4;
constexpr int64_t offerSeconds = 60;
constexpr int largestPage = 50;
constexpr int textLength = 2000;

int64_t Milliseconds() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

int64_t Seconds() { return Milliseconds() / 1000; }

template <class Request>
Request Read(std::string_view payload) {
    Request request;
    LobbyMessage::Parse(request, payload);
    return request;
}

/// The number in an id like "t12"; 0, which names nothing, for anything else.
int64_t ReadId(char letter, const std::string& id) {
    if (id.size() < 2 || id.size() > 18 || id[0] != letter) return 0;
    int64_t number = 0;
    for (char digit : id.substr(1)) {
        if (digit < '0' || digit > '9') return 0;
        number = number * 10 + (digit - '0');
    }
    return number;
}

std::string WriteId(char letter, int64_t number) { return letter + std::to_string(number); }

/// One page of a list, with the cursor of the next one; -1 after the last.
std::pair<std::vector<std::string>, int32_t> Page(const std::vector<std::string>& all, int32_t cursor, int32_t limit) {
    const size_t first = std::min<size_t>(std::max(cursor, 0), all.size());
    const size_t last = std::min<size_t>(first + std::clamp(limit, 1, largestPage), all.size());
    return {{all.begin() + first, all.begin() + last}, last < all.size() ? static_cast<int32_t>(last) : -1};
}

}  // namespace

LobbyRefusal::LobbyRefusal(PelLobbyErrorCode code, const std::string& why) : runtime_error(why), code(code) {}

Lobby::Lobby(const LobbySettings& settings) : settings(settings), database(settings.database) {
    for (const LobbyAccount& account : settings.accounts)
        database.Ask("INSERT OR IGNORE INTO users (aid, name) VALUES (?, ?)",
                     {account.aid, account.name.empty() ? account.aid : account.name});
}

// Unknown accounts and wrong tokens get the same answer: it tells a stranger nothing.
void Lobby::CheckToken(const std::string& aid, const std::string& token) const {
    for (const LobbyAccount& account : settings.accounts) {
        if (account.aid != aid) continue;
        if (account.token.size() != token.size() ||
            sodium_memcmp(account.token.data(), token.data(), token.size()) != 0)
            break;
        if (account.validUntil != 0 && Seconds() >= account.validUntil)
            throw LobbyRefusal(ERR_TOKEN, "the token has expired");
        return;
    }
    throw LobbyRefusal(ERR_TOKEN, "unknown account or wrong token");
}

LobbyAnswer Lobby::Answer(const std::string& aid, int32_t command, std::string_view payload) {
    pushes.clear();
    LobbyDatabase::Transaction transaction(database);
    LobbyAnswer answer;
    try {
        answer.payload = Dispatch(aid, command, payload);
        if (command != pellobby_login && command != pellobby_keepalive && command != pellobby_team_get_team)
            PushMissedChat(aid);
    } catch (const std::invalid_argument& damaged) {
        throw LobbyRefusal(ERR_BAD_REQ, damaged.what());
    }
    transaction.Commit();
    answer.pushes = std::exchange(pushes, {});
    return answer;
}

std::string Lobby::Dispatch(const std::string& me, int32_t command, std::string_view payload) {
    auto bytes = [](const google::protobuf::Message& reply) { return reply.SerializeAsString(); };
    switch (command) {
        case pellobby_math_sum: {
            const auto request = Read<v2::S_SUM>(payload);
            v2::C_SUM reply;
            reply.set_r(static_cast<int32_t>(int64_t{request.a()} + request.b()));
            return bytes(reply);
        }
        case pellobby_math_fibonacci: {
            const auto request = Read<v2::S_Fibonacci>(payload);
            if (request.size() < 0 || request.size() > 46) throw LobbyRefusal(ERR_BAD_REQ, "size must be 0 to 46");
            int64_t number = 0, next = 1;
            for (int i = 0; i < request.size(); ++i) number = std::exchange(next, number + next);
            v2::C_Fibonacci reply;
            reply.set_size(request.size());
            reply.set_res(static_cast<int32_t>(number));
            return bytes(reply);
        }
        case pellobby_keepalive: return bytes(gate::C_KEEPALIVE());
        case pellobby_login: return bytes(Login(me));
        case pellobby_logout: return bytes(user::C_LOGOUT_RESPONSE());
        case pellobby_update_user: return bytes(UpdateProfile(me, Read<user::S_UPDATE_PROFILE_REQUEST>(payload)));
        case pellobby_get_user: return bytes(GetUser(me, Read<user::S_GET_USER_REQUEST>(payload)));
        case pellobby_query_user: return bytes(QueryUsers(me, Read<user::S_QUERY_USER>(payload)));
        case pellobby_recommend_user: return bytes(Recommend(me, Read<user::S_RECOMMEND_USER>(payload)));
        case pellobby_fuzzy_query_user: return bytes(Search(me, Read<user::S_FUZZY_QUERY_USER>(payload)));

        case pellobby_update_relation: return bytes(Follow(me, Read<relation::S_RELATION_REQUEST>(payload)));
        case pellobby_get_paged_fans: return bytes(Fans(me, Read<relation::S_GET_FANS_REQUEST>(payload)));
        case pellobby_get_paged_follows: return bytes(Follows(me, Read<relation::S_GET_FOLLOW_REQUEST>(payload)));
        case pellobby_get_all_follows: return bytes(AllFollows(me, Read<relation::S_GET_ALL_FOLLOW>(payload)));

        case pellobby_chat_create_private_channel:
            return bytes(CreateChannel(me, Read<chat::S_CREATE_CHANNEL>(payload)));
        case pellobby_chat_get_channel_info: return bytes(GetChannel(me, Read<chat::S_CHANNEL_REQUEST>(payload)));
        case pellobby_chat_get_channel_list: return bytes(ListChannels(me, Read<chat::S_CHANNEL_LIST>(payload)));
        case pellobby_chat_send_message: return bytes(SendMessage(me, Read<chat::S_SEND_CHANNEL_MESSAGE>(payload)));
        case pellobby_chat_read_message: return bytes(ReadMessages(me, Read<chat::S_READ_MESSAGE>(payload)));

        case pellobby_team_create: return bytes(CreateTeam(me, Read<team::S_CREATE_TEAM>(payload)));
        case pellobby_team_invite: return bytes(Invite(me, Read<team::S_INVITE>(payload)));
        case pellobby_team_get_team: return bytes(GetTeam(Read<team::S_GET_TEAM>(payload)));
        case pellobby_team_join_team: return bytes(JoinTeam(me, Read<team::S_JOIN_TEAM>(payload)));
        case pellobby_team_leave_team: return bytes(LeaveTeam(me, Read<team::S_LEAVE_TEAM>(payload)));
        case pellobby_team_ask_join: return bytes(AskJoin(me, Read<team::S_ASK_JOIN>(payload)));
        case pellobby_team_accept_join: return bytes(AcceptJoin(me, Read<team::S_ACCEPT_JOIN>(payload)));
        default: throw LobbyRefusal(ERR_BAD_REQ, "unknown command");
    }
}

std::vector<LobbyPush> Lobby::Arrive(const std::string& aid, bool logsIn) {
    pushes.clear();
    if (online.insert(aid).second) {
        database.Ask("UPDATE users SET seen = ? WHERE aid = ?", {Milliseconds(), aid});
        TellFollowers(aid);
    }
    PushOnlineCount(aid);
    if (const int64_t team = TeamOf(aid)) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = DescribeTeam(team);
        Push(aid, pellobby_team_on_change, change);
    }
    hearsChat.erase(aid);
    if (!logsIn) PushMissedChat(aid);
    return std::exchange(pushes, {});
}

std::vector<LobbyPush> Lobby::Leave(const std::string& aid) {
    pushes.clear();
    hearsChat.erase(aid);
    if (online.erase(aid) != 0) {
        const int64_t now = Milliseconds();
        database.Ask("UPDATE users SET played = played + ? - seen, seen = ? WHERE aid = ?", {now, now, aid});
        TellFollowers(aid);
    }
    return std::exchange(pushes, {});
}

void Lobby::Delivered(const std::string& aid, int64_t chatMessage) {
    database.Ask("UPDATE users SET delivered = max(delivered, ?) WHERE aid = ?", {chatMessage, aid});
}

void Lobby::Push(const std::string& aid, PelLobbyCmdMethod method, const google::protobuf::Message& message) {
    if (online.contains(aid)) pushes.push_back({aid, method, message.SerializeAsString()});
}

// Users

user::C_LOGIN_RESPONSE Lobby::Login(const std::string& me) {
    user::C_LOGIN_RESPONSE reply;
    *reply.mutable_client_info() = Describe(me, me);
    return reply;
}

// The client sends either its whole profile or the extra record alone.
user::C_UPDATE_PROFILE_RESPONSE Lobby::UpdateProfile(const std::string& me,
                                                     const user::S_UPDATE_PROFILE_REQUEST& request) {
    if (!request.extra().empty()) {
        database.Ask("UPDATE users SET extra = ? WHERE aid = ?", {request.extra(), me});
        return {};
    }
    if (request.name().empty()) throw LobbyRefusal(ERR_USER_UPDATE, "a user needs a name");
    database.Ask("UPDATE users SET name = ?, icon = ?, nation = ?, intro = ?, gender = ? WHERE aid = ?",
                 {request.name(), request.icon(), request.national_area(), request.intro(), request.gender(), me});
    database.Ask("DELETE FROM refusals WHERE aid = ?", {me});
    for (const auto& [setting, refused] : request.config())
        database.Ask("INSERT INTO refusals VALUES (?, ?, ?)", {me, setting, int64_t{refused}});
    return {};
}

user::C_GET_USER_RESPONSE Lobby::GetUser(const std::string& me, const user::S_GET_USER_REQUEST& request) {
    user::C_GET_USER_RESPONSE reply;
    if (Exists(request.aid()))
        *reply.mutable_client_info() = Describe(request.aid(), me);
    else
        reply.set_errorcode(ERR_AID_NOT_FOUND);
    return reply;
}

user::C_QUERY_USER Lobby::QueryUsers(const std::string& me, const user::S_QUERY_USER& request) {
    user::C_QUERY_USER reply;
    Aids found;
    for (const std::string& aid : request.aids())
        if (found.size() < largestPage && Exists(aid)) found.push_back(aid);
    DescribeAll(found, me, reply.mutable_users());
    return reply;
}

/// Everybody whom the user doesn't follow yet, those online first.
user::C_RECOMMEND_USER Lobby::Recommend(const std::string& me, const user::S_RECOMMEND_USER& request) {
    Aids strangers = AskAids(
        "SELECT aid FROM users WHERE aid != ?1 AND aid NOT IN (SELECT target FROM follows WHERE aid = ?1) ORDER BY aid",
        {me});
    std::ranges::stable_partition(strangers, [this](const std::string& aid) { return online.contains(aid); });
    const auto [page, next] = Page(strangers, request.cursor(), request.limit());
    user::C_RECOMMEND_USER reply;
    DescribeAll(page, me, reply.mutable_users());
    reply.set_next_cursor(next);
    return reply;
}

user::C_FUZZY_QUERY_USER Lobby::Search(const std::string& me, const user::S_FUZZY_QUERY_USER& request) {
    const Aids found =
        AskAids("SELECT aid FROM users WHERE instr(lower(name), lower(?)) > 0 ORDER BY name, aid", {request.q()});
    const auto [page, next] = Page(found, request.cursor(), request.limit());
    user::C_FUZZY_QUERY_USER reply;
    DescribeAll(page, me, reply.mutable_users());
    reply.set_next_cursor(next);
    return reply;
}

bool Lobby::Exists(const std::string& aid) { return !database.Ask("SELECT 1 FROM users WHERE aid = ?", {aid}).empty(); }

Lobby::Aids Lobby::AskAids(const std::string& statement, const std::vector<LobbyDatabase::Value>& arguments) {
    Aids aids;
    for (const auto& row : database.Ask(statement, arguments)) aids.push_back(row.Text(0));
    return aids;
}

common::ClientInfo Lobby::Describe(const std::string& aid, const std::string& viewer) {
    const auto row = database
                         .Ask(
                             "SELECT name, icon, nation, intro, gender, extra, seen, played,"
                             " (SELECT count(*) FROM follows WHERE target = ?1),"
                             " (SELECT count(*) FROM follows WHERE aid = ?1),"
                             " (SELECT count(*) FROM follows a JOIN follows b ON a.aid = b.target AND a.target = b.aid"
                             "  WHERE a.aid = ?1),"
                             " (SELECT count(*) FROM follows WHERE aid = ?2 AND target = ?1),"
                             " (SELECT count(*) FROM follows WHERE aid = ?1 AND target = ?2)"
                             " FROM users WHERE aid = ?1",
                             {aid, viewer})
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
    info.set_friends_count(static_cast<int32_t>(row.Number(10)));
    info.set_is_online(online.contains(aid));
    for (const auto& refusal : database.Ask("SELECT setting, refused FROM refusals WHERE aid = ?", {aid}))
        (*info.mutable_config())[refusal.Text(0)] = refusal.Number(1) != 0;

    common::Relation& relation = *info.mutable_relation();
    const bool follows = row.Number(11) != 0, isFollowed = row.Number(12) != 0;
    relation.set_is_confirmed(true);
    relation.set_relation(follows      ? isFollowed ? common::RELATION_BIFOLLOW : common::RELATION_FOLLOW
                          : isFollowed ? common::RELATION_FAN
                                       : common::RELATION_NONE);
    relation.set_target(aid);
    relation.set_view_aid(viewer);

    common::Game& game = (*info.mutable_games())[settings.gameId];
    game.set_game_id(settings.gameId);
    game.set_name(settings.gameName);
    game.set_is_playing(info.is_online());
    game.set_last_online_time(info.is_online() ? Milliseconds() : row.Number(6));
    game.set_play_time(row.Number(7) + (info.is_online() ? Milliseconds() - row.Number(6) : 0));
    if (const int64_t team = TeamOf(aid)) {
        const common::Team description = DescribeTeam(team);
        game.mutable_team()->set_team_id(description.teamid());
        game.mutable_team()->set_game_id(settings.gameId);
        *game.mutable_team()->mutable_members() = description.members();
    }
    return info;
}

void Lobby::DescribeAll(const Aids& aids, const std::string& viewer,
                        google::protobuf::RepeatedPtrField<common::ClientInfo>* users) {
    for (const std::string& aid : aids) *users->Add() = Describe(aid, viewer);
}

void Lobby::TellFollowers(const std::string& aid) {
    for (const std::string& follower : AskAids("SELECT aid FROM follows WHERE target = ?", {aid})) {
        if (!online.contains(follower)) continue;
        user::C_ONLINE_STATUS status;
        *status.mutable_client_info() = Describe(aid, follower);
        Push(follower, pellobby_online_status_change, status);
        PushOnlineCount(follower);
    }
}

void Lobby::PushOnlineCount(const std::string& aid) {
    const Aids follows = AskAids("SELECT target FROM follows WHERE aid = ?", {aid});
    user::C_GET_ONLINE_FRIEND_COUNT count;
    count.set_aid(aid);
    count.set_followcount(static_cast<int32_t>(follows.size()));
    count.set_onlinecount(static_cast<int32_t>(
        std::ranges::count_if(follows, [this](const std::string& target) { return online.contains(target); })));
    Push(aid, pellobby_on_get_online_friend_count, count);
}

// Relations

relation::C_RELATION_RESPONSE Lobby::Follow(const std::string& me, const relation::S_RELATION_REQUEST& request) {
    relation::C_RELATION_RESPONSE reply;
    const std::string& target = request.target();
    if (target == me || !Exists(target)) {
        reply.set_errorcode(target == me ? ERR_RELATION_UPDATE : ERR_AID_NOT_FOUND);
        return reply;
    }
    const bool follows = !database.Ask("SELECT 1 FROM follows WHERE aid = ? AND target = ?", {me, target}).empty();
    if (follows != request.delete_()) return reply;
    database.Ask(
        request.delete_() ? "DELETE FROM follows WHERE aid = ? AND target = ?" : "INSERT INTO follows VALUES (?, ?)",
        {me, target});

    relation::C_ON_RELATION_UPDATE update;
    *update.mutable_user() = Describe(me, target);
    update.set_changeinfo(request.delete_() ? relation::UNFOLLOW : relation::FOLLOW);
    Push(target, pellobby_on_update_relation, update);
    if (!request.delete_()) {
        const nlohmann::json notice = {
            {"aid", me}, {"target", target}, {"ts", Milliseconds()}, {"weight", 0}, {"delete", false}};
        Post(OpenChannel({me, target}), me, notice.dump(), common::MESSAGE_RELATION);
    }
    return reply;
}

relation::C_GET_FANS_RESPONSE Lobby::Fans(const std::string& me, const relation::S_GET_FANS_REQUEST& request) {
    const Aids fans = AskAids("SELECT aid FROM follows WHERE target = ? ORDER BY rowid", {me});
    const auto [page, next] = Page(fans, request.cursor(), request.limit());
    relation::C_GET_FANS_RESPONSE reply;
    DescribeAll(page, me, reply.mutable_data()->mutable_users());
    reply.mutable_data()->set_next_cursor(next);
    reply.mutable_data()->set_count(static_cast<int32_t>(fans.size()));
    return reply;
}

relation::C_GET_FOLLOW_RESPONSE Lobby::Follows(const std::string& me, const relation::S_GET_FOLLOW_REQUEST& request) {
    const Aids follows = AskAids("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {me});
    const auto [page, next] = Page(follows, request.cursor(), request.limit());
    relation::C_GET_FOLLOW_RESPONSE reply;
    DescribeAll(page, me, reply.mutable_data()->mutable_users());
    reply.mutable_data()->set_next_cursor(next);
    reply.mutable_data()->set_count(static_cast<int32_t>(follows.size()));
    return reply;
}

/// Answers with the name of a job, whose batches follow as pushes.
relation::C_GET_ALL_FOLLOW Lobby::AllFollows(const std::string& me, const relation::S_GET_ALL_FOLLOW& request) {
    relation::C_GET_ALL_FOLLOW reply;
    reply.set_batchjobid(me + "-" + std::to_string(Milliseconds()));
    const Aids follows = AskAids("SELECT target FROM follows WHERE aid = ? ORDER BY rowid", {me});
    for (int32_t cursor = 0; cursor >= 0 && !follows.empty();) {
        const auto [page, next] = Page(follows, cursor, request.batchsize());
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid(reply.batchjobid());
        DescribeAll(page, me, batch.mutable_users());
        Push(me, pellobby_on_get_all_follows, batch);
        cursor = next;
    }
    return reply;
}

// Chat

/// The channel of exactly these members; made when there is none yet.
int64_t Lobby::OpenChannel(Aids members, bool* created) {
    std::ranges::sort(members);
    members.erase(std::unique(members.begin(), members.end()), members.end());
    const std::string key = nlohmann::json(members).dump();
    const auto found = database.Ask("SELECT channel FROM channels WHERE members = ?", {key});
    if (created) *created = found.empty();
    if (!found.empty()) return found[0].Number(0);

    database.Ask("INSERT INTO channels (members) VALUES (?)", {key});
    const int64_t channel = database.LastNumber();
    for (const std::string& aid : members)
        database.Ask("INSERT INTO channel_members (channel, aid) VALUES (?, ?)", {channel, aid});
    return channel;
}

int64_t Lobby::MyChannel(const std::string& me, const std::string& channelId) {
    const int64_t channel = ReadId('c', channelId);
    if (database.Ask("SELECT 1 FROM channels WHERE channel = ?", {channel}).empty())
        throw LobbyRefusal(ERR_CHANNEL_NOT_EXIST, "no such channel");
    if (database.Ask("SELECT 1 FROM channel_members WHERE channel = ? AND aid = ?", {channel, me}).empty())
        throw LobbyRefusal(ERR_NOT_AUTHORIZED, "somebody else's channel");
    return channel;
}

chat::C_CREATE_CHANNEL Lobby::CreateChannel(const std::string& me, const chat::S_CREATE_CHANNEL& request) {
    Aids members(request.targets().begin(), request.targets().end());
    if (members.empty() || members.size() > largestPage ||
        !std::ranges::all_of(members, [this](const std::string& aid) { return Exists(aid); }))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "a channel needs users to share it with");
    members.push_back(me);
    bool created = false;
    chat::C_CREATE_CHANNEL reply;
    *reply.mutable_channelinfo() = DescribeChannel(OpenChannel(members, &created), me);
    reply.set_created(created);
    return reply;
}

chat::ChannelInfo Lobby::DescribeChannel(int64_t channel, const std::string& viewer) {
    chat::ChannelInfo info;
    info.set_channelid(WriteId('c', channel));
    for (const std::string& aid : AskAids("SELECT aid FROM channel_members WHERE channel = ? ORDER BY aid", {channel}))
        info.add_uids(aid);
    info.set_unread(static_cast<int32_t>(database
                                             .Ask("SELECT count(*) FROM messages JOIN channel_members USING (channel)"
                                                  " WHERE channel = ? AND aid = ? AND poster != aid AND message > read",
                                                  {channel, viewer})[0]
                                             .Number(0)));
    return info;
}

/// The latest messages before a time (0 = now), oldest first.
chat::C_CHANNEL_RESPONSE Lobby::GetChannel(const std::string& me, const chat::S_CHANNEL_REQUEST& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    const int64_t before = request.beforetime() > 0 ? request.beforetime() : std::numeric_limits<int64_t>::max();
    chat::C_CHANNEL_RESPONSE reply;
    *reply.mutable_channelinfo() = DescribeChannel(channel, me);
    for (const std::string& aid : reply.channelinfo().uids())
        if (aid != me) reply.set_aid(aid);
    for (const auto& row :
         database.Ask("SELECT * FROM (SELECT message, poster, text, type, ts FROM messages WHERE channel = ? AND ts < ?"
                      " ORDER BY message DESC LIMIT ?) ORDER BY message",
                      {channel, before, int64_t{largestPage}})) {
        chat::ChannelMessage& message = *reply.add_messages();
        message.set_messageid(std::to_string(row.Number(0)));
        message.set_poster(row.Text(1));
        message.set_message(row.Text(2));
        message.set_messagetype(static_cast<common::MessageType>(row.Number(3)));
        message.set_ts(row.Number(4));
        message.set_channelid(request.channelid());
    }
    return reply;
}

chat::C_CHANNEL_LIST Lobby::ListChannels(const std::string& me, const chat::S_CHANNEL_LIST& request) {
    const Aids channels =
        AskAids("SELECT 'c' || channel FROM channel_members WHERE aid = ? ORDER BY channel DESC", {me});
    const auto [page, next] = Page(channels, request.cursor(), request.limit());
    chat::C_CHANNEL_LIST reply;
    reply.set_count(static_cast<int32_t>(channels.size()));
    reply.set_nextcursor(next);
    for (const std::string& channel : page) *reply.add_channelinfo() = DescribeChannel(ReadId('c', channel), me);
    return reply;
}

chat::C_SEND_CHANNEL_MESSAGE Lobby::SendMessage(const std::string& me, const chat::S_SEND_CHANNEL_MESSAGE& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    if (request.message().empty() || request.message().size() > textLength)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message needs a text of at most 2000 bytes");
    // Notices about follows and teams are the server's own: nobody may forge one.
    if (request.messagetype() >= common::MESSAGE_SYSTEM && request.messagetype() <= common::MESSAGE_INVITE)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "this kind of message is the server's");
    chat::C_SEND_CHANNEL_MESSAGE reply;
    *reply.mutable_message() = Post(channel, me, request.message(), request.messagetype());
    return reply;
}

chat::ChannelMessage Lobby::Post(int64_t channel, const std::string& poster, const std::string& text,
                                 common::MessageType type) {
    chat::ChannelMessage message;
    message.set_message(text);
    message.set_poster(poster);
    message.set_ts(Milliseconds());
    message.set_channelid(WriteId('c', channel));
    message.set_messagetype(type);
    database.Ask("INSERT INTO messages (channel, poster, text, type, ts) VALUES (?, ?, ?, ?, ?)",
                 {channel, poster, text, int64_t{type}, message.ts()});
    message.set_messageid(std::to_string(database.LastNumber()));
    for (const std::string& aid : AskAids("SELECT aid FROM channel_members WHERE channel = ?", {channel}))
        if (aid != poster) PushChat(aid, message);
    return message;
}

void Lobby::PushChat(const std::string& aid, const chat::ChannelMessage& message) {
    if (!hearsChat.contains(aid)) return;  // it waits in the database
    chat::C_SEND_CHANNEL_MESSAGE push;
    *push.mutable_message() = message;
    Push(aid, pellobby_chat_send_message, push);
    pushes.back().chatMessage = std::stoll(message.messageid());
}

void Lobby::PushMissedChat(const std::string& aid) {
    if (!online.contains(aid) || !hearsChat.insert(aid).second) return;
    for (const auto& row : database.Ask("SELECT message, messages.channel, poster, text, type, ts FROM messages"
                                        " JOIN channel_members USING (channel) JOIN users USING (aid)"
                                        " WHERE aid = ? AND poster != aid AND message > delivered ORDER BY message",
                                        {aid})) {
        chat::ChannelMessage message;
        message.set_messageid(std::to_string(row.Number(0)));
        message.set_channelid(WriteId('c', row.Number(1)));
        message.set_poster(row.Text(2));
        message.set_message(row.Text(3));
        message.set_messagetype(static_cast<common::MessageType>(row.Number(4)));
        message.set_ts(row.Number(5));
        PushChat(aid, message);
    }
}

chat::C_READ_MESSAGE Lobby::ReadMessages(const std::string& me, const chat::S_READ_MESSAGE& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    database.Ask(
        "UPDATE channel_members SET read = (SELECT ifnull(max(message), 0) FROM messages WHERE channel = ?1)"
        " WHERE channel = ?1 AND aid = ?2",
        {channel, me});
    chat::C_READ_MESSAGE reply;
    reply.set_aid(request.aid());
    reply.set_channelid(request.channelid());
    return reply;
}

// Teams

int64_t Lobby::TeamOf(const std::string& aid) {
    const auto found = database.Ask("SELECT team FROM team_members WHERE aid = ?", {aid});
    return found.empty() ? 0 : found[0].Number(0);
}

/// Whoever has been in the team longest leads it.
common::Team Lobby::DescribeTeam(int64_t team) {
    common::Team description;
    const auto found = database.Ask("SELECT size, game FROM teams WHERE team = ?", {team});
    if (found.empty()) return description;
    description.set_teamid(WriteId('t', team));
    description.set_maxuser(static_cast<int32_t>(found[0].Number(0)));
    description.set_gameid(found[0].Text(1));
    for (const std::string& aid : AskAids("SELECT aid FROM team_members WHERE team = ? ORDER BY joined", {team}))
        description.add_members(aid);
    if (description.members_size() > 0) description.set_leaderaid(description.members(0));
    return description;
}

team::C_CREATE_TEAM Lobby::CreateTeam(const std::string& me, const team::S_CREATE_TEAM& request) {
    if (TeamOf(me)) throw LobbyRefusal(ERR_ALREADY_IN_TEAM, "already in a team");
    database.Ask("INSERT INTO teams (size, game) VALUES (?, ?)",
                 {int64_t{std::clamp(request.maxuser(), 1, teamSize)}, request.gameid()});
    const int64_t team = database.LastNumber();
    AddToTeam(team, me);
    team::C_CREATE_TEAM reply;
    *reply.mutable_team() = DescribeTeam(team);
    return reply;
}

team::C_GET_TEAM Lobby::GetTeam(const team::S_GET_TEAM& request) {
    team::C_GET_TEAM reply;
    const common::Team team = DescribeTeam(ReadId('t', request.teamid()));
    reply.set_found(team.members_size() > 0);
    if (reply.found()) *reply.mutable_team() = team;
    return reply;
}

/// The error code that keeps a user out of a team; 0 when the user may join.
int32_t Lobby::WhyNotJoin(int64_t team, const std::string& aid) {
    const common::Team description = DescribeTeam(team);
    if (description.members_size() == 0) return ERR_TEAMID_NOT_FOUND;
    const int64_t current = TeamOf(aid);
    if (current == team) return ERR_ALREADY_IN_TEAM;
    if (current != 0) return ERR_ALREADY_IN_OTHER_TEAM;
    return description.members_size() >= description.maxuser() ? ERR_TEAM_FULL : 0;
}

void Lobby::AddToTeam(int64_t team, const std::string& aid) {
    database.Ask("INSERT INTO team_members (team, aid) VALUES (?, ?)", {team, aid});
}

void Lobby::PushTeamChange(int64_t team, int added, int removed) {
    team::C_ON_TEAMCHANGE change;
    change.set_added(added);
    change.set_removed(removed);
    *change.mutable_team() = DescribeTeam(team);
    for (const std::string& aid : change.team().members()) Push(aid, pellobby_team_on_change, change);
}

team::C_INVITE Lobby::Invite(const std::string& me, const team::S_INVITE& request) {
    team::C_INVITE reply;
    const int64_t team = ReadId('t', request.teamid());
    const int32_t problem = !Exists(request.aid())            ? ERR_AID_NOT_FOUND
                            : team == 0 || TeamOf(me) != team ? ERR_NOT_IN_TEAM
                                                              : WhyNotJoin(team, request.aid());
    reply.set_errorcode(problem);
    if (problem != 0) return reply;

    const int64_t until = Seconds() + offerSeconds;
    database.Ask("INSERT INTO offers (kind, team, sender, receiver, until) VALUES ('invite', ?, ?, ?, ?)",
                 {team, me, request.aid(), until});
    team::Invite& invite = *reply.mutable_invite();
    invite.set_inviteid(WriteId('i', database.LastNumber()));
    invite.set_teamid(request.teamid());
    invite.set_aid(request.aid());
    invite.set_fromaid(me);
    invite.set_validuntil(until);
    team::C_ON_INVITE push;
    *push.mutable_invite() = invite;
    Push(request.aid(), pellobby_team_on_invite, push);
    Post(OpenChannel({me, request.aid()}), me, request.teamid(), common::MESSAGE_INVITE);
    return reply;
}

team::C_JOIN_TEAM Lobby::JoinTeam(const std::string& me, const team::S_JOIN_TEAM& request) {
    team::C_JOIN_TEAM reply;
    const int64_t team = ReadId('t', request.teamid());
    const bool invited = !database
                              .Ask(
                                  "SELECT 1 FROM offers WHERE offer = ? AND kind = 'invite' AND team = ?"
                                  " AND receiver = ? AND until > ?",
                                  {ReadId('i', request.inviteid()), team, me, Seconds()})
                              .empty();
    const int32_t problem = invited ? WhyNotJoin(team, me) : ERR_INVITE;
    reply.set_errorcode(problem);
    if (problem != 0) return reply;
    AddToTeam(team, me);
    *reply.mutable_team() = DescribeTeam(team);
    PushTeamChange(team, 1, 0);
    return reply;
}

team::C_LEAVE_TEAM Lobby::LeaveTeam(const std::string& me, const team::S_LEAVE_TEAM& request) {
    team::C_LEAVE_TEAM reply;
    const int64_t team = ReadId('t', request.teamid());
    if (team == 0 || TeamOf(me) != team) {
        reply.set_errorcode(ERR_NOT_IN_TEAM);
        return reply;
    }
    database.Ask("DELETE FROM team_members WHERE aid = ?", {me});
    PushTeamChange(team, 0, 1);
    return reply;
}

team::C_ASK_JOIN Lobby::AskJoin(const std::string& me, const team::S_ASK_JOIN& request) {
    team::C_ASK_JOIN reply;
    const int64_t team = ReadId('t', request.teamid());
    const int32_t problem = team == 0 || TeamOf(request.toaid()) != team ? ERR_TEAMID_NOT_FOUND : WhyNotJoin(team, me);
    reply.set_errorcode(problem);
    if (problem != 0) return reply;

    const int64_t until = Seconds() + offerSeconds;
    database.Ask("INSERT INTO offers (kind, team, sender, receiver, until) VALUES ('enquire', ?, ?, ?, ?)",
                 {team, me, request.toaid(), until});
    team::Enquire& enquire = *reply.mutable_enquire();
    enquire.set_enquireid(WriteId('e', database.LastNumber()));
    enquire.set_teamid(request.teamid());
    enquire.set_aid(me);
    enquire.set_toaid(request.toaid());
    enquire.set_validuntil(until);
    team::C_ON_ENQUIRE push;
    *push.mutable_enquire() = enquire;
    Push(request.toaid(), pellobby_team_on_enquire, push);
    Post(OpenChannel({me, request.toaid()}), me, request.teamid(), common::MESSAGE_ASKJOIN);
    return reply;
}

team::C_ACCEPT_JOIN Lobby::AcceptJoin(const std::string& me, const team::S_ACCEPT_JOIN& request) {
    team::C_ACCEPT_JOIN reply;
    const int64_t team = ReadId('t', request.teamid());
    const bool asked = !database
                            .Ask(
                                "SELECT 1 FROM offers WHERE offer = ? AND kind = 'enquire' AND team = ?"
                                " AND sender = ? AND receiver = ? AND until > ?",
                                {ReadId('e', request.enquireid()), team, request.aid(), me, Seconds()})
                            .empty();
    const int32_t problem = !asked               ? ERR_ENQUIRE
                            : TeamOf(me) != team ? ERR_NOT_IN_TEAM
                                                 : WhyNotJoin(team, request.aid());
    reply.set_errorcode(problem);
    if (problem != 0) return reply;
    AddToTeam(team, request.aid());
    *reply.mutable_team() = DescribeTeam(team);
    PushTeamChange(team, 1, 0);
    return reply;
}

}  // namespace brawl
