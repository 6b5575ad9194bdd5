#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "chat/chat.pb.h"
#include "servers/lobby/LobbyState.h"

namespace brawl {

/// Who talks to whom. A channel belongs to its members for ever; what is said to those who are away waits for them.
class LobbyChat {
public:
    explicit LobbyChat(LobbyState& state);

    chat::C_CREATE_CHANNEL CreateChannel(const std::string& me, const chat::S_CREATE_CHANNEL& request);
    chat::C_CHANNEL_RESPONSE GetChannel(const std::string& me, const chat::S_CHANNEL_REQUEST& request);
    chat::C_CHANNEL_LIST ListChannels(const std::string& me, const chat::S_CHANNEL_LIST& request);
    chat::C_SEND_CHANNEL_MESSAGE SendMessage(const std::string& me, const chat::S_SEND_CHANNEL_MESSAGE& request);
    chat::C_READ_MESSAGE ReadMessages(const std::string& me, const chat::S_READ_MESSAGE& request);

    /// The lobby's own word in the talk of two, about something that one of them did.
    void Notify(const std::string& from, const std::string& to, const std::string& text, common::MessageType type);

    /// From now on the account hears what is said; first what it missed.
    void StartHearing(const std::string& aid);
    void StopHearing(const std::string& aid);

    /// The account has been sent this chat message, and all before it.
    void Delivered(const std::string& aid, int64_t chatMessage);

private:
    int64_t OpenChannel(LobbyAids members, bool* created = nullptr);
    int64_t MyChannel(const std::string& me, const std::string& channelId);
    chat::ChannelInfo DescribeChannel(int64_t channel, const std::string& viewer);
    chat::ChannelMessage Post(int64_t channel, const std::string& poster, const std::string& text,
                              common::MessageType type);
    void Push(const std::string& aid, const chat::ChannelMessage& message);

    LobbyState& state;
    std::set<std::string> hearing;  // of those online
};

}  // namespace brawl
