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
-- The tests share the arenas out among four games; run by hand, one game takes them all.
local first, step = tonumber("@SHARE@"), 4
if not first then first, step = 1, 1 end
local arenas = test.AllArenas()
for i = first, #arenas, step do Try(arenas[i]) end
quit(failed and 1 or 0)
