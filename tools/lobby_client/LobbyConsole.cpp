#include "tools/lobby_client/LobbyConsole.h"

#include <google/protobuf/message.h>

#include <algorithm>
#include <iostream>
#include <sstream>

#include "chat/chat.pb.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"
#include "relation/relation.pb.h"
#include "team/team.pb.h"

namespace brawl {

using Callback = UmboPelLobbyCallback;

namespace {

template <class Reply>
const Reply& As(const google::protobuf::Message& message) {
    return static_cast<const Reply&>(message);
}

/// What somebody else wrote, fit for one line of a terminal.
std::string Shown(std::string text) {
    for (char& letter : text)
        if ((letter >= 0 && letter < ' ') || letter == 0x7f) letter = '?';
    return text;
}

}  // namespace

LobbyConsole::LobbyConsole(std::ostream& output, bool verbose) : output(output), verbose(verbose) {
    SocialHost::Use(this);
    Listen();
}

void LobbyConsole::Start(const std::string& server, const std::string& aid, const std::string& token, bool useTLS) {
    me = aid;
    UmboPelLobby::Init("brawlweave");
    UmboPelLobby::Start(server, aid, token, "", 0, useTLS);
    UmboPelLobby::StartPelLobbyLogin();
}

void LobbyConsole::Listen() {
    Callback::AddLoginAction([this](const common::ClientInfo* info) {
        output << "logged in as " << (info ? info->name() : me) << std::endl;
        UmboPelLobby::PelLobbyGetAllFollows(10, nullptr);
    });
    Callback::AddReloginAction([this](bool hasLogin) {
        output << (hasLogin ? "connection lost, logging in again" : "no connection yet, trying again") << std::endl;
    });
    Callback::AddChatSendMessageAction([this](const chat::ChannelMessage* message) {
        if (message) Receive(*message);
    });
    Callback::AddPushUpdateRelationAction([this](const relation::C_ON_RELATION_UPDATE& update) {
        output << update.user().aid()
               << (update.changeinfo() == relation::FOLLOW ? " follows you" : " no longer follows you") << std::endl;
    });
    Callback::AddUserOnlineStatusChangeAction([this](const common::ClientInfo* user) {
        if (user) output << user->aid() << (user->is_online() ? " is online" : " is offline") << std::endl;
    });
    Callback::AddTeamInvitePushAction([this](const team::Invite* invite) {
        if (!invite) return;
        invitedTo = invite->teamid();
        inviteId = invite->inviteid();
        output << invite->fromaid() << " invites you into " << invitedTo << std::endl;
    });
    Callback::AddTeamJoinAction([this](const team::C_JOIN_TEAM& reply) {
        if (reply.errorcode() != 0)
            output << "not joined: " << reply.errorcode() << std::endl;
        else
            TakeTeam(reply.team());
    });
    Tovakit::PelLobbyResponseCallback::AddPelLobbyResponseDelegate(
        Tovakit::pellobby_logout,
        {"LobbyConsole.Logout", [this](const google::protobuf::Message*, int64_t) { loggedOut = true; }, this});
    Callback::AddTeamChangePushAction([this](const team::C_ON_TEAMCHANGE& change) { TakeTeam(change.team()); });
}

bool LobbyConsole::Do(const std::string& line) {
    std::istringstream words(line);
    std::string command, aid, text;
    words >> command >> aid;
    std::getline(words >> std::ws, text);
    if (command == "follow" || command == "unfollow") {
        Relate(aid, command == "unfollow");
    } else if (command == "say") {
        Say(aid, text);
    } else if (command == "talk") {
        ShowTalk(aid);
    } else if (command == "invite") {
        Invite(aid);
    } else if (command == "join") {
        UmboPelLobby::PelLobbyTeamJoinTeam(invitedTo, inviteId);
    } else if (command == "leave") {
        Leave();
    } else if (command == "quit") {
        for (const auto& [other, conversation] : conversations) ShowUnsent(other);
        UmboPelLobby::PelLobbyLogout();
        saysGoodbye = true;
        goodbyeUntil = Now() + std::chrono::seconds(5);
        return false;
    } else if (!command.empty()) {
        output << "commands: follow AID, unfollow AID, say AID TEXT, talk AID, invite AID, join, leave, quit"
               << std::endl;
    }
    return true;
}

bool LobbyConsole::Update() {
    UmboPelLobby::Update();
    return !saysGoodbye || (!loggedOut && Now() < goodbyeUntil);
}

void LobbyConsole::Log(const std::string& line) {
    if (verbose) std::cerr << line << std::endl;
}

void LobbyConsole::LogError(const std::string& line) { std::cerr << line << std::endl; }

void LobbyConsole::Relate(const std::string& aid, bool remove) {
    UmboPelLobby::PelLobbyUpdateRelation(aid, remove, [this, aid, remove](const google::protobuf::Message& message) {
        const int32_t problem = As<relation::C_RELATION_RESPONSE>(message).errorcode();
        if (problem != 0)
            output << "can't follow " << aid << ": " << problem << std::endl;
        else
            output << "you " << (remove ? "no longer follow " : "follow ") << aid << std::endl;
    });
}

void LobbyConsole::InChannel(const std::string& aid, const std::function<void()>& action) {
    if (!conversations[aid].channelId.empty()) return action();
    UmboPelLobby::PelLobbyChatCreatePrivateChannel(aid, [this, aid, action](const google::protobuf::Message& message) {
        const auto& reply = As<chat::C_CREATE_CHANNEL>(message);
        conversations[aid].channelId = reply.channelinfo().channelid();
        action();
    });
}

void LobbyConsole::Say(const std::string& aid, const std::string& text) {
    std::vector<Line>& lines = conversations[aid].lines;
    lines.push_back({text, ""});
    InChannel(aid, [this, aid, line = lines.size() - 1] { Send(aid, line); });
}

void LobbyConsole::Send(const std::string& aid, size_t line) {
    const Conversation& conversation = conversations[aid];
    UmboPelLobby::PelLobbyChatSendMessage(conversation.channelId, conversation.lines[line].text, common::MESSAGE_TEXT,
                                          [this, aid, line](const google::protobuf::Message& message) {
                                              const chat::ChannelMessage& sent =
                                                  As<chat::C_SEND_CHANNEL_MESSAGE>(message).message();
                                              conversations[aid].lines[line].messageId = sent.messageid();
                                              output << "sent to " << aid << ": " << sent.message() << std::endl;
                                          });
}

void LobbyConsole::Receive(const chat::ChannelMessage& message) {
    if (message.poster() == me || message.messagetype() != common::MESSAGE_TEXT) return;
    if (!shown.insert(message.messageid()).second) return;
    conversations[message.poster()].channelId = message.channelid();
    output << message.poster() << ": " << Shown(message.message()) << std::endl;
}

void LobbyConsole::ShowTalk(const std::string& aid) {
    InChannel(aid, [this, aid] {
        UmboPelLobby::PelLobbyChatGetChannelInfo(conversations[aid].channelId, 0,
                                                 [this, aid](const google::protobuf::Message& message) {
                                                     ShowHistory(aid, As<chat::C_CHANNEL_RESPONSE>(message));
                                                 });
    });
}

// A line whose answer was lost with the connection may have arrived: then the server's list has it.
void LobbyConsole::ShowHistory(const std::string& aid, const chat::C_CHANNEL_RESPONSE& history) {
    std::vector<Line>& lines = conversations[aid].lines;
    output << "talk with " << aid << ":" << std::endl;
    for (const chat::ChannelMessage& message : history.messages()) {
        if (message.messagetype() != common::MESSAGE_TEXT) continue;
        output << "  " << message.poster() << ": " << Shown(message.message()) << std::endl;
        const bool known =
            std::ranges::any_of(lines, [&](const Line& line) { return line.messageId == message.messageid(); });
        if (message.poster() != me || known) continue;
        const auto lost = std::ranges::find_if(
            lines, [&](const Line& line) { return line.messageId.empty() && line.text == message.message(); });
        if (lost != lines.end()) lost->messageId = message.messageid();
    }
    ShowUnsent(aid);
    output << "end of talk" << std::endl;
}

void LobbyConsole::ShowUnsent(const std::string& aid) {
    for (const Line& line : conversations[aid].lines)
        if (line.messageId.empty()) output << "  (unsent) " << line.text << std::endl;
}

void LobbyConsole::Invite(const std::string& aid) {
    if (teamId.empty()) {
        UmboPelLobby::PelLobbyTeamCreate([this, aid](const google::protobuf::Message& message) {
            TakeTeam(As<team::C_CREATE_TEAM>(message).team());
            if (!teamId.empty()) Invite(aid);
        });
        return;
    }
    UmboPelLobby::PelLobbyTeamInvite(teamId, aid, [this, aid](const google::protobuf::Message& message) {
        const int32_t problem = As<team::C_INVITE>(message).errorcode();
        if (problem != 0)
            output << "can't invite " << aid << ": " << problem << std::endl;
        else
            output << "invited " << aid << std::endl;
    });
}

void LobbyConsole::TakeTeam(const common::Team& team) {
    teamId = team.teamid();
    output << "team " << teamId << ":";
    for (const std::string& aid : team.members()) output << " " << aid;
    output << std::endl;
}

void LobbyConsole::Leave() {
    UmboPelLobby::PelLobbyTeamLeaveTeam(teamId, [this](const google::protobuf::Message&) {
        teamId.clear();
        output << "you left the team" << std::endl;
    });
}

}  // namespace brawl
