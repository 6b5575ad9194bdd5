#include "servers/lobby/LobbyChat.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <utility>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int kMaxMessageBytes = 2000;
constexpr int kMessagesPerTurn = 10;  // sent from one chat before those of the next chat
/// Maximum number of unread messages from one user to another. After a login, a client also receives only about this
/// number of messages from users whom it doesn't follow.
constexpr int64_t kMaxUnread = 500;
constexpr int64_t kMaxStored = 5000;  // messages of each sender, which need up to 10 MB
constexpr double kNewChannelsPerSecond = 0.1, kNewChannelBurst = 200;  // per account; channels are never deleted

/// Converts a database row with the columns message, channel, poster, text, type and ts to a message.
chat::ChannelMessage ReadMessage(const LobbyDatabase::Row& row) {
    chat::ChannelMessage message;
    message.set_messageid(std::to_string(row.Number(0)));
    message.set_channelid(LobbyState::FormatId('c', row.Number(1)));
    message.set_poster(row.Text(2));
    message.set_message(row.Text(3));
    message.set_messagetype(static_cast<common::MessageType>(row.Number(4)));
    message.set_ts(row.Number(5));
    return message;
}

}  // namespace

LobbyChat::LobbyChat(LobbyState& state) : state(state) {
    if (!state.database.Run("SELECT 1 FROM pragma_table_info('channel_members') WHERE name = 'heard'").empty()) return;
    // Convert the database of an older version. Older versions stored the last delivered message for each account
    // instead of each channel. They also allowed channels of three users. Remove these channels, because games can't
    // show them and would always report their messages as unread.
    LobbyDatabase::Transaction transaction(state.database);
    state.database.Run("ALTER TABLE channel_members ADD COLUMN heard INTEGER DEFAULT 0");
    state.database.Run("UPDATE channel_members SET heard = delivered FROM users WHERE users.aid = channel_members.aid");
    state.database.Run(
        "DELETE FROM channel_members WHERE channel IN"
        " (SELECT channel FROM channel_members GROUP BY channel HAVING count(*) > 2)");
    transaction.Commit();
}

/// Returns the number of the channel with exactly these members. Creates the channel if it doesn't exist.
int64_t LobbyChat::FindOrCreateChannel(AccountIds memberIds, bool* wasCreated) {
    std::ranges::sort(memberIds);
    memberIds.erase(std::unique(memberIds.begin(), memberIds.end()), memberIds.end());
    const std::string key = nlohmann::json(memberIds).dump();
    const auto found = state.database.Run("SELECT channel FROM channels WHERE members = ?", {key});
    if (wasCreated) *wasCreated = found.empty();
    if (!found.empty()) return found[0].Number(0);

    state.database.Run("INSERT INTO channels (members) VALUES (?)", {key});
    const int64_t channel = state.database.LastInsertId();
    for (const std::string& aid : memberIds)
        state.database.Run("INSERT INTO channel_members (channel, aid) VALUES (?, ?)", {channel, aid});
    return channel;
}

/// Returns the number of the channel with this id. Throws LobbyRefusal if the caller isn't a member of the channel.
int64_t LobbyChat::GetChannelNumberOrThrow(const std::string& callerId, const std::string& channelId) {
    const int64_t channel = LobbyState::ParseId('c', channelId);
    if (state.database.Run("SELECT 1 FROM channels WHERE channel = ?", {channel}).empty())
        throw LobbyRefusal(ERR_CHANNEL_NOT_EXIST, "no such channel");
    if (state.database.Run("SELECT 1 FROM channel_members WHERE channel = ? AND aid = ?", {channel, callerId}).empty())
        throw LobbyRefusal(ERR_NOT_AUTHORIZED, "the user isn't a member of this channel");
    return channel;
}

chat::C_CREATE_CHANNEL LobbyChat::CreateChannel(const std::string& callerId, const chat::S_CREATE_CHANNEL& request) {
    // Refuse channels of three or more users. Games can't show them, so their messages would stay unread for ever.
    if (request.targets_size() != 1 || !state.UserExists(request.targets(0)))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "a channel needs exactly one other user");
    bool created = false;
    chat::C_CREATE_CHANNEL reply;
    const int64_t channel = FindOrCreateChannel({callerId, request.targets(0)}, &created);
    if (created && !newChannelLimits[callerId].Allow(1, kNewChannelsPerSecond, kNewChannelBurst))
        throw LobbyRefusal(ERR_CREATE_CHANNEL, "too many new channels; try again later");
    *reply.mutable_channelinfo() = LoadChannelInfo(channel, callerId);
    reply.set_created(created);
    return reply;
}

chat::ChannelInfo LobbyChat::LoadChannelInfo(int64_t channelNumber, const std::string& viewerId) {
    chat::ChannelInfo info;
    info.set_channelid(LobbyState::FormatId('c', channelNumber));
    for (const std::string& aid :
         state.QueryAccountIds("SELECT aid FROM channel_members WHERE channel = ? ORDER BY aid", {channelNumber}))
        info.add_uids(aid);
    info.set_unread(static_cast<int32_t>(state.database
                                             .Run("SELECT count(*) FROM messages JOIN channel_members USING (channel)"
                                                  " WHERE channel = ? AND aid = ? AND poster != aid AND message > read",
                                                  {channelNumber, viewerId})[0]
                                             .Number(0)));
    return info;
}

/// Returns a channel and its latest messages before a given time (0 = now), oldest first.
chat::C_CHANNEL_RESPONSE LobbyChat::GetChannel(const std::string& callerId, const chat::S_CHANNEL_REQUEST& request) {
    const int64_t channel = GetChannelNumberOrThrow(callerId, request.channelid());
    const int64_t before = request.beforetime() > 0 ? request.beforetime() : std::numeric_limits<int64_t>::max();
    chat::C_CHANNEL_RESPONSE reply;
    *reply.mutable_channelinfo() = LoadChannelInfo(channel, callerId);
    for (const std::string& aid : reply.channelinfo().uids())
        if (aid != callerId) reply.set_aid(aid);
    for (const auto& row :
         state.database.Run("SELECT * FROM (SELECT message, channel, poster, text, type, ts FROM messages"
                            " WHERE channel = ? AND ts < ? ORDER BY message DESC LIMIT ?) ORDER BY message",
                            {channel, before, int64_t{LobbyState::kMaxPageSize}}))
        *reply.add_messages() = ReadMessage(row);
    return reply;
}

chat::C_CHANNEL_LIST LobbyChat::ListChannels(const std::string& callerId, const chat::S_CHANNEL_LIST& request) {
    const AccountIds channels = state.QueryAccountIds(
        "SELECT 'c' || channel FROM channel_members WHERE aid = ? ORDER BY channel DESC", {callerId});
    const auto [page, next] = LobbyState::GetPage(channels, request.cursor(), request.limit());
    chat::C_CHANNEL_LIST reply;
    reply.set_count(static_cast<int32_t>(channels.size()));
    reply.set_nextcursor(next);
    for (const std::string& channel : page)
        *reply.add_channelinfo() = LoadChannelInfo(LobbyState::ParseId('c', channel), callerId);
    return reply;
}

chat::C_SEND_CHANNEL_MESSAGE LobbyChat::SendMessage(const std::string& callerId,
                                                    const chat::S_SEND_CHANNEL_MESSAGE& request) {
    const int64_t channel = GetChannelNumberOrThrow(callerId, request.channelid());
    if (request.message().empty() || request.message().size() > kMaxMessageBytes)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message needs a text of at most 2000 bytes");
    // Refuse line breaks, because a message with many lines would fill the receiver's screen. The game itself sends
    // none.
    if (std::ranges::any_of(request.message(), [](unsigned char character) { return character < ' '; }))
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "a message can't contain line breaks");
    // Only the lobby itself sends messages about following and teams.
    if (request.messagetype() >= common::MESSAGE_SYSTEM && request.messagetype() <= common::MESSAGE_INVITE)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "only the lobby may send messages of this type");
    // Refuse further messages while too many are unread. The game stores a refused message and sends it again later.
    if (CountUnreadMessages(channel, callerId) >= kMaxUnread)
        throw LobbyRefusal(ERR_SEND_CHANNEL_MESSAGE, "the other user has too many unread messages");
    chat::C_SEND_CHANNEL_MESSAGE reply;
    *reply.mutable_message() = PostMessage(channel, callerId, request.message(), request.messagetype());
    return reply;
}

void LobbyChat::PostAutomaticMessage(const std::string& senderId, const std::string& receiverId,
                                     const std::string& text, common::MessageType type) {
    const int64_t channel = FindOrCreateChannel({senderId, receiverId});
    const bool isKnown = type == common::MESSAGE_RELATION && CountUnreadMessages(channel, senderId, type) > 0;
    if (!isKnown && CountUnreadMessages(channel, senderId) < kMaxUnread) PostMessage(channel, senderId, text, type);
}

/// Returns how many messages of this sender the other member of the channel hasn't read. If `type` is given, only
/// messages of this type count.
int64_t LobbyChat::CountUnreadMessages(int64_t channelNumber, const std::string& senderId,
                                       std::optional<common::MessageType> type) {
    return state.database
        .Run(
            "SELECT count(*) FROM messages WHERE channel = ?1 AND poster = ?2 AND (?3 < 0 OR type = ?3) AND message >"
            " (SELECT min(read) FROM channel_members WHERE channel = ?1 AND aid != ?2)",
            {channelNumber, senderId, int64_t{type ? *type : -1}})[0]
        .Number(0);
}

chat::ChannelMessage LobbyChat::PostMessage(int64_t channelNumber, const std::string& senderId, const std::string& text,
                                            common::MessageType type) {
    chat::ChannelMessage message;
    message.set_message(text);
    message.set_poster(senderId);
    // Give each message of a channel a different time, because clients use the time of their oldest message to load
    // older ones.
    const auto latest =
        state.database.Run("SELECT ts FROM messages WHERE channel = ? ORDER BY message DESC LIMIT 1", {channelNumber});
    message.set_ts(std::max(LobbyState::Now(), latest.empty() ? 0 : latest[0].Number(0) + 1));
    message.set_channelid(LobbyState::FormatId('c', channelNumber));
    message.set_messagetype(type);
    state.database.Run("INSERT INTO messages (channel, poster, text, type, ts) VALUES (?, ?, ?, ?, ?)",
                       {channelNumber, senderId, text, int64_t{type}, message.ts()});
    message.set_messageid(std::to_string(state.database.LastInsertId()));
    state.database.Run(
        "DELETE FROM messages WHERE poster = ?1 AND message <= (SELECT message FROM messages"
        " WHERE poster = ?1 ORDER BY message DESC LIMIT 1 OFFSET ?2)",
        {senderId, kMaxStored});
    for (const std::string& aid :
         state.QueryAccountIds("SELECT aid FROM channel_members WHERE channel = ?", {channelNumber}))
        if (aid != senderId) newMessages[aid].insert(channelNumber);
    return message;
}

void LobbyChat::StartMessageDelivery(const std::string& accountId, bool isNewLogin) {
    deliveries[accountId] = {};
    if (isNewLogin) state.database.Run("UPDATE channel_members SET heard = read WHERE aid = ?", {accountId});
    std::set<int64_t>& channels = newMessages[accountId];
    for (const auto& row :
         state.database.Run("SELECT channel FROM channel_members mine WHERE aid = ?1 AND EXISTS (SELECT 1 FROM messages"
                            " WHERE channel = mine.channel AND message > heard AND poster != ?1)",
                            {accountId}))
        channels.insert(row.Number(0));
    if (isNewLogin) SkipOldMessagesFromUnfollowedUsers(accountId, channels);
}

/// Marks old messages as delivered if the account doesn't follow their sender. The newest messages of such senders are
/// still sent, about `kMaxUnread` in total. The client can load the others from their channels.
void LobbyChat::SkipOldMessagesFromUnfollowedUsers(const std::string& receiverId, std::set<int64_t> channelNumbers) {
    std::erase_if(channelNumbers, [&](int64_t channel) { return FollowsChatPartner(receiverId, channel); });
    for (const int64_t channel : channelNumbers)
        state.database.Run(
            "UPDATE channel_members SET heard = max(heard, ifnull((SELECT message FROM messages"
            " WHERE channel = ?1 AND poster != ?2 ORDER BY message DESC LIMIT 1 OFFSET ?3), 0))"
            " WHERE channel = ?1 AND aid = ?2",
            {channel, receiverId, std::max<int64_t>(kMaxUnread / channelNumbers.size(), 1)});
}

void LobbyChat::StopMessageDelivery(const std::string& accountId) { deliveries.erase(accountId); }

bool LobbyChat::HasMessageDeliveryStarted(const std::string& accountId) const { return deliveries.contains(accountId); }

void LobbyChat::DeliverNewMessages() {
    for (const auto& [aid, channels] : std::exchange(newMessages, {})) {
        const auto found = deliveries.find(aid);
        if (found == deliveries.end()) continue;
        DeliveryState& delivery = found->second;
        for (const int64_t channel : channels)
            (FollowsChatPartner(aid, channel) ? delivery.followedChannels : delivery.otherChannels).insert(channel);
        if (delivery.unwritten.empty()) SendNextMessageBatch(aid, delivery);
    }
}

/// Returns whether the account follows the other member of the channel.
bool LobbyChat::FollowsChatPartner(const std::string& accountId, int64_t channelNumber) {
    return !state.database
                .Run(
                    "SELECT 1 FROM channel_members other JOIN follows ON target = other.aid"
                    " WHERE channel = ? AND follows.aid = ?",
                    {channelNumber, accountId})
                .empty();
}

void LobbyChat::SendNextMessageBatch(const std::string& receiverId, DeliveryState& delivery) {
    while (delivery.unwritten.empty() && !(delivery.followedChannels.empty() && delivery.otherChannels.empty())) {
        std::set<int64_t>& channels =
            delivery.followedChannels.empty() ? delivery.otherChannels : delivery.followedChannels;
        auto next = channels.upper_bound(delivery.lastChannel);
        if (next == channels.end()) next = channels.begin();
        const int64_t channel = delivery.lastChannel = *next;
        int64_t& lastQueued = delivery.lastQueued[channel];
        const auto rows = state.database.Run(
            "SELECT message, channel, poster, text, type, ts FROM channel_members JOIN messages USING (channel)"
            " WHERE channel = ? AND aid = ? AND message > max(heard, ?) AND poster != aid ORDER BY message LIMIT ?",
            {channel, receiverId, lastQueued, int64_t{kMessagesPerTurn}});
        if (rows.size() < kMessagesPerTurn) channels.erase(next);
        for (const auto& row : rows) {
            chat::C_SEND_CHANNEL_MESSAGE push;
            *push.mutable_message() = ReadMessage(row);
            state.AddPush(receiverId, pellobby_chat_send_message, push);
            state.pushes.back().chatMessageNumber = lastQueued = row.Number(0);
            delivery.unwritten[lastQueued] = channel;
        }
    }
}

void LobbyChat::OnChatMessageSent(const std::string& accountId, int64_t messageNumber) {
    const auto found = deliveries.find(accountId);
    if (found == deliveries.end()) return;
    DeliveryState& delivery = found->second;
    const auto entry = delivery.unwritten.extract(messageNumber);
    if (entry.empty()) return;  // the message was sent to an earlier connection
    delivery.writtenSinceRequest[entry.mapped()] = messageNumber;
    if (delivery.unwritten.empty()) SendNextMessageBatch(accountId, delivery);
}

void LobbyChat::MarkMessagesDelivered(const std::string& accountId) {
    const auto found = deliveries.find(accountId);
    if (found == deliveries.end()) return;
    for (const auto& [channel, message] :
         std::exchange(found->second.writtenBefore, std::exchange(found->second.writtenSinceRequest, {})))
        state.database.Run("UPDATE channel_members SET heard = max(heard, ?) WHERE channel = ? AND aid = ?",
                           {message, channel, accountId});
}

chat::C_READ_MESSAGE LobbyChat::MarkMessagesRead(const std::string& callerId, const chat::S_READ_MESSAGE& request) {
    const int64_t channel = GetChannelNumberOrThrow(callerId, request.channelid());
    state.database.Run(
        "UPDATE channel_members SET read = (SELECT ifnull(max(message), 0) FROM messages WHERE channel = ?1)"
        " WHERE channel = ?1 AND aid = ?2",
        {channel, callerId});
    chat::C_READ_MESSAGE reply;
    reply.set_aid(request.aid());
    reply.set_channelid(request.channelid());
    return reply;
}

}  // namespace brawl
