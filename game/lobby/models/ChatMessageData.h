#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "chat/chat.pb.h"
#include "engine/types/Script.h"

namespace brawl {

class UmboUserProfile;

/// Kinds of chat messages. Only the lobby sends the kinds from 3 to 6.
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

/// The content of a notice from the lobby that another user follows the local user, or has stopped following.
class PelLobbyRelationMsg {
public:
    /// Reads the JSON text of the notice. Throws if it is invalid.
    explicit PelLobbyRelationMsg(const std::string& json);

    std::string aid;
    std::string target;
    int64_t ts = 0;
    int32_t weight = 0;
    bool isDeleted = false;  // named "delete" in the JSON text; true if the user has stopped following
};

/// A chat message, or a notice that is shown between chat messages.
class SCRIPT ChatMessageData {
public:
    ChatMessageData();

    SCRIPT std::string fromPlayerId;
    SCRIPT std::string toPlayerId;
    SCRIPT std::string senderName;
    SCRIPT std::string senderIcon;
    SCRIPT std::string msgId;  ///< id from the lobby; empty for messages that exist only on this device
    SCRIPT std::string content;
    ChatMsgType msgType = ChatMsgType::kText;
    SCRIPT int64_t ts = 0;  ///< milliseconds since 1970
    std::chrono::system_clock::time_point time;
    SCRIPT bool isUnsent = false;                    ///< written by the local user, and not confirmed by the lobby yet
    std::chrono::system_clock::time_point sentAt{};  ///< time of the last attempt to send an unsent message
    bool isRefused = false;     ///< the lobby has refused this unsent message; it is sent again later
    int64_t writtenAfter = -1;  ///< `ts` of the latest message from the lobby when this one was written

    /// Copies a message from the lobby. "userProfile" belongs to the other user in the conversation, and is null if
    /// that user is unknown. Returns false if the message must not be shown, for example because its sender is unknown.
    bool SetMsg(const chat::ChannelMessage& message, const std::shared_ptr<UmboUserProfile>& myProfile,
                const std::shared_ptr<UmboUserProfile>& userProfile);

    /// Returns the local time of the message. If the message is older than "today", the result includes the date.
    std::string GetDateString(std::chrono::system_clock::time_point today) const;

private:
    bool SetContent(const chat::ChannelMessage& message);
};

}  // namespace brawl
