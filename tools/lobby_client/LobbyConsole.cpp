#include "tools/lobby_client/LobbyConsole.h"

#include <iostream>
#include <regex>
#include <sstream>
#include <utility>

#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"

namespace brawl {

namespace {

/// Returns the text of a message. Removes the markup for the game's panels, which is only in notices that the client
/// has created.
std::string WithoutMarkup(const ChatMessageData& line) {
    static const std::regex tags("</?(b|color)(=[^>]*)?>");
    return line.msgId.empty() && !line.isUnsent ? std::regex_replace(line.content, tags, "") : line.content;
}

}  // namespace

LobbyConsole::LobbyConsole(std::ostream& output, bool verbose)
    : output(output), verbose(verbose), lobby(UmboManager::get_Instance()) {
    SocialHost::Use(this);
    lobby->Initialize("brawlweave");
    Listen();
    AddCommands();
}

void LobbyConsole::Start(const std::string& server, const std::string& aid, const std::string& token, bool useTLS) {
    lobby->Start(server, aid, token, "", 0, useTLS);
}

void LobbyConsole::Listen() {
    lobby->SetLoginCallback([this] {
        Show("logged in as " + lobby->GetMyProfile()->GetViewName());
        // A new login deletes all conversations and their callbacks.
        for (const std::string& aid : talkedTo) Follow(aid);
    });
    lobby->SetReloginCallback([this](bool hasLogin) {
        online.clear();
        team.clear();
        if (!hasLogin) Show("no connection yet, trying again");
    });
    UmboChat::ActionShowTips.Add([this](const std::string& text) { Show("* " + text); });
    UmboChat::ActionReceiveChatMsg.Add(
        [this](const Conversation::Line& line) { Show(line->senderName + ": " + line->content); });
    lobby->get_UmboFriend()->ReplyActionRelationUpdate.Add([this] { ShowChanges(); });
    UmboPelLobbyCallback::AddPushAllFollowBatchAction([this](auto&) { ShowChanges(); });
    lobby->get_UmboTeam()->ReplyActionTeamChange.Add([this] { ShowTeam(); });
    lobby->get_UmboTeam()->ReplyActionUpdateRelationView.Add([this] { ShowTeam(); });
    UmboPelLobbyCallback::AddChatGetChannelInfoAction([this](const std::string& aid, auto*, auto&) {
        if (opened == aid) ShowTalk(aid);
    });
    Tovakit::PelLobbyResponseCallback::AddPelLobbyResponseDelegate(
        Tovakit::pellobby_logout,
        {"LobbyConsole.Logout", [this](const google::protobuf::Message*, int64_t) { loggedOut = true; }, this});
}

void LobbyConsole::AddCommands() {
    const auto friends = lobby->get_UmboFriend();
    const auto chat = lobby->get_UmboChat();
    const auto team = lobby->get_UmboTeam();
    using Text = const std::string&;
    commands = {
        {"who", {"who", [this](Text, Text) { ShowPeople(); }}},
        {"name", {"name NAME", [this](Text name, Text) { lobby->get_UmboUser()->SetName(name); }}},
        {"follow", {"follow WHOM", [=](Text aid, Text) { friends->RpcServerAddFollowByAid(aid); }}},
        {"unfollow", {"unfollow WHOM", [=](Text aid, Text) { friends->RpcServerUnFollow(aid); }}},
        {"say",
         {"say WHOM TEXT",
          [=, this](Text aid, Text text) {
              talkedTo.insert(aid);
              Follow(aid);
              chat->SendMsg(aid, text);
          }}},
        {"talk",
         {"talk WHOM",
          [=, this](Text aid, Text) {
              opened = aid;
              chat->LoadHistory(aid);
          }}},
        {"invite", {"invite WHOM", [=](Text aid, Text) { team->RpcTeamInvite(aid); }}},
        {"join",
         {"join WHOM",
          [=, this](Text aid, Text) {
              if (!team->RpcTeamJoin(aid)) Show("no invitation of " + Name(aid));
          }}},
        {"ask",
         {"ask WHOM",
          [=](Text aid, Text) {
              const auto profile = friends->GetUserProfile(aid);
              team->RpcTeamAskJoin(profile ? profile->get_playingTeamId() : "", aid);
          }}},
        {"accept",
         {"accept WHOM",
          [=, this](Text aid, Text) {
              if (!team->RpcTeamAcceptJoin(aid)) Show("no request of " + Name(aid));
          }}},
        {"leave", {"leave", [=](Text, Text) { team->RpcTeamLeave(); }}},
        {"quit", {"quit", [this](Text, Text) { Quit(); }}},
    };
}

bool LobbyConsole::Do(const std::string& line) {
    std::istringstream words(line);
    std::string command, whom, text;
    words >> command >> whom;
    std::getline(words >> std::ws, text);
    if (const auto found = commands.find(command); found != commands.end()) {
        found->second.run(Find(whom), text);
    } else if (!command.empty()) {
        std::string usage = "commands:";
        for (const auto& [name, known] : commands) usage += (usage.back() == ':' ? " " : ", ") + known.usage;
        Show(usage);
    }
    return !saysGoodbye;
}

void LobbyConsole::Quit() {
    for (const std::string& aid : talkedTo) ShowUnsent(aid);
    lobby->Logout();
    saysGoodbye = true;
    goodbyeUntil = Now() + std::chrono::seconds(5);
}

bool LobbyConsole::Update() {
    lobby->Update();
    return !saysGoodbye || (!loggedOut && Now() < goodbyeUntil);
}

void LobbyConsole::Log(const std::string& line) {
    if (verbose) std::cerr << line << std::endl;
}

void LobbyConsole::LogError(const std::string& line) { std::cerr << line << std::endl; }

std::string LobbyConsole::Find(const std::string& who) const {
    const auto friends = lobby->get_UmboFriend();
    for (const auto& list : {friends->GetFollowsList(), friends->GetFansList()})
        for (const auto& known : list)
            if (known->get_Name() == who) return known->get_ID();
    return who;
}

std::string LobbyConsole::Name(const std::string& aid) const {
    const auto profile = lobby->get_UmboFriend()->GetUserProfile(aid);
    return profile ? profile->name : aid;
}

void LobbyConsole::ShowPeople() {
    for (const auto& known : lobby->get_UmboFriend()->GetFollowsList())
        Show("you follow " + known->get_Name() + " (" + known->get_ID() + "), " +
             (known->get_IsOnline() ? "online" : "offline") + (known->get_isFriend() ? ", a friend" : ""));
    for (const auto& fan : lobby->get_UmboFriend()->GetFansList())
        if (!fan->get_isFollow()) Show(fan->get_Name() + " (" + fan->get_ID() + ") follows you");
}

/// Shows which of the followed users have come online or gone offline.
void LobbyConsole::ShowChanges() {
    for (const auto& known : lobby->get_UmboFriend()->GetFollowsList()) {
        const bool isOnline = known->get_IsOnline();
        if (std::exchange(online[known->get_ID()], isOnline) == isOnline) continue;
        Show(known->get_Name() + (isOnline ? " is online" : " is offline"));
    }
}

void LobbyConsole::ShowTeam() {
    std::string now = lobby->get_UmboTeam()->HasTeam() ? "your team:" : "you are in no team";
    for (const auto& mate : lobby->get_UmboTeam()->GetTeammates()) now += " " + mate->userProfile->name;
    if (now != team) Show(now);
    team = now;
}

void LobbyConsole::ShowTalk(const std::string& aid) {
    opened.clear();
    const auto talk = lobby->get_UmboChat()->GetConversation(aid);
    Show("talk with " + Name(aid) + ":");
    for (const auto& line : talk->GetMessageList())
        if (!line->isUnsent) Show("  " + line->senderName + ": " + WithoutMarkup(*line));
    ShowUnsent(aid);
    Show("end of talk");
    talk->ClearUnreadMessageNum();
}

void LobbyConsole::ShowUnsent(const std::string& aid) {
    for (const auto& line : lobby->get_UmboChat()->GetConversation(aid)->GetUnsent())
        Show("  (unsent) " + line->content);
}

/// Shows which messages of the local user arrive in this conversation.
void LobbyConsole::Follow(const std::string& aid) {
    const auto talk = lobby->get_UmboChat()->GetConversation(aid);
    talk->RemoveNewMessageListener(this);
    talk->AddNewMessageListener([this](const Conversation::Line& line) { Confirm(*line); }, this);
}

void LobbyConsole::Confirm(const ChatMessageData& line) {
    if (line.fromPlayerId == lobby->GetMyAid() && !line.isUnsent && !line.msgId.empty() &&
        arrived.insert(line.msgId).second)
        Show("sent to " + Name(line.toPlayerId) + ": " + line.content);
}

// Writes one line to the terminal. Replaces control characters, because messages of other users could contain commands
// for the terminal.
void LobbyConsole::Show(const std::string& line) {
    for (char letter : line) output << ((letter >= 0 && letter < ' ') || letter == 0x7f ? '?' : letter);
    output << std::endl;
}

}  // namespace brawl
