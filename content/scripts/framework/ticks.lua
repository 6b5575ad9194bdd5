-- Calls functions at regular intervals:
--   local tick = TickSystem.Start(500, function() print("twice per second") end)
--   TickSystem.Stop(tick)

TickSystem = TickSystem or {}
local callbacks, lastNumber = {}, 0 -- the function of each tick, by its number

--- Calls a function every `milliseconds`. The optional `name` appears in error messages.
function TickSystem.Start(milliseconds, callback, name)
    lastNumber = lastNumber + 1
    callbacks[lastNumber] = callback
    return {number = lastNumber, id = game.LuaTick.RegLuaTick(lastNumber, milliseconds, name or "script")}
end

function TickSystem.Stop(tick)
    callbacks[tick.number] = nil
    game.LuaTick.UnRegLuaTick(tick.id)
end

--- Called by the game when an interval has passed.
function TickSystem:OnTick(tickNumber)
    local callback = callbacks[tickNumber]
    if callback then callback() end
end
