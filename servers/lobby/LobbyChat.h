#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "chat/chat.pb.h"
#include "servers/RateLimiter.h"
#include "servers/lobby/LobbyState.h"

namespace brawl {

/// Private chats between two users. Each pair has one channel, which is never deleted. Messages for users who are
/// offline are delivered later.
class LobbyChat {
public:
    explicit LobbyChat(LobbyState& state);

    chat::C_CREATE_CHANNEL CreateChannel(const std::string& caller, const chat::S_CREATE_CHANNEL& request);
    chat::C_CHANNEL_RESPONSE GetChannel(const std::string& caller, const chat::S_CHANNEL_REQUEST& request);
    chat::C_CHANNEL_LIST ListChannels(const std::string& caller, const chat::S_CHANNEL_LIST& request);
    chat::C_SEND_CHANNEL_MESSAGE SendMessage(const std::string& caller, const chat::S_SEND_CHANNEL_MESSAGE& request);
    chat::C_READ_MESSAGE MarkMessagesRead(const std::string& caller, const chat::S_READ_MESSAGE& request);

    /// Adds a message of the lobby itself to the chat of two users, such as "Ada follows you". There is no second
    /// message about following while the first one is unread, however often the user unfollows and follows again.
    void PostNotice(const std::string& from, const std::string& to, const std::string& text, common::MessageType type);

    /// Begins to send chat messages to an account, first those that it missed. With `isNewLogin`, the client has just
    /// logged in and has no messages yet. It gets all unread ones, but from users whom it doesn't follow only the
    /// latest.
    void StartDelivery(const std::string& aid, bool isNewLogin);
    void StopDelivery(const std::string& aid);
    bool IsReceiving(const std::string& aid) const;

    /// Sends the new messages to the accounts that are online, a few at a time.
    void DeliverMessages();

    /// Called when a message has been written to the account's connection.
    void OnChatMessageSent(const std::string& aid, int64_t message);

    /// Called for each request of an account. A request proves that the connection works, so messages that were written
    /// before the previous request are now marked as delivered. Writing alone proves nothing, because the network may
    /// be interrupted.
    void ConfirmDelivery(const std::string& aid);

private:
    /// The messages for one account that is online. Channels with new messages take turns, and those with users whom
    /// the account follows come first.
    struct Receiver {
        std::set<int64_t> followedChannels, otherChannels;  // with messages to be sent
        int64_t lastChannel = 0;                            // whose turn it was last
        std::map<int64_t, int64_t> lastQueued;              // last message passed to the connection, by channel
        std::map<int64_t, int64_t> unwritten;               // messages that aren't written yet, with their channels
        std::map<int64_t, int64_t> writtenSinceRequest;     // last message written since the latest request, by channel
        std::map<int64_t, int64_t> writtenBefore;  // last message written before the latest request, by channel
    };

    int64_t FindOrCreateChannel(AccountIds members, bool* created = nullptr);
    int64_t GetOwnChannel(const std::string& caller, const std::string& channelId);
    chat::ChannelInfo DescribeChannel(int64_t channel, const std::string& viewer);
    int64_t CountUnread(int64_t channel, const std::string& sender, std::optional<common::MessageType> type = {});
    chat::ChannelMessage PostMessage(int64_t channel, const std::string& sender, const std::string& text,
                                     common::MessageType type);
    void SkipOldMessagesOfStrangers(const std::string& aid, std::set<int64_t> channels);
    bool FollowsOtherMember(const std::string& aid, int64_t channel);
    void SendNextMessages(const std::string& aid, Receiver& receiver);

    LobbyState& state;
    std::map<std::string, Receiver> receivers;             // by account, if it is online
    std::map<std::string, std::set<int64_t>> newMessages;  // channels with new messages, by receiver
    std::map<std::string, RateLimiter> newChannelLimits;   // by account
};

}  // namespace brawl
