/*
 * Turns typed commands into requests to the lobby, and prints the lobby's events as single lines.
 * The constructor registers the callbacks and builds the command table, Start begins the login,
 * and then the caller keeps calling Update and passes each input line to ExecuteCommand. A command
 * such as "follow" only sends its request; what comes of it is printed when a callback runs. The
 * fields wasOnline, team and shownMessageIds remember what was already printed, so repeated events
 * stay silent. After "quit", Update keeps the lobby running for a while so that the logout can
 * finish.
 */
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
std::string GetTextWithoutMarkup(const ChatMessageData& message) {
    // Matches "<b>", "</color>" and "<color=red>", but leaves other text in angle brackets alone.
    // It is static because building a regex is slow.
    static const std::regex kTags("</?(b|color)(=[^>]*)?>");
    // A message with an id, or one that is still unsent, was typed by a user, so its text stays
    // exactly as written.
    return message.msgId.empty() && !message.isUnsent ? std::regex_replace(message.content, kTags, "")
                                                      : message.content;
}

}  // namespace

LobbyConsole::LobbyConsole(std::ostream& output, bool verbose)
    : output(output), verbose(verbose), lobby(UmboManager::get_Instance()) {
    // The callbacks are registered here, before Start is called, so that no event of the first
    // login is missed.
    SocialHost::SetCurrent(this);
    lobby->Initialize("brawlweave");
    AddCallbacks();
    DefineCommands();
}

void LobbyConsole::Start(const std::string& server, const std::string& accountId, const std::string& token,
                         bool useTLS) {
    lobby->Start(server, accountId, token, "", 0, useTLS);
}

void LobbyConsole::AddCallbacks() {
    // The listeners of all chat partners are added again after each login, or "sent to" lines
    // would stop after a second one.
    lobby->SetLoginCallback([this] {
        Show("logged in as " + lobby->GetMyProfile()->GetViewName());
        // A new login deletes all conversations and their callbacks.
        for (const std::string& accountId : chatPartners) ShowSentMessagesTo(accountId);
    });
    lobby->SetReloginCallback([this](bool hasLogin) {
        // Forgetting the shown state makes the next updates print the users who are online and the
        // team again, even if they are the same as before the interruption.
        wasOnline.clear();
        team.clear();
        if (!hasLogin) Show("can't connect to the lobby; trying again");
    });
    UmboChat::ActionShowTips.Add([this](const std::string& text) { Show("* " + text); });
    UmboChat::ActionReceiveChatMsg.Add(
        [this](const Conversation::MessagePtr& message) { Show(message->senderName + ": " + message->content); });
    lobby->get_UmboFriend()->ReplyActionRelationUpdate.Add([this] { ShowOnlineChanges(); });
    UmboPelLobbyCallback::AddPushAllFollowBatchAction([this](auto&) { ShowOnlineChanges(); });
    lobby->get_UmboTeam()->ReplyActionTeamChange.Add([this] { ShowTeamIfChanged(); });
    lobby->get_UmboTeam()->ReplyActionUpdateRelationView.Add([this] { ShowTeamIfChanged(); });
    // This action names the account it belongs to. Only the conversation that "talk" asked for is
    // printed; others are ignored.
    UmboPelLobbyCallback::AddChatGetChannelInfoAction([this](const std::string& accountId, auto*, auto&) {
        if (loadingConversation == accountId) ShowConversation(accountId);
    });
    // Only sets a flag. Update checks it to end the program before the deadline.
    Tovakit::PelLobbyResponseCallback::AddPelLobbyResponseDelegate(
        Tovakit::pellobby_logout,
        {"LobbyConsole.Logout", [this](const google::protobuf::Message*, int64_t) { loggedOut = true; }, this});
}

void LobbyConsole::DefineCommands() {
    const auto friends = lobby->get_UmboFriend();
    const auto chat = lobby->get_UmboChat();
    // This local variable hides the field "team", which holds text. The lambdas with [=] keep
    // copies of these three variables, because they run long after this method has returned.
    const auto team = lobby->get_UmboTeam();
    using Text = const std::string&;
    commands = {
        {"who", {"who", [this](Text, Text) { ShowUsers(); }}},
        {"name", {"name NAME", [this](Text, Text name) { lobby->get_UmboUser()->SetName(name); }}},
        {"follow", {"follow USER", [=](Text accountId, Text) { friends->RpcServerAddFollowByAid(accountId); }}},
        {"unfollow", {"unfollow USER", [=](Text accountId, Text) { friends->RpcServerUnFollow(accountId); }}},
        {"say",
         {"say USER TEXT",
          [=, this](Text accountId, Text text) {
              // The listener is added before the message is sent, so that its arrival can't be
              // missed. The set remembers the partner for later logins and for Quit.
              chatPartners.insert(accountId);
              ShowSentMessagesTo(accountId);
              chat->SendMsg(accountId, text);
          }}},
        {"talk",
         {"talk USER",
          [=, this](Text accountId, Text) {
              // Must be set before the request, because the callback compares against it. A second
              // "talk" replaces the first, whose conversation then isn't printed.
              loadingConversation = accountId;
              chat->LoadHistory(accountId);
          }}},
        {"invite", {"invite USER", [=](Text accountId, Text) { team->RpcTeamInvite(accountId); }}},
        {"join",
         {"join USER",
          [=, this](Text accountId, Text) {
              if (!team->RpcTeamJoin(accountId))
                  Show(GetUserName(accountId) + " hasn't invited you, or the invitation has expired");
          }}},
        {"ask",
         {"ask USER",
          [=](Text accountId, Text) {
              // Without a known profile, the request goes out with an empty team id.
              const auto profile = friends->GetUserProfile(accountId);
              team->RpcTeamAskJoin(profile ? profile->get_playingTeamId() : "", accountId);
          }}},
        {"accept",
         {"accept USER",
          [=, this](Text accountId, Text) {
              if (!team->RpcTeamAcceptJoin(accountId))
                  Show(GetUserName(accountId) + " hasn't asked to join, or the request has expired");
          }}},
        {"leave", {"leave", [=](Text, Text) { team->RpcTeamLeave(); }}},
        {"quit", {"quit", [this](Text, Text) { Quit(); }}},
    };
}

bool LobbyConsole::ExecuteCommand(const std::string& line) {
    // Splits "say Bo hello there" into the command "say", the user "Bo" and the text "hello
    // there". Parts that are missing stay empty.
    std::istringstream words(line);
    std::string command, nameOrId, text;
    words >> command;
    // With "name Ann Lee", nameOrId stays empty and the whole "Ann Lee" becomes the text.
    if (command != "name") words >> nameOrId;  // the player's new name can contain spaces
    std::getline(words >> std::ws, text);
    if (const auto found = commands.find(command); found != commands.end()) {
        found->second.run(FindAccountId(nameOrId), text);
    } else if (!command.empty()) {
        std::string usage = "commands:";
        // The colon at the end marks the first entry, which follows a space; later ones follow a
        // comma. The map sorts them, so the line begins "commands: accept USER, ask USER".
        for (const auto& [name, known] : commands) usage += (usage.back() == ':' ? " " : ", ") + known.usage;
        Show(usage);
    }
    return !isQuitting;
}

void LobbyConsole::Quit() {
    // Messages that never went out are shown now, as a last chance to see them before the program
    // ends.
    for (const std::string& accountId : chatPartners) ShowUnsentMessages(accountId);
    lobby->Logout();
    isQuitting = true;
    // Without a limit, a server that doesn't answer the logout would keep the program running
    // forever.
    quitDeadline = Now() + std::chrono::seconds(5);
}

bool LobbyConsole::Update() {
    lobby->Update();
    // Before "quit" this is always true. Afterwards it turns false at the logout reply or after
    // five seconds, whichever comes first.
    return !isQuitting || (!loggedOut && Now() < quitDeadline);
}

void LobbyConsole::Log(const std::string& line) {
    // Uses standard error, so that the output stream carries only events.
    if (verbose) std::cerr << line << std::endl;
}

void LobbyConsole::LogError(const std::string& line) { std::cerr << line << std::endl; }

// Followed users are searched before fans, and the first match wins if several have the same name.
// Text that matches nobody is returned unchanged.
std::string LobbyConsole::FindAccountId(const std::string& nameOrId) const {
    const auto friends = lobby->get_UmboFriend();
    for (const auto& list : {friends->GetFollowsList(), friends->GetFansList()})
        for (const auto& known : list)
            if (known->get_Name() == nameOrId) return known->get_ID();
    return nameOrId;
}

std::string LobbyConsole::GetUserName(const std::string& accountId) const {
    const auto profile = lobby->get_UmboFriend()->GetUserProfile(accountId);
    return profile ? profile->name : accountId;
}

void LobbyConsole::ShowUsers() {
    for (const auto& known : lobby->get_UmboFriend()->GetFollowsList())
        Show("you follow " + known->get_Name() + " (" + known->get_ID() + "), " +
             (known->get_IsOnline() ? "online" : "offline") + (known->get_isFriend() ? ", a friend" : ""));
    // A fan who is also followed is left out here, because the loop above has already listed them.
    for (const auto& fan : lobby->get_UmboFriend()->GetFansList())
        if (!fan->get_isFollow()) Show(fan->get_Name() + " (" + fan->get_ID() + ") follows you");
}

/// Shows which of the followed users have come online or gone offline.
void LobbyConsole::ShowOnlineChanges() {
    for (const auto& known : lobby->get_UmboFriend()->GetFollowsList()) {
        const bool isOnline = known->get_IsOnline();
        // Stores the new state and returns the old one. A user without an entry counts as offline,
        // so the first update prints those who are online and says nothing about the rest.
        if (std::exchange(wasOnline[known->get_ID()], isOnline) == isOnline) continue;
        Show(known->get_Name() + (isOnline ? " is online" : " is offline"));
    }
}

void LobbyConsole::ShowTeamIfChanged() {
    // The team is compared as finished text, such as "your team: Ann Bo", so an update that
    // changes neither the names nor their order prints nothing.
    std::string teamText = lobby->get_UmboTeam()->HasTeam() ? "your team:" : "you aren't in a team";
    for (const auto& teammate : lobby->get_UmboTeam()->GetTeammates()) teamText += " " + teammate->userProfile->name;
    if (teamText != team) Show(teamText);
    team = teamText;
}

void LobbyConsole::ShowConversation(const std::string& accountId) {
    // Cleared first, so that later channel information for the same account doesn't print the
    // conversation again.
    loadingConversation.clear();
    const auto conversation = lobby->get_UmboChat()->GetConversation(accountId);
    Show("talk with " + GetUserName(accountId) + ":");
    // Unsent messages are skipped here and follow together at the end, with their own label.
    for (const auto& message : conversation->GetMessageList())
        if (!message->isUnsent) Show("  " + message->senderName + ": " + GetTextWithoutMarkup(*message));
    ShowUnsentMessages(accountId);
    Show("end of talk");
    conversation->ClearUnreadMessageNum();
}

void LobbyConsole::ShowUnsentMessages(const std::string& accountId) {
    for (const auto& message : lobby->get_UmboChat()->GetConversation(accountId)->GetUnsentMessages())
        Show("  (unsent) " + message->content);
}

/// Shows which messages of the local user arrive in this conversation.
void LobbyConsole::ShowSentMessagesTo(const std::string& accountId) {
    const auto conversation = lobby->get_UmboChat()->GetConversation(accountId);
    // This method runs for every "say" and every login. Removing the old listener first keeps a
    // single one per conversation.
    conversation->RemoveNewMessageListener(this);
    conversation->AddNewMessageListener([this](const Conversation::MessagePtr& message) { ShowIfSent(*message); },
                                        this);
}

void LobbyConsole::ShowIfSent(const ChatMessageData& message) {
    // The insertion comes last, so only ids of the local user's delivered messages are recorded.
    // It fails for an id that is already in the set, which keeps a repeated message silent.
    if (message.fromPlayerId == lobby->GetMyAid() && !message.isUnsent && !message.msgId.empty() &&
        shownMessageIds.insert(message.msgId).second)
        Show("sent to " + GetUserName(message.toPlayerId) + ": " + message.content);
}

// Writes one line to the terminal. Replaces control characters, because messages of other users could contain commands
// for the terminal.
void LobbyConsole::Show(const std::string& line) {
    // The test for negative values keeps the bytes of UTF-8 letters where char is signed. A line
    // break inside a message becomes "?", so one event stays one line.
    for (char character : line) output << ((character >= 0 && character < ' ') || character == 0x7f ? '?' : character);
    output << std::endl;
}

}  // namespace brawl
