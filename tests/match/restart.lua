-- Returns to the home scene at different moments of a match, and checks that it is in its usual state.

local rounds, players, rules = require "match/rounds", require "match/players", CSharpCallLuaManager
local test = require "test"

--- Kills all fighters except the first one.
local function KillAllOpponents()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:TakeDamage(1000, nil, game.DamageType.Other, false) end
end

--- Plays a round, and returns to the home scene the given number of real seconds after the last hit.
local function CheckReturnHomeAfterLastHit(delaySeconds)
    test.WaitForFight()
    wait(1.5) -- new fighters can't be hurt for half a second
    KillAllOpponents()
    waitReal(delaySeconds)
    local phase = rounds.phase
    rounds.ReturnHome()
    waitReal(0.5)
    local moment = (" after returning %.1f s after the last hit, in the phase %s"):format(delaySeconds, phase)
    test.Equal(rounds.phase, "home", "phase" .. moment)
    test.Equal(game.TimeHandler.managerTime, 1, "speed of the game" .. moment)
    test.Equal(#engine.Scene.FindAll(game.GameManager), 1, "number of match scenes" .. moment)
    waitReal(3)
    test.Equal(rounds.phase, "home", "phase three seconds" .. moment)
    test.True(game.GameManager.stillInMenu, "no match has begun" .. moment)
    test.Equal(#engine.Scene.FindAll(game.Controller), 3, "number of fighters" .. moment)
end

--- Returns to the home scene twice within one frame. This can happen when a player leaves an online match and
-- immediately joins another one.
local function CheckReturningHomeTwiceInOneFrame()
    wait(1)
    local isReturning = false
    startRoutine(function()
        repeat waitFrame() until isReturning
        rounds.ReturnHome()
    end)
    waitFrame()
    isReturning = true
    rounds.ReturnHome()
    waitReal(0.5)
    test.Equal(rounds.phase, "home", "phase after returning twice")
end

CheckReturningHomeTwiceInOneFrame()
for seconds = 0.1, 7, 0.3 do CheckReturnHomeAfterLastHit(seconds) end
rules.winsNeeded = 1 -- from now on, the podium follows after each round
for seconds = 2, 12, 1.1 do CheckReturnHomeAfterLastHit(seconds) end
quit(0)
