#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "chat/chat.pb.h"
#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/models/Conversation.h"
#include "game/lobby/models/IUmboModule.h"

namespace brawl {

class UmboManager;

/// Talks between the own user and one other each, and everything that the social interface shows for a moment.
class SCRIPT UmboChat : public IUmboModule {
public:
    explicit UmboChat(UmboManager* manager);
    /// Lines that the lobby never confirmed stay, and are sent again after the next login.
    void Destroy() override;
    void Update();

    SCRIPT std::shared_ptr<Conversation> GetConversation(const std::string& aid);
    SCRIPT void SendMsg(const std::string& targetAid, const std::string& text);
    /// Asks for the channel ahead of the first line.
    SCRIPT void TryCreatePrivateChannel(const std::string& targetAid);
    /// Asks for the latest lines of the talk, whoever wrote them.
    SCRIPT void LoadHistory(const std::string& targetAid);

    void OnPelLobbyChatSendMessage(const chat::ChannelMessage* message);

    /// Who is in no list any more isn't heard any more, and nothing stays unread that nobody could open.
    void ForgetStranger(const std::string& aid);
    /// Whether anybody's lines are unread; tells the two below apart.
    SCRIPT bool HasUnreadMessage();
    SCRIPT bool get_HasUnreadFollowMessage() const;
    SCRIPT bool get_HasUnreadFanMessage() const;

    SCRIPT void ShowTips(const std::string& text);
    void ShowTip(int key);
    void ShowMessageNotice(const std::string& targetAid, const std::string& senderName, const std::string& senderIcon,
                           const std::string& text);

    /// Lines that only this side sees.
    void AddTeamInviteMsg(const std::string& aid);
    void AddTeamAskJoinMsg(const std::string& aid);

    SCRIPT std::string CurrentMessageChatPlayerID;  ///< whose talk is on the screen
    static Listeners<const Conversation::Line&> ActionReceiveChatMsg;
    static Listeners<const Conversation::Line&> ActionReceiveNotice;
    static Listeners<const std::string&> ActionShowTips;

private:
    bool IsMine(const ChatMessageData& line) const;
    void FindOutWhoWrites();
    void LookAfterUnsent();
    void SendLine(const Conversation& conversation, const Conversation::Line& line);
    /// The next one that waits. What left before the given time and is unsent still is lost, and goes again.
    void SendNext(const Conversation& conversation, std::chrono::system_clock::time_point lost = {});
    void TakeChannel(const std::string& targetAid, const chat::C_CREATE_CHANNEL& reply);
    void Receive(Conversation& conversation, const chat::ChannelMessage& message);
    void AddTeamMsg(const std::string& aid, int key);
    Conversation::Line WriteLine(const std::string& targetAid, const std::string& text) const;

    UmboManager* manager_;
    std::map<std::string, std::shared_ptr<Conversation>> conversationByPlayer;
    std::map<std::string, std::vector<chat::ChannelMessage>> linesOfUnknown;  // of who is in no list yet
    std::set<std::string> strangers;                                          // who was in none at all
    std::chrono::system_clock::time_point writerAskedAt{};
    std::vector<Conversation::Line> unsent;  // of the sessions before
    std::chrono::system_clock::time_point unsentLookedAt{}, unsentLookAt{};
    std::chrono::seconds unsentPause{};
    bool hasUnreadFollowMessage = false;
    bool hasUnreadFanMessage = false;
};

}  // namespace brawl
