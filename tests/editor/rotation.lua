-- A map that was saved comes up in the fights.

local test = require "test"
local Utility, manager = game.LevelEditor.Utility, game.GameManager.Instance

local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
writer.bin = engine.Assets.Load("arena")
for _, name in ipairs {"castle", "tower|two"} do writer:SaveFiles(name, Utility.LocalMapsPath) end
require("match/maps").PlayNext("tower|two") -- as the editor does when it saves one

test.Case("the first fight is on the map that was just saved, the second on another new one", function()
    test.WaitForFight()
    test.Equal(manager.lastMapNumber.mapName, "tower|two", "the first map")
    manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.Equal(manager.lastMapNumber.mapName, "castle", "the second map")
    test.Equal(manager:GetPlayersAlive(), 3, "players on it")
end)

quit(test.Result())
