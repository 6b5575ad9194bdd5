-- Modules are tables with a function `Update(self, seconds, realSeconds)`, called every frame once the game has started.

ModuleManager = ModuleManager or {}
local modules = {}

function ModuleManager.Add(module) modules[#modules + 1] = module end

function ModuleManager.Remove(module)
    for i = #modules, 1, -1 do
        if modules[i] == module then table.remove(modules, i) end
    end
end

function ModuleManager:Update(seconds, realSeconds)
    for _, module in ipairs({unpack(modules)}) do module:Update(seconds, realSeconds) end
end
