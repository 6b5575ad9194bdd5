#pragma once

#include <functional>
#include <map>
#include <memory>
#include <ostream>
#include <set>
#include <string>

#include "game/lobby/SocialHost.h"

namespace brawl {

class ChatMessageData;
class UmboManager;

/// A lobby client for the terminal. Each line of the input is a command, and each line of the output an event.
class LobbyConsole : public SocialHost {
public:
    LobbyConsole(std::ostream& output, bool verbose);

    void Start(const std::string& server, const std::string& accountId, const std::string& token, bool useTLS);

    /// Executes a command such as "say Bo hello". Returns false after the command "quit".
    bool ExecuteCommand(const std::string& line);

    /// Must be called once per frame. Returns false when the program can end.
    bool Update();

    void Log(const std::string& line) override;
    void LogError(const std::string& line) override;

private:
    struct Command {
        std::string usage;
        std::function<void(const std::string& accountId, const std::string& text)> run;
    };

    void AddCallbacks();
    void DefineCommands();
    void Quit();

    void ShowUsers();
    void ShowOnlineChanges();
    void ShowTeamIfChanged();
    void ShowConversation(const std::string& accountId);
    void ShowUnsentMessages(const std::string& accountId);
    void ShowSentMessagesTo(const std::string& accountId);
    void ShowIfSent(const ChatMessageData& message);
    void Show(const std::string& line);

    /// Returns the account id of a known user with this name. Otherwise the text itself must be an account id.
    std::string FindAccountId(const std::string& nameOrId) const;
    std::string GetUserName(const std::string& accountId) const;

    std::ostream& output;
    bool verbose;
    bool isQuitting = false;
    bool loggedOut = false;
    std::chrono::system_clock::time_point quitDeadline;
    std::shared_ptr<UmboManager> lobby;
    std::map<std::string, Command> commands;
    std::map<std::string, bool> wasOnline;  // whether each followed user was online when last shown
    std::string team;                       // the team as last shown
    std::string loadingConversation;        // account id of the user whose conversation is being loaded
    std::set<std::string> chatPartners;
    // Ids of the local user's messages that were shown as sent, so that loading the history doesn't show them again.
    std::set<std::string> shownMessageIds;
};

}  // namespace brawl
