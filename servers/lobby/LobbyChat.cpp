#include "servers/lobby/LobbyChat.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <utility>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int maxMessageBytes = 2000;
constexpr int messagesPerTurn = 10;  // of a channel, before the next channel has its turn
constexpr int64_t maxUnread = 500;   // from one user, or from all strangers together
constexpr int64_t maxStored = 5000;  // messages of each sender; 10 MB at most
constexpr double newChannelsPerSecond = 0.1, newChannelBurst = 200;  // per account, as channels are stored for ever

/// Reads a message from a row with the columns message, channel, poster, text, type and ts.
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
    if (!state.database.Run("SELECT 1 FROM pragma_table_info('channel_members') WHERE name = 'heard'").empty()) return;
    // Update the database of an older version. It stored the last delivered message for each account instead of each
    // channel. It also allowed channels of three users. These are removed, because games can't show them and would
    // always report their messages as unread.
    LobbyDatabase::Transaction transaction(state.database);
    state.database.Run("ALTER TABLE channel_members ADD COLUMN heard INTEGER DEFAULT 0");
    state.database.Run("UPDATE channel_members SET heard = delivered FROM users WHERE users.aid = channel_members.aid");
    state.database.Run(
        "DELETE FROM channel_members WHERE channel IN"
        " (SELECT channel FROM channel_members GROUP BY channel HAVING count(*) > 2)");
    transaction.Commit();
}

/// Returns the number of the channel with exactly these members. Creates the channel if it doesn't exist.
int64_t LobbyChat::FindOrCreateChannel(AccountIds members, bool* created) {
    std::ranges::sort(members);
    members.erase(std::unique(members.begin(), members.end()), members.end());
    const std::string key = nlohmann::json(members).dump();
    const auto found = state.database.Run("SELECT channel FROM channels WHERE members = ?", {key});
    if (created) *created = found.empty();
    if (!found.empty()) return found[0].Number(0);

    state.database.Run("INSERT INTO channels (members) VALUES (?)", {key});
    const int64_t channel = state.database.LastInsertId();
    for (const std::string& aid : members)
        state.database.Run("INSERT INTO channel_members (channel, aid) VALUES (?, ?)", {channel, aid});
    return channel;
}

/// Returns the number of a channel. Throws LobbyRefusal if the user isn't a member.
int64_t LobbyChat::GetOwnChannel(const std::string& caller, const std::string& channelId) {
    const int64_t channel = LobbyState::ReadId('c', channelId);
    if (state.database.Run("SELECT 1 FROM channels WHERE channel = ?", {channel}).empty())
        throw LobbyRefusal(ERR_CHANNEL_NOT_EXIST, "no such channel");
    if (state.database.Run("SELECT 1 FROM channel_members WHERE channel = ? AND aid = ?", {channel, caller}).empty())
        throw LobbyRefusal(ERR_NOT_AUTHORIZED, "the user isn't a member of this channel");
    return channel;
}

chat::C_CREATE_CHANNEL LobbyChat::CreateChannel(const std::string& caller, const chat::S_CREATE_CHANNEL& request) {
    // Games can only show channels with one other user. Messages in other channels would stay unread for ever.
    if (request.targets_size() != 1 || !state.UserExists(request.targets(0)))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "a channel needs exactly one other user");
    bool created = false;
    chat::C_CREATE_CHANNEL reply;
    const int64_t channel = FindOrCreateChannel({caller, request.targets(0)}, &created);
    if (created && !newChannelLimits[caller].Allow(1, newChannelsPerSecond, newChannelBurst))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "too many new channels; try again later");
    *reply.mutable_channelinfo() = DescribeChannel(channel, caller);
    reply.set_created(created);
    return reply;
}

chat::ChannelInfo LobbyChat::DescribeChannel(int64_t channel, const std::string& viewer) {
    chat::ChannelInfo info;
    info.set_channelid(LobbyState::WriteId('c', channel));
    for (const std::string& aid :
         state.QueryAccountIds("SELECT aid FROM channel_members WHERE channel = ? ORDER BY aid", {channel}))
        info.add_uids(aid);
    info.set_unread(static_cast<int32_t>(state.database
                                             .Run("SELECT count(*) FROM messages JOIN channel_members USING (channel)"
                                                  " WHERE channel = ? AND aid = ? AND poster != aid AND message > read",
                                                  {channel, viewer})[0]
                                             .Number(0)));
    return info;
}

/// Returns the latest messages before a given time (0 = now), oldest first.
chat::C_CHANNEL_RESPONSE LobbyChat::GetChannel(const std::string& caller, const chat::S_CHANNEL_REQUEST& request) {
    const int64_t channel = GetOwnChannel(caller, request.channelid());
    const int64_t before = request.beforetime() > 0 ? request.beforetime() : std::numeric_limits<int64_t>::max();
    chat::C_CHANNEL_RESPONSE reply;
    *reply.mutable_channelinfo() = DescribeChannel(channel, caller);
    for (const std::string& aid : reply.channelinfo().uids())
        if (aid != caller) reply.set_aid(aid);
    for (const auto& row :
         state.database.Run("SELECT * FROM (SELECT message, channel, poster, text, type, ts FROM messages"
                            " WHERE channel = ? AND ts < ? ORDER BY message DESC LIMIT ?) ORDER BY message",
                            {channel, before, int64_t{LobbyState::maxPageSize}}))
        *reply.add_messages() = ReadMessage(row);
    return reply;
}

chat::C_CHANNEL_LIST LobbyChat::ListChannels(const std::string& caller, const chat::S_CHANNEL_LIST& request) {
    const AccountIds channels = state.QueryAccountIds(
        "SELECT 'c' || channel FROM channel_members WHERE aid = ? ORDER BY channel DESC", {caller});
    const auto [page, next] = LobbyState::GetPage(channels, request.cursor(), request.limit());
    chat::C_CHANNEL_LIST reply;
    reply.set_count(static_cast<int32_t>(channels.size()));
    reply.set_nextcursor(next);
    for (const std::string& channel : page)
        *reply.add_channelinfo() = DescribeChannel(LobbyState::ReadId('c', channel), caller);
    return reply;
}

chat::C_SEND_CHANNEL_MESSAGE LobbyChat::SendMessage(const std::string& caller,
                                                    const chat::S_SEND_CHANNEL_MESSAGE& request) {
    const int64_t channel = GetOwnChannel(caller, request.channelid());
    if (request.message().empty() || request.message().size() > maxMessageBytes)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message needs a text of at most 2000 bytes");
    // The game's text field has only one line. A message with many lines would fill the receiver's screen.
    if (std::ranges::any_of(request.message(), [](unsigned char character) { return character < ' '; }))
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message can't contain line breaks");
    // Only the lobby itself sends messages about following and teams.
    if (request.messagetype() >= common::MESSAGE_SYSTEM && request.messagetype() <= common::MESSAGE_INVITE)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "only the lobby may send messages of this type");
    // The game stores a refused message and sends it again later.
    if (CountUnread(channel, caller) >= maxUnread)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "the other user has too many unread messages");
    chat::C_SEND_CHANNEL_MESSAGE reply;
    *reply.mutable_message() = PostMessage(channel, caller, request.message(), request.messagetype());
    return reply;
}

void LobbyChat::PostNotice(const std::string& from, const std::string& to, const std::string& text,
                           common::MessageType type) {
    const int64_t channel = FindOrCreateChannel({from, to});
    const bool isKnown = type == common::MESSAGE_RELATION && CountUnread(channel, from, type) > 0;
    if (!isKnown && CountUnread(channel, from) < maxUnread) PostMessage(channel, from, text, type);
}

/// Returns how many messages of one sender the other member hasn't read. With `type`, counts only messages of that
/// type.
int64_t LobbyChat::CountUnread(int64_t channel, const std::string& sender, std::optional<common::MessageType> type) {
    return state.database
        .Run(
            "SELECT count(*) FROM messages WHERE channel = ?1 AND poster = ?2 AND (?3 < 0 OR type = ?3) AND message >"
            " (SELECT min(read) FROM channel_members WHERE channel = ?1 AND aid != ?2)",
            {channel, sender, int64_t{type ? *type : -1}})[0]
        .Number(0);
}

chat::ChannelMessage LobbyChat::PostMessage(int64_t channel, const std::string& sender, const std::string& text,
                                            common::MessageType type) {
    chat::ChannelMessage message;
    message.set_message(text);
    message.set_poster(sender);
    // Each message of a channel needs a different time, because clients use the time of their oldest message to load
    // the ones before it.
    const auto latest =
        state.database.Run("SELECT ts FROM messages WHERE channel = ? ORDER BY message DESC LIMIT 1", {channel});
    message.set_ts(std::max(LobbyState::Now(), latest.empty() ? 0 : latest[0].Number(0) + 1));
    message.set_channelid(LobbyState::WriteId('c', channel));
    message.set_messagetype(type);
    state.database.Run("INSERT INTO messages (channel, poster, text, type, ts) VALUES (?, ?, ?, ?, ?)",
                       {channel, sender, text, int64_t{type}, message.ts()});
    message.set_messageid(std::to_string(state.database.LastInsertId()));
    state.database.Run(
        "DELETE FROM messages WHERE poster = ?1 AND message <= (SELECT message FROM messages"
        " WHERE poster = ?1 ORDER BY message DESC LIMIT 1 OFFSET ?2)",
        {sender, maxStored});
    for (const std::string& aid : state.QueryAccountIds("SELECT aid FROM channel_members WHERE channel = ?", {channel}))
        if (aid != sender) newMessages[aid].insert(channel);
    return message;
}

void LobbyChat::StartDelivery(const std::string& aid, bool isNewLogin) {
    receivers[aid] = {};
    if (isNewLogin) state.database.Run("UPDATE channel_members SET heard = read WHERE aid = ?", {aid});
    std::set<int64_t>& channels = newMessages[aid];
    for (const auto& row :
         state.database.Run("SELECT channel FROM channel_members mine WHERE aid = ?1 AND EXISTS (SELECT 1 FROM messages"
                            " WHERE channel = mine.channel AND message > heard AND poster != ?1)",
                            {aid}))
        channels.insert(row.Number(0));
    if (isNewLogin) SkipOldMessagesOfStrangers(aid, channels);
}

/// Skips old messages from users whom the account doesn't follow, so that about `maxUnread` of them remain. They
/// aren't sent now, but stay in their channels.
void LobbyChat::SkipOldMessagesOfStrangers(const std::string& aid, std::set<int64_t> channels) {
    std::erase_if(channels, [&](int64_t channel) { return FollowsOtherMember(aid, channel); });
    for (const int64_t channel : channels)
        state.database.Run(
            "UPDATE channel_members SET heard = max(heard, ifnull((SELECT message FROM messages"
            " WHERE channel = ?1 AND poster != ?2 ORDER BY message DESC LIMIT 1 OFFSET ?3), 0))"
            " WHERE channel = ?1 AND aid = ?2",
            {channel, aid, std::max<int64_t>(maxUnread / channels.size(), 1)});
}

void LobbyChat::StopDelivery(const std::string& aid) { receivers.erase(aid); }

bool LobbyChat::IsReceiving(const std::string& aid) const { return receivers.contains(aid); }

void LobbyChat::DeliverMessages() {
    for (const auto& [aid, channels] : std::exchange(newMessages, {})) {
        const auto found = receivers.find(aid);
        if (found == receivers.end()) continue;
        Receiver& receiver = found->second;
        for (const int64_t channel : channels)
            (FollowsOtherMember(aid, channel) ? receiver.followedChannels : receiver.otherChannels).insert(channel);
        if (receiver.unwritten.empty()) SendNextMessages(aid, receiver);
    }
}

/// Returns whether the account follows the other member of the channel.
bool LobbyChat::FollowsOtherMember(const std::string& aid, int64_t channel) {
    return !state.database
                .Run(
                    "SELECT 1 FROM channel_members other JOIN follows ON target = other.aid"
                    " WHERE channel = ? AND follows.aid = ?",
                    {channel, aid})
                .empty();
}

void LobbyChat::SendNextMessages(const std::string& aid, Receiver& receiver) {
    while (receiver.unwritten.empty() && !(receiver.followedChannels.empty() && receiver.otherChannels.empty())) {
        std::set<int64_t>& channels =
            receiver.followedChannels.empty() ? receiver.otherChannels : receiver.followedChannels;
        auto next = channels.upper_bound(receiver.lastChannel);
        if (next == channels.end()) next = channels.begin();
        const int64_t channel = receiver.lastChannel = *next;
        int64_t& lastQueued = receiver.lastQueued[channel];
        const auto rows = state.database.Run(
            "SELECT message, channel, poster, text, type, ts FROM channel_members JOIN messages USING (channel)"
            " WHERE channel = ? AND aid = ? AND message > max(heard, ?) AND poster != aid ORDER BY message LIMIT ?",
            {channel, aid, lastQueued, int64_t{messagesPerTurn}});
        if (rows.size() < messagesPerTurn) channels.erase(next);
        for (const auto& row : rows) {
            chat::C_SEND_CHANNEL_MESSAGE push;
            *push.mutable_message() = ReadMessage(row);
            state.Push(aid, pellobby_chat_send_message, push);
            state.pushes.back().chatMessage = lastQueued = row.Number(0);
            receiver.unwritten[lastQueued] = channel;
        }
    }
}

void LobbyChat::OnChatMessageSent(const std::string& aid, int64_t message) {
    const auto found = receivers.find(aid);
    if (found == receivers.end()) return;
    Receiver& receiver = found->second;
    const auto entry = receiver.unwritten.extract(message);
    if (entry.empty()) return;  // it was sent to an earlier connection
    receiver.writtenSinceRequest[entry.mapped()] = message;
    if (receiver.unwritten.empty()) SendNextMessages(aid, receiver);
}

void LobbyChat::ConfirmDelivery(const std::string& aid) {
    const auto found = receivers.find(aid);
    if (found == receivers.end()) return;
    for (const auto& [channel, message] :
         std::exchange(found->second.writtenBefore, std::exchange(found->second.writtenSinceRequest, {})))
        state.database.Run("UPDATE channel_members SET heard = max(heard, ?) WHERE channel = ? AND aid = ?",
                           {message, channel, aid});
}

chat::C_READ_MESSAGE LobbyChat::MarkMessagesRead(const std::string& caller, const chat::S_READ_MESSAGE& request) {
    const int64_t channel = GetOwnChannel(caller, request.channelid());
    state.database.Run(
        "UPDATE channel_members SET read = (SELECT ifnull(max(message), 0) FROM messages WHERE channel = ?1)"
        " WHERE channel = ?1 AND aid = ?2",
        {channel, caller});
    chat::C_READ_MESSAGE reply;
    reply.set_aid(request.aid());
    reply.set_channelid(request.channelid());
    return reply;
}

}  // namespace brawl
