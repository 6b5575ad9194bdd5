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

/// The talk with one other user.
///
/// What the own user writes stands here at once, marked as unsent, until the lobby confirms it or its own copy of the
/// line turns up.
class SCRIPT Conversation {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    explicit Conversation(const std::string& aid);

    /// Whether the other one is in any list of the own user's.
    bool KnowsUser();

    SCRIPT int32_t GetUnreadMessageNum() const;
    void AddUnreadMessageNum();
    /// A line has come into the open talk: the lobby is told that it was read, but not of each line at once.
    void SeeMessage();
    /// The own user has seen everything, and the lobby is told.
    SCRIPT void ClearUnreadMessageNum();
    /// Tells the lobby of lines seen a while ago, should the talk never be left.
    void Update();

    SCRIPT const std::vector<Line>& GetMessageList() const;

    /// Takes in a line from the lobby, again when it is known; none when it isn't to be shown.
    Line SetAddChannelMessage(const chat::ChannelMessage& message);
    /// Adds a line of this side's making.
    void AppendNewMessage(const Line& line);
    std::vector<Line> GetUnsent() const;
    /// When the lobby's last line was written, by the lobby's clock; -1 without one.
    int64_t GetLatestTime() const;

    void AddNewMessageListener(Listeners<const Line&>::Listener listener, const void* owner);
    void RemoveNewMessageListener(const void* owner);

    /// The lobby has told the channel's id.
    void SetChannel(const std::string& id);

    std::string channelID;
    SCRIPT std::string userAid;
    std::string myAid;
    std::shared_ptr<UmboUserProfile> userProfile;
    std::shared_ptr<UmboUserProfile> myProfile;
    std::map<std::string, Line> channelMsgDict;
    std::vector<Line> msgList;
    Listeners<const Line&> newMessageListener;
    int32_t unReadMessageNum = 0;

    bool wantsHistory = false;                               ///< once the channel is known
    std::chrono::system_clock::time_point channelAskedAt{};  ///< the answer may have got lost

private:
    void LookUpProfiles();
    Line FindLine(const chat::ChannelMessage& message) const;
    void SendReceipt();
    void Insert(const Line& line);

    bool owesReceipt = false;
    std::chrono::system_clock::time_point receiptDue{};
};

}  // namespace brawl
