-- What happens when a developer saves a script while the game runs.
--
-- RequireLive "match/rules" lets it run again at once. That is for scripts that only fill tables: what shall outlast a save
-- stands in a global one. The script of a thing or a panel counts for the next one that is made, and all others once people
-- start over.

local live = {
    isOutdated = false, -- "Start over" has to run all scripts again
    lacksLines = false, -- lists left some out (framework/lines), whose mistakes may be in any file
}
local scripts = {} -- by the name of their file

local function FileOf(name) return "scripts/" .. name:gsub("/", "_") end

function RequireLive(name)
    require(name)
    scripts[FileOf(name)] = name
end

--- Whoever holds the script's table, be it the script itself, finds its new functions there.
local function RunAgain(name)
    local held = package.loaded[name]
    package.loaded[name] = nil
    local works, new = pcall(require, name)
    package.loaded[name] = held
    if not works then error(new, 0) end
    if type(new) ~= "table" or new == held then return end
    for key, value in pairs(new) do held[key], new[key] = value, nil end
    setmetatable(new, {__index = held, __newindex = held})
end

engine.Assets.refreshed:Add(function(asset)
    if not (asset.name:find "^scripts/" or asset.name:find "^hotfix/") then return end
    for name in pairs(lua_logic_scripts or {}) do
        if FileOf(name) == asset.name then
            package.loaded[name] = nil
            return
        end
    end
    local name = scripts[asset.name]
    if not name then
        live.isOutdated = true
        return print(asset.name .. ' counts from the next start on, or when you choose "Start over"')
    end
    startRoutine(RunAgain, name)
end)

engine.Assets.saved:Add(function() live.isOutdated = live.isOutdated or live.lacksLines end)

return live
