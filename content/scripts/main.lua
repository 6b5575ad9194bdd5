-- Where the game's own scripts begin.
RequireLive "match/rules"
RequireLive "match/callbacks"
RequireLive "editor/catalogue"
RequireLive "console/commands"

engine.Scene.LoadAdditive("match")
engine.Scene.activeScene = "match"
require("match/rounds").Play()
