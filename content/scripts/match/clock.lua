-- Waiting in real time, for effects that go on while game time is slowed down or stopped, such as the end of a round.

local clock = {}

--- Waits for the given number of real seconds, not counting the time that the game is paused.
function clock.WaitRealSeconds(seconds)
    while seconds > 0.001 do
        waitFrame()
        seconds = seconds - game.TimeHandler.playedDeltaTime
    end
end

return clock
