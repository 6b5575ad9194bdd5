-- Where the game's own scripts begin.
require "match/rules"
require "match/callbacks"
require "match/layers"
require "console/commands"

engine.Scene.LoadAdditive("match")
engine.Scene.activeScene = "match"
require("match/rounds").Play()
