#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace google::protobuf {
class Message;
}

namespace brawl::Tovakit {

/// The numbers of the lobby's commands. Replies and notifications have the number of their command plus one.
enum PelLobbyCmdMethod : int32_t {
    sdk_init = 0,
    pellobby_math_sum = 3,
    pellobby_math_fibonacci = 5,
    pellobby_keepalive = 27,
    pellobby_login = 37,
    pellobby_logout = 99,
    pellobby_update_user = 39,
    pellobby_get_user = 41,
    pellobby_update_relation = 43,
    pellobby_online_status_change = 63,
    pellobby_get_paged_fans = 45,
    pellobby_get_paged_follows = 47,
    pellobby_query_user = 83,
    pellobby_recommend_user = 89,
    pellobby_on_update_relation = 91,
    pellobby_fuzzy_query_user = 93,
    pellobby_on_get_online_friend_count = 97,
    pellobby_get_all_follows = 101,
    pellobby_on_get_all_follows = 107,
    pellobby_chat_get_channel_list = 53,
    pellobby_chat_send_message = 55,
    pellobby_chat_read_message = 57,
    pellobby_chat_create_private_channel = 59,
    pellobby_chat_get_channel_info = 61,
    pellobby_team_create = 65,
    pellobby_team_invite = 67,
    pellobby_team_get_team = 69,
    pellobby_team_join_team = 71,
    pellobby_team_leave_team = 73,
    pellobby_team_ask_join = 75,
    pellobby_team_accept_join = 77,
    pellobby_team_on_invite = 79,
    pellobby_team_on_enquire = 81,
    pellobby_team_on_change = 85,
    pellobby_error = 1000,
};

/// The kind of problem that is reported to error handlers.
enum class PelLobbyCallbackStatus : int32_t {
    OK = 0,
    Unavailable = 1,
    InitFailed = 2,
    LoginErrorInitFailed = 3,
    ClientGRpcParamsError = 4,
    ServerError = 5,
    NeedReLogin = 6,
};

/// Error codes of the lobby server. 0 means success.
enum PelLobbyErrorCode : int32_t {
    ERR_AID_NOT_FOUND = 40001,
    ERR_ROOM_NOT_EXIST = 40002,
    ERR_NOT_AUTHORIZED = 40003,
    ERR_RMS = 40004,
    ERR_LOBBY_ROOM_EXISTS = 40005,
    ERR_NOT_IN_ROOM = 40006,
    ERR_STORAGE = 40007,
    ERR_LOBBY_ROOM = 40008,
    ERR_ALREADY_IN_ROOM = 40009,
    ERR_RECONNECT_FAIL = 40010,
    ERR_IDENTIFY = 40011,
    ERR_REGISTER = 40012,
    ERR_STREAM_REPLACED = 40013,
    ERR_VC = 40014,
    ERR_SAUTH = 40015,
    ERR_RELATION_UPDATE = 40016,
    ERR_CREATE_CHANNEL = 40017,
    ERR_SEND_CHANNEL_MESSAGE = 40018,
    ERR_READ_MESSAGE = 40019,
    ERR_CHANNEL_NOT_EXIST = 40020,
    ERR_TOKEN = 40021,
    ERR_USER_UPDATE = 40022,
    ERR_TEAM_JOIN = 40023,
    ERR_TEAMID_NOT_FOUND = 40024,
    ERR_TEAM_FULL = 40025,
    ERR_INVITE = 40026,
    ERR_ALREADY_IN_TEAM = 40027,
    ERR_NOT_IN_TEAM = 40028,
    ERR_ENQUIRE = 40029,
    ERR_CREATE_TEAM = 40030,
    ERR_ALREADY_IN_OTHER_TEAM = 40031,
    ERR_BAD_REQ = 40032,
    ERR_SERVER_MAINTAIN = 40033,
};

/// Describes a command: its number and name, and the messages for its request and its reply. If "push" is true, the
/// command is a notification: the server sends "reply" without a request.
struct PelLobbyCommand {
    PelLobbyCmdMethod method;
    const char* name;
    bool push;
    const google::protobuf::Message* request;
    const google::protobuf::Message* reply;
};

/// Returns all commands in the order of their declaration. sdk_init and pellobby_error have no messages.
std::span<const PelLobbyCommand> PelLobbyCommands();

/// Returns the command with this number, or null.
const PelLobbyCommand* FindPelLobbyCommand(int32_t commandNumber);

/// Returns the command's name for the log, or its number if there is no such command.
std::string PelLobbyCommandName(int32_t commandNumber);

/// Returns the line for the log about a request that is sent, or a reply that was received.
std::string PelLobbyTrafficLine(const char* arrow, int32_t commandNumber, int64_t rpcId);

std::string PelLobbyStatusName(PelLobbyCallbackStatus status);

}  // namespace brawl::Tovakit
