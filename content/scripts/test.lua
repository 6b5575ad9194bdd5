-- Checks for scripts that try out the game: `--run my_test.lua`.

local fighters = require "match/fighters"
local test = {}
local failed, made = 0, {}

local function Fail(text) error(text, 3) end

function test.True(value, what) if not value then Fail(what) end end
function test.Equal(value, wanted, what)
    if value ~= wanted then Fail(("%s: %s instead of %s"):format(what, tostring(value), tostring(wanted))) end
end
function test.Near(value, wanted, by, what)
    if not (math.abs(value - wanted) <= by) then Fail(("%s: %g instead of %g"):format(what, value, wanted)) end
end

--- Begins a match whenever everybody is at home, and returns when the next fight begins.
function test.WaitForFight()
    local rounds = require "match/rounds"
    waitFrame()
    while rounds.phase ~= "fight" do
        local manager = game.GameManager.Instance
        if rounds.phase == "home" and game.TimeHandler.managerTime == 1 then
            manager:StartMatch(manager:GetNextLevel(), true, false, 0)
        end
        waitFrame()
    end
end

--- Ends the match that runs, and makes an empty place with flat ground.
function test.Arena()
    require("match/rounds").Stop()
    waitFrame()
    local floor = engine.Scene.New("floor")
    floor.position = engine.Vector3(0, -4.5, 0)
    floor:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 2, 200)
    engine.Camera.main.orthographicSize = 10 -- stands still then
    game.GameManager.inFight = true
    game.GameManager.Instance.dontSpawnItems = true
    return {ground = -3.5}
end

--- A fighter in that place, with its own input.
function test.Fighter(slot, z, actions)
    actions = actions or game.CharacterActions.CreateWithKeyBoardMouseBindings()
    local one = fighters.Create(slot, engine.Vector3(0, -3.4, z), actions)
    made[#made + 1] = one
    return one
end

function test.Remove(one)
    game.MultiplayerManager.Instance:RemovePlayer(one)
    engine.Scene.Destroy(one.object)
    for i, other in ipairs(made) do
        if other == one then table.remove(made, i) end
    end
    waitFrame()
end

--- Presses a key, or that controller's button, and lets it go.
function test.Press(key, pad)
    for _, isDown in ipairs {true, false} do
        if pad then pad:Push(key, isDown and 1 or 0) else engine.Input.SendKey(key, isDown) end
        waitFrame() waitFrame()
    end
end

--- The scenes of all arenas, in the same order in each run.
function test.AllArenas()
    local arenas = {}
    for _, scenes in pairs(require("match/maps").worlds) do table.move(scenes, 1, #scenes, #arenas + 1, arenas) end
    table.sort(arenas)
    return arenas
end

local function Living(all)
    local count = 0
    for _, one in ipairs(all) do
        if not one.info.isDead then count = count + 1 end
    end
    return count
end

--- Three computer opponents on an arena. Returns after how many seconds one or none was left, `longest` at most.
-- `watch` gets the fighters in every frame.
function test.FightOn(arena, longest, watch)
    local Scene, bots, GameManager = engine.Scene, require "match/bots", game.GameManager
    Scene.LoadAdditive(arena)
    Scene.activeScene = arena -- what the arena makes goes with it
    local spawns, all = Scene.Find("spawns"), {}
    for i = 1, 3 do all[i] = fighters.Create(i - 1, spawns:GetChild(i - 1).position) end
    wait(1)
    for _, one in ipairs(all) do bots.Activate(one) end
    GameManager.inFight, GameManager.Instance.playersAlive = true, all
    local seconds = 0
    while Living(all) > 1 and seconds < longest do
        waitFrame()
        seconds = seconds + engine.Time.deltaTime
        if watch then watch(all) end
    end
    GameManager.inFight = false
    for _, one in ipairs(all) do test.Remove(one) end
    Scene.activeScene = "match"
    Scene.Unload(arena)
    waitFrame()
    return seconds
end

--- Runs one thing to try; its fighters go afterwards. An error is told, and the next case runs.
function test.Case(name, run)
    local ok, problem = pcall(run)
    if not ok then failed = failed + 1 end
    print((ok and "ok      " or "FAILED  ") .. name .. (ok and "" or ": " .. tostring(problem)))
    while #made > 0 do test.Remove(made[#made]) end
end

--- For `quit`.
function test.Result() return failed == 0 and 0 or 1 end

return test
