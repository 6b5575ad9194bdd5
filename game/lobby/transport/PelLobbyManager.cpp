/*
 * Gives the game one shared lobby client and a function for each request it can send. Init creates
 * the client from the static settings, StartPelLobbyLogin then sends the login, and Update must
 * run once per frame so that responses reach their handlers. The request functions pack their
 * parameters under the field names of the request and pass them to Send. Handlers are kept by
 * PelLobbyResponseCallback, not here.
 */
#include "game/lobby/transport/PelLobbyManager.h"

#include <google/protobuf/message.h>

#include "game/lobby/SocialHost.h"
#include "game/lobby/messages/LobbyMessage.h"
#include "game/lobby/transport/GRpcClient.h"

namespace brawl::Tovakit {

std::string PelLobbyManager::PELLOBBY_SERVER_URL = "127.0.0.1:5011";
std::string PelLobbyManager::selfAid;
std::string PelLobbyManager::selfToken;
bool PelLobbyManager::useTLS = false;
// Null until the first Init. UnInit closes the client but leaves the pointer set, so a non-null
// pointer doesn't mean that the connection is open.
std::shared_ptr<GRpcClient> PelLobbyManager::s_client;

void PelLobbyManager::Init() {
    // Closes the connection of an earlier client before the pointer to it is replaced. On the
    // first call there is none, and this does nothing.
    UnInit();
    s_client = std::make_shared<GRpcClient>();
    // The settings are read at this moment. A later change of the URL or of useTLS has no effect
    // until the next Init.
    s_client->Init(PELLOBBY_SERVER_URL, selfAid, 0, selfToken, "", useTLS);
    OnPelLobbyInitFinish(0);
    AddPelLobbyResponseDelegate(
        pellobby_login, {"PelLobbyManager.OnPelLobbyLogin", [](const google::protobuf::Message* payload,
                                                               int64_t rpcId) { OnPelLobbyLogin(payload, rpcId); }});
}

void PelLobbyManager::OnPelLobbyInitFinish(int32_t code) {
    // Init isn't the reply to a request, so there is no payload and the rpc id is -1. Handlers of
    // sdk_init must not dereference the payload.
    PelLobbyResponseCallback::ResponseCallback(sdk_init, nullptr, -1);
}

void PelLobbyManager::StartPelLobbyLogin() { Send(pellobby_login, {}); }

// The payload is dereferenced without a check, so this handler fits only commands that have a
// reply message.
void PelLobbyManager::OnPelLobbyLogin(const google::protobuf::Message* payload, int64_t rpcId) {
    SocialHost::GetCurrent().Log("OnPelLobbyLogin Success " + LobbyMessage::ToJson(*payload));
}

void PelLobbyManager::UnInit() {
    if (s_client) s_client->UnInit();
}

void PelLobbyManager::Update() {
    // The local copy keeps the client alive while a handler replaces it by calling Init.
    if (const auto client = s_client) client->Update();
}

// Before the first Init, the command is dropped without an error. The rpc id is discarded, and
// with it the -1 for arguments that don't fit, so callers learn of that only through the error
// handlers.
void PelLobbyManager::Send(PelLobbyCmdMethod command, const LobbyArguments& arguments) {
    if (s_client) s_client->CallRpcStreamMethod(command, arguments);
}

void PelLobbyManager::PelLobbyServerMathSum(int32_t a, int32_t b) { Send(pellobby_math_sum, {{"A", a}, {"B", b}}); }

void PelLobbyManager::PelLobbyServerMathFibonacci(int32_t size) { Send(pellobby_math_fibonacci, {{"Size", size}}); }

// The config is itself a set of named arguments and is nested under "Config" as one value.
void PelLobbyManager::PelLobbyUpdateUser(const std::string& name, const std::string& icon, const std::string& nation,
                                         const std::string& intro, const LobbyArguments& config,
                                         const std::string& gender) {
    Send(pellobby_update_user, {{"Name", name},
                                {"Icon", icon},
                                {"NationalArea", nation},
                                {"Intro", intro},
                                {"Config", config},
                                {"Gender", gender}});
}

void PelLobbyManager::PelLobbyGetUser(const std::string& accountId) { Send(pellobby_get_user, {{"Aid", accountId}}); }

// The account comes from the caller here, while the functions for paged lists use selfAid. The
// parameter remove is sent as "Delete", a name that C++ reserves in lower case.
void PelLobbyManager::PelLobbyUpdateRelation(const std::string& accountId, const std::string& target, int64_t ts,
                                             int32_t weight, bool remove) {
    Send(pellobby_update_relation,
         {{"Aid", accountId}, {"Target", target}, {"Ts", ts}, {"Weight", weight}, {"Delete", remove}});
}

// selfAid is read at each call, so it must be set before. After it changes, the next request
// already names the new account.
void PelLobbyManager::PelLobbyGetPagedFans(int32_t cursor, int32_t limit) {
    Send(pellobby_get_paged_fans, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

void PelLobbyManager::PelLobbyGetPagedFollows(int32_t cursor, int32_t limit) {
    Send(pellobby_get_paged_follows, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

// Each id becomes one element of the list, in the same order and with duplicates kept. An empty
// vector still sends a request, with an empty list.
void PelLobbyManager::PelLobbyQureyUser(const std::vector<std::string>& accountIds) {
    Send(pellobby_query_user, {{"Aids", LobbyList(accountIds.begin(), accountIds.end())}});
}

void PelLobbyManager::PelLobbyRecommendUser() { Send(pellobby_recommend_user, {}); }

void PelLobbyManager::PelLobbyChatCreatePrivateChannel(const std::string& accountId,
                                                       const std::vector<std::string>& targets) {
    Send(pellobby_chat_create_private_channel,
         {{"Aid", accountId}, {"Targets", LobbyList(targets.begin(), targets.end())}});
}

void PelLobbyManager::PelLobbyChatGetChannelInfo(const std::string& channelId, int64_t beforeTime) {
    Send(pellobby_chat_get_channel_info, {{"Aid", selfAid}, {"ChannelId", channelId}, {"BeforeTime", beforeTime}});
}

void PelLobbyManager::PelLobbyChatGetChannelList(int32_t cursor, int32_t limit) {
    Send(pellobby_chat_get_channel_list, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

void PelLobbyManager::PelLobbyChatSendMessage(const std::string& channelId, const std::string& message, int64_t ts,
                                              int32_t messageType) {
    Send(pellobby_chat_send_message,
         {{"Aid", selfAid}, {"ChannelId", channelId}, {"Message", message}, {"Ts", ts}, {"MessageType", messageType}});
}

// No message id or time is sent, so the request names only the account and the channel.
void PelLobbyManager::PelLobbyChatReadMessage(const std::string& channelId) {
    Send(pellobby_chat_read_message, {{"Aid", selfAid}, {"ChannelId", channelId}});
}

// This doesn't touch s_client, so handlers can be added before Init. A handler for sdk_init has to
// be, because Init itself reports that command.
void PelLobbyManager::AddPelLobbyResponseDelegate(PelLobbyCmdMethod command, const PelLobbyResponseDelegate& handler) {
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(command, handler);
}

void PelLobbyManager::RemovePelLobbyResponseDelegate(PelLobbyCmdMethod command,
                                                     const PelLobbyResponseDelegate& handler) {
    PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(command, handler);
}

void PelLobbyManager::AddPelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler) {
    PelLobbyResponseCallback::AddPelLobbyErrorDelegate(handler);
}

void PelLobbyManager::RemovePelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler) {
    PelLobbyResponseCallback::RemovePelLobbyErrorDelegate(handler);
}

}  // namespace brawl::Tovakit
