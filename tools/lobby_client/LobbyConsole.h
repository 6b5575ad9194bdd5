#pragma once

#include <functional>
#include <map>
#include <ostream>
#include <set>
#include <string>
#include <vector>

#include "game/lobby/SocialHost.h"

namespace common {
class Team;
}
namespace chat {
class C_CHANNEL_RESPONSE;
class ChannelMessage;
}  // namespace chat

namespace brawl {

/// The lobby on a terminal: one command a line, one event a line.
class LobbyConsole : public SocialHost {
public:
    LobbyConsole(std::ostream& output, bool verbose);

    void Start(const std::string& server, const std::string& aid, const std::string& token, bool useTLS);

    /// Carries out a line like "say 2 hello"; false once the session is to end.
    bool Do(const std::string& line);

    /// Once per frame; false after the goodbye.
    bool Update();

    void Log(const std::string& line) override;
    void LogError(const std::string& line) override;

private:
    /// A line that the user wrote; the server's answer gives it an id.
    struct Line {
        std::string text;
        std::string messageId;
    };

    struct Conversation {
        std::string channelId;
        std::vector<Line> lines;
    };

    void Listen();
    void Say(const std::string& aid, const std::string& text);
    void Send(const std::string& aid, size_t line);
    void ShowTalk(const std::string& aid);
    void ShowHistory(const std::string& aid, const chat::C_CHANNEL_RESPONSE& history);
    void ShowUnsent(const std::string& aid);
    void Receive(const chat::ChannelMessage& message);
    void Relate(const std::string& aid, bool remove);
    void Invite(const std::string& aid);
    void TakeTeam(const common::Team& team);
    void Leave();

    /// Does something in the channel with this user, which is opened first when it isn't known.
    void InChannel(const std::string& aid, const std::function<void()>& action);

    std::ostream& output;
    bool verbose;
    bool saysGoodbye = false;
    bool loggedOut = false;
    std::chrono::system_clock::time_point goodbyeUntil;
    std::string me;
    std::string teamId;
    std::string invitedTo, inviteId;
    std::map<std::string, Conversation> conversations;
    std::set<std::string> shown;  // chat messages by id: some come twice after a cut connection
};

}  // namespace brawl
