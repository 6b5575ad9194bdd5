#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "chat/chat.pb.h"
#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/models/Conversation.h"
#include "game/lobby/models/IUmboModule.h"

namespace brawl {

class UmboManager;

/// The chat module. It contains the conversations of the local user, sends and receives messages, and shows short
/// notices.
class SCRIPT UmboChat : public IUmboModule {
public:
    explicit UmboChat(UmboManager* manager);
    /// Deletes the conversations. Messages that the lobby hasn't confirmed are kept, and are sent after the next login.
    /// Typed texts are kept, too.
    void Destroy() override;
    void Update();

    SCRIPT std::shared_ptr<Conversation> GetConversation(const std::string& accountId);
    /// Returns the text that the player has typed for this user, but not sent yet. The caller can change it.
    std::string& GetTypedText(const std::string& accountId);
    SCRIPT void SendMsg(const std::string& accountId, const std::string& text);
    /// Requests the chat channel for this user. Without it, no messages can be sent.
    SCRIPT void TryCreatePrivateChannel(const std::string& accountId);
    /// Loads the latest messages of both users from the lobby. Then sends the player's own messages again if they are
    /// missing there.
    SCRIPT void LoadHistory(const std::string& accountId);

    void OnPelLobbyChatSendMessage(const chat::ChannelMessage* message);

    /// Marks the messages of a user as read if that user is neither followed nor a fan any more. The player couldn't
    /// open the conversation to read them.
    void ClearUnreadMessagesUnlessFollowedOrFan(const std::string& accountId);
    /// Returns whether there are unread messages. Also updates the results of the next two functions.
    SCRIPT bool HasUnreadMessage();
    SCRIPT bool get_HasUnreadFollowMessage() const;
    SCRIPT bool get_HasUnreadFanMessage() const;

    SCRIPT void ShowTips(const std::string& text);
    void ShowTipByKey(int textKey);
    void ShowMessageNotice(const std::string& accountId, const std::string& senderName, const std::string& senderIcon,
                           const std::string& text);

    /// These functions add a notice to the conversation that only the local user sees.
    void AddTeamInviteMsg(const std::string& accountId);
    void AddTeamAskJoinMsg(const std::string& accountId);

    SCRIPT std::string CurrentMessageChatPlayerID;  ///< account id of the user whose conversation is open
    static Listeners<const Conversation::MessagePtr&> ActionReceiveChatMsg;
    static Listeners<const Conversation::MessagePtr&> ActionReceiveNotice;
    static Listeners<const std::string&> ActionShowTips;

private:
    bool IsOwnMessage(const ChatMessageData& chatMessage) const;
    void RequestUnknownSenderProfile();
    void ResendLostMessages();
    void SendToLobby(const Conversation& conversation, const Conversation::MessagePtr& chatMessage);
    /// Sends the next unsent message. Messages that were sent before "resendIfSentBefore" and aren't confirmed yet are
    /// sent again.
    void SendNextMessage(const Conversation& conversation,
                         std::chrono::system_clock::time_point resendIfSentBefore = {});
    void OnChannelReceived(const std::string& accountId, const chat::C_CREATE_CHANNEL& reply);
    void ReceiveMessage(Conversation& conversation, const chat::ChannelMessage& message);
    void AddTeamNotice(const std::string& accountId, int textKey);
    Conversation::MessagePtr CreateMessage(const std::string& receiverId, const std::string& text) const;

    UmboManager* manager_;
    std::map<std::string, std::shared_ptr<Conversation>> conversationByPlayer;
    std::map<std::pair<std::string, std::string>, std::string> typedTexts;  // by the account ids of both users
    // Messages of users who are in no list yet.
    std::map<std::string, std::vector<chat::ChannelMessage>> messagesOfUnknownSenders;
    std::set<std::string> usersWhoAreNoFans;  // account ids of users who aren't fans
    std::chrono::system_clock::time_point senderRequestTime{};
    std::vector<Conversation::MessagePtr> oldUnsentMessages;  // unsent messages from earlier sessions
    std::chrono::system_clock::time_point lastUnsentCheckTime{}, nextUnsentCheckTime{};
    std::chrono::seconds unsentCheckPause{};
    bool hasUnreadFollowMessage = false;
    bool hasUnreadFanMessage = false;
};

}  // namespace brawl
