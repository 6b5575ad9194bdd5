#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "game/lobby/transport/PelLobbyCommands.h"

namespace brawl::Tovakit {

/// A handler that can be found again: two are the same when they call the same function on the same object.
template <class... Arguments>
struct PelLobbyDelegate {
    std::string function;
    std::function<void(Arguments...)> call;
    const void* object = nullptr;

    bool operator==(const PelLobbyDelegate& other) const {
        return function == other.function && object == other.object;
    }
};

/// Takes the reply or push, or none, and the rpc id of the request that it answers.
using PelLobbyResponseDelegate = PelLobbyDelegate<const google::protobuf::Message*, int64_t>;

/// Takes the status, the server's error code, its text and the rpc id.
using PelLobbyErrorDelegate = PelLobbyDelegate<PelLobbyCallbackStatus, int32_t, const std::string&, int64_t>;

/// Who wants to hear about which replies, pushes and errors. Handlers may be added and removed from any thread and from
/// inside a handler; the change counts from the next dispatch on. An exception of a handler reaches the caller.
class PelLobbyResponseCallback {
public:
    static constexpr int32_t ERR_RECONNECT_FAIL = 40010;

    static void AddPelLobbyResponseDelegate(PelLobbyCmdMethod cmdMethod, const PelLobbyResponseDelegate& handler);
    static void RemovePelLobbyResponseDelegate(PelLobbyCmdMethod cmdMethod, const PelLobbyResponseDelegate& handler);
    static void AddPelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);
    static void RemovePelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);

    static void ResponseCallback(PelLobbyCmdMethod cmdMethod, const google::protobuf::Message* payload, int64_t rpcId);
    static void ErrorCallback(PelLobbyCallbackStatus status, int32_t server_errcode, const std::string& data,
                              int64_t rpcId);

private:
    static std::map<int32_t, std::vector<PelLobbyResponseDelegate>> refDelegateDict;
    static std::vector<PelLobbyErrorDelegate> errorDelegateList;
    static std::mutex lock;
};

}  // namespace brawl::Tovakit
