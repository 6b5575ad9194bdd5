-- Waits in real time. This is for effects that continue while the game is slowed down or stopped, such as the end of a
-- round.

local clock = {}

--- Waits for the given number of real seconds. Time in which the game is paused doesn't count.
function clock.WaitRealSeconds(seconds)
    while seconds > 0.001 do
        waitFrame()
        seconds = seconds - game.TimeHandler.playedDeltaTime
    end
end

return clock
