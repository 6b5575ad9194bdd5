#include "servers/lobby/LobbyChat.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <utility>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int textLength = 2000;
constexpr int portion = 10;          // lines of a talk that go out at once; then it's the next one's turn
constexpr int64_t mostUnread = 500;  // by a poster, or by all strangers: the reader's game takes them in when it starts
constexpr int64_t mostKept = 5000;   // of one poster in all talks: 10 MB of the disk at most
constexpr double talksPerSecond = 0.1, talksAtOnce = 200;  // that one account opens: all are kept for ever

/// From a row of message, channel, poster, text, type and ts.
chat::ChannelMessage ReadMessage(const LobbyDatabase::Row& row) {
    chat::ChannelMessage message;
    message.set_messageid(std::to_string(row.Number(0)));
    message.set_channelid(LobbyState::WriteId('c', row.Number(1)));
    message.set_poster(row.Text(2));
    message.set_message(row.Text(3));
    message.set_messagetype(static_cast<common::MessageType>(row.Number(4)));
    message.set_ts(row.Number(5));
    return message;
}

}  // namespace

LobbyChat::LobbyChat(LobbyState& state) : state(state) {
    if (!state.database.Ask("SELECT 1 FROM pragma_table_info('channel_members') WHERE name = 'heard'").empty()) return;
    // The file of an earlier lobby, which remembered one last line for all talks of an account. It also opened talks of
    // three: games don't know them, and so what stands there would be new to them for ever.
    LobbyDatabase::Transaction transaction(state.database);
    state.database.Ask("ALTER TABLE channel_members ADD COLUMN heard INTEGER DEFAULT 0");
    state.database.Ask("UPDATE channel_members SET heard = delivered FROM users WHERE users.aid = channel_members.aid");
    state.database.Ask(
        "DELETE FROM channel_members WHERE channel IN"
        " (SELECT channel FROM channel_members GROUP BY channel HAVING count(*) > 2)");
    transaction.Commit();
}

/// The channel of exactly these members; made when there is none yet.
int64_t LobbyChat::OpenChannel(LobbyAids members, bool* created) {
    std::ranges::sort(members);
    members.erase(std::unique(members.begin(), members.end()), members.end());
    const std::string key = nlohmann::json(members).dump();
    const auto found = state.database.Ask("SELECT channel FROM channels WHERE members = ?", {key});
    if (created) *created = found.empty();
    if (!found.empty()) return found[0].Number(0);

    state.database.Ask("INSERT INTO channels (members) VALUES (?)", {key});
    const int64_t channel = state.database.LastNumber();
    for (const std::string& aid : members)
        state.database.Ask("INSERT INTO channel_members (channel, aid) VALUES (?, ?)", {channel, aid});
    return channel;
}

int64_t LobbyChat::MyChannel(const std::string& me, const std::string& channelId) {
    const int64_t channel = LobbyState::ReadId('c', channelId);
    if (state.database.Ask("SELECT 1 FROM channels WHERE channel = ?", {channel}).empty())
        throw LobbyRefusal(ERR_CHANNEL_NOT_EXIST, "no such channel");
    if (state.database.Ask("SELECT 1 FROM channel_members WHERE channel = ? AND aid = ?", {channel, me}).empty())
        throw LobbyRefusal(ERR_NOT_AUTHORIZED, "somebody else's channel");
    return channel;
}

chat::C_CREATE_CHANNEL LobbyChat::CreateChannel(const std::string& me, const chat::S_CREATE_CHANNEL& request) {
    // Games know one talk with each other user. What stood in another would be new to them for ever.
    if (request.targets_size() != 1 || !state.Exists(request.targets(0)))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "a channel needs one user to share it with");
    bool created = false;
    chat::C_CREATE_CHANNEL reply;
    const int64_t channel = OpenChannel({me, request.targets(0)}, &created);
    if (created && !opened[me].Allows(1, talksPerSecond, talksAtOnce))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "so many talks nobody can follow");
    *reply.mutable_channelinfo() = DescribeChannel(channel, me);
    reply.set_created(created);
    return reply;
}

chat::ChannelInfo LobbyChat::DescribeChannel(int64_t channel, const std::string& viewer) {
    chat::ChannelInfo info;
    info.set_channelid(LobbyState::WriteId('c', channel));
    for (const std::string& aid :
         state.AskAids("SELECT aid FROM channel_members WHERE channel = ? ORDER BY aid", {channel}))
        info.add_uids(aid);
    info.set_unread(static_cast<int32_t>(state.database
                                             .Ask("SELECT count(*) FROM messages JOIN channel_members USING (channel)"
                                                  " WHERE channel = ? AND aid = ? AND poster != aid AND message > read",
                                                  {channel, viewer})[0]
                                             .Number(0)));
    return info;
}

/// The latest messages before a time (0 = now), oldest first.
chat::C_CHANNEL_RESPONSE LobbyChat::GetChannel(const std::string& me, const chat::S_CHANNEL_REQUEST& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    const int64_t before = request.beforetime() > 0 ? request.beforetime() : std::numeric_limits<int64_t>::max();
    chat::C_CHANNEL_RESPONSE reply;
    *reply.mutable_channelinfo() = DescribeChannel(channel, me);
    for (const std::string& aid : reply.channelinfo().uids())
        if (aid != me) reply.set_aid(aid);
    for (const auto& row :
         state.database.Ask("SELECT * FROM (SELECT message, channel, poster, text, type, ts FROM messages"
                            " WHERE channel = ? AND ts < ? ORDER BY message DESC LIMIT ?) ORDER BY message",
                            {channel, before, int64_t{LobbyState::largestPage}}))
        *reply.add_messages() = ReadMessage(row);
    return reply;
}

chat::C_CHANNEL_LIST LobbyChat::ListChannels(const std::string& me, const chat::S_CHANNEL_LIST& request) {
    const LobbyAids channels =
        state.AskAids("SELECT 'c' || channel FROM channel_members WHERE aid = ? ORDER BY channel DESC", {me});
    const auto [page, next] = LobbyState::Page(channels, request.cursor(), request.limit());
    chat::C_CHANNEL_LIST reply;
    reply.set_count(static_cast<int32_t>(channels.size()));
    reply.set_nextcursor(next);
    for (const std::string& channel : page)
        *reply.add_channelinfo() = DescribeChannel(LobbyState::ReadId('c', channel), me);
    return reply;
}

chat::C_SEND_CHANNEL_MESSAGE LobbyChat::SendMessage(const std::string& me,
                                                    const chat::S_SEND_CHANNEL_MESSAGE& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    if (request.message().empty() || request.message().size() > textLength)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message needs a text of at most 2000 bytes");
    // No game has more than one line to write in, and many would fill the other's screen.
    if (std::ranges::any_of(request.message(), [](unsigned char letter) { return letter < ' '; }))
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message has one line");
    // Notices about follows and teams are the server's own: nobody may forge one.
    if (request.messagetype() >= common::MESSAGE_SYSTEM && request.messagetype() <= common::MESSAGE_INVITE)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "this kind of message is the server's");
    // The game keeps such a line and sends it again later.
    if (CountUnread(channel, me) >= mostUnread)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "the others should read first what stands there");
    chat::C_SEND_CHANNEL_MESSAGE reply;
    *reply.mutable_message() = Post(channel, me, request.message(), request.messagetype());
    return reply;
}

void LobbyChat::Notify(const std::string& from, const std::string& to, const std::string& text,
                       common::MessageType type) {
    const int64_t channel = OpenChannel({from, to});
    const bool isKnown = type == common::MESSAGE_RELATION && CountUnread(channel, from, type) > 0;
    if (!isKnown && CountUnread(channel, from) < mostUnread) Post(channel, from, text, type);
}

/// How many lines of the poster, of this type or of any, wait for some other member.
int64_t LobbyChat::CountUnread(int64_t channel, const std::string& poster, std::optional<common::MessageType> type) {
    return state.database
        .Ask(
            "SELECT count(*) FROM messages WHERE channel = ?1 AND poster = ?2 AND (?3 < 0 OR type = ?3) AND message >"
            " (SELECT min(read) FROM channel_members WHERE channel = ?1 AND aid != ?2)",
            {channel, poster, int64_t{type ? *type : -1}})[0]
        .Number(0);
}

chat::ChannelMessage LobbyChat::Post(int64_t channel, const std::string& poster, const std::string& text,
                                     common::MessageType type) {
    chat::ChannelMessage message;
    message.set_message(text);
    message.set_poster(poster);
    // No two lines of a talk at the same moment: who pages back asks for what came before one.
    const auto latest =
        state.database.Ask("SELECT ts FROM messages WHERE channel = ? ORDER BY message DESC LIMIT 1", {channel});
    message.set_ts(std::max(LobbyState::Now(), latest.empty() ? 0 : latest[0].Number(0) + 1));
    message.set_channelid(LobbyState::WriteId('c', channel));
    message.set_messagetype(type);
    state.database.Ask("INSERT INTO messages (channel, poster, text, type, ts) VALUES (?, ?, ?, ?, ?)",
                       {channel, poster, text, int64_t{type}, message.ts()});
    message.set_messageid(std::to_string(state.database.LastNumber()));
    state.database.Ask(
        "DELETE FROM messages WHERE poster = ?1 AND message <= (SELECT message FROM messages"
        " WHERE poster = ?1 ORDER BY message DESC LIMIT 1 OFFSET ?2)",
        {poster, mostKept});
    for (const std::string& aid : state.AskAids("SELECT aid FROM channel_members WHERE channel = ?", {channel}))
        if (aid != poster) addressed[aid].insert(channel);
    return message;
}

void LobbyChat::StartHearing(const std::string& aid, bool startsOver) {
    listeners[aid] = {};
    if (startsOver) state.database.Ask("UPDATE channel_members SET heard = read WHERE aid = ?", {aid});
    std::set<int64_t>& talks = addressed[aid];
    for (const auto& row :
         state.database.Ask("SELECT channel FROM channel_members mine WHERE aid = ?1 AND EXISTS (SELECT 1 FROM messages"
                            " WHERE channel = mine.channel AND message > heard AND poster != ?1)",
                            {aid}))
        talks.insert(row.Number(0));
    if (startsOver) SkipWhatStrangersLeft(aid, talks);
}

/// Strangers share what one of them may leave. Of each talk the latest lines come; the others stay in it.
void LobbyChat::SkipWhatStrangersLeft(const std::string& aid, std::set<int64_t> talks) {
    std::erase_if(talks, [&](int64_t channel) { return Follows(aid, channel); });
    for (const int64_t channel : talks)
        state.database.Ask(
            "UPDATE channel_members SET heard = max(heard, ifnull((SELECT message FROM messages"
            " WHERE channel = ?1 AND poster != ?2 ORDER BY message DESC LIMIT 1 OFFSET ?3), 0))"
            " WHERE channel = ?1 AND aid = ?2",
            {channel, aid, std::max<int64_t>(mostUnread / talks.size(), 1)});
}

void LobbyChat::StopHearing(const std::string& aid) { listeners.erase(aid); }

bool LobbyChat::Hears(const std::string& aid) const { return listeners.contains(aid); }

void LobbyChat::Deliver() {
    for (const auto& [aid, talks] : std::exchange(addressed, {})) {
        const auto found = listeners.find(aid);
        if (found == listeners.end()) continue;
        Listener& listener = found->second;
        for (const int64_t channel : talks)
            (Follows(aid, channel) ? listener.followed : listener.others).insert(channel);
        if (listener.leaving.empty()) TellNext(aid, listener);
    }
}

/// Whether the account follows the other one in the talk.
bool LobbyChat::Follows(const std::string& aid, int64_t channel) {
    return !state.database
                .Ask(
                    "SELECT 1 FROM channel_members other JOIN follows ON target = other.aid"
                    " WHERE channel = ? AND follows.aid = ?",
                    {channel, aid})
                .empty();
}

void LobbyChat::TellNext(const std::string& aid, Listener& listener) {
    while (listener.leaving.empty() && !(listener.followed.empty() && listener.others.empty())) {
        std::set<int64_t>& talks = listener.followed.empty() ? listener.others : listener.followed;
        auto next = talks.upper_bound(listener.latest);
        if (next == talks.end()) next = talks.begin();
        const int64_t channel = listener.latest = *next;
        int64_t& told = listener.told[channel];
        const auto lines = state.database.Ask(
            "SELECT message, channel, poster, text, type, ts FROM channel_members JOIN messages USING (channel)"
            " WHERE channel = ? AND aid = ? AND message > max(heard, ?) AND poster != aid ORDER BY message LIMIT ?",
            {channel, aid, told, int64_t{portion}});
        if (lines.size() < portion) talks.erase(next);
        for (const auto& row : lines) {
            chat::C_SEND_CHANNEL_MESSAGE push;
            *push.mutable_message() = ReadMessage(row);
            state.Push(aid, pellobby_chat_send_message, push);
            state.pushes.back().chatMessage = told = row.Number(0);
            listener.leaving[told] = channel;
        }
    }
}

void LobbyChat::Sent(const std::string& aid, int64_t message) {
    const auto found = listeners.find(aid);
    if (found == listeners.end()) return;
    Listener& listener = found->second;
    const auto line = listener.leaving.extract(message);
    if (line.empty()) return;  // of an earlier connection
    listener.sent[line.mapped()] = message;
    if (listener.leaving.empty()) TellNext(aid, listener);
}

void LobbyChat::Answers(const std::string& aid) {
    const auto found = listeners.find(aid);
    if (found == listeners.end()) return;
    for (const auto& [channel, message] : std::exchange(found->second.met, std::exchange(found->second.sent, {})))
        state.database.Ask("UPDATE channel_members SET heard = max(heard, ?) WHERE channel = ? AND aid = ?",
                           {message, channel, aid});
}

chat::C_READ_MESSAGE LobbyChat::ReadMessages(const std::string& me, const chat::S_READ_MESSAGE& request) {
    const int64_t channel = MyChannel(me, request.channelid());
    state.database.Ask(
        "UPDATE channel_members SET read = (SELECT ifnull(max(message), 0) FROM messages WHERE channel = ?1)"
        " WHERE channel = ?1 AND aid = ?2",
        {channel, me});
    chat::C_READ_MESSAGE reply;
    reply.set_aid(request.aid());
    reply.set_channelid(request.channelid());
    return reply;
}

}  // namespace brawl
