/*
 * Turns messages from the lobby into entries that the chat can show. SetMsg finds the direction by
 * comparing the poster with the local user, copies the sender's details, and leaves the text to
 * SetContent, which chooses it by message type. A false result from SetContent becomes the result
 * of SetMsg.
 */
#include "game/lobby/models/ChatMessageData.h"

#include <ctime>
#include <exception>
#include <nlohmann/json.hpp>

#include "chat/chat.pb.h"
#include "engine/store/Json.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/models/UmboUserProfile.h"

namespace brawl {

PelLobbyRelationMsg::PelLobbyRelationMsg(const std::string& json) {
    const nlohmann::json record = engine::ReadJson(json);
    // A missing key gives the default, but a value of the wrong type throws.
    aid = record.value("aid", "");
    target = record.value("target", "");
    ts = record.value("ts", int64_t{0});
    weight = record.value("weight", 0);
    isDeleted = record.value("delete", false);
}

ChatMessageData::ChatMessageData() {}

bool ChatMessageData::SetMsg(const chat::ChannelMessage& message, const std::shared_ptr<UmboUserProfile>& myProfile,
                             const std::shared_ptr<UmboUserProfile>& userProfile) {
    const bool isMine = message.poster() == myProfile->get_Aid();
    // Checked before any field is written, so an unknown sender leaves the object unchanged. When
    // SetContent returns false, the fields above are already overwritten.
    if (!isMine && !userProfile) return false;
    msgId = message.messageid();
    ts = message.ts();
    time = SocialHost::ToTimePoint(ts, 1000);
    fromPlayerId = message.poster();
    if (isMine) {
        // Without a profile, the recipient keeps its old value; Conversation then fills it in from
        // its own userAid.
        if (userProfile) toPlayerId = userProfile->get_Aid();
        senderName = myProfile->name;
        senderIcon = myProfile->icon;
    } else {
        toPlayerId = myProfile->get_Aid();
        senderName = userProfile->GetViewName();
        senderIcon = userProfile->icon;
    }
    msgType = static_cast<ChatMsgType>(message.messagetype());
    return SetContent(message);
}

bool ChatMessageData::SetContent(const chat::ChannelMessage& message) {
    SocialHost& host = SocialHost::GetCurrent();
    switch (msgType) {
        case ChatMsgType::kRelation:
            try {
                if (PelLobbyRelationMsg(message.message()).isDeleted) return false;
            } catch (const std::exception& error) {
                UmboLogger::LogError(std::string("Ignored an invalid notice about a follower: ") + error.what());
                return false;
            }
            content = host.GetText(UmboText::FollowsYou, {});
            return true;
        case ChatMsgType::kTeamAskJoin: content = host.GetText(UmboText::AsksToJoin, {}); return true;
        case ChatMsgType::kTeamInvite: content = host.GetText(UmboText::InvitesYou, {}); return true;
        // Kinds without a case, such as kTeamJoin (101), show their raw text, and are hidden if it
        // is empty.
        default:
            if (message.message().empty()) UmboLogger::LogError("聊天信息为空！");
            content = message.message();
            return !content.empty();
    }
}

std::string ChatMessageData::GetDateString(std::chrono::system_clock::time_point today) const {
    const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[32];
    // A time equal to `today` gets no date. With a four-digit year, the longer form has 19
    // characters, so it fits.
    const size_t size = std::strftime(text, sizeof text, time < today ? "%Y-%m-%d %I:%M:%S" : "%I:%M:%S", &local);
    return {text, size};
}

}  // namespace brawl
