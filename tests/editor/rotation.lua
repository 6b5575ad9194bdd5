-- A map that was saved comes up in the fights.

local test = require "test"
local Utility, manager = game.LevelEditor.Utility, game.GameManager.Instance

local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
writer.bin = engine.Assets.Load("arena")
writer:SaveFiles("castle", Utility.LocalMapsPath)

test.WaitForFight()
test.Case("the second fight is on the saved map", function()
    manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.Equal(manager.lastMapNumber.mapName, "castle", "the map")
    test.Equal(manager:GetPlayersAlive(), 3, "players on it")
end)

quit(test.Result())
