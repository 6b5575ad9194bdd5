#include "game/lobby/models/Conversation.h"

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

namespace brawl {

/// Time until a read receipt is sent. Receipts aren't sent immediately, because each request delays the next one by a
/// second. Otherwise the player's own messages would have to wait for receipts.
static constexpr std::chrono::seconds kMaxReceiptDelay{10};

Conversation::Conversation(const std::string& accountId) : userAid(accountId) { UpdateBothProfiles(); }

// Updates the profiles of both users. Each login creates new profiles. They may be missing when the conversation is
// created: the profile of the local user before the login, and the other one until the lists of users are loaded.
void Conversation::UpdateBothProfiles() {
    const auto manager = UmboManager::get_Instance();
    myProfile = manager->GetMyProfile();
    myAid = myProfile->get_Aid();
    if (const auto known = manager->get_UmboFriend()->GetUserProfile(userAid)) userProfile = known;
}

int32_t Conversation::GetUnreadMessageNum() const { return unReadMessageNum; }

void Conversation::AddUnreadMessageNum() {
    ++unReadMessageNum;
    SocialHost::GetCurrent().RefreshRedDot();
}

void Conversation::ScheduleReadReceipt() {
    if (!std::exchange(needsReadReceipt, true)) readReceiptTime = SocialHost::GetCurrent().Now() + kMaxReceiptDelay;
}

void Conversation::ClearUnreadMessageNum() {
    needsReadReceipt |= std::exchange(unReadMessageNum, 0) != 0;
    SocialHost::GetCurrent().RefreshRedDot();
    SendReadReceipt();
}

void Conversation::SendReadReceiptIfDue() {
    if (needsReadReceipt && SocialHost::GetCurrent().Now() >= readReceiptTime) SendReadReceipt();
}

// Notifies the lobby that the player has read all messages. Otherwise the lobby would send them again after the next
// login.
void Conversation::SendReadReceipt() {
    if (!needsReadReceipt || channelID.empty()) return;
    needsReadReceipt = false;
    UmboPelLobby::PelLobbyChatReadMessage(userAid, channelID, [](const google::protobuf::Message& message) {
        const auto& reply = CastReply<chat::C_READ_MESSAGE>(message);
        UmboLogger::LogFormat("ChatReadMessage, ChannelId={0}, Aid={1}", {reply.channelid(), reply.aid()});
    });
}

void Conversation::SetChannelId(const std::string& channelId) {
    channelID = channelId;
    SendReadReceipt();
}

const std::vector<Conversation::MessagePtr>& Conversation::GetMessageList() const { return msgList; }

Conversation::MessagePtr Conversation::SetAddChannelMessage(const chat::ChannelMessage& message) {
    UpdateBothProfiles();
    MessagePtr chatMessage = FindStoredMessage(message);
    const bool isNew = !chatMessage;
    if (isNew) chatMessage = std::make_shared<ChatMessageData>();
    if (!chatMessage->SetMsg(message, myProfile, userProfile) && isNew) return nullptr;
    if (chatMessage->fromPlayerId == myAid) chatMessage->toPlayerId = userAid;
    chatMessage->isUnsent = false;
    channelMsgDict[chatMessage->msgId] = chatMessage;
    if (!isNew) std::erase(msgList, chatMessage);  // insert it again below, because its time may have changed
    InsertByTime(chatMessage);
    newMessageListener.Fire(chatMessage);
    return chatMessage;
}

/// Returns the stored copy of a message from the lobby, or null. The copy can also be an unsent message of the local
/// user with the same text.
Conversation::MessagePtr Conversation::FindStoredMessage(const chat::ChannelMessage& message) const {
    if (const auto known = channelMsgDict.find(message.messageid()); known != channelMsgDict.end())
        return known->second;
    if (message.poster() != myAid) return nullptr;
    const auto unsentCopy = std::ranges::find_if(msgList, [&](const MessagePtr& chatMessage) {
        return chatMessage->isUnsent && chatMessage->content == message.message() &&
               chatMessage->writtenAfter < message.ts();
    });
    return unsentCopy == msgList.end() ? nullptr : *unsentCopy;
}

void Conversation::AppendNewMessage(const MessagePtr& chatMessage) {
    UmboLogger::LogFormat("AppendMessage [{0}] [{1}] [{2}]", {chatMessage->content, chatMessage->senderName,
                                                              chatMessage->GetDateString(chatMessage->time)});
    InsertByTime(chatMessage);
    newMessageListener.Fire(chatMessage);
}

std::vector<Conversation::MessagePtr> Conversation::GetUnsentMessages() const {
    std::vector<MessagePtr> unsent;
    std::ranges::copy_if(msgList, std::back_inserter(unsent),
                         [](const MessagePtr& chatMessage) { return chatMessage->isUnsent; });
    return unsent;
}

int64_t Conversation::GetLatestLobbyTimestamp() const {
    int64_t latest = -1;
    for (const auto& [messageId, chatMessage] : channelMsgDict) latest = std::max(latest, chatMessage->ts);
    return latest;
}

/// Inserts a message so that the list stays sorted by time. Uses a binary search, because conversations can have
/// thousands of messages.
void Conversation::InsertByTime(const MessagePtr& chatMessage) {
    const auto isEarlier = [](int64_t ts, const MessagePtr& other) { return ts < other->ts; };
    msgList.insert(std::upper_bound(msgList.begin(), msgList.end(), chatMessage->ts, isEarlier), chatMessage);
}

void Conversation::AddNewMessageListener(Listeners<const MessagePtr&>::Listener listener, const void* owner) {
    newMessageListener.Add(std::move(listener), owner);
}

void Conversation::RemoveNewMessageListener(const void* owner) { newMessageListener.Remove(owner); }

}  // namespace brawl
