-- Checks the lists that modders can extend, for example the weapons, the arenas and the clothes. Invalid entries are
-- logged and removed, so that the game still starts.

local liveReload = require "framework/live_reload"
local validation = {}

--- Logs an error without stopping the caller. If the game runs with `--content`, the error is also shown on the screen.
function validation.LogError(errorMessage) startRoutine(error, errorMessage, 0) end

--- Removes all entries from a list for which the function `check` raises an error.
function validation.RemoveInvalidEntries(list, check)
    local validEntries = {}
    for _, entry in ipairs(list) do
        local isValid, errorMessage = pcall(check, entry)
        if isValid then
            validEntries[#validEntries + 1] = entry
        else
            validation.LogError(errorMessage)
            liveReload.hasInvalidEntries = true
        end
    end
    for i = 1, #list do list[i] = validEntries[i] end
end

return validation
