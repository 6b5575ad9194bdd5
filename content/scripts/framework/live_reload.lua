-- Reloads scripts when a developer saves them while the game runs:
--   - Scripts that were loaded with `RequireLive "folder/name"` run again immediately. Such a script should only define
--     functions and constants. Data that must not be reset belong in a global table.
--   - Scripts of single objects are used for the next object that is created.
--   - All other scripts are reloaded when the developer chooses "Return home" in the pause menu.

local liveReload = {
    isOutdated = false, -- whether "Return home" has to reload all scripts
    hasInvalidEntries = false, -- whether invalid entries were removed from a list, for example of weapons
}
local liveScripts = {} -- names of the scripts that were loaded with `RequireLive`, by asset name

local function GetAssetName(scriptName) return "scripts/" .. scriptName:gsub("/", "_") end

--- Loads a script like `require`, and runs it again whenever its file is saved.
function RequireLive(scriptName)
    require(scriptName)
    liveScripts[GetAssetName(scriptName)] = scriptName
end

--- Runs a script again, and copies its new functions into the table that the script returned the first time. Other
-- scripts use this table, so they call the new functions from now on.
local function ReloadScript(scriptName)
    local oldModule = package.loaded[scriptName]
    package.loaded[scriptName] = nil
    local succeeded, newModule = pcall(require, scriptName)
    package.loaded[scriptName] = oldModule
    if not succeeded then error(newModule, 0) end
    if type(newModule) ~= "table" or newModule == oldModule then return end
    for key, value in pairs(newModule) do oldModule[key], newModule[key] = value, nil end
    -- The new functions still use the new table. Redirect its fields to the old table, so that both have the same
    -- content.
    setmetatable(newModule, {__index = oldModule, __newindex = oldModule})
end

engine.Assets.refreshed:Add(function(asset)
    if not (asset.name:find "^scripts/" or asset.name:find "^hotfix/") then return end
    local _, syntaxError = loadstring(asset.text, "=" .. asset.name)
    if syntaxError then return startRoutine(error, syntaxError, 0) end
    for scriptName in pairs(lua_logic_scripts or {}) do -- scripts of single objects
        if GetAssetName(scriptName) == asset.name then
            package.loaded[scriptName] = nil
            return
        end
    end
    local scriptName = liveScripts[asset.name]
    if not scriptName then
        liveReload.isOutdated = true
        return print("The change in " .. asset.name .. " takes effect when you choose \"Return home\" in the pause menu, "
            .. "or at the next start")
    end
    startRoutine(ReloadScript, scriptName)
end)

-- Any saved file may correct an invalid entry that was removed from a list.
engine.Assets.saved:Add(function() liveReload.isOutdated = liveReload.isOutdated or liveReload.hasInvalidEntries end)

return liveReload
