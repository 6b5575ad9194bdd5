#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "chat/chat.pb.h"
#include "servers/Tally.h"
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

    /// The lobby's own word in the talk of two, about something that one of them did. Who hasn't read yet that
    /// somebody follows isn't told again, however often that one comes and goes.
    void Notify(const std::string& from, const std::string& to, const std::string& text, common::MessageType type);

    /// From now on the account hears what is said; first what it missed. An account that starts over has an empty
    /// screen, and hears everything that it hasn't read, but of strangers no more than one alone may leave.
    void StartHearing(const std::string& aid, bool startsOver);
    void StopHearing(const std::string& aid);
    bool Hears(const std::string& aid) const;

    /// Tells everybody to whom something was said. What many said to one goes out in portions.
    void Deliver();

    /// The account's connection has taken this line.
    void Sent(const std::string& aid, int64_t message);

    /// The account has sent a request, and so has heard what had left when its request before this one came. That a
    /// line has left alone proves nothing: the network may be dead, or the client suspended.
    void Answers(const std::string& aid);

private:
    /// Each talk with something new has its turn, those with people whom the account follows before others.
    struct Listener {
        std::set<int64_t> followed, others;  // talks with lines that wait
        int64_t latest = 0;                  // the talk that had its turn last
        std::map<int64_t, int64_t> told;     // the last line on its way, by talk
        std::map<int64_t, int64_t> leaving;  // talks by line, of those that the connection hasn't taken yet
        std::map<int64_t, int64_t> sent;     // the last line taken since the account's latest request, by talk
        std::map<int64_t, int64_t> met;      // and before that one: they may have met the request on the way
    };

    int64_t OpenChannel(LobbyAids members, bool* created = nullptr);
    int64_t MyChannel(const std::string& me, const std::string& channelId);
    chat::ChannelInfo DescribeChannel(int64_t channel, const std::string& viewer);
    int64_t CountUnread(int64_t channel, const std::string& poster, std::optional<common::MessageType> type = {});
    chat::ChannelMessage Post(int64_t channel, const std::string& poster, const std::string& text,
                              common::MessageType type);
    void SkipWhatStrangersLeft(const std::string& aid, std::set<int64_t> talks);
    bool Follows(const std::string& aid, int64_t channel);
    void TellNext(const std::string& aid, Listener& listener);

    LobbyState& state;
    std::map<std::string, Listener> listeners;           // of those online
    std::map<std::string, std::set<int64_t>> addressed;  // by what was said since the last delivery, and in which talks
    std::map<std::string, Tally> opened;                 // talks, by who opened them
};

}  // namespace brawl
