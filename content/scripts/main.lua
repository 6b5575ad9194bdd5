-- Where the game's own scripts begin.
require "match/rules"
require "match/callbacks"

local Scene = engine.Scene

startRoutine(function()
    Scene.LoadAdditive("match")
    Scene.set_activeScene("match")
    waitFrame()
    require("match/rounds").Play()
end)
