-- Scripts that run again as soon as a developer saves them:
--   RequireLive "match/rules"
-- This is for scripts that fill global tables. Whoever holds the table of a module would never see a new one.

local scripts = {} -- by the name of their file

local function FileOf(name) return "scripts/" .. name:gsub("/", "_") end

function RequireLive(name)
    require(name)
    scripts[FileOf(name)] = name
end

engine.Assets.refreshed:Add(function(asset)
    for name in pairs(lua_logic_scripts or {}) do -- what is made from now on does as the new one says
        if FileOf(name) == asset.name then package.loaded[name] = nil end
    end
    local name = scripts[asset.name]
    if not name then return end
    package.loaded[name] = nil
    startRoutine(require, name)
end)
