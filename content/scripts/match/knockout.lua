-- Slow motion after the last hit of a round.

local clock = require "match/clock"
local knockout = {}
local crowd = {engine.Assets.Load("sounds/ooh1"), engine.Assets.Load("sounds/ooh2")}

--- Plays the slow motion, and returns when the game runs at normal speed again.
function knockout.PlaySlowMotion()
    engine.Renderer.Flash(engine.Color(1, 1, 1, 0.25), 0.06) -- a longer flash would hide the hit
    game.TimeHandler.managerTime = 0.12
    clock.WaitRealSeconds(0.35)
    game.AudioManager.PlayOneOf(crowd)
    game.TimeHandler.managerTime = 0.3
    clock.WaitRealSeconds(0.75)
    game.TimeHandler.managerTime = 1
end

return knockout
