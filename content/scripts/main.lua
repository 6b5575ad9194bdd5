-- Starts the game: loads its scripts, and then the home scene. The scripts that are loaded with `RequireLive` run again
-- when a developer saves them.
RequireLive "match/rules"
RequireLive "match/callbacks"
RequireLive "match/panels"
RequireLive "editor/catalogue"
RequireLive "match/language"
RequireLive "console/commands"
require("sdk/account").Start()

if not engine.Settings.HasKey("Show Wins") then engine.Settings.SetInt("Show Wins", 1) end

engine.Scene.LoadAdditionalScene("match")
engine.Scene.activeScene = "match"
require("match/rounds").StartHomeScene()

-- The player has made a mistake while editing the settings file. Show where the lost settings were copied to.
if engine.Settings.damagedCopyName ~= "" then
    local place = Language.Translate("Your old settings file was kept as %s", engine.Settings.damagedCopyName)
    require("match/hud").ShowBanner("<size=46>Some settings couldn't be read</size>", 8, {small = place})
end
