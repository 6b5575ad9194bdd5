-- The last blow of a round is worth a second look.

local knockout = {}

--- Time nearly stands still while the loser flies. Returns when it runs again.
function knockout.Show()
    engine.Renderer.Flash(engine.Color(1, 1, 1, 0.25), 0.06) -- a flicker; more would hide the blow itself
    for _, moment in ipairs {{speed = 0.12, seconds = 0.35}, {speed = 0.3, seconds = 0.75}} do
        game.TimeHandler.managerTime = moment.speed
        waitReal(moment.seconds)
    end
    game.TimeHandler.managerTime = 1
end

return knockout
