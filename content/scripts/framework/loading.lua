-- Loads assets and scenes in the background, without stopping the game:
--   ResLoadMgr.Load("fighter/fighter", function(template) end, function(reason) end)
--   SceneLoadManager.Load("arenas/island", function() end, function(reason) end)
-- The second function is called if loading fails. It is optional, because the game also logs the error.

ResLoadMgr = ResLoadMgr or {}
SceneLoadManager = SceneLoadManager or {}
local runtime = game.game_runtime

local function CallIfGiven(callback, ...)
    if callback then callback(...) end
end

-- --- Assets

local assetRequests, lastRequestId = {}, 0 -- the callbacks of each request, by its id

--- Loads an asset. The optional `class`, for example `engine.Sprite`, is the class that the asset should have. By
-- default, this depends on the ending of the file name. Assets with a higher `priority` are loaded first.
function ResLoadMgr.Load(assetName, onLoaded, onFailed, class, priority)
    lastRequestId = lastRequestId + 1
    assetRequests[lastRequestId] = {onLoaded = onLoaded, onFailed = onFailed}
    runtime.LoadAsset(lastRequestId, assetName, priority or 0, class)
end

--- Removes a request from the list, and returns its callbacks.
local function RemoveAssetRequest(requestId)
    local request = assetRequests[requestId]
    assetRequests[requestId] = nil
    return request or {}
end

-- The game calls these functions while it loads an asset.
function ResLoadMgr:OnLoadAssetSuccess(requestId, assetName, asset, seconds)
    CallIfGiven(RemoveAssetRequest(requestId).onLoaded, asset)
end
function ResLoadMgr:OnLoadAssetFailure(requestId, assetName, status, reason)
    CallIfGiven(RemoveAssetRequest(requestId).onFailed, reason)
end
function ResLoadMgr:OnLoadAssetUpdate(requestId, assetName, progress) end
function ResLoadMgr:OnLoadAssetDependencyAsset(requestId, assetName, dependencyName, loadedCount, totalCount) end

-- --- Scenes

-- The callbacks of all requests, by the name of the scene. Several requests for the same scene are answered in the
-- order in which they were made.
local loadRequests, unloadRequests = {}, {}

local function AddSceneRequest(requests, sceneName, onDone, onFailed)
    requests[sceneName] = requests[sceneName] or {}
    table.insert(requests[sceneName], {onDone = onDone, onFailed = onFailed})
end

--- Removes the oldest request for a scene from the list, and returns its callbacks.
local function RemoveSceneRequest(requests, sceneName)
    return requests[sceneName] and table.remove(requests[sceneName], 1) or {}
end

function SceneLoadManager.Load(sceneName, onLoaded, onFailed, priority)
    AddSceneRequest(loadRequests, sceneName, onLoaded, onFailed)
    runtime.LoadScene(sceneName, priority or 0)
end

function SceneLoadManager.Unload(sceneName, onUnloaded, onFailed)
    AddSceneRequest(unloadRequests, sceneName, onUnloaded, onFailed)
    runtime.UnLoadScene(sceneName)
end

-- The game calls these functions while it loads or unloads a scene.
function SceneLoadManager:OnLoadSceneSuccess(sceneName, seconds)
    CallIfGiven(RemoveSceneRequest(loadRequests, sceneName).onDone)
end
function SceneLoadManager:OnLoadSceneFailure(sceneName, status, reason)
    CallIfGiven(RemoveSceneRequest(loadRequests, sceneName).onFailed, reason)
end
function SceneLoadManager:OnLoadSceneUpdate(sceneName, progress) end
function SceneLoadManager:OnLoadSceneDependencyAsset(sceneName, dependencyName, loadedCount, totalCount) end
function SceneLoadManager:OnUnLoadSceneSuccess(sceneName)
    CallIfGiven(RemoveSceneRequest(unloadRequests, sceneName).onDone)
end
function SceneLoadManager:OnUnLoadSceneFailure(sceneName)
    CallIfGiven(RemoveSceneRequest(unloadRequests, sceneName).onFailed, sceneName .. " was not loaded")
end
