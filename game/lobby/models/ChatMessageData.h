#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "chat/chat.pb.h"
#include "engine/types/Script.h"

namespace brawl {

class UmboUserProfile;

/// Kinds of chat lines. Those from 3 to 6 are the lobby's own notices.
enum class ChatMsgType : int32_t {
    kText = 0,
    kImage = 1,
    kVideo = 2,
    kSystem = 3,
    kRelation = 4,
    kTeamAskJoin = 5,
    kTeamInvite = 6,
    kTeamJoin = 101,
    kTeamAcceptJoin = 102,
};

/// What a notice about a new follower says of it.
class PelLobbyRelationMsg {
public:
    /// Throws when the text is no such record.
    explicit PelLobbyRelationMsg(const std::string& json);

    std::string aid;
    std::string target;
    int64_t ts = 0;
    int32_t weight = 0;
    bool isDeleted = false;  // "delete"
};

/// One line of a talk.
class SCRIPT ChatMessageData {
public:
    ChatMessageData();

    SCRIPT std::string fromPlayerId;
    SCRIPT std::string toPlayerId;
    SCRIPT std::string senderName;
    SCRIPT std::string senderIcon;
    SCRIPT std::string msgId;  ///< none for lines that the lobby didn't send
    SCRIPT std::string content;
    ChatMsgType msgType = ChatMsgType::kText;
    SCRIPT int64_t ts = 0;  ///< milliseconds since 1970
    std::chrono::system_clock::time_point time;
    SCRIPT bool isUnsent = false;                    ///< the own user's, and the lobby hasn't confirmed it
    std::chrono::system_clock::time_point sentAt{};  ///< last; an unsent line's
    bool isRefused = false;                          ///< an unsent line that the lobby didn't want just now
    int64_t after = -1;                              ///< the `ts` of the lobby's last line when this one was written

    /// Takes over a line from the lobby. False when it isn't to be shown: only those known to the own user are heard.
    bool SetMsg(const chat::ChannelMessage& message, const std::shared_ptr<UmboUserProfile>& myProfile,
                const std::shared_ptr<UmboUserProfile>& userProfile);

    /// The local time, with the date when it lies before the given one.
    std::string GetDateString(std::chrono::system_clock::time_point today) const;

private:
    bool SetContent(const chat::ChannelMessage& message);
};

}  // namespace brawl
