-- Where the game's own scripts begin.
require "match/rules"
require "match/callbacks"

engine.Scene.LoadAdditive("match")
engine.Scene.activeScene = "match"
require("match/rounds").Play()
