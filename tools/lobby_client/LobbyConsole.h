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

/// The lobby on a terminal: one command a line, one event a line.
class LobbyConsole : public SocialHost {
public:
    LobbyConsole(std::ostream& output, bool verbose);

    void Start(const std::string& server, const std::string& aid, const std::string& token, bool useTLS);

    /// Carries out a line like "say Bo hello"; false once the session is to end.
    bool Do(const std::string& line);

    /// Once per frame; false after the goodbye.
    bool Update();

    void Log(const std::string& line) override;
    void LogError(const std::string& line) override;

private:
    struct Command {
        std::string usage;
        std::function<void(const std::string& aid, const std::string& text)> run;
    };

    void Listen();
    void AddCommands();
    void Quit();

    void ShowPeople();
    void ShowChanges();
    void ShowTeam();
    void ShowTalk(const std::string& aid);
    void ShowUnsent(const std::string& aid);
    void Follow(const std::string& aid);
    void Confirm(const ChatMessageData& line);
    void Show(const std::string& line);

    /// The account id of somebody known, who may be named by it or by name.
    std::string Find(const std::string& who) const;
    std::string Name(const std::string& aid) const;

    std::ostream& output;
    bool verbose;
    bool saysGoodbye = false;
    bool loggedOut = false;
    std::chrono::system_clock::time_point goodbyeUntil;
    std::shared_ptr<UmboManager> lobby;
    std::map<std::string, Command> commands;
    std::map<std::string, bool> online;  // as last shown
    std::string team;                    // likewise
    std::string opened;                  // whose talk is to be shown once it has arrived
    std::set<std::string> talkedTo;
    std::set<std::string> arrived;  // own lines, by their ids: whoever reads a talk again hears of all of them
};

}  // namespace brawl
