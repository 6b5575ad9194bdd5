-- Calls the function `Update(self, seconds, realSeconds)` of each registered module in every frame. Each call has its
-- own routine, so that an error in one module doesn't stop the others.

ModuleManager = ModuleManager or {}

-- This list is replaced instead of changed, so that modules can be added and removed while the list is being iterated.
local modules = {}

function ModuleManager.Add(module)
    modules = {unpack(modules)}
    modules[#modules + 1] = module
end

function ModuleManager.Remove(module)
    local remainingModules = {}
    for _, other in ipairs(modules) do
        if other ~= module then remainingModules[#remainingModules + 1] = other end
    end
    modules = remainingModules
end

--- Called by the game in every frame.
function ModuleManager:Update(seconds, realSeconds)
    for _, module in ipairs(modules) do startRoutine(module.Update, module, seconds, realSeconds) end
end
