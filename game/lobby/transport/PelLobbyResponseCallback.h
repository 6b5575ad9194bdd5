#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "game/lobby/transport/PelLobbyCommands.h"

namespace brawl::Tovakit {

/// A handler that can be compared, so that it can be removed later. Two handlers are equal if they have the same
/// function name and the same object.
template <class... Arguments>
struct PelLobbyDelegate {
    std::string function;
    std::function<void(Arguments...)> call;
    const void* object = nullptr;

    bool operator==(const PelLobbyDelegate& other) const {
        return function == other.function && object == other.object;
    }
};

/// Handles a reply or notification. The arguments are the message, which can be null, and the rpc id of the request.
using PelLobbyResponseDelegate = PelLobbyDelegate<const google::protobuf::Message*, int64_t>;

/// Handles an error. The arguments are the status, the server's error code and text, and the rpc id of the request.
using PelLobbyErrorDelegate = PelLobbyDelegate<PelLobbyCallbackStatus, int32_t, const std::string&, int64_t>;

/// Calls the handlers for replies, notifications and errors. Any thread can add and remove handlers, even while they
/// are being called; the change takes effect with the next message. If a handler throws an exception, the caller
/// receives it.
class PelLobbyResponseCallback {
public:
    static constexpr int32_t ERR_RECONNECT_FAIL = 40010;

    static void AddPelLobbyResponseDelegate(PelLobbyCmdMethod command, const PelLobbyResponseDelegate& handler);
    static void RemovePelLobbyResponseDelegate(PelLobbyCmdMethod command, const PelLobbyResponseDelegate& handler);
    static void AddPelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);
    static void RemovePelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler);

    static void ResponseCallback(PelLobbyCmdMethod command, const google::protobuf::Message* payload, int64_t rpcId);
    static void ErrorCallback(PelLobbyCallbackStatus status, int32_t errorCode, const std::string& errorText,
                              int64_t rpcId);

private:
    static std::map<int32_t, std::vector<PelLobbyResponseDelegate>> refDelegateDict;
    static std::vector<PelLobbyErrorDelegate> errorDelegateList;
    static std::mutex lock;
};

}  // namespace brawl::Tovakit
