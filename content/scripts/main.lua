-- Where the game's own scripts begin.
RequireLive "match/rules"
RequireLive "match/callbacks"
RequireLive "match/panels"
RequireLive "editor/catalogue"
RequireLive "match/language"
RequireLive "console/commands"
require("sdk/account").Start()

if not engine.Settings.HasKey("Show Wins") then engine.Settings.SetInt("Show Wins", 1) end

engine.Scene.LoadAdditive("match")
engine.Scene.activeScene = "match"
require("match/rounds").Play()
