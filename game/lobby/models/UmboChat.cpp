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

constexpr std::chrono::seconds longestAnswer{15};
constexpr std::chrono::seconds shortestPause{3};  // limits the requests if the connection is lost again and again
constexpr std::chrono::minutes longestPause{10};
constexpr std::chrono::system_clock::time_point neverSent{}, longAgo{std::chrono::seconds{1}};

}  // namespace

UmboChat::UmboChat(UmboManager* manager) : manager_(manager) {}

void UmboChat::Destroy() {
    linesOfUnknown.clear();
    strangers.clear();
    for (const auto& [aid, conversation] : std::exchange(conversationByPlayer, {}))
        std::ranges::copy(conversation->GetUnsent(), std::back_inserter(unsent));
    for (const Conversation::Line& line : unsent)
        if (line->sentAt != neverSent) line->sentAt = longAgo;  // the answer was lost together with the session
    unsentLookAt = {};
    unsentPause = longestAnswer;
}

void UmboChat::Update() {
    FindOutWhoWrites();
    if (const auto open = conversationByPlayer.find(CurrentMessageChatPlayerID); open != conversationByPlayer.end())
        open->second->Update();
    LookAfterUnsent();
}

std::shared_ptr<Conversation> UmboChat::GetConversation(const std::string& aid) {
    std::shared_ptr<Conversation>& conversation = conversationByPlayer[aid];
    if (!conversation) conversation = std::make_shared<Conversation>(aid);
    std::vector<Conversation::Line> kept;
    std::erase_if(unsent, [&](const Conversation::Line& line) {
        const bool belongsHere = line->toPlayerId == aid && IsMine(*line);
        if (belongsHere) kept.push_back(line);
        return belongsHere;
    });
    for (const Conversation::Line& line : kept) conversation->AppendNewMessage(line);
    return conversation;
}

/// Returns whether the local user has written this message. Messages that were written before the login have no sender
/// yet.
bool UmboChat::IsMine(const ChatMessageData& line) const {
    return line.fromPlayerId == manager_->GetMyAid() || line.fromPlayerId.empty();
}

// Sending messages

void UmboChat::SendMsg(const std::string& targetAid, const std::string& text) {
    const bool isOnline = UmboPelLobby::get_HasLogin();
    if (isOnline && !manager_->GetMyProfile()->get_IsReceiveStrangerMessage() &&
        !manager_->get_UmboFriend()->CheckIsFollow(targetAid))
        return ShowTip(UmboText::StrangersRefused);
    const auto conversation = GetConversation(targetAid);
    const auto line = WriteLine(targetAid, text);
    line->isUnsent = true;
    line->after = conversation->GetLatestTime();
    conversation->AppendNewMessage(line);
    if (!isOnline) return;
    if (!conversation->channelID.empty()) return SendNext(*conversation);
    UmboLogger::LogDebug("没有聊天频道，重新获取， aid=" + targetAid);
    TryCreatePrivateChannel(targetAid);
}

Conversation::Line UmboChat::WriteLine(const std::string& targetAid, const std::string& text) const {
    const auto line = std::make_shared<ChatMessageData>();
    line->content = text;
    line->fromPlayerId = manager_->GetMyAid();
    line->toPlayerId = targetAid;
    line->senderName = manager_->GetMyProfile()->name;
    line->time = SocialHost::Current().Now();
    line->ts = std::chrono::duration_cast<std::chrono::milliseconds>(line->time.time_since_epoch()).count();
    return line;
}

void UmboChat::SendLine(const Conversation& conversation, const Conversation::Line& line) {
    line->sentAt = SocialHost::Current().Now();
    const std::string& aid = conversation.userAid;
    UmboPelLobby::PelLobbyChatSendMessage(
        conversation.channelID, line->content, static_cast<int32_t>(ChatMsgType::kText),
        [this, aid](const google::protobuf::Message& message) {
            const auto& reply = As<chat::C_SEND_CHANNEL_MESSAGE>(message);
            if (reply.has_message()) Receive(*GetConversation(aid), reply.message());
            SendNext(*GetConversation(aid));
        },
        [this, aid, line] {
            line->sentAt = neverSent;
            line->isRefused = true;
            SendNext(*GetConversation(aid));
        });
}

/// Sends the next message of a conversation. Only one message is sent at a time, because a lost connection could change
/// the order of several messages. Messages that the lobby has refused are skipped, so that they don't block later ones.
void UmboChat::SendNext(const Conversation& conversation, std::chrono::system_clock::time_point lost) {
    const auto lines = conversation.GetUnsent();
    const auto isUnderWay = [&](const auto& line) { return line->sentAt != neverSent && line->sentAt >= lost; };
    if (std::ranges::any_of(lines, isUnderWay)) return;
    const auto next = std::ranges::find_if(lines, [](const auto& line) { return !line->isRefused; });
    if (next != lines.end()) SendLine(conversation, *next);
}

/// Finds messages that the lobby hasn't confirmed in time or before a connection was lost. Loads the history of their
/// conversation, which shows whether they have arrived; the others are then sent again. Messages that the lobby has
/// refused are tried again, too, after longer and longer pauses.
void UmboChat::LookAfterUnsent() {
    const auto now = SocialHost::Current().Now();
    const bool isBack = UmboPelLobby::CameBackSince(unsentLookedAt) && now - unsentLookedAt > shortestPause;
    if (!UmboPelLobby::get_HasLogin() || (now < unsentLookAt && !isBack)) return;
    if (isBack) unsentPause = longestAnswer;
    unsentLookedAt = now;
    unsentLookAt = now + unsentPause;
    for (const auto& line : std::vector(unsent))
        if (IsMine(*line)) GetConversation(line->toPlayerId);
    bool isWaiting = false;
    for (const auto& [aid, conversation] : std::map(conversationByPlayer)) {
        const auto lines = conversation->GetUnsent();
        if (lines.empty()) continue;
        const auto sentAt = lines.front()->sentAt;  // the other messages wait for the first one
        if (now - sentAt <= longestAnswer && !UmboPelLobby::CameBackSince(sentAt)) continue;
        for (const auto& line : lines) line->isRefused = false;
        isWaiting = true;
        LoadHistory(aid);
    }
    unsentPause = isWaiting ? std::min<std::chrono::seconds>(unsentPause * 2, longestPause) : longestAnswer;
}

// Requests the channel of a conversation, unless such a request is still waiting for its answer.
void UmboChat::TryCreatePrivateChannel(const std::string& targetAid) {
    const auto conversation = GetConversation(targetAid);
    const auto now = SocialHost::Current().Now();
    if (!conversation->channelID.empty()) return;
    const bool isLost = UmboPelLobby::CameBackSince(conversation->channelAskedAt);
    if (now - conversation->channelAskedAt < longestAnswer && !isLost) return;
    conversation->channelAskedAt = now;
    UmboPelLobby::PelLobbyChatCreatePrivateChannel(targetAid,
                                                   [this, targetAid](const google::protobuf::Message& message) {
                                                       TakeChannel(targetAid, As<chat::C_CREATE_CHANNEL>(message));
                                                   });
}

void UmboChat::TakeChannel(const std::string& targetAid, const chat::C_CREATE_CHANNEL& reply) {
    if (!reply.has_channelinfo()) return;
    const chat::ChannelInfo& channel = reply.channelinfo();
    const auto conversation = GetConversation(targetAid);
    conversation->SetChannel(channel.channelid());
    SendNext(*conversation);
    if (conversation->wantsHistory) LoadHistory(targetAid);
    if (std::ranges::find(channel.uids(), targetAid) == channel.uids().end())
        UmboLogger::LogError(UmboText::Format("聊天频道channelId={0}, 没有user={1}", {channel.channelid(), targetAid}));
}

void UmboChat::LoadHistory(const std::string& targetAid) {
    const auto conversation = GetConversation(targetAid);
    conversation->wantsHistory = conversation->channelID.empty();
    if (conversation->wantsHistory) return TryCreatePrivateChannel(targetAid);
    UmboPelLobby::PelLobbyChatGetChannelInfo(
        conversation->channelID, 0,
        [this, targetAid, askedAt = SocialHost::Current().Now()](const google::protobuf::Message& message) {
            for (const auto& line : As<chat::C_CHANNEL_RESPONSE>(message).messages()) {
                // Skip notices about actions of the local user, such as an invitation, because they are meant for the
                // other user.
                const bool isNotice =
                    line.messagetype() >= common::MESSAGE_SYSTEM && line.messagetype() <= common::MESSAGE_INVITE;
                if (!isNotice || line.poster() != manager_->GetMyAid())
                    GetConversation(targetAid)->SetAddChannelMessage(line);
            }
            // The history contains all messages that were sent before this request. Those that are still missing were
            // lost.
            SendNext(*GetConversation(targetAid), askedAt);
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
    if (linesOfUnknown.empty() || now - writerAskedAt < longestAnswer) return;
    writerAskedAt = now;
    const std::string aid = linesOfUnknown.begin()->first;
    UmboPelLobby::PelLobbyGetUser(aid, [this, aid](const google::protobuf::Message& reply) {
        writerAskedAt = {};
        const auto lines = linesOfUnknown.extract(aid);
        if (lines.empty()) return;
        if (!manager_->get_UmboFriend()->TakeFan(As<user::C_GET_USER_RESPONSE>(reply).client_info()))
            strangers.insert(aid);
        else
            for (const chat::ChannelMessage& line : lines.mapped()) OnPelLobbyChatSendMessage(&line);
    });
}

void UmboChat::Receive(Conversation& conversation, const chat::ChannelMessage& message) {
    const auto line = conversation.SetAddChannelMessage(message);
    if (!line || line->fromPlayerId == manager_->GetMyAid()) return;
    if (line->fromPlayerId == CurrentMessageChatPlayerID)
        conversation.SeeMessage();
    else
        conversation.AddUnreadMessageNum();
    ActionReceiveChatMsg.Fire(line);
}

void UmboChat::ForgetStranger(const std::string& aid) {
    const auto talk = conversationByPlayer.find(aid);
    if (talk == conversationByPlayer.end() || manager_->get_UmboFriend()->GetUserProfile(aid)) return;
    talk->second->userProfile = nullptr;
    talk->second->unReadMessageNum = 0;
    SocialHost::Current().RefreshRedDot();
}

bool UmboChat::HasUnreadMessage() {
    bool hasUnread = false;
    hasUnreadFollowMessage = hasUnreadFanMessage = false;
    for (const auto& [aid, conversation] : conversationByPlayer) {
        if (conversation->GetUnreadMessageNum() == 0) continue;
        hasUnread = true;
        hasUnreadFollowMessage |= manager_->get_UmboFriend()->CheckIsFollow(aid);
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

void UmboChat::ShowTip(int key) { ShowTips(SocialHost::Current().Text(key, {})); }

void UmboChat::ShowMessageNotice(const std::string& targetAid, const std::string& senderName,
                                 const std::string& senderIcon, const std::string& text) {
    const auto notice = std::make_shared<ChatMessageData>();
    notice->content = text;
    notice->fromPlayerId = manager_->GetMyAid();
    notice->toPlayerId = targetAid;
    notice->senderName = senderName;
    notice->senderIcon = senderIcon;
    ActionReceiveNotice.Fire(notice);
}

void UmboChat::AddTeamInviteMsg(const std::string& aid) { AddTeamMsg(aid, UmboText::YouInvited); }
void UmboChat::AddTeamAskJoinMsg(const std::string& aid) { AddTeamMsg(aid, UmboText::YouAskedToJoin); }

void UmboChat::AddTeamMsg(const std::string& aid, int key) {
    const auto profile = manager_->get_UmboFriend()->GetUserProfile(aid);
    const std::string name = profile ? UmboText::Literal(profile->name) : "";
    GetConversation(aid)->AppendNewMessage(WriteLine(aid, SocialHost::Current().Text(key, {name})));
}

}  // namespace brawl
