-- What happens when a developer saves a script while the game runs.
--
-- RequireLive "match/rules" lets it run again at once. That is for scripts that fill global tables: whoever holds the
-- table of a module would never see a new one. The script of a thing or a panel counts for the next one that is made, and
-- all others once people start over.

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
    package.loaded[name] = nil
    startRoutine(require, name)
end)

engine.Assets.saved:Add(function() live.isOutdated = live.isOutdated or live.lacksLines end)

return live
