-- The last blow of a round is worth a second look.

local clock = require "match/clock"
local knockout = {}
local crowd = {engine.Assets.Load("sounds/ooh1"), engine.Assets.Load("sounds/ooh2")}

--- Time nearly stands still while the loser flies. Returns when it runs again.
function knockout.Show()
    engine.Renderer.Flash(engine.Color(1, 1, 1, 0.25), 0.06) -- a flicker; more would hide the blow itself
    game.TimeHandler.managerTime = 0.12
    clock.Wait(0.35)
    game.AudioManager.PlayOneOf(crowd)
    game.TimeHandler.managerTime = 0.3
    clock.Wait(0.75)
    game.TimeHandler.managerTime = 1
end

return knockout
