-- Checks the lists that modders can extend, for example the weapons, the arenas and the clothes. Invalid entries are
-- logged and removed, so that the game still starts.

local live = require "framework/live"
local lines = {}

--- Logs an error without stopping the caller. If the game runs with `--content`, the error is also shown on the screen.
function lines.Complain(errorMessage) startRoutine(error, errorMessage, 0) end

--- Removes all entries from a list for which the function `check` raises an error.
function lines.Keep(list, check)
    local validEntries = {}
    for _, entry in ipairs(list) do
        local isValid, errorMessage = pcall(check, entry)
        if isValid then
            validEntries[#validEntries + 1] = entry
        else
            lines.Complain(errorMessage)
            live.lacksLines = true
        end
    end
    for i = 1, #list do list[i] = validEntries[i] end
end

return lines
