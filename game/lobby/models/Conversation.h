#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/models/ChatMessageData.h"

namespace brawl {

/// The chat between the local user and one other user.
///
/// Messages of the local user appear immediately. They are marked as unsent until the lobby confirms them.
class SCRIPT Conversation {
public:
    using MessagePtr = std::shared_ptr<ChatMessageData>;

    explicit Conversation(const std::string& accountId);

    SCRIPT int32_t GetUnreadMessageNum() const;
    void AddUnreadMessageNum();
    /// Schedules a message to the lobby, which says that the player has read this conversation. Called when a message
    /// arrives while the conversation is open.
    void ScheduleReadReceipt();
    /// Marks all messages as read, and notifies the lobby.
    SCRIPT void ClearUnreadMessageNum();
    /// Sends the read receipt if it is due. Called once per frame while the conversation is open.
    void SendReadReceiptIfDue();

    SCRIPT const std::vector<MessagePtr>& GetMessageList() const;

    /// Adds a message from the lobby, or updates the stored copy. Returns null if the message isn't shown.
    MessagePtr SetAddChannelMessage(const chat::ChannelMessage& message);
    /// Adds a message that this client has created.
    void AppendNewMessage(const MessagePtr& chatMessage);
    std::vector<MessagePtr> GetUnsentMessages() const;
    /// Returns the `ts` of the latest message from the lobby, or -1 if there is none.
    int64_t GetLatestLobbyTimestamp() const;

    void AddNewMessageListener(Listeners<const MessagePtr&>::Listener listener, const void* owner);
    void RemoveNewMessageListener(const void* owner);

    /// Sets the id of the chat channel, which is needed for sending messages. Also sends the read receipt if it has
    /// been waiting for the id.
    void SetChannelId(const std::string& channelId);

    std::string channelID;
    SCRIPT std::string userAid;
    std::string myAid;
    std::shared_ptr<UmboUserProfile> userProfile;
    std::shared_ptr<UmboUserProfile> myProfile;
    std::map<std::string, MessagePtr> channelMsgDict;
    std::vector<MessagePtr> msgList;
    Listeners<const MessagePtr&> newMessageListener;
    int32_t unReadMessageNum = 0;

    bool needsHistory = false;  ///< true: loads the old messages as soon as the channel is known
    std::chrono::system_clock::time_point channelRequestTime{};  ///< time of the last request for the channel's id

private:
    void UpdateBothProfiles();
    MessagePtr FindStoredMessage(const chat::ChannelMessage& message) const;
    void SendReadReceipt();
    void InsertByTime(const MessagePtr& chatMessage);

    bool needsReadReceipt = false;
    std::chrono::system_clock::time_point readReceiptTime{};
};

}  // namespace brawl
