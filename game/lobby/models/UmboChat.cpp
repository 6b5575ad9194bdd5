#include "game/lobby/models/UmboChat.h"

#include <algorithm>
#include <utility>

#include "chat/chat.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboSettings.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "user/user.pb.h"

namespace brawl {

Listeners<const Conversation::MessagePtr&> UmboChat::ActionReceiveChatMsg;
Listeners<const Conversation::MessagePtr&> UmboChat::ActionReceiveNotice;
Listeners<const std::string&> UmboChat::ActionShowTips;

namespace {

constexpr std::chrono::seconds kAnswerTimeout{15};
constexpr std::chrono::seconds kMinCheckPause{3};  // limits the requests if the connection is lost again and again
constexpr std::chrono::minutes kMaxCheckPause{10};
// Special values of ChatMessageData::sentAt: the message still has to be sent, or the answer to it was lost.
constexpr std::chrono::system_clock::time_point kNeverSent{}, kLongAgo{std::chrono::seconds{1}};

}  // namespace

UmboChat::UmboChat(UmboManager* manager) : manager_(manager) {}

void UmboChat::Destroy() {
    messagesOfUnknownSenders.clear();
    usersWhoAreNoFans.clear();
    for (const auto& [accountId, conversation] : std::exchange(conversationByPlayer, {}))
        std::ranges::copy(conversation->GetUnsentMessages(), std::back_inserter(oldUnsentMessages));
    for (const Conversation::MessagePtr& chatMessage : oldUnsentMessages)
        if (chatMessage->sentAt != kNeverSent)
            chatMessage->sentAt = kLongAgo;  // the answer was lost together with the session
    nextUnsentCheckTime = {};
    unsentCheckPause = kAnswerTimeout;
}

void UmboChat::Update() {
    RequestUnknownSenderProfile();
    if (const auto open = conversationByPlayer.find(CurrentMessageChatPlayerID); open != conversationByPlayer.end())
        open->second->SendReadReceiptIfDue();
    ResendLostMessages();
}

std::shared_ptr<Conversation> UmboChat::GetConversation(const std::string& accountId) {
    std::shared_ptr<Conversation>& conversation = conversationByPlayer[accountId];
    if (!conversation) conversation = std::make_shared<Conversation>(accountId);
    std::vector<Conversation::MessagePtr> unsentMessages;
    std::erase_if(oldUnsentMessages, [&](const Conversation::MessagePtr& chatMessage) {
        const bool isOfConversation = chatMessage->toPlayerId == accountId && IsOwnMessage(*chatMessage);
        if (isOfConversation) unsentMessages.push_back(chatMessage);
        return isOfConversation;
    });
    for (const Conversation::MessagePtr& chatMessage : unsentMessages) conversation->AppendNewMessage(chatMessage);
    return conversation;
}

/// Returns whether the local user has written this message. Messages that were written before the login have no sender
/// yet.
bool UmboChat::IsOwnMessage(const ChatMessageData& chatMessage) const {
    return chatMessage.fromPlayerId == manager_->GetMyAid() || chatMessage.fromPlayerId.empty();
}

// Sending messages

std::string& UmboChat::GetTypedText(const std::string& accountId) {
    return typedTexts[{manager_->GetMyAid(), accountId}];
}

void UmboChat::SendMsg(const std::string& accountId, const std::string& text) {
    const bool isOnline = UmboPelLobby::get_HasLogin();
    if (isOnline && !manager_->GetMyProfile()->get_IsReceiveStrangerMessage() &&
        !manager_->get_UmboFriend()->CheckIsFollow(accountId))
        return ShowTipByKey(UmboText::StrangersRefused);
    const auto conversation = GetConversation(accountId);
    const auto chatMessage = CreateMessage(accountId, text);
    chatMessage->isUnsent = true;
    chatMessage->writtenAfter = conversation->GetLatestLobbyTimestamp();
    conversation->AppendNewMessage(chatMessage);
    if (!isOnline) return;
    if (!conversation->channelID.empty()) return SendNextMessage(*conversation);
    UmboLogger::LogDebug("没有聊天频道，重新获取， aid=" + accountId);
    TryCreatePrivateChannel(accountId);
}

Conversation::MessagePtr UmboChat::CreateMessage(const std::string& receiverId, const std::string& text) const {
    const auto chatMessage = std::make_shared<ChatMessageData>();
    chatMessage->content = text;
    chatMessage->fromPlayerId = manager_->GetMyAid();
    chatMessage->toPlayerId = receiverId;
    chatMessage->senderName = manager_->GetMyProfile()->name;
    chatMessage->time = SocialHost::GetCurrent().Now();
    chatMessage->ts =
        std::chrono::duration_cast<std::chrono::milliseconds>(chatMessage->time.time_since_epoch()).count();
    return chatMessage;
}

void UmboChat::SendToLobby(const Conversation& conversation, const Conversation::MessagePtr& chatMessage) {
    chatMessage->sentAt = SocialHost::GetCurrent().Now();
    const std::string& accountId = conversation.userAid;
    UmboPelLobby::PelLobbyChatSendMessage(
        conversation.channelID, chatMessage->content, static_cast<int32_t>(ChatMsgType::kText),
        [this, accountId, chatMessage](const google::protobuf::Message& message) {
            const auto& reply = CastReply<chat::C_SEND_CHANNEL_MESSAGE>(message);
            if (reply.has_message()) {
                // Some lobbies change the text, so it can't show which message this reply belongs to.
                GetConversation(accountId)->channelMsgDict[reply.message().messageid()] = chatMessage;
                ReceiveMessage(*GetConversation(accountId), reply.message());
            }
            SendNextMessage(*GetConversation(accountId));
        },
        [this, accountId, chatMessage] {
            chatMessage->sentAt = kNeverSent;
            chatMessage->isRefused = true;
            SendNextMessage(*GetConversation(accountId));
        });
}

/// Sends the next message of a conversation. Only one message is sent at a time, because a lost connection could change
/// the order of several messages. Messages that the lobby has refused are skipped, so that they don't block later ones.
void UmboChat::SendNextMessage(const Conversation& conversation,
                               std::chrono::system_clock::time_point resendIfSentBefore) {
    const auto chatMessages = conversation.GetUnsentMessages();
    const auto isUnderWay = [&](const auto& chatMessage) {
        return chatMessage->sentAt != kNeverSent && chatMessage->sentAt >= resendIfSentBefore;
    };
    if (std::ranges::any_of(chatMessages, isUnderWay)) return;
    const auto next =
        std::ranges::find_if(chatMessages, [](const auto& chatMessage) { return !chatMessage->isRefused; });
    if (next != chatMessages.end()) SendToLobby(conversation, *next);
}

/// Finds messages that may be lost: the lobby hasn't confirmed them in time, or the connection was interrupted. Loads
/// the history of their conversation, and sends all messages again that are missing in it. Refused messages are sent
/// again, too. The pauses between these checks become longer and longer.
void UmboChat::ResendLostMessages() {
    const auto now = SocialHost::GetCurrent().Now();
    const bool isReconnected =
        UmboPelLobby::WasReconnectedAfter(lastUnsentCheckTime) && now - lastUnsentCheckTime > kMinCheckPause;
    if (now < nextUnsentCheckTime && !isReconnected) return;
    if (isReconnected) unsentCheckPause = kAnswerTimeout;
    lastUnsentCheckTime = now;
    nextUnsentCheckTime = now + unsentCheckPause;
    // GetConversation moves the unsent messages of earlier sessions into their conversations.
    for (const auto& chatMessage : std::vector(oldUnsentMessages))
        if (IsOwnMessage(*chatMessage)) GetConversation(chatMessage->toPlayerId);
    bool isWaiting = false;
    for (const auto& [accountId, conversation] : std::map(conversationByPlayer)) {
        const auto chatMessages = conversation->GetUnsentMessages();
        if (chatMessages.empty()) continue;
        const auto sentAt = chatMessages.front()->sentAt;  // the other messages wait for the first one
        if (now - sentAt <= kAnswerTimeout && !UmboPelLobby::WasReconnectedAfter(sentAt)) continue;
        for (const auto& chatMessage : chatMessages) chatMessage->isRefused = false;
        isWaiting = true;
        LoadHistory(accountId);
    }
    unsentCheckPause =
        isWaiting ? std::min<std::chrono::seconds>(unsentCheckPause * 2, kMaxCheckPause) : kAnswerTimeout;
}

// Requests the channel of a conversation, unless such a request is still waiting for its answer.
void UmboChat::TryCreatePrivateChannel(const std::string& accountId) {
    const auto conversation = GetConversation(accountId);
    const auto now = SocialHost::GetCurrent().Now();
    if (!conversation->channelID.empty()) return;
    const bool isLost = UmboPelLobby::WasReconnectedAfter(conversation->channelRequestTime);
    if (now - conversation->channelRequestTime < kAnswerTimeout && !isLost) return;
    conversation->channelRequestTime = now;
    UmboPelLobby::PelLobbyChatCreatePrivateChannel(
        accountId, [this, accountId](const google::protobuf::Message& message) {
            OnChannelReceived(accountId, CastReply<chat::C_CREATE_CHANNEL>(message));
        });
}

void UmboChat::OnChannelReceived(const std::string& accountId, const chat::C_CREATE_CHANNEL& reply) {
    if (!reply.has_channelinfo()) return;
    const chat::ChannelInfo& channel = reply.channelinfo();
    const auto conversation = GetConversation(accountId);
    conversation->SetChannelId(channel.channelid());
    SendNextMessage(*conversation);
    if (conversation->needsHistory) LoadHistory(accountId);
    if (std::ranges::find(channel.uids(), accountId) == channel.uids().end())
        UmboLogger::LogError(UmboText::Format("聊天频道channelId={0}, 没有user={1}", {channel.channelid(), accountId}));
}

void UmboChat::LoadHistory(const std::string& accountId) {
    const auto conversation = GetConversation(accountId);
    conversation->needsHistory = conversation->channelID.empty();
    if (conversation->needsHistory) return TryCreatePrivateChannel(accountId);
    UmboPelLobby::PelLobbyChatGetChannelInfo(
        conversation->channelID, 0,
        [this, accountId, askedAt = SocialHost::GetCurrent().Now()](const google::protobuf::Message& message) {
            for (const auto& chatMessage : CastReply<chat::C_CHANNEL_RESPONSE>(message).messages()) {
                // Skip notices about actions of the local user, such as an invitation, because they are meant for the
                // other user.
                const bool isNotice = chatMessage.messagetype() >= common::MESSAGE_SYSTEM &&
                                      chatMessage.messagetype() <= common::MESSAGE_INVITE;
                if (!isNotice || chatMessage.poster() != manager_->GetMyAid())
                    GetConversation(accountId)->SetAddChannelMessage(chatMessage);
            }
            // The history contains all messages that were sent before this request. Those that are still missing were
            // lost.
            SendNextMessage(*GetConversation(accountId), askedAt);
        });
}

// Receiving messages

void UmboChat::OnPelLobbyChatSendMessage(const chat::ChannelMessage* message) {
    const std::string& me = manager_->GetMyAid();
    if (!message || message->poster() == me) return;
    const auto profile = manager_->GetMyProfile();
    const auto type = static_cast<ChatMsgType>(message->messagetype());
    if (!profile->get_IsReceiveStrangerMessage() && !manager_->get_UmboFriend()->CheckIsFollow(message->poster()))
        return;
    if (!profile->get_IsReceiveOtherInvite() && type == ChatMsgType::kTeamInvite) return;
    // If the player refuses chat messages, they appear only in the conversation that is open.
    if (profile->GetConfigValue(SettingKey::ReceiveChatMessage) && type == ChatMsgType::kText &&
        message->poster() != CurrentMessageChatPlayerID)
        return;
    if (manager_->get_UmboFriend()->GetUserProfile(message->poster())) {
        usersWhoAreNoFans.erase(message->poster());  // the sender may have become a fan
        ReceiveMessage(*GetConversation(message->poster()), *message);
    } else if (!usersWhoAreNoFans.contains(message->poster())) {
        messagesOfUnknownSenders[message->poster()].push_back(*message);
    }
}

// Requests the profile of a user who has sent a message, but isn't in any list. The user may be a fan, because the list
// of fans is loaded page by page, and again whenever the friends panel opens. Fans are then added to the list, so that
// the player can read their messages. Messages of other users are dropped. Only one profile is requested at a time.
void UmboChat::RequestUnknownSenderProfile() {
    const auto now = SocialHost::GetCurrent().Now();
    if (messagesOfUnknownSenders.empty() || now - senderRequestTime < kAnswerTimeout) return;
    senderRequestTime = now;
    const std::string accountId = messagesOfUnknownSenders.begin()->first;
    UmboPelLobby::PelLobbyGetUser(accountId, [this, accountId](const google::protobuf::Message& reply) {
        senderRequestTime = {};
        const auto chatMessages = messagesOfUnknownSenders.extract(accountId);
        if (chatMessages.empty()) return;
        if (!manager_->get_UmboFriend()->AddUserIfFan(CastReply<user::C_GET_USER_RESPONSE>(reply).client_info()))
            usersWhoAreNoFans.insert(accountId);
        for (const chat::ChannelMessage& chatMessage : chatMessages.mapped()) OnPelLobbyChatSendMessage(&chatMessage);
    });
}

void UmboChat::ReceiveMessage(Conversation& conversation, const chat::ChannelMessage& message) {
    const auto chatMessage = conversation.SetAddChannelMessage(message);
    if (!chatMessage || chatMessage->fromPlayerId == manager_->GetMyAid()) return;
    if (chatMessage->fromPlayerId == CurrentMessageChatPlayerID)
        conversation.ScheduleReadReceipt();
    else
        conversation.AddUnreadMessageNum();
    ActionReceiveChatMsg.Fire(chatMessage);
}

void UmboChat::ClearUnreadMessagesUnlessFollowedOrFan(const std::string& accountId) {
    const auto conversation = conversationByPlayer.find(accountId);
    if (conversation == conversationByPlayer.end() || manager_->get_UmboFriend()->GetUserProfile(accountId)) return;
    conversation->second->unReadMessageNum = 0;
    SocialHost::GetCurrent().RefreshRedDot();
}

bool UmboChat::HasUnreadMessage() {
    bool hasUnread = false;
    hasUnreadFollowMessage = hasUnreadFanMessage = false;
    for (const auto& [accountId, conversation] : conversationByPlayer) {
        if (conversation->GetUnreadMessageNum() == 0) continue;
        hasUnread = true;
        hasUnreadFollowMessage |= manager_->get_UmboFriend()->CheckIsFollow(accountId);
    }
    hasUnreadFanMessage = hasUnread && !hasUnreadFollowMessage;
    return hasUnread;
}

bool UmboChat::get_HasUnreadFollowMessage() const { return hasUnreadFollowMessage; }
bool UmboChat::get_HasUnreadFanMessage() const { return hasUnreadFanMessage; }

// Short notices

void UmboChat::ShowTips(const std::string& text) {
    if (ActionShowTips.get_empty()) return;
    ActionShowTips.Fire(text.empty() ? SocialHost::GetCurrent().GetText(UmboText::NotYetAvailable, {}) : text);
}

void UmboChat::ShowTipByKey(int textKey) { ShowTips(SocialHost::GetCurrent().GetText(textKey, {})); }

void UmboChat::ShowMessageNotice(const std::string& accountId, const std::string& senderName,
                                 const std::string& senderIcon, const std::string& text) {
    const auto notice = std::make_shared<ChatMessageData>();
    notice->content = text;
    notice->fromPlayerId = manager_->GetMyAid();
    notice->toPlayerId = accountId;
    notice->senderName = senderName;
    notice->senderIcon = senderIcon;
    ActionReceiveNotice.Fire(notice);
}

void UmboChat::AddTeamInviteMsg(const std::string& accountId) { AddTeamNotice(accountId, UmboText::YouInvited); }
void UmboChat::AddTeamAskJoinMsg(const std::string& accountId) { AddTeamNotice(accountId, UmboText::YouAskedToJoin); }

void UmboChat::AddTeamNotice(const std::string& accountId, int textKey) {
    const auto profile = manager_->get_UmboFriend()->GetUserProfile(accountId);
    const std::string name = profile ? UmboText::EscapeMarkup(profile->name) : "";
    GetConversation(accountId)->AppendNewMessage(
        CreateMessage(accountId, SocialHost::GetCurrent().GetText(textKey, {name})));
}

}  // namespace brawl
