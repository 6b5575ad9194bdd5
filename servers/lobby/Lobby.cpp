/*
 * Checks who may use the lobby, runs the commands of clients and collects the messages that have
 * to be pushed to them. A command runs inside a database transaction: its payload is parsed,
 * `chat`, `teams` or `users` does the work, and the reply is serialized. These parts share
 * `state`, whose `pushes` list is emptied at the start of each entry point that returns pushes and
 * moved out at its end. Messages that an account missed wait until its client is ready for them,
 * which is judged by the commands it sends.
 */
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

// The type can't be deduced from the payload, so each caller names it. The command number alone
// decides how the bytes are read.
template <class Request>
Request Read(std::string_view payload) {
    Request request;
    LobbyMessage::Parse(request, payload);
    return request;
}

}  // namespace

// `chat`, `teams` and `users` are built from members listed before them. C++ initializes members
// in the order of their declaration in the class, so that order has to match this one.
Lobby::Lobby(const LobbySettings& settings)
    : accounts(settings.accounts),
      tokenVerifier(settings.issuer),
      state(settings.database),
      chat(state),
      teams(state, chat),
      users(settings, state, chat, teams) {}

// Unknown accounts and wrong tokens get the same error, so that nobody can find out which accounts exist.
void Lobby::CheckTokenAndAddUser(const std::string& accountId, const std::string& token) {
    for (const LobbyAccount& account : accounts) {
        if (account.aid != accountId) continue;
        // `sodium_memcmp` reads the same number of bytes from both tokens, so the lengths must be
        // equal first. Its duration doesn't depend on where the tokens differ. A mismatch only
        // ends the loop: `tokenVerifier` may still accept the token.
        if (account.token.size() != token.size() ||
            sodium_memcmp(account.token.data(), token.data(), token.size()) != 0)
            break;
        // A `validUntil` of 0 means that the token doesn't expire. The limit itself is already too
        // late: with 1700, a `Now()` of 1,699,999 passes and 1,700,000 is refused.
        if (account.validUntil != 0 && LobbyState::Now() / 1000 >= account.validUntil)
            throw LobbyRefusal(ERR_TOKEN, "the token has expired");
        return;
    }
    // The claim must name the same account, or a valid token of one account would open another.
    // Only accounts accepted in this way are added here; those from the settings have returned
    // above.
    if (const auto claim = tokenVerifier.Verify(token); claim && claim->aid == accountId)
        return users.AddUser(accountId, claim->name);
    throw LobbyRefusal(ERR_TOKEN, "unknown account or wrong token");
}

LobbyAnswer Lobby::ExecuteCommand(const std::string& accountId, int32_t command, std::string_view payload) {
    // A command that threw an exception never reached the `exchange` below, so its pushes may
    // still be here. They must not go out with this answer.
    state.pushes.clear();
    LobbyDatabase::Transaction transaction(state.database);
    LobbyAnswer answer;
    try {
        chat.MarkMessagesDelivered(accountId);
        answer.payload = DispatchCommand(accountId, command, payload);
        // This runs after the command, which may have changed teams, and before the commit, so a
        // failure here also prevents the commit.
        for (const std::string& member : teams.TakeUsersWithChangedTeam()) users.SendProfileToFollowers(member);
        SendMissedMessagesIfClientIsReady(accountId, command);
    } catch (const std::invalid_argument& damaged) {
        // This applies to every `std::invalid_argument` from the block above, not only to those
        // from parsing. The commit is skipped, as for any other exception.
        throw LobbyRefusal(ERR_BAD_REQ, damaged.what());
    }
    transaction.Commit();
    // New messages are delivered only after the commit, so that nobody receives a message from a
    // command that failed. It also has to happen before `pushes` is moved into the answer.
    chat.DeliverNewMessages();
    answer.pushes = std::exchange(state.pushes, {});
    return answer;
}

std::string Lobby::DispatchCommand(const std::string& callerId, int32_t command, std::string_view payload) {
    auto bytes = [](const google::protobuf::Message& reply) { return reply.SerializeAsString(); };
    switch (command) {
        case pellobby_math_sum: {
            const auto request = Read<v2::S_SUM>(payload);
            v2::C_SUM reply;
            // The sum is computed in 64 bits because signed overflow in 32 bits is undefined. The
            // cast then wraps: 2,147,483,647 + 1 gives -2,147,483,648.
            reply.set_r(static_cast<int32_t>(int64_t{request.a()} + request.b()));
            return bytes(reply);
        }
        case pellobby_math_fibonacci: {
            const auto request = Read<v2::S_Fibonacci>(payload);
            // The 46th number, 1,836,311,903, is the last that fits into the 32-bit result; the
            // 47th would be 2,971,215,073.
            if (request.size() < 0 || request.size() > 46) throw LobbyRefusal(ERR_BAD_REQ, "size must be 0 to 46");
            int64_t number = 0, next = 1;
            // The sum is computed before `exchange` replaces `next`, so each step turns the pair
            // (a, b) into (b, a + b). For size 5, `number` becomes 1, 1, 2, 3 and 5. Size 0 skips
            // the loop and gives 0.
            for (int i = 0; i < request.size(); ++i) number = std::exchange(next, number + next);
            v2::C_Fibonacci reply;
            reply.set_size(request.size());
            reply.set_res(static_cast<int32_t>(number));
            return bytes(reply);
        }
        case pellobby_keepalive: return bytes(gate::C_KEEPALIVE());
        case pellobby_login: return bytes(users.Login(callerId));
        // Nothing changes here on a logout. `SendMissedMessagesIfClientIsReady` also returns early
        // for this command, so it doesn't start the delivery of messages.
        case pellobby_logout: return bytes(user::C_LOGOUT_RESPONSE());
        case pellobby_update_user:
            return bytes(users.UpdateProfile(callerId, Read<user::S_UPDATE_PROFILE_REQUEST>(payload)));
        case pellobby_get_user: return bytes(users.GetUser(callerId, Read<user::S_GET_USER_REQUEST>(payload)));
        case pellobby_query_user: return bytes(users.QueryUsers(callerId, Read<user::S_QUERY_USER>(payload)));
        case pellobby_recommend_user:
            return bytes(users.RecommendUsers(callerId, Read<user::S_RECOMMEND_USER>(payload)));
        case pellobby_fuzzy_query_user:
            return bytes(users.SearchUsers(callerId, Read<user::S_FUZZY_QUERY_USER>(payload)));

        case pellobby_update_relation:
            return bytes(users.UpdateRelation(callerId, Read<relation::S_RELATION_REQUEST>(payload)));
        case pellobby_get_paged_fans:
            return bytes(users.GetFans(callerId, Read<relation::S_GET_FANS_REQUEST>(payload)));
        case pellobby_get_paged_follows:
            return bytes(users.GetFollows(callerId, Read<relation::S_GET_FOLLOW_REQUEST>(payload)));
        case pellobby_get_all_follows:
            return bytes(users.GetAllFollows(callerId, Read<relation::S_GET_ALL_FOLLOW>(payload)));

        case pellobby_chat_create_private_channel:
            return bytes(chat.CreateChannel(callerId, Read<chat::S_CREATE_CHANNEL>(payload)));
        case pellobby_chat_get_channel_info:
            return bytes(chat.GetChannel(callerId, Read<chat::S_CHANNEL_REQUEST>(payload)));
        case pellobby_chat_get_channel_list:
            return bytes(chat.ListChannels(callerId, Read<chat::S_CHANNEL_LIST>(payload)));
        case pellobby_chat_send_message:
            return bytes(chat.SendMessage(callerId, Read<chat::S_SEND_CHANNEL_MESSAGE>(payload)));
        case pellobby_chat_read_message:
            return bytes(chat.MarkMessagesRead(callerId, Read<chat::S_READ_MESSAGE>(payload)));

        case pellobby_team_create: return bytes(teams.CreateTeam(callerId, Read<team::S_CREATE_TEAM>(payload)));
        case pellobby_team_invite: return bytes(teams.Invite(callerId, Read<team::S_INVITE>(payload)));
        case pellobby_team_get_team: return bytes(teams.GetTeam(callerId, Read<team::S_GET_TEAM>(payload)));
        case pellobby_team_join_team: return bytes(teams.JoinTeam(callerId, Read<team::S_JOIN_TEAM>(payload)));
        case pellobby_team_leave_team: return bytes(teams.LeaveTeam(callerId, Read<team::S_LEAVE_TEAM>(payload)));
        case pellobby_team_ask_join: return bytes(teams.AskJoin(callerId, Read<team::S_ASK_JOIN>(payload)));
        case pellobby_team_accept_join: return bytes(teams.AcceptJoin(callerId, Read<team::S_ACCEPT_JOIN>(payload)));
        default: throw LobbyRefusal(ERR_BAD_REQ, "unknown command");
    }
}

// Sends an account the messages that it has missed while it was disconnected: changed profiles, the state of its team,
// and chat messages.
//
// A client that only reconnects gets these messages after its first request. A client that logs in must load its lists
// of users first. Otherwise, it would have to request the profile of each sender. So it gets the messages after its
// first request that isn't a keep-alive and isn't about its team or its followers.
void Lobby::SendMissedMessagesIfClientIsReady(const std::string& accountId, int32_t lastCommand) {
    // Delivery may still be running from before this login. Unless it is stopped, the check below
    // would return for each later command, and the client would never get its missed messages.
    if (lastCommand == pellobby_login) {
        newLogins.insert(accountId);
        chat.StopMessageDelivery(accountId);
    }
    if (lastCommand == pellobby_logout || !state.online.contains(accountId) ||
        chat.HasMessageDeliveryStarted(accountId))
        return;
    const bool isNewLogin = newLogins.contains(accountId);
    // For example, after a login, a keep-alive and a request for the team all return here, and the
    // next request for a user passes. The account stays in `newLogins` until then.
    if (isNewLogin && (lastCommand == pellobby_login || lastCommand == pellobby_keepalive ||
                       lastCommand == pellobby_team_get_team || lastCommand == pellobby_get_paged_fans))
        return;
    newLogins.erase(accountId);
    // A client that has just logged in loads the profiles itself, so only one that reconnects
    // needs them.
    if (!isNewLogin) users.SendFollowedProfiles(accountId);
    teams.SendTeamState(accountId);
    chat.StartMessageDelivery(accountId, isNewLogin);
}

// Stopping the delivery lets `SendMissedMessagesIfClientIsReady` start it again after one of the
// next commands. `newLogins` stays as it is, because a connection alone isn't a login.
std::vector<LobbyPush> Lobby::SetOnline(const std::string& accountId) {
    state.pushes.clear();
    users.SetOnline(accountId);
    chat.StopMessageDelivery(accountId);
    return std::exchange(state.pushes, {});
}

// Returns the pushes that result when the account goes offline. Delivery has to be started again
// after the account returns.
std::vector<LobbyPush> Lobby::SetOffline(const std::string& accountId) {
    state.pushes.clear();
    chat.StopMessageDelivery(accountId);
    users.SetOffline(accountId);
    return std::exchange(state.pushes, {});
}

// Passes the report on to `chat` and returns the pushes that this causes. Unlike `ExecuteCommand`,
// it opens no transaction here.
std::vector<LobbyPush> Lobby::OnChatMessageSent(const std::string& accountId, int64_t messageNumber) {
    state.pushes.clear();
    chat.OnChatMessageSent(accountId, messageNumber);
    return std::exchange(state.pushes, {});
}

}  // namespace brawl
