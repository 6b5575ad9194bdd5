/*
 * Keeps the handlers for replies and errors, and calls them in the order in which they were added.
 * One lock guards both collections, but it is held only while a list is changed or copied. The
 * calls run on the thread that delivers the message, and an exception from one handler skips those
 * after it.
 */
#include "game/lobby/transport/PelLobbyResponseCallback.h"

#include <algorithm>

#include "game/lobby/UmboLogger.h"

namespace brawl::Tovakit {

std::map<int32_t, std::vector<PelLobbyResponseDelegate>> PelLobbyResponseCallback::refDelegateDict;
std::vector<PelLobbyErrorDelegate> PelLobbyResponseCallback::errorDelegateList;
std::mutex PelLobbyResponseCallback::lock;

namespace {

// Ignores a handler whose function name and object are already in the list, and the earlier
// callable stays in place. The caller must hold the lock.
template <class Delegate>
void AddOnce(std::vector<Delegate>& handlers, const Delegate& handler) {
    if (std::find(handlers.begin(), handlers.end(), handler) == handlers.end()) handlers.push_back(handler);
}

}  // namespace

void PelLobbyResponseCallback::AddPelLobbyResponseDelegate(PelLobbyCmdMethod command,
                                                           const PelLobbyResponseDelegate& handler) {
    std::lock_guard guard(lock);
    AddOnce(refDelegateDict[command], handler);
}

void PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(PelLobbyCmdMethod command,
                                                              const PelLobbyResponseDelegate& handler) {
    std::lock_guard guard(lock);
    std::erase(refDelegateDict[command], handler);
}

void PelLobbyResponseCallback::AddPelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler) {
    std::lock_guard guard(lock);
    AddOnce(errorDelegateList, handler);
}

void PelLobbyResponseCallback::RemovePelLobbyErrorDelegate(const PelLobbyErrorDelegate& handler) {
    std::lock_guard guard(lock);
    std::erase(errorDelegateList, handler);
}

void PelLobbyResponseCallback::ResponseCallback(PelLobbyCmdMethod command, const google::protobuf::Message* payload,
                                                int64_t rpcId) {
    UmboLogger::LogDebug(PelLobbyTrafficLine("<<----", command, rpcId));
    // The copy lets handlers run without the lock. Otherwise a handler that adds or removes one
    // would lock the same std::mutex twice. If the first of two handlers removes the second, the
    // second still gets this message but not the next, so its object must stay alive until then.
    std::vector<PelLobbyResponseDelegate> handlers;
    {
        std::lock_guard guard(lock);
        // Uses find instead of [], so that a reply without handlers doesn't add an empty list.
        if (auto found = refDelegateDict.find(command); found != refDelegateDict.end()) handlers = found->second;
    }
    for (const PelLobbyResponseDelegate& handler : handlers) handler.call(payload, rpcId);
}

void PelLobbyResponseCallback::ErrorCallback(PelLobbyCallbackStatus status, int32_t errorCode,
                                             const std::string& errorText, int64_t rpcId) {
    // Error handlers aren't sorted by command: each one gets every error, and can tell the request
    // by its rpc id.
    std::vector<PelLobbyErrorDelegate> handlers;
    {
        std::lock_guard guard(lock);
        handlers = errorDelegateList;
    }
    for (const PelLobbyErrorDelegate& handler : handlers) handler.call(status, errorCode, errorText, rpcId);
}

}  // namespace brawl::Tovakit
