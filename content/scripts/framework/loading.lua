-- Assets and scenes, loaded while the game goes on:
--   ResLoadMgr.Load("fighter/fighter", function(template) end, function(reason) end)
--   SceneLoadManager.Load("arenas/island", function() end, function(reason) end)
-- The function for a failure may be left out; the log tells it anyway.

ResLoadMgr = ResLoadMgr or {}
SceneLoadManager = SceneLoadManager or {}
local runtime = game.game_runtime

local function call(listener, ...)
    if listener then listener(...) end
end

-- --- Assets, by the number of the load

local loads, last = {}, 0

--- With a class (engine.Sprite) the file becomes one, else what its ending says. `priority`: higher ones first.
function ResLoadMgr.Load(name, loaded, failed, class, priority)
    last = last + 1
    loads[last] = {loaded = loaded, failed = failed}
    runtime.LoadAsset(last, name, priority or 0, class)
end

local function take(number)
    local load = loads[number]
    loads[number] = nil
    return load or {}
end

function ResLoadMgr:OnLoadAssetSuccess(number, name, asset, seconds) call(take(number).loaded, asset) end
function ResLoadMgr:OnLoadAssetFailure(number, name, status, reason) call(take(number).failed, reason) end
function ResLoadMgr:OnLoadAssetUpdate(number, name, progress) end
function ResLoadMgr:OnLoadAssetDependencyAsset(number, name, other, loaded, total) end

-- --- Scenes, by their names. Those who ask first are told first.

local coming, going = {}, {}

local function ask(list, name, done, failed)
    list[name] = list[name] or {}
    table.insert(list[name], {done = done, failed = failed})
end

local function first(list, name) return list[name] and table.remove(list[name], 1) or {} end

function SceneLoadManager.Load(name, loaded, failed, priority)
    ask(coming, name, loaded, failed)
    runtime.LoadScene(name, priority or 0)
end

function SceneLoadManager.Unload(name, unloaded, failed)
    ask(going, name, unloaded, failed)
    runtime.UnLoadScene(name)
end

function SceneLoadManager:OnLoadSceneSuccess(name, seconds) call(first(coming, name).done) end
function SceneLoadManager:OnLoadSceneFailure(name, status, reason) call(first(coming, name).failed, reason) end
function SceneLoadManager:OnLoadSceneUpdate(name, progress) end
function SceneLoadManager:OnLoadSceneDependencyAsset(name, other, loaded, total) end
function SceneLoadManager:OnUnLoadSceneSuccess(name) call(first(going, name).done) end
function SceneLoadManager:OnUnLoadSceneFailure(name) call(first(going, name).failed, name .. " was not loaded") end
