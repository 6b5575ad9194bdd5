/*
 * Builds the table that links each lobby command's number to its name and its protobuf messages,
 * and answers lookups in it. The table is built once, on the first call of PelLobbyCommands, and
 * doesn't change afterwards. FindPelLobbyCommand searches it, and the functions for command names
 * and log lines rest on that search, with the bare number as the fallback. Status names come from
 * a separate array that is indexed by the enum's value.
 */
#include "game/lobby/transport/PelLobbyCommands.h"

#include <iterator>
#include <vector>

#include "chat/chat.pb.h"
#include "gate/gate.pb.h"
#include "relation/relation.pb.h"
#include "team/team.pb.h"
#include "user/user.pb.h"
#include "v2/math.pb.h"

namespace brawl::Tovakit {

namespace {

// Both messages are the generated default instances, which protobuf owns and shares. The entry
// only points to them, so use them as prototypes and never change or delete them. The name is
// stored as a pointer too, so pass a string literal.
template <class Request, class Reply>
PelLobbyCommand MakeCommand(PelLobbyCmdMethod commandNumber, const char* name) {
    return {commandNumber, name, false, &Request::default_instance(), &Reply::default_instance()};
}

// A notification also gets a request type, so its request pointer isn't null. Test the push flag,
// not the pointer, to tell the two kinds apart.
template <class Request, class Reply>
PelLobbyCommand MakePush(PelLobbyCmdMethod commandNumber, const char* name) {
    return {commandNumber, name, true, &Request::default_instance(), &Reply::default_instance()};
}

std::vector<PelLobbyCommand> MakeCommands() {
    using namespace user;
    using namespace relation;
    using namespace chat;
    using namespace team;
    // Use each number once, because the search returns the first match and a later duplicate would
    // be hidden. The request type comes before the reply type; swapped types would still compile,
    // since both are stored as Message pointers.
    return {
        {sdk_init, "sdk_init", false, nullptr, nullptr},
        MakeCommand<v2::S_SUM, v2::C_SUM>(pellobby_math_sum, "pellobby_math_sum"),
        MakeCommand<v2::S_Fibonacci, v2::C_Fibonacci>(pellobby_math_fibonacci, "pellobby_math_fibonacci"),
        MakeCommand<gate::S_KEEPALIVE, gate::C_KEEPALIVE>(pellobby_keepalive, "pellobby_keepalive"),
        MakeCommand<S_LOGIN_REQUEST, C_LOGIN_RESPONSE>(pellobby_login, "pellobby_login"),
        MakeCommand<S_LOGOUT_REQUEST, C_LOGOUT_RESPONSE>(pellobby_logout, "pellobby_logout"),
        MakeCommand<S_UPDATE_PROFILE_REQUEST, C_UPDATE_PROFILE_RESPONSE>(pellobby_update_user, "pellobby_update_user"),
        MakeCommand<S_GET_USER_REQUEST, C_GET_USER_RESPONSE>(pellobby_get_user, "pellobby_get_user"),
        MakeCommand<S_RELATION_REQUEST, C_RELATION_RESPONSE>(pellobby_update_relation, "pellobby_update_relation"),
        MakePush<S_ONLINE_STATUS, C_ONLINE_STATUS>(pellobby_online_status_change, "pellobby_online_status_change"),
        MakeCommand<S_GET_FANS_REQUEST, C_GET_FANS_RESPONSE>(pellobby_get_paged_fans, "pellobby_get_paged_fans"),
        MakeCommand<S_GET_FOLLOW_REQUEST, C_GET_FOLLOW_RESPONSE>(pellobby_get_paged_follows,
                                                                 "pellobby_get_paged_follows"),
        MakeCommand<S_QUERY_USER, C_QUERY_USER>(pellobby_query_user, "pellobby_query_user"),
        MakeCommand<S_RECOMMEND_USER, C_RECOMMEND_USER>(pellobby_recommend_user, "pellobby_recommend_user"),
        MakePush<S_ON_RELATION_UPDATE, C_ON_RELATION_UPDATE>(pellobby_on_update_relation,
                                                             "pellobby_on_update_relation"),
        MakeCommand<S_FUZZY_QUERY_USER, C_FUZZY_QUERY_USER>(pellobby_fuzzy_query_user, "pellobby_fuzzy_query_user"),
        MakePush<S_GET_ONLINE_FRIEND_COUNT, C_GET_ONLINE_FRIEND_COUNT>(pellobby_on_get_online_friend_count,
                                                                       "pellobby_on_get_online_friend_count"),
        MakeCommand<S_GET_ALL_FOLLOW, C_GET_ALL_FOLLOW>(pellobby_get_all_follows, "pellobby_get_all_follows"),
        MakePush<S_GET_ALL_FOLLOW_BATCH, C_GET_ALL_FOLLOW_BATCH>(pellobby_on_get_all_follows,
                                                                 "pellobby_on_get_all_follows"),
        MakeCommand<S_CHANNEL_LIST, C_CHANNEL_LIST>(pellobby_chat_get_channel_list, "pellobby_chat_get_channel_list"),
        MakeCommand<S_SEND_CHANNEL_MESSAGE, C_SEND_CHANNEL_MESSAGE>(pellobby_chat_send_message,
                                                                    "pellobby_chat_send_message"),
        MakeCommand<S_READ_MESSAGE, C_READ_MESSAGE>(pellobby_chat_read_message, "pellobby_chat_read_message"),
        MakeCommand<S_CREATE_CHANNEL, C_CREATE_CHANNEL>(pellobby_chat_create_private_channel,
                                                        "pellobby_chat_create_private_channel"),
        MakeCommand<S_CHANNEL_REQUEST, C_CHANNEL_RESPONSE>(pellobby_chat_get_channel_info,
                                                           "pellobby_chat_get_channel_info"),
        MakeCommand<S_CREATE_TEAM, C_CREATE_TEAM>(pellobby_team_create, "pellobby_team_create"),
        MakeCommand<S_INVITE, C_INVITE>(pellobby_team_invite, "pellobby_team_invite"),
        MakeCommand<S_GET_TEAM, C_GET_TEAM>(pellobby_team_get_team, "pellobby_team_get_team"),
        MakeCommand<S_JOIN_TEAM, C_JOIN_TEAM>(pellobby_team_join_team, "pellobby_team_join_team"),
        MakeCommand<S_LEAVE_TEAM, C_LEAVE_TEAM>(pellobby_team_leave_team, "pellobby_team_leave_team"),
        MakeCommand<S_ASK_JOIN, C_ASK_JOIN>(pellobby_team_ask_join, "pellobby_team_ask_join"),
        MakeCommand<S_ACCEPT_JOIN, C_ACCEPT_JOIN>(pellobby_team_accept_join, "pellobby_team_accept_join"),
        MakePush<S_ON_INVITE, C_ON_INVITE>(pellobby_team_on_invite, "pellobby_team_on_invite"),
        MakePush<S_ON_ENQUIRE, C_ON_ENQUIRE>(pellobby_team_on_enquire, "pellobby_team_on_enquire"),
        MakePush<S_ON_TEAMCHANGE, C_ON_TEAMCHANGE>(pellobby_team_on_change, "pellobby_team_on_change"),
        {pellobby_error, "pellobby_error", false, nullptr, nullptr},
    };
}

}  // namespace

std::span<const PelLobbyCommand> PelLobbyCommands() {
    // A local static is initialized once, even if several threads arrive together, and lives until
    // the program exits. So the returned span and pointers to its entries stay valid after the
    // call.
    static const std::vector<PelLobbyCommand> commands = MakeCommands();
    return commands;
}

// Only the exact number matches. A reply's number must first be reduced by one: 37 finds
// pellobby_login, but 38 finds nothing.
const PelLobbyCommand* FindPelLobbyCommand(int32_t commandNumber) {
    for (const PelLobbyCommand& command : PelLobbyCommands())
        if (command.method == commandNumber) return &command;
    return nullptr;
}

std::string PelLobbyCommandName(int32_t commandNumber) {
    const PelLobbyCommand* command = FindPelLobbyCommand(commandNumber);
    return command ? command->name : std::to_string(commandNumber);
}

// The arrow is put directly in front, so it must bring its own space, and it must not be null.
// With "> ", 37 and 12, the result is "> PelLobbyCmdMethod=pellobby_login, rpcid=12".
std::string PelLobbyTrafficLine(const char* arrow, int32_t commandNumber, int64_t rpcId) {
    std::string line;
    // The fixed text has 26 characters, the longest name 36, and an int64_t at most 20. That makes
    // 82 plus the arrow, so a short arrow needs no second allocation.
    line.reserve(100);
    line += arrow;
    line += "PelLobbyCmdMethod=";
    if (const PelLobbyCommand* command = FindPelLobbyCommand(commandNumber))
        line += command->name;
    else
        line += std::to_string(commandNumber);
    line += ", rpcid=";
    line += std::to_string(rpcId);
    return line;
}

std::string PelLobbyStatusName(PelLobbyCallbackStatus status) {
    // The order must follow the values of PelLobbyCallbackStatus, from OK at 0 to NeedReLogin at
    // 6.
    static constexpr const char* kNames[] = {
        "OK",          "Unavailable", "InitFailed", "LoginErrorInitFailed", "ClientGRpcParamsError",
        "ServerError", "NeedReLogin"};
    const auto number = static_cast<size_t>(status);
    // A negative status becomes a huge number in the cast, so this one comparison catches values
    // on both sides of the array. For example, 7 gives "7".
    return number < std::size(kNames) ? kNames[number] : std::to_string(number);
}

}  // namespace brawl::Tovakit
