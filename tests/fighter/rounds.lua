-- Fights between three bots on every arena: nearly all of them must end within a minute, and none in the first seconds,
-- which would mean that the bots just jump off.

local test = require "test"

local fights, longest, shortest, wanted = 10, 60, 2, 9

require("match/rounds").Stop()
waitFrame()
local failed = false
local function Try(arena)
    local good, times = 0, {}
    for i = 1, fights do
        local seconds = test.FightOn(arena, longest)
        times[i] = ("%.0f"):format(seconds)
        if seconds > shortest and seconds < longest then good = good + 1 end
    end
    print(("%-16s %d of %d fights ended in time; seconds: %s"):format(arena, good, fights, table.concat(times, " ")))
    failed = failed or good < wanted
end
for _, arena in ipairs(test.AllArenas()) do Try(arena) end
quit(failed and 1 or 0)
