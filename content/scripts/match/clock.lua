-- For what goes on while the game's own time is slowed or stands still, such as the end of a round.

local clock = {}

--- Real seconds, but a pause halts them.
function clock.Wait(seconds)
    while seconds > 0.001 do
        waitFrame()
        seconds = seconds - game.TimeHandler.playedDeltaTime
    end
end

return clock
