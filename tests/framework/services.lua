-- Tests the services of content/scripts/framework in the running game. The exit code is 0 if all tests pass.

local runtime, Scene, Assets = game.game_runtime, engine.Scene, engine.Assets

local function WaitForCondition(description, condition)
    for _ = 1, 500 do
        if condition() then return end
        waitFrame()
    end
    error("timeout while waiting for " .. description, 2)
end

-- Listeners of a game event are called once per event, and receive the event's arguments and sender.
WaitForCondition("fighters", function() return #Scene.FindAll(game.Controller) > 0 end)
local fighter = Scene.FindAll(game.Controller)[1]
local Turned = game.GameRuntime.CharacterForwardChangeEventArgs.EventID
local turns = {}
local function OnFighterTurned(arguments, sender)
    if sender == fighter then turns[#turns + 1] = arguments.LookingRight end
end
EventManager.Listen(Turned, OnFighterTurned)
fighter:SetLookDirection(true)
fighter:SetLookDirection(false)
fighter:SetLookDirection(false)
fighter:SetLookDirection(true)
WaitForCondition("two turns of the fighter", function() return #turns >= 2 end)
assert(turns[#turns] == true and turns[#turns - 1] == false)
EventManager.Unlisten(Turned, OnFighterTurned)
local before = #turns
fighter:SetLookDirection(false)
waitFrame() waitFrame()
assert(#turns == before)

-- Ticks are called at the right interval until they are stopped.
local ticks = 0
local tick = TickSystem.Start(100, function() ticks = ticks + 1 end)
waitReal(1.05)
assert(ticks >= 9 and ticks <= 11, ticks)
TickSystem.Stop(tick)
ticks = 0
waitReal(0.3)
assert(ticks == 0)

-- An error in one module doesn't affect the others. A module can remove itself during its update.
engine.Log.ExpectError "fails on purpose"
local failing = {Update = function() error("fails on purpose") end}
ModuleManager.Add(failing)
local first, second = 0, 0
local module = {}
function module:Update(seconds, realSeconds)
    assert(math.abs(realSeconds - 0.02) < 1e-6)
    first = first + 1
    ModuleManager.Remove(module)
end
ModuleManager.Add(module)
ModuleManager.Add({Update = function() second = second + 1 end})
waitFrame() waitFrame() waitFrame()
assert(first == 1 and second >= 2, first .. " " .. second)
ModuleManager.Remove(failing)

-- The game also continues after an error in a step of its start that a script repeats later.
engine.Log.ExpectError "a step fails on purpose"
local updateStep = ProcedureManager.Update
ProcedureManager.Update = function() error("a step fails on purpose") end
game.GameEntry.Procedure:SetUpdateLuaProcedure(true)
waitFrame()
game.GameEntry.Procedure:SetUpdateLuaProcedure(false)
ProcedureManager.Update = updateStep
waitFrame()

-- Scripts receive the assets and scenes that they load, or an error message if loading fails.
local template, reason
ResLoadMgr.Load("fighter/fighter", function(asset) template = asset end)
ResLoadMgr.Load("no/such/thing", nil, function(message) reason = message end)
WaitForCondition("the template", function() return template end)
assert(template == Assets.Load("fighter/fighter"))

-- Scripts can request an asset of a certain class, and can also use the resource component directly.
local typeError, directResult
ResLoadMgr.Load("fighter/fighter", nil, function(message) typeError = message end, engine.Texture)
local callbacks = game.LoadAssetCallbacks(function(name, asset, seconds, data) directResult = {asset, data} end)
game.GameEntry.Resource:LoadAsset("fighter/fighter", engine.Template, 0, callbacks, 7)
WaitForCondition("both results", function() return typeError and directResult end)
assert(typeError:find("doesn't have the type engine.Texture") and directResult[1] == template and directResult[2] == 7)
WaitForCondition("the error message", function() return reason end)
assert(reason:find("no/such/thing"))

local loaded, unloaded, missing
SceneLoadManager.Load("boot_extra", nil, function(message) missing = message end)
SceneLoadManager.Load("arenas/rooftops", function() loaded = true end)
WaitForCondition("the results of loading two scenes", function() return loaded and missing end)
assert(Scene.IsLoaded("arenas/rooftops"))
runtime.LuaActiveScene("Assets/scenes/arenas/rooftops.ventrel")
assert(Scene.activeScene == "arenas/rooftops")
Scene.activeScene = "match"
SceneLoadManager.Unload("arenas/rooftops", function() unloaded = true end)
WaitForCondition("the end of the scene", function() return unloaded end)

-- The functions for the sound settings store their values in the same format as the options menu.
assert(runtime.GetSoundVolumeState() and runtime.GetMusicVolumeState())
runtime.SwitchSoundVolume(false)
runtime.SwitchMusicVolume(false)
assert(not runtime.GetSoundVolumeState() and not runtime.GetMusicVolumeState())
runtime.SwitchMusicVolume(true)
assert(runtime.GetMusicVolumeState() and engine.Settings.GetInt("Music") == 8)
engine.Settings.SetInt("SFX", 100)  -- the format of early versions
assert(runtime.GetSoundVolumeState())

-- Scripts can only read files in the content folder of the program.
local procedure = game.GameEntry.Procedure
assert(#procedure:ReadTextFromStreamingAssetsPath("bundles.txt") > 0)
assert(procedure:ReadTextFromStreamingAssetsPath("../brawlweave") == "")

-- Scripts can check whether an object was destroyed.
local object = Scene.New("short-lived")
assert(not runtime.IsNull(object))
Scene.DestroyNow(object)
assert(runtime.IsNull(object) and runtime.IsNull(nil))

-- Scripts receive a std::map as a copy in a new table. Changes to the table only have an effect after a script has
-- assigned it back.
local players = game.MultiplayerManager.Instance
local slots = players.gid_2_player_index_
assert(next(slots))
slots[99] = 3
assert(not players.gid_2_player_index_[99])
players.gid_2_player_index_ = slots
assert(players.gid_2_player_index_[99] == 3)
slots[99] = nil
players.gid_2_player_index_ = slots
local cached, bundles = game.LuaBehaviour, game.BundleManager
cached.mCacheFunc = {double = function(number) return 2 * number end}
assert(cached.mCacheFunc.double(4) == 8)
cached.ClearCaches()
assert(not next(cached.mCacheFunc))
bundles.commonAbLoadingFlag = {common = true, other = false}
assert(bundles.commonAbLoadingFlag.common and bundles.commonAbLoadingFlag.other == nil)
bundles.commonAbLoadingFlag = {}
local answer
bundles.mUICacheCallBack = {panel = {mCallBack = function(_, _, first) answer = first end, mParam1 = "mine"}}
local request = bundles.mUICacheCallBack.panel
request.mCallBack(nil, nil, request.mParam1, nil)
assert(answer == "mine")
bundles.mUICacheCallBack = {}

-- A timer waits for its whole delay, even if it is added in the middle of the game.
local wasCalled = false
game.Timer.Get(Scene.New("timer")):AddTimer(0.5, function() wasCalled = true end)
waitReal(0.4)
assert(not wasCalled, "the timer doesn't end before its delay")
waitReal(0.2)
assert(wasCalled, "the timer ends after its delay")

-- Tweens apply their duration, easing, delay and repetition, and are destroyed at the end.
local moved = Scene.New("moved")
local progressValues = {}
local tween = engine.Tween.Animate(moved, 0.2, function(progress) progressValues[#progressValues + 1] = progress end)
game.TweenImpl.SetEase(tween, "InQuad")
WaitForCondition("the end of the tween", function() return runtime.IsNull(tween) end)
assert(#progressValues == 10 and math.abs(progressValues[5] - 0.25) < 1e-3 and progressValues[10] == 1, #progressValues)
progressValues = {}
tween = engine.Tween.Animate(moved, 0.1, function(progress) progressValues[#progressValues + 1] = progress end)
game.TweenImpl.SetAs(tween, {delay = 0.1, loops = 2, isYoyo = true})
WaitForCondition("the end of the repeated tween", function() return runtime.IsNull(tween) end)
assert(#progressValues == 11 and progressValues[6] > 0.99 and progressValues[11] == 0, table.concat(progressValues, " "))

-- When another scene replaces the match, the framework and its scripts continue to run.
require("match/rounds").StopMatch()
local framework = Scene.FindAll(game.GameRuntime.BaseComponent)[1]
Scene.Load("arenas/home")
WaitForCondition("the home scene", function() return Scene.activeScene == "arenas/home" end)
assert(not runtime.IsNull(framework) and not Scene.IsLoaded("match") and Scene.Find("EventSystem"))

-- There can be only one component of each framework class.
engine.Log.ExpectError "is already exist"
local second = Scene.New("second")
for _, part in ipairs {"LuaComponent", "ResourceComponent"} do
    second:AddComponent(game.GameRuntime[part])
    waitFrame() waitFrame()
    assert(not second:GetComponent(game.GameRuntime[part]), part)
end

quit(0)
