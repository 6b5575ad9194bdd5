#pragma once
#include <any>
#include <string>

#include "game/Engine.h"

namespace brawl {

enum class LoadResourceStatus {
    kOk,
    kNotReady,
    kNotExist,
    kDependencyError,
    kTypeError,
    kChildAssetError,
    kSceneAssetError
};
std::string ToString(LoadResourceStatus status);

enum class CheckVersionListResult { kUpdated, kNeedUpdate };

/// Optional callbacks for loading. The first argument is always the requested name, the last one is the data that the
/// caller passed with the request.
struct LoadReports {
    Callback<std::string, LoadResourceStatus, std::string, std::any> failure;  ///< also receives the reason
    Callback<std::string, float, std::any> update;                             ///< progress from 0 to 1
    /// Receives the name of a loaded dependency, the number of loaded dependencies, and the number of all dependencies.
    Callback<std::string, std::string, int, int, std::any> dependencyAsset;
};

// Sets of callbacks for requests. The constructors throw a GameException if the success callback is missing. Example
// for a script:
//
//     game.LoadAssetCallbacks(function(name, asset) … end, {failure = function(name, status, reason) … end})

struct SCRIPT LoadAssetCallbacks {
    /// Receives the requested name, the asset, the duration in seconds, and the data of the request.
    using Success = Callback<std::string, Ref<Object>, float, std::any>;

    Success success;
    LoadReports reports;

    SCRIPT LoadAssetCallbacks(Success success, LoadReports reports = {});
};

struct SCRIPT LoadSceneCallbacks {
    using Success = Callback<std::string, float, std::any>;

    Success success;
    LoadReports reports;

    SCRIPT LoadSceneCallbacks(Success success, LoadReports reports = {});
};

struct SCRIPT LoadResourceCallbacks {
    using Success = Callback<std::string, float, std::any>;

    Success success;
    LoadReports reports;

    SCRIPT LoadResourceCallbacks(Success success, LoadReports reports = {});
};

struct SCRIPT UnloadSceneCallbacks {
    using Result = Callback<std::string, std::any>;

    Result success;
    Result failure;

    SCRIPT UnloadSceneCallbacks(Result success, Result failure = {});
};

struct SCRIPT UpdateVersionListCallbacks {
    using Result = Callback<std::string, std::string>;

    Result success;  ///< receives the local path and the address of the list
    Result failure;  ///< receives the address and the reason

    SCRIPT UpdateVersionListCallbacks(Result success, Result failure = {});
};

using InitResourcesCompleteCallback = Callback<>;
/// Receives whether an update is necessary, the number of deleted files, the number of missing bundles, their total
/// size, and their compressed size.
using CheckResourcesCompleteCallback = Callback<bool, int, int, int64_t, int64_t>;
using UpdateResourcesCompleteCallback = Callback<>;
/// Receives the number of missing and damaged bundles, and their compressed size.
using CheckResourceFixCallback = Callback<int, int64_t>;

}  // namespace brawl
