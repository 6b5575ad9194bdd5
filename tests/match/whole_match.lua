-- Plays a complete match by pressing buttons only: from the home scene through all rounds to the podium and back. It
-- is played twice, to check that the second match is like the first.

local test = require "test"
local players = require "match/players"
local rounds = require "match/rounds"
local Input, Time, GameManager = engine.Input, engine.Time, game.GameManager

-- Achievements are only shown in the first match. Hide them, so that both matches end with the same number of
-- components.
require("match/hud").ShowAchievement = function() end
local maxPause = 6 -- real seconds from the last hit of a round to the next fight

local function PressKey(key)
    Input.SendKey(key, true)
    waitFrame() waitFrame()
    Input.SendKey(key, false)
end

local function WaitForPhase(phase, maxSeconds)
    local deadline = Time.unscaledTime + maxSeconds
    while rounds.phase ~= phase do
        if Time.unscaledTime > deadline then
            error(("waited %d seconds for the phase %s; the phase is %s"):format(maxSeconds, phase, rounds.phase), 2)
        end
        waitFrame()
    end
end

--- Returns the number of components in the home scene. Blinking eyes have fewer components, so this function returns
-- the largest number within half a second.
local function CountSceneComponents()
    local count = 0
    for _ = 1, 25 do
        count = math.max(count, #engine.Scene.FindAll(engine.Component))
        waitFrame()
    end
    return count
end

--- Plays a match, and returns measurements: the number of `components` and the `timeScale` in the home scene, the
-- number of `rounds`, and the longest `pause` between two fights.
local function PlayMatch()
    WaitForPhase("home", 2)
    wait(1.5)
    local components, timeScale = CountSceneComponents(), Time.timeScale
    Input.SendKey("D", true)
    WaitForPhase("travel", 20)
    Input.SendKey("D", false)
    local roundCount, longestPause = 0, 0
    while rounds.phase ~= "podium" do
        WaitForPhase("fight", 10)
        roundCount = roundCount + 1
        while rounds.phase == "fight" do PressKey("C") end
        local lastHitTime = Time.unscaledTime
        while rounds.phase == "won" do waitFrame() end
        if rounds.phase == "travel" then
            WaitForPhase("fight", 10)
            longestPause = math.max(longestPause, Time.unscaledTime - lastHitTime)
        end
    end
    for _ = 1, 100 do PressKey("C") PressKey("Space") end -- short presses must not end the podium scene
    test.Equal(rounds.phase, "podium", "phase after pressing buttons on the podium")
    Input.SendKey("Space", true)
    WaitForPhase("home", 5)
    Input.SendKey("Space", false)
    return {components = components, timeScale = timeScale, rounds = roundCount, pause = longestPause}
end

local first, second
test.RunCase("a match leads from the home scene back to the home scene", function()
    first = PlayMatch()
    print(("%d rounds, at most %.2f s between them, %d components in the home scene")
        :format(first.rounds, first.pause, first.components))
    test.True(first.rounds >= CSharpCallLuaManager.winsNeeded, "there are enough rounds for a player to win the match")
    test.True(first.pause <= maxPause, ("the longest pause is at most %g s, not %g s"):format(maxPause, first.pause))
end)
test.RunCase("a second match is like the first", function()
    second = PlayMatch()
    test.Equal(second.components, first.components, "number of components in the home scene")
    test.Equal(second.timeScale, 1, "speed of the game")
    test.True(second.pause <= maxPause, ("the longest pause is at most %g s, not %g s"):format(maxPause, second.pause))
end)

quit(test.GetExitCode())
