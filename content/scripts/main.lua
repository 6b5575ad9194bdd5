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
require("match/rounds").StartHomeScene()

if engine.Settings.damaged ~= "" then -- somebody wrote into their file
    local place = Language.Translate("They are kept in %s", engine.Settings.damaged)
    require("match/hud").ShowBanner("<size=46>Not all of your settings can be read</size>", 8, {small = place})
end
