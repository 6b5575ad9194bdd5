#include "game/framework/resources/ResourceCallbacks.h"

#include "game/framework/boot/GameException.h"

namespace brawl {

std::string ToString(LoadResourceStatus status) {
    static constexpr const char* kNames[] = {"kOk",        "kNotReady",        "kNotExist",       "kDependencyError",
                                             "kTypeError", "kChildAssetError", "kSceneAssetError"};
    return kNames[static_cast<int>(status)];
}

template <class Success>
static Success RequireCallback(Success success, const char* message) {
    if (!success) throw GameException(message);
    return success;
}

LoadAssetCallbacks::LoadAssetCallbacks(Success success, LoadReports reports)
    : success(RequireCallback(success, "Load asset success callback is invalid.")), reports(reports) {}

LoadSceneCallbacks::LoadSceneCallbacks(Success success, LoadReports reports)
    : success(RequireCallback(success, "Load scene success callback is invalid.")), reports(reports) {}

LoadResourceCallbacks::LoadResourceCallbacks(Success success, LoadReports reports)
    : success(RequireCallback(success, "Load resource success callback is invalid.")), reports(reports) {}

UnloadSceneCallbacks::UnloadSceneCallbacks(Result success, Result failure)
    : success(RequireCallback(success, "Unload scene success callback is invalid.")), failure(failure) {}

UpdateVersionListCallbacks::UpdateVersionListCallbacks(Result success, Result failure)
    : success(RequireCallback(success, "Update version list success callback is invalid.")), failure(failure) {}

}  // namespace brawl
