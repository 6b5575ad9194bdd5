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

Listeners<const Conversation::Line&> UmboChat::ActionReceiveChatMsg;
Listeners<const Conversation::Line&> UmboChat::ActionReceiveNotice;
Listeners<const std::string&> UmboChat::ActionShowTips;

namespace {

constexpr std::chrono::seconds answerTimeout{15};
constexpr std::chrono::seconds minCheckPause{3};  // limits the requests if the connection is lost again and again
constexpr std::chrono::minutes maxCheckPause{10};
constexpr std::chrono::system_clock::time_point neverSent{}, longAgo{std::chrono::seconds{1}};

}  // namespace

UmboChat::UmboChat(UmboManager* manager) : manager_(manager) {}

void UmboChat::Destroy() {
    linesOfUnknown.clear();
    strangers.clear();
    for (const auto& [accountId, conversation] : std::exchange(conversationByPlayer, {}))
        std::ranges::copy(conversation->GetUnsent(), std::back_inserter(unsent));
    for (const Conversation::Line& chatMessage : unsent)
        if (chatMessage->sentAt != neverSent)
            chatMessage->sentAt = longAgo;  // the answer was lost together with the session
    unsentLookAt = {};
    unsentPause = answerTimeout;
}

void UmboChat::Update() {
    FindOutWhoWrites();
    if (const auto open = conversationByPlayer.find(CurrentMessageChatPlayerID); open != conversationByPlayer.end())
        open->second->Update();
    LookAfterUnsent();
}

std::shared_ptr<Conversation> UmboChat::GetConversation(const std::string& accountId) {
    std::shared_ptr<Conversation>& conversation = conversationByPlayer[accountId];
    if (!conversation) conversation = std::make_shared<Conversation>(accountId);
    std::vector<Conversation::Line> unsentMessages;
    std::erase_if(unsent, [&](const Conversation::Line& chatMessage) {
        const bool isOfConversation = chatMessage->toPlayerId == accountId && IsMine(*chatMessage);
        if (isOfConversation) unsentMessages.push_back(chatMessage);
        return isOfConversation;
    });
    for (const Conversation::Line& chatMessage : unsentMessages) conversation->AppendNewMessage(chatMessage);
    return conversation;
}

/// Returns whether the local user has written this message. Messages that were written before the login have no sender
/// yet.
bool UmboChat::IsMine(const ChatMessageData& chatMessage) const {
    return chatMessage.fromPlayerId == manager_->GetMyAid() || chatMessage.fromPlayerId.empty();
}

// Sending messages

void UmboChat::SendMsg(const std::string& accountId, const std::string& text) {
    const bool isOnline = UmboPelLobby::get_HasLogin();
    if (isOnline && !manager_->GetMyProfile()->get_IsReceiveStrangerMessage() &&
        !manager_->get_UmboFriend()->CheckIsFollow(accountId))
        return ShowTip(UmboText::StrangersRefused);
    const auto conversation = GetConversation(accountId);
    const auto chatMessage = WriteLine(accountId, text);
    chatMessage->isUnsent = true;
    chatMessage->after = conversation->GetLatestTime();
    conversation->AppendNewMessage(chatMessage);
    if (!isOnline) return;
    if (!conversation->channelID.empty()) return SendNext(*conversation);
    UmboLogger::LogDebug("没有聊天频道，重新获取， aid=" + accountId);
    TryCreatePrivateChannel(accountId);
}

Conversation::Line UmboChat::WriteLine(const std::string& accountId, const std::string& text) const {
    const auto chatMessage = std::make_shared<ChatMessageData>();
    chatMessage->content = text;
    chatMessage->fromPlayerId = manager_->GetMyAid();
    chatMessage->toPlayerId = accountId;
    chatMessage->senderName = manager_->GetMyProfile()->name;
    chatMessage->time = SocialHost::Current().Now();
    chatMessage->ts =
        std::chrono::duration_cast<std::chrono::milliseconds>(chatMessage->time.time_since_epoch()).count();
    return chatMessage;
}

void UmboChat::SendLine(const Conversation& conversation, const Conversation::Line& chatMessage) {
    chatMessage->sentAt = SocialHost::Current().Now();
    const std::string& accountId = conversation.userAid;
    UmboPelLobby::PelLobbyChatSendMessage(
        conversation.channelID, chatMessage->content, static_cast<int32_t>(ChatMsgType::kText),
        [this, accountId](const google::protobuf::Message& message) {
            const auto& reply = As<chat::C_SEND_CHANNEL_MESSAGE>(message);
            if (reply.has_message()) Receive(*GetConversation(accountId), reply.message());
            SendNext(*GetConversation(accountId));
        },
        [this, accountId, chatMessage] {
            chatMessage->sentAt = neverSent;
            chatMessage->isRefused = true;
            SendNext(*GetConversation(accountId));
        });
}

/// Sends the next message of a conversation. Only one message is sent at a time, because a lost connection could change
/// the order of several messages. Messages that the lobby has refused are skipped, so that they don't block later ones.
void UmboChat::SendNext(const Conversation& conversation, std::chrono::system_clock::time_point lostBefore) {
    const auto chatMessages = conversation.GetUnsent();
    const auto isUnderWay = [&](const auto& chatMessage) {
        return chatMessage->sentAt != neverSent && chatMessage->sentAt >= lostBefore;
    };
    if (std::ranges::any_of(chatMessages, isUnderWay)) return;
    const auto next =
        std::ranges::find_if(chatMessages, [](const auto& chatMessage) { return !chatMessage->isRefused; });
    if (next != chatMessages.end()) SendLine(conversation, *next);
}

/// Finds messages that may be lost: the lobby hasn't confirmed them in time, or the connection was interrupted. Loads
/// the history of their conversation, and sends all messages again that are missing in it. Refused messages are sent
/// again, too. The pauses between these checks become longer and longer.
void UmboChat::LookAfterUnsent() {
    const auto now = SocialHost::Current().Now();
    const bool isReconnected = UmboPelLobby::CameBackSince(unsentLookedAt) && now - unsentLookedAt > minCheckPause;
    if (!UmboPelLobby::get_HasLogin() || (now < unsentLookAt && !isReconnected)) return;
    if (isReconnected) unsentPause = answerTimeout;
    unsentLookedAt = now;
    unsentLookAt = now + unsentPause;
    for (const auto& chatMessage : std::vector(unsent))
        if (IsMine(*chatMessage)) GetConversation(chatMessage->toPlayerId);
    bool isWaiting = false;
    for (const auto& [accountId, conversation] : std::map(conversationByPlayer)) {
        const auto chatMessages = conversation->GetUnsent();
        if (chatMessages.empty()) continue;
        const auto sentAt = chatMessages.front()->sentAt;  // the other messages wait for the first one
        if (now - sentAt <= answerTimeout && !UmboPelLobby::CameBackSince(sentAt)) continue;
        for (const auto& chatMessage : chatMessages) chatMessage->isRefused = false;
        isWaiting = true;
        LoadHistory(accountId);
    }
    unsentPause = isWaiting ? std::min<std::chrono::seconds>(unsentPause * 2, maxCheckPause) : answerTimeout;
}

// Requests the channel of a conversation, unless such a request is still waiting for its answer.
void UmboChat::TryCreatePrivateChannel(const std::string& accountId) {
    const auto conversation = GetConversation(accountId);
    const auto now = SocialHost::Current().Now();
    if (!conversation->channelID.empty()) return;
    const bool isLost = UmboPelLobby::CameBackSince(conversation->channelAskedAt);
    if (now - conversation->channelAskedAt < answerTimeout && !isLost) return;
    conversation->channelAskedAt = now;
    UmboPelLobby::PelLobbyChatCreatePrivateChannel(accountId,
                                                   [this, accountId](const google::protobuf::Message& message) {
                                                       TakeChannel(accountId, As<chat::C_CREATE_CHANNEL>(message));
                                                   });
}

void UmboChat::TakeChannel(const std::string& accountId, const chat::C_CREATE_CHANNEL& reply) {
    if (!reply.has_channelinfo()) return;
    const chat::ChannelInfo& channel = reply.channelinfo();
    const auto conversation = GetConversation(accountId);
    conversation->SetChannel(channel.channelid());
    SendNext(*conversation);
    if (conversation->wantsHistory) LoadHistory(accountId);
    if (std::ranges::find(channel.uids(), accountId) == channel.uids().end())
        UmboLogger::LogError(UmboText::Format("聊天频道channelId={0}, 没有user={1}", {channel.channelid(), accountId}));
}

void UmboChat::LoadHistory(const std::string& accountId) {
    const auto conversation = GetConversation(accountId);
    conversation->wantsHistory = conversation->channelID.empty();
    if (conversation->wantsHistory) return TryCreatePrivateChannel(accountId);
    UmboPelLobby::PelLobbyChatGetChannelInfo(
        conversation->channelID, 0,
        [this, accountId, askedAt = SocialHost::Current().Now()](const google::protobuf::Message& message) {
            for (const auto& chatMessage : As<chat::C_CHANNEL_RESPONSE>(message).messages()) {
                // Skip notices about actions of the local user, such as an invitation, because they are meant for the
                // other user.
                const bool isNotice = chatMessage.messagetype() >= common::MESSAGE_SYSTEM &&
                                      chatMessage.messagetype() <= common::MESSAGE_INVITE;
                if (!isNotice || chatMessage.poster() != manager_->GetMyAid())
                    GetConversation(accountId)->SetAddChannelMessage(chatMessage);
            }
            // The history contains all messages that were sent before this request. Those that are still missing were
            // lost.
            SendNext(*GetConversation(accountId), askedAt);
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
    const auto conversation = GetConversation(message->poster());
    if (conversation->KnowsUser())
        Receive(*conversation, *message);
    else if (!strangers.contains(message->poster()))
        linesOfUnknown[message->poster()].push_back(*message);
}

// Requests the profile of a user who has sent a message, but isn't in any list yet. The user may be a fan, because the
// list of fans is loaded page by page. Messages of fans are then shown, and those of other users are dropped. Only one
// profile is requested at a time.
void UmboChat::FindOutWhoWrites() {
    const auto now = SocialHost::Current().Now();
    if (linesOfUnknown.empty() || now - writerAskedAt < answerTimeout) return;
    writerAskedAt = now;
    const std::string accountId = linesOfUnknown.begin()->first;
    UmboPelLobby::PelLobbyGetUser(accountId, [this, accountId](const google::protobuf::Message& reply) {
        writerAskedAt = {};
        const auto chatMessages = linesOfUnknown.extract(accountId);
        if (chatMessages.empty()) return;
        if (!manager_->get_UmboFriend()->TakeFan(As<user::C_GET_USER_RESPONSE>(reply).client_info()))
            strangers.insert(accountId);
        else
            for (const chat::ChannelMessage& chatMessage : chatMessages.mapped())
                OnPelLobbyChatSendMessage(&chatMessage);
    });
}

void UmboChat::Receive(Conversation& conversation, const chat::ChannelMessage& message) {
    const auto chatMessage = conversation.SetAddChannelMessage(message);
    if (!chatMessage || chatMessage->fromPlayerId == manager_->GetMyAid()) return;
    if (chatMessage->fromPlayerId == CurrentMessageChatPlayerID)
        conversation.SeeMessage();
    else
        conversation.AddUnreadMessageNum();
    ActionReceiveChatMsg.Fire(chatMessage);
}

void UmboChat::ForgetStranger(const std::string& accountId) {
    const auto conversation = conversationByPlayer.find(accountId);
    if (conversation == conversationByPlayer.end() || manager_->get_UmboFriend()->GetUserProfile(accountId)) return;
    conversation->second->userProfile = nullptr;
    conversation->second->unReadMessageNum = 0;
    SocialHost::Current().RefreshRedDot();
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
    ActionShowTips.Fire(text.empty() ? SocialHost::Current().Text(UmboText::NotYetAvailable, {}) : text);
}

void UmboChat::ShowTip(int textKey) { ShowTips(SocialHost::Current().Text(textKey, {})); }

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

void UmboChat::AddTeamInviteMsg(const std::string& accountId) { AddTeamMsg(accountId, UmboText::YouInvited); }
void UmboChat::AddTeamAskJoinMsg(const std::string& accountId) { AddTeamMsg(accountId, UmboText::YouAskedToJoin); }

void UmboChat::AddTeamMsg(const std::string& accountId, int textKey) {
    const auto profile = manager_->get_UmboFriend()->GetUserProfile(accountId);
    const std::string name = profile ? UmboText::Literal(profile->name) : "";
    GetConversation(accountId)->AppendNewMessage(WriteLine(accountId, SocialHost::Current().Text(textKey, {name})));
}

}  // namespace brawl
