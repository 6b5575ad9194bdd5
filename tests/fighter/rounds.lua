-- Lets three bots fight on every arena. Nearly all fights must end within a minute, but not in the first two seconds,
-- because this would mean that the bots just jump into the abyss.

local test = require "test"

local fightCount, minGoodFights = 10, 9 -- per arena
local minSeconds, maxSeconds = 2, 60 -- duration of a good fight

require("match/rounds").StopMatch()
waitFrame()
local hasFailed = false
local function TestBotFightsOnArena(arenaScene)
    local goodFights, durations = 0, {}
    for i = 1, fightCount do
        local seconds = test.PlayBotFight(arenaScene, maxSeconds)
        durations[i] = ("%.0f"):format(seconds)
        if seconds > minSeconds and seconds < maxSeconds then goodFights = goodFights + 1 end
    end
    print(("%-16s %d of %d fights ended in time; seconds: %s")
        :format(arenaScene, goodFights, fightCount, table.concat(durations, " ")))
    hasFailed = hasFailed or goodFights < minGoodFights
end
-- CMake creates four tests from this file, and replaces SHARE with the number of the test. Each test checks a quarter
-- of the arenas. If this file is run directly, it checks all arenas.
local first, step = tonumber("@SHARE@"), 4
if not first then first, step = 1, 1 end
local arenas = test.GetArenaScenes()
for i = first, #arenas, step do TestBotFightsOnArena(arenas[i]) end
quit(hasFailed and 1 or 0)
