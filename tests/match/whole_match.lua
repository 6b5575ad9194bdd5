-- Plays a complete match by pressing buttons only: from the home scene through all rounds to the podium and back. It
-- is played twice, to check that the second match is like the first.

local test = require "test"
local players = require "match/players"
local rounds = require "match/rounds"
local Input, Time, GameManager = engine.Input, engine.Time, game.GameManager

require("match/hud").ShowAchievement = function() end -- honours come once; of several, the last are still told at home
local longestPause = 6 -- real seconds from the last blow to the next "FIGHT!"

local function Tap(key)
    Input.SendKey(key, true)
    waitFrame() waitFrame()
    Input.SendKey(key, false)
end

local function WaitFor(phase, seconds)
    local ends = Time.unscaledTime + seconds
    while rounds.phase ~= phase do
        if Time.unscaledTime > ends then error("in vain: " .. phase .. ", still " .. rounds.phase, 2) end
        waitFrame()
    end
end

--- How many components live while everybody is at home and looks: eyes that blink count less.
local function Living()
    local count = 0
    for _ = 1, 25 do
        count = math.max(count, #engine.Scene.FindAll(engine.Component))
        waitFrame()
    end
    return count
end

local function Evening()
    WaitFor("home", 2)
    wait(1.5)
    local living, scale = Living(), Time.timeScale
    Input.SendKey("D", true)
    WaitFor("travel", 20)
    Input.SendKey("D", false)
    local played, pause = 0, 0
    while rounds.phase ~= "podium" do
        WaitFor("fight", 10)
        played = played + 1
        while rounds.phase == "fight" do Tap("C") end
        local blow = Time.unscaledTime
        while rounds.phase == "won" do waitFrame() end
        if rounds.phase == "travel" then
            WaitFor("fight", 10)
            pause = math.max(pause, Time.unscaledTime - blow)
        end
    end
    for _ = 1, 100 do Tap("C") Tap("Space") end -- who still hammers the buttons of the fight stays up there
    test.Equal(rounds.phase, "podium", "where everybody is")
    Input.SendKey("Space", true)
    WaitFor("home", 5)
    Input.SendKey("Space", false)
    return {living = living, scale = scale, rounds = played, pause = pause}
end

local first, second
test.Case("a match from the home scene back to the home scene", function()
    first = Evening()
    print(("%d rounds, at most %.2f s between them, %d components at home"):format(first.rounds, first.pause, first.living))
    test.True(first.rounds >= CSharpCallLuaManager.winsNeeded, "rounds")
    test.True(first.pause <= longestPause, "the pause between rounds: " .. first.pause)
end)
test.Case("a second match", function()
    second = Evening()
    test.Equal(second.living, first.living, "components at home")
    test.Equal(second.scale, 1, "speed of the game")
    test.True(second.pause <= longestPause, "the pause between rounds: " .. second.pause)
end)

quit(test.Result())
