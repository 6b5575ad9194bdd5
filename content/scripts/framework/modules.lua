-- Modules are tables with a function `Update(self, seconds, realSeconds)`, called every frame once the game has started.
-- Each runs as a routine, so that an error in one doesn't keep the others from their turn.

ModuleManager = ModuleManager or {}
local modules = {} -- never changed, but replaced, so that modules may come and go while they are updated

function ModuleManager.Add(module)
    modules = {unpack(modules)}
    modules[#modules + 1] = module
end

function ModuleManager.Remove(module)
    local left = {}
    for _, other in ipairs(modules) do
        if other ~= module then left[#left + 1] = other end
    end
    modules = left
end

function ModuleManager:Update(seconds, realSeconds)
    for _, module in ipairs(modules) do startRoutine(module.Update, module, seconds, realSeconds) end
end
