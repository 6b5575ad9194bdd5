/*
 * Offers the lobby commands as static functions with typed parameters, so that a caller needs no
 * message classes to send one. The client, the account and the server settings are static too, so
 * the whole process shares them. The command functions return nothing, not even an rpc id, so a
 * caller learns of results and failures through the delegates added here.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "game/lobby/messages/LobbyValue.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"

namespace brawl::Tovakit {

// A forward declaration is enough, because a std::shared_ptr member accepts an incomplete type.
// Code that creates or calls the client needs the full class.
class GRpcClient;

/// A simple lobby client that only sends single commands, without lists of friends, chats or teams. Set the account id
/// and token, and call Init first; earlier commands are ignored. Replies are passed to the delegates.
///
/// Only for external scripts and patches. The game uses UmboPelLobby.
class PelLobbyManager {
public:
    static std::string PELLOBBY_SERVER_URL;
    static std::string selfAid;
    static std::string selfToken;
    static bool useTLS;

    static void Init();
    static void OnPelLobbyInitFinish(int32_t code);
    static void StartPelLobbyLogin();
    // The parameters match those of a PelLobbyResponseDelegate, whose message can be null, so
    // check the payload before reading it.
    static void OnPelLobbyLogin(const google::protobuf::Message* payload, int64_t rpcId);
    static void UnInit();
    static void Update();

    static void PelLobbyServerMathSum(int32_t a, int32_t b);
    static void PelLobbyServerMathFibonacci(int32_t size);
    static void PelLobbyUpdateUser(const std::string& name, const std::string& icon, const std::string& nation,
                                   const std::string& intro, const LobbyArguments& config, const std::string& gender);
    static void PelLobbyGetUser(const std::string& accountId);
    static void PelLobbyUpdateRelation(const std::string& accountId, const std::string& target, int64_t ts,
                                       int32_t weight, bool remove);
    static void PelLobbyGetPagedFans(int32_t cursor, int32_t limit);
    static void PelLobbyGetPagedFollows(int32_t cursor, int32_t limit);
    static void PelLobbyQureyUser(const std::vector<std::string>& accountIds);
    static void PelLobbyRecommendUser();
    static void PelLobbyChatCreatePrivateChannel(const std::string& accountId, const std::vector<std::string>& targets);
    static void PelLobbyChatGetChannelInfo(const std::string& channelId, int64_t beforeTime);
    static void PelLobbyChatGetChannelList(int32_t cursor, int32_t limit);
    static void PelLobbyChatSendMessage(const std::string& channelId, const std::string& message, int64_t ts,
                                        int32_t messageType);
    static void PelLobbyChatReadMessage(const std::string& channelId);

    // Handlers are compared by function name and object, not by the callable. To remove one, pass
    // the same two values that were used to add it.
    static void AddPelLobbyResponseDelegate(PelLobbyCmdMethod command, const PelLobbyResponseDelegate& handler);
    static void RemovePelLobbyResponseDelegate(PelLobbyCmdMethod command, const PelLobbyResponseDelegate& handler);
    static void AddPelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);
    static void RemovePelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);

private:
    // The arguments have the form that PelLobbyPayLoad::ParseFrom turns into a request, where each
    // name must be a property of the message.
    static void Send(PelLobbyCmdMethod command, const LobbyArguments& arguments);

    static std::shared_ptr<GRpcClient> s_client;
};

}  // namespace brawl::Tovakit
