-- Returns to the home scene at different moments of a match, and checks that it is in its usual state.

local rounds, players, rules = require "match/rounds", require "match/players", CSharpCallLuaManager
local test = require "test"

local function EndRound()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:TakeDamage(1000, nil, game.DamageType.Other, false) end
end

--- After so many seconds of real time from the last blow on.
local function GoHomeAfter(seconds)
    test.WaitForFight()
    wait(1.5) -- nobody can be hurt at first
    EndRound()
    waitReal(seconds)
    local phase = rounds.phase
    rounds.ReturnHome()
    waitReal(0.5)
    local when = (" %.1f s after the last blow (%s)"):format(seconds, phase)
    test.Equal(rounds.phase, "home", "phase" .. when)
    test.Equal(game.TimeHandler.managerTime, 1, "speed" .. when)
    test.Equal(#engine.Scene.FindAll(game.GameManager), 1, "matches" .. when)
    waitReal(3)
    test.Equal(rounds.phase, "home", "phase, three seconds later," .. when)
    test.True(game.GameManager.stillInMenu, "the doors are shut" .. when)
    test.Equal(#engine.Scene.FindAll(game.Controller), 3, "fighters" .. when)
end

--- Somebody else leads home as well, while that is being built: from one match to another, perhaps.
local function GoHomeTwice()
    wait(1)
    local isOnTheWay = false
    startRoutine(function()
        repeat waitFrame() until isOnTheWay
        rounds.ReturnHome()
    end)
    waitFrame()
    isOnTheWay = true
    rounds.ReturnHome()
    waitReal(0.5)
    test.Equal(rounds.phase, "home", "phase, twice at once")
end

GoHomeTwice()
for seconds = 0.1, 7, 0.3 do GoHomeAfter(seconds) end
rules.winsNeeded = 1
for seconds = 2, 12, 1.1 do GoHomeAfter(seconds) end
quit(0)
