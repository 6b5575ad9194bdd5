-- Maps that were saved or fetched come up in the fights.

local test = require "test"
local Utility, manager = game.LevelEditor.Utility, game.GameManager.Instance

local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
writer.bin = engine.Assets.Load("arena")
for _, name in ipairs {"castle", "tower|two"} do writer:SaveFiles(name, Utility.LocalMapsPath) end
writer:SaveFiles("7", Utility.WorkshopMapsPath)
writer.bin = engine.Assets.Load("damaged")
writer:SaveFiles("ruin", Utility.LocalMapsPath)
require("match/maps").PlayNext("tower|two") -- as the editor does when it saves one

local function NextMap()
    if require("match/rounds").phase == "fight" then manager:StartMatch(manager:GetNextLevel(), true, false, 0) end
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    return manager.lastMapNumber.mapName
end

test.Case("the first fight is on the map that was just saved, the next ones on other new ones that can be read", function()
    test.Equal(NextMap(), "tower|two", "the first map")
    local others = {}
    for i = 1, 2 do others[i] = NextMap() end
    table.sort(others)
    test.Equal(table.concat(others, ", "), "No. 7, castle", "the others")
    test.Equal(manager:GetPlayersAlive(), 3, "players on it")
end)

quit(test.Result())
