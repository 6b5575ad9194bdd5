-- Fights between three bots on every arena: nearly all of them must end within a minute, and none in the first seconds,
-- which would mean that the bots just jump off.

local bots = require "match/bots"
local fighters = require "match/fighters"
local maps = require "match/maps"
local Scene = engine.Scene

local fights, longest, shortest, wanted = 10, 60, 2, 9

local function Living(all)
    local count = 0
    for _, fighter in ipairs(all) do
        if not fighter.info.isDead then count = count + 1 end
    end
    return count
end

--- Seconds until one or none was left.
local function Fight(arena)
    Scene.LoadAdditive(arena)
    local spawns, all = Scene.Find("spawns"), {}
    for i = 1, 3 do all[i] = fighters.Create(i - 1, spawns:GetChild(i - 1).position) end
    Scene.activeScene = arena -- what the arena makes goes with it
    wait(1)
    for _, fighter in ipairs(all) do bots.Wake(fighter) end
    local seconds = 0
    while Living(all) > 1 and seconds < longest do
        waitFrame()
        seconds = seconds + engine.Time.deltaTime
    end
    for _, fighter in ipairs(all) do
        game.MultiplayerManager.Instance:RemovePlayer(fighter)
        Scene.Destroy(fighter.object)
    end
    Scene.activeScene = "match"
    Scene.Unload(arena)
    waitFrame()
    return seconds
end

require("match/rounds").Stop()
waitFrame()
game.GameManager.inFight = true
local failed = false
local function Try(arena)
    local good, times = 0, {}
    for i = 1, fights do
        local seconds = Fight(arena)
        times[i] = ("%.0f"):format(seconds)
        if seconds > shortest and seconds < longest then good = good + 1 end
    end
    print(("%-16s %d of %d fights ended in time; seconds: %s"):format(arena, good, fights, table.concat(times, " ")))
    failed = failed or good < wanted
end
for _, world in pairs(maps.worlds) do
    for _, arena in ipairs(world) do Try(arena) end
end
quit(failed and 1 or 0)
