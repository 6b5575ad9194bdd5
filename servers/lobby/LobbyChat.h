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

/// Private chats between two users. Each pair of users has one channel, which is never deleted. Users who are offline
/// receive their messages later.
class LobbyChat {
public:
    explicit LobbyChat(LobbyState& state);

    chat::C_CREATE_CHANNEL CreateChannel(const std::string& callerId, const chat::S_CREATE_CHANNEL& request);
    chat::C_CHANNEL_RESPONSE GetChannel(const std::string& callerId, const chat::S_CHANNEL_REQUEST& request);
    chat::C_CHANNEL_LIST ListChannels(const std::string& callerId, const chat::S_CHANNEL_LIST& request);
    chat::C_SEND_CHANNEL_MESSAGE SendMessage(const std::string& callerId, const chat::S_SEND_CHANNEL_MESSAGE& request);
    chat::C_READ_MESSAGE MarkMessagesRead(const std::string& callerId, const chat::S_READ_MESSAGE& request);

    /// Adds an automatic message to the chat of two users, such as "Ada follows you". A user can unfollow and follow
    /// again many times. Therefore, no second message about following is added while the first one is unread.
    void PostAutomaticMessage(const std::string& senderId, const std::string& receiverId, const std::string& text,
                              common::MessageType type);

    /// Starts to send chat messages to an account, beginning with those that it has missed. `isNewLogin` means that the
    /// client has just logged in and has no messages yet. It then gets all unread messages of users whom it follows,
    /// but only the latest ones of other users.
    void StartMessageDelivery(const std::string& accountId, bool isNewLogin);
    void StopMessageDelivery(const std::string& accountId);
    bool HasMessageDeliveryStarted(const std::string& accountId) const;

    /// Sends the first new messages to each account that is online. `OnChatMessageSent` sends the others.
    void DeliverNewMessages();

    /// Called when a message has been written to the account's connection. Sends the next messages if no others are
    /// being written.
    void OnChatMessageSent(const std::string& accountId, int64_t messageNumber);

    /// Marks all messages as delivered after which the client has sent at least two requests. These show that the
    /// connection still worked when the messages were sent. Must be called for each request.
    void MarkMessagesDelivered(const std::string& accountId);

private:
    /// Stores which messages an online account must still receive. Messages from followed users are sent first. The
    /// channels take turns, so that a long chat doesn't delay the others.
    struct DeliveryState {
        std::set<int64_t> followedChannels, otherChannels;  // channels whose messages must still be sent
        int64_t lastChannel = 0;                            // channel whose messages were sent last
        std::map<int64_t, int64_t> lastQueued;              // last message given to the connection, by channel
        std::map<int64_t, int64_t> unwritten;               // channel of each message that isn't written yet
        std::map<int64_t, int64_t> writtenSinceRequest;     // last message written since the latest request, by channel
        std::map<int64_t, int64_t> writtenBefore;  // last message written before the latest request, by channel
    };

    int64_t FindOrCreateChannel(AccountIds memberIds, bool* wasCreated = nullptr);
    int64_t GetChannelNumberOrThrow(const std::string& callerId, const std::string& channelId);
    chat::ChannelInfo LoadChannelInfo(int64_t channelNumber, const std::string& viewerId);
    int64_t CountUnreadMessages(int64_t channelNumber, const std::string& senderId,
                                std::optional<common::MessageType> type = {});
    chat::ChannelMessage PostMessage(int64_t channelNumber, const std::string& senderId, const std::string& text,
                                     common::MessageType type);
    void SkipOldMessagesFromUnfollowedUsers(const std::string& receiverId, std::set<int64_t> channelNumbers);
    bool FollowsChatPartner(const std::string& accountId, int64_t channelNumber);
    void SendNextMessageBatch(const std::string& receiverId, DeliveryState& delivery);

    LobbyState& state;
    std::map<std::string, DeliveryState> deliveries;       // by account, if it is online
    std::map<std::string, std::set<int64_t>> newMessages;  // channels with new messages, by receiver
    std::map<std::string, RateLimiter> newChannelLimits;   // by account
};

}  // namespace brawl
