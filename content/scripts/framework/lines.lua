-- Lists to which people add a line of their own: weapons, arenas, clothes. A line with a mistake in it is told and left
-- out, and the game goes on without it.

local live = require "framework/live"
local lines = {}

--- Into the log, and for developers onto the screen. Whoever calls it goes on.
function lines.Complain(problem) startRoutine(error, problem, 0) end

--- Leaves in a list what `check` has no error for.
function lines.Keep(list, check)
    local kept = {}
    for _, line in ipairs(list) do
        local works, problem = pcall(check, line)
        if works then
            kept[#kept + 1] = line
        else
            lines.Complain(problem)
            live.lacksLines = true
        end
    end
    for i = 1, #list do list[i] = kept[i] end
end

return lines
