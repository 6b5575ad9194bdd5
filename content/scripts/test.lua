-- Functions for tests that play the game. A test is a script that starts with the game: `--run my_test.lua`.

local fighters = require "match/fighters"
local test = {}
local failedCases = 0
local createdFighters = {} -- fighters that are removed at the end of the current test case

--- Ends the current test case with an error message, which begins with the line that called the check.
local function Fail(message) error(message, 3) end

--- Fails if `condition` is false or nil. `expectation` says what must be true, for example "the shot is destroyed".
function test.True(condition, expectation)
    if not condition then Fail("expected: " .. expectation) end
end

--- Fails if two values differ. `valueName` says what was compared: "health" leads to "health: expected 100, got 80".
function test.Equal(actual, expected, valueName)
    if actual ~= expected then Fail(("%s: expected %s, got %s"):format(valueName, tostring(expected), tostring(actual))) end
end

--- Fails if two numbers differ by more than `tolerance`.
function test.Near(actual, expected, tolerance, valueName)
    if not (math.abs(actual - expected) <= tolerance) then
        Fail(("%s: expected %g, got %g"):format(valueName, expected, actual))
    end
end

--- Waits until a fight is running. Starts a new match if the players are in the home scene.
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

--- Ends the current match, and creates an empty arena with flat ground. Returns a table with the height of the ground.
function test.CreateEmptyArena()
    require("match/rounds").StopMatch()
    waitFrame()
    local floor = engine.Scene.New("floor")
    floor.position = engine.Vector3(0, -4.5, 0)
    floor:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 2, 200)
    engine.Camera.main.orthographicSize = 10 -- with this zoom, the camera doesn't follow the fighters
    game.GameManager.inFight = true
    game.GameManager.Instance.dontSpawnItems = true
    return {ground = -3.5}
end

--- Creates a fighter on the ground of the empty arena. The fighter is removed at the end of the test case.
--   slot          the player slot, from 0 to 3
--   z             the horizontal position
--   inputActions  the input that controls the fighter; by default, keyboard and mouse
function test.CreateFighter(slot, z, inputActions)
    inputActions = inputActions or game.CharacterActions.CreateWithKeyBoardMouseBindings()
    local fighter = fighters.Create(slot, engine.Vector3(0, -3.4, z), inputActions)
    createdFighters[#createdFighters + 1] = fighter
    return fighter
end

--- Removes a fighter from the game immediately.
function test.RemoveFighter(fighter)
    game.MultiplayerManager.Instance:RemovePlayer(fighter)
    engine.Scene.Destroy(fighter.object)
    for i, other in ipairs(createdFighters) do
        if other == fighter then table.remove(createdFighters, i) end
    end
    waitFrame()
end

--- Presses and releases a key. If `gamepad` is given, `keyName` is the name of one of its buttons.
function test.PressButton(keyName, gamepad)
    for _, isDown in ipairs {true, false} do
        if gamepad then gamepad:Push(keyName, isDown and 1 or 0) else engine.Input.SendKey(keyName, isDown) end
        waitFrame() waitFrame()
    end
end

--- Returns how many pixels differ between two pictures of the same size. The differences of red, green and blue, which are
-- from 0 to 1, are added up. Pixels count if this sum is greater than `tolerance`.
function test.CountDifferentPixels(firstPicture, secondPicture, tolerance)
    local count = 0
    for x = 0, firstPicture.width - 1 do
        for y = 0, firstPicture.height - 1 do
            local a, b = firstPicture:GetPixel(x, y), secondPicture:GetPixel(x, y)
            if math.abs(a.r - b.r) + math.abs(a.g - b.g) + math.abs(a.b - b.b) > tolerance then count = count + 1 end
        end
    end
    return count
end

--- Returns the scene names of all arenas in alphabetical order.
function test.GetArenaScenes()
    local arenas = {}
    for _, scenes in pairs(require("match/maps").worlds) do table.move(scenes, 1, #scenes, #arenas + 1, arenas) end
    table.sort(arenas)
    return arenas
end

local function CountLivingFighters(allFighters)
    local count = 0
    for _, fighter in ipairs(allFighters) do
        if not fighter.info.isDead then count = count + 1 end
    end
    return count
end

--- Lets three bots fight on an arena until at most one of them is alive, or until `maxSeconds` have passed. Returns the
-- duration of the fight in seconds. The optional function `onFrame` is called with the three fighters in every frame.
function test.PlayBotFight(arenaScene, maxSeconds, onFrame)
    local Scene, bots, GameManager = engine.Scene, require "match/bots", game.GameManager
    Scene.LoadAdditionalScene(arenaScene)
    Scene.activeScene = arenaScene -- objects that are created during the fight are destroyed together with this scene
    local spawns, allFighters = Scene.Find("spawns"), {}
    for i = 1, 3 do allFighters[i] = fighters.Create(i - 1, spawns:GetChild(i - 1).position) end
    wait(1)
    for _, fighter in ipairs(allFighters) do bots.Activate(fighter) end
    GameManager.inFight, GameManager.Instance.playersAlive = true, allFighters
    local seconds = 0
    while CountLivingFighters(allFighters) > 1 and seconds < maxSeconds do
        waitFrame()
        seconds = seconds + engine.Time.deltaTime
        if onFrame then onFrame(allFighters) end
    end
    GameManager.inFight = false
    for _, fighter in ipairs(allFighters) do test.RemoveFighter(fighter) end
    Scene.activeScene = "match"
    Scene.Unload(arenaScene)
    waitFrame()
    return seconds
end

--- Runs a test case and prints whether it succeeded. After an error, the next case still runs. All fighters that the
-- case has created with `test.CreateFighter` are removed at the end.
function test.RunCase(caseName, testFunction)
    local succeeded, message = pcall(testFunction)
    if not succeeded then failedCases = failedCases + 1 end
    print((succeeded and "ok      " or "FAILED  ") .. caseName .. (succeeded and "" or ": " .. tostring(message)))
    while #createdFighters > 0 do test.RemoveFighter(createdFighters[#createdFighters]) end
end

--- Returns the exit code for the function `quit`: 0 if all test cases have succeeded, otherwise 1.
function test.GetExitCode() return failedCases == 0 and 0 or 1 end

return test
