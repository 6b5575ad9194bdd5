-- Moves the hand of a clock once per second, and shows the bell after 2.5 seconds.
hand, bell = nil, nil -- objects that the scene sets with "injections"
local seconds = 0

function Created()
    local timer = game.Timer.Get(gameObject)
    timer.delta = 1
    timer.onUpdate = function()
        seconds = seconds + 1
        hand.localRotation = engine.Quaternion.Euler(engine.Vector3(-30 * seconds, 0, 0))
    end
    timer:AddTimer(2.5, function() bell:SetActive(true) end)
end
