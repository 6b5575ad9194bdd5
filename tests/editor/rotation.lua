-- Maps that were saved or fetched come up in the fights.

local test = require "test"
local Utility, manager = game.LevelEditor.Utility, game.GameManager.Instance

local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
writer.bin = engine.Assets.Load("arena")
for _, name in ipairs {"<b>castle", "tower|two"} do writer:SaveFiles(name, Utility.LocalMapsPath) end
writer:SaveFiles("7", Utility.WorkshopMapsPath)
engine.Log.Expect "The file ends too early"
writer.bin = engine.Assets.Load("damaged")
writer:SaveFiles("ruin", Utility.LocalMapsPath)
require("match/maps").PlayNext("tower|two") -- as the editor does when it saves one

local function NextMap()
    if require("match/rounds").phase == "fight" then manager:StartMatch(manager:GetNextLevel(), true, false, 0) end
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.True(not manager.currentMapInfo.metaData[1]:find "<b>", "tags in a map's name have no effect in the banner")
    return manager.lastMapNumber.mapName
end

test.Case("the first fight is on the map that was just saved, the next ones on other new ones that can be read", function()
    test.Equal(NextMap(), "tower|two", "the first map")
    local others = {}
    for i = 1, 2 do others[i] = NextMap() end
    table.sort(others)
    test.Equal(table.concat(others, ", "), "<b>castle, No. 7", "the others")
    test.Equal(manager:GetPlayersAlive(), 3, "players on it")
end)

test.Case("what moves by itself sets off with the fight, not with the map, and waits in a pause", function()
    writer.bin = engine.Assets.Load("blinker")
    writer:SaveFiles("blinker", Utility.LocalMapsPath)
    require("match/maps").PlayNext("blinker")
    test.Equal(NextMap(), "blinker", "the map")
    local block = game.LevelEditor.WorkshopLevelManager.current_map_parent:Find("BLINK(Clone)")
    local pause, began = engine.Scene.FindAll(game.PauseManager)[1], engine.Time.time
    wait(1)
    pause:PauseGame()
    waitReal(3)
    pause:ClosePauseMenu()
    while block:GetComponentInChildren(engine.BoxCollider, true).enabled do waitFrame() end
    test.Near(engine.Time.time - began, 2, 0.1, "seconds until it vanishes")
end)

quit(test.Result())
