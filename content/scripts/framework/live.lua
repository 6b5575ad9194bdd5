-- Scripts that run again as soon as a developer saves them:
--   RequireLive "match/rules"
-- This is for scripts that fill global tables. Whoever holds the table of a module would never see a new one.

local scripts = {} -- by the name of their file

function RequireLive(name)
    require(name)
    scripts["scripts/" .. name:gsub("/", "_")] = name
end

engine.Assets.refreshed:Add(function(asset)
    local name = scripts[asset.name]
    if not name then return end
    package.loaded[name] = nil
    startRoutine(require, name)
end)
