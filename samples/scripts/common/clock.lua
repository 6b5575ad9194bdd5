-- The hand goes on once a second, and the bell rings when its time has come.
local hand, bell = gameObject:Find("hand"), gameObject:Find("bell")
local ticks = 0

function Created()
    local timer = game.Timer.Get(gameObject)
    timer.delta = 1
    timer.onUpdate = function()
        ticks = ticks + 1
        hand.localRotation = engine.Quaternion.Euler(engine.Vector3(-30 * ticks, 0, 0))
    end
    timer:AddTimer(2.5, function() bell:SetActive(true) end)
end
