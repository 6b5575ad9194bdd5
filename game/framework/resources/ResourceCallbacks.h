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

/// What a load may tell besides its success. Each call begins with the name that was asked for, and ends with what the
/// caller gave along.
struct LoadReports {
    Callback<std::string, LoadResourceStatus, std::string, std::any> failure;  ///< and why
    Callback<std::string, float, std::any> update;                             ///< progress from 0 to 1
    Callback<std::string, std::string, int, int, std::any> dependencyAsset;  ///< what came along, how many of how many
};

// Sets of callbacks. Success is needed: without it, making the set raises a GameException. Scripts write
// game.LoadAssetCallbacks(function(name, asset) … end, {failure = function(name, status, reason) … end}).

struct SCRIPT LoadAssetCallbacks {
    using Success = Callback<std::string, Ref<Object>, float, std::any>;  ///< the asset, and after how many seconds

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

    Result success;  ///< local path, address
    Result failure;  ///< address, reason

    SCRIPT UpdateVersionListCallbacks(Result success, Result failure = {});
};

using InitResourcesCompleteCallback = Callback<>;
/// Whether anything is to be updated, how many bundles go, how many come, their length, their packed length.
using CheckResourcesCompleteCallback = Callback<bool, int, int, int64_t, int64_t>;
using UpdateResourcesCompleteCallback = Callback<>;
/// How many bundles are damaged, their packed length.
using CheckResourceFixCallback = Callback<int, int64_t>;

}  // namespace brawl
