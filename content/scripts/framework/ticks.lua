-- Functions that are called again and again:
--   local tick = TickSystem.Start(500, function() print("twice a second") end)
--   TickSystem.Stop(tick)

TickSystem = TickSystem or {}
local functions, last = {}, 0

function TickSystem.Start(milliseconds, work, name)
    last = last + 1
    functions[last] = work
    return {number = last, id = game.LuaTick.RegLuaTick(last, milliseconds, name or "script")}
end

function TickSystem.Stop(tick)
    functions[tick.number] = nil
    game.LuaTick.UnRegLuaTick(tick.id)
end

function TickSystem:OnTick(number)
    local work = functions[number]
    if work then work() end
end
