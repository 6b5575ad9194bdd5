#include "servers/lobby/Lobby.h"

#include <sodium.h>

#include <stdexcept>
#include <utility>

#include "game/lobby/messages/LobbyMessage.h"
#include "gate/gate.pb.h"
#include "v2/math.pb.h"

namespace brawl {

using namespace Tovakit;

namespace {

template <class Request>
Request Read(std::string_view payload) {
    Request request;
    LobbyMessage::Parse(request, payload);
    return request;
}

}  // namespace

Lobby::Lobby(const LobbySettings& settings)
    : accounts(settings.accounts),
      tokenVerifier(settings.issuer),
      state(settings.database),
      chat(state),
      teams(state, chat),
      users(settings, state, chat, teams) {}

// Unknown accounts and wrong tokens get the same error, so that nobody can find out which accounts exist.
void Lobby::CheckToken(const std::string& aid, const std::string& token) {
    for (const LobbyAccount& account : accounts) {
        if (account.aid != aid) continue;
        if (account.token.size() != token.size() ||
            sodium_memcmp(account.token.data(), token.data(), token.size()) != 0)
            break;
        if (account.validUntil != 0 && LobbyState::Now() / 1000 >= account.validUntil)
            throw LobbyRefusal(ERR_TOKEN, "the token has expired");
        return;
    }
    if (const auto claim = tokenVerifier.Verify(token); claim && claim->aid == aid)
        return users.AddUser(aid, claim->name);
    throw LobbyRefusal(ERR_TOKEN, "unknown account or wrong token");
}

LobbyAnswer Lobby::HandleRequest(const std::string& aid, int32_t command, std::string_view payload) {
    state.pushes.clear();
    LobbyDatabase::Transaction transaction(state.database);
    LobbyAnswer answer;
    try {
        chat.ConfirmDelivery(aid);
        answer.payload = Dispatch(aid, command, payload);
        for (const std::string& member : teams.TakeUsersWithChangedTeam()) users.NotifyFollowers(member);
        SendMissedChanges(aid, command);
    } catch (const std::invalid_argument& damaged) {
        throw LobbyRefusal(ERR_BAD_REQ, damaged.what());
    }
    transaction.Commit();
    chat.DeliverMessages();
    answer.pushes = std::exchange(state.pushes, {});
    return answer;
}

std::string Lobby::Dispatch(const std::string& caller, int32_t command, std::string_view payload) {
    auto bytes = [](const google::protobuf::Message& reply) { return reply.SerializeAsString(); };
    switch (command) {
        case pellobby_math_sum: {
            const auto request = Read<v2::S_SUM>(payload);
            v2::C_SUM reply;
            reply.set_r(static_cast<int32_t>(int64_t{request.a()} + request.b()));
            return bytes(reply);
        }
        case pellobby_math_fibonacci: {
            const auto request = Read<v2::S_Fibonacci>(payload);
            if (request.size() < 0 || request.size() > 46) throw LobbyRefusal(ERR_BAD_REQ, "size must be 0 to 46");
            int64_t number = 0, next = 1;
            for (int i = 0; i < request.size(); ++i) number = std::exchange(next, number + next);
            v2::C_Fibonacci reply;
            reply.set_size(request.size());
            reply.set_res(static_cast<int32_t>(number));
            return bytes(reply);
        }
        case pellobby_keepalive: return bytes(gate::C_KEEPALIVE());
        case pellobby_login: return bytes(users.Login(caller));
        case pellobby_logout: return bytes(user::C_LOGOUT_RESPONSE());
        case pellobby_update_user:
            return bytes(users.UpdateProfile(caller, Read<user::S_UPDATE_PROFILE_REQUEST>(payload)));
        case pellobby_get_user: return bytes(users.GetUser(caller, Read<user::S_GET_USER_REQUEST>(payload)));
        case pellobby_query_user: return bytes(users.QueryUsers(caller, Read<user::S_QUERY_USER>(payload)));
        case pellobby_recommend_user: return bytes(users.RecommendUsers(caller, Read<user::S_RECOMMEND_USER>(payload)));
        case pellobby_fuzzy_query_user:
            return bytes(users.SearchUsers(caller, Read<user::S_FUZZY_QUERY_USER>(payload)));

        case pellobby_update_relation:
            return bytes(users.UpdateRelation(caller, Read<relation::S_RELATION_REQUEST>(payload)));
        case pellobby_get_paged_fans: return bytes(users.GetFans(caller, Read<relation::S_GET_FANS_REQUEST>(payload)));
        case pellobby_get_paged_follows:
            return bytes(users.GetFollows(caller, Read<relation::S_GET_FOLLOW_REQUEST>(payload)));
        case pellobby_get_all_follows:
            return bytes(users.GetAllFollows(caller, Read<relation::S_GET_ALL_FOLLOW>(payload)));

        case pellobby_chat_create_private_channel:
            return bytes(chat.CreateChannel(caller, Read<chat::S_CREATE_CHANNEL>(payload)));
        case pellobby_chat_get_channel_info:
            return bytes(chat.GetChannel(caller, Read<chat::S_CHANNEL_REQUEST>(payload)));
        case pellobby_chat_get_channel_list:
            return bytes(chat.ListChannels(caller, Read<chat::S_CHANNEL_LIST>(payload)));
        case pellobby_chat_send_message:
            return bytes(chat.SendMessage(caller, Read<chat::S_SEND_CHANNEL_MESSAGE>(payload)));
        case pellobby_chat_read_message:
            return bytes(chat.MarkMessagesRead(caller, Read<chat::S_READ_MESSAGE>(payload)));

        case pellobby_team_create: return bytes(teams.CreateTeam(caller, Read<team::S_CREATE_TEAM>(payload)));
        case pellobby_team_invite: return bytes(teams.Invite(caller, Read<team::S_INVITE>(payload)));
        case pellobby_team_get_team: return bytes(teams.GetTeam(caller, Read<team::S_GET_TEAM>(payload)));
        case pellobby_team_join_team: return bytes(teams.JoinTeam(caller, Read<team::S_JOIN_TEAM>(payload)));
        case pellobby_team_leave_team: return bytes(teams.LeaveTeam(caller, Read<team::S_LEAVE_TEAM>(payload)));
        case pellobby_team_ask_join: return bytes(teams.AskJoin(caller, Read<team::S_ASK_JOIN>(payload)));
        case pellobby_team_accept_join: return bytes(teams.AcceptJoin(caller, Read<team::S_ACCEPT_JOIN>(payload)));
        default: throw LobbyRefusal(ERR_BAD_REQ, "unknown command");
    }
}

// Sends an account what may have changed while it was disconnected. A client that only reconnects gets this at once. A
// client that logs in has empty lists and would ignore messages about unknown users. It gets this after it has loaded
// its team and its followers, with the answer to the next request.
void Lobby::SendMissedChanges(const std::string& aid, int32_t command) {
    if (command == pellobby_login) {
        newLogins.insert(aid);
        chat.StopDelivery(aid);
    }
    if (command == pellobby_logout || !state.online.contains(aid) || chat.IsReceiving(aid)) return;
    const bool isNewLogin = newLogins.contains(aid);
    if (isNewLogin && (command == pellobby_login || command == pellobby_keepalive ||
                       command == pellobby_team_get_team || command == pellobby_get_paged_fans))
        return;
    newLogins.erase(aid);
    if (!isNewLogin) users.SendFollowedProfiles(aid);
    teams.SendTeamState(aid);
    chat.StartDelivery(aid, isNewLogin);
}

std::vector<LobbyPush> Lobby::SetOnline(const std::string& aid) {
    state.pushes.clear();
    users.SetOnline(aid);
    chat.StopDelivery(aid);
    return std::exchange(state.pushes, {});
}

std::vector<LobbyPush> Lobby::SetOffline(const std::string& aid) {
    state.pushes.clear();
    chat.StopDelivery(aid);
    users.SetOffline(aid);
    return std::exchange(state.pushes, {});
}

std::vector<LobbyPush> Lobby::OnChatMessageSent(const std::string& aid, int64_t chatMessage) {
    state.pushes.clear();
    chat.OnChatMessageSent(aid, chatMessage);
    return std::exchange(state.pushes, {});
}

}  // namespace brawl
