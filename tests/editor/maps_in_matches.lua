-- Tests that the player's own maps and downloaded maps are used in matches.

local test = require "test"
local Utility, manager = game.LevelEditor.Utility, game.GameManager.Instance

local mapWriter = engine.Scene.New("writer"):AddComponent(game.MapEditData)
mapWriter.bin = engine.Assets.Load("arena")
for _, name in ipairs {"<b>castle", "tower|two"} do mapWriter:SaveFiles(name, Utility.LocalMapsPath) end
mapWriter:SaveFiles("7", Utility.WorkshopMapsPath)
engine.Log.ExpectError "The file ends too early"
mapWriter.bin = engine.Assets.Load("damaged")
mapWriter:SaveFiles("ruin", Utility.LocalMapsPath)
require("match/maps").SetNextMap("tower|two") -- the editor also calls this when it saves a map

local function StartFightOnNextMap()
    if require("match/rounds").phase == "fight" then manager:StartMatch(manager:GetNextLevel(), true, false, 0) end
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.Equal(manager.currentMapInfo.metaData[1]:find "<b>", nil, "position of the tag in the displayed name")
    return manager.lastMapNumber.mapName
end

test.RunCase("after saving a map, the first fight uses this map and the next ones use other new maps", function()
    test.Equal(StartFightOnNextMap(), "tower|two", "map of the first fight")
    local others = {}
    for i = 1, 2 do others[i] = StartFightOnNextMap() end
    table.sort(others)
    test.Equal(table.concat(others, ", "), "#7, <b>castle", "maps of the next fights")
    test.Equal(manager:GetPlayersAlive(), 3, "number of players on the map")
end)

test.RunCase("a downloaded map that an older version has switched off stays switched off", function()
    local maps = require "match/maps"
    engine.Settings.SetString("UnwantedMaps", "\nNo. 7\n")
    test.True(not maps.IsEnabled "#7", "the map is switched off")
    maps.SetEnabled("#7", true)
    test.True(maps.IsEnabled "#7", "the map can be switched on again")
end)

test.RunCase("the newest maps come first in menus", function()
    local maps, names = require "match/maps", {}
    local originalFunction, saveTimes = maps.GetSaveTime, {["<b>castle"] = 2, ruin = 1, ["tower|two"] = 3}
    maps.GetSaveTime = function(filePath) return saveTimes[filePath:match "([^/]+)/[^/]+$"] end
    for i, map in ipairs(maps.FindMapsInFolder(Utility.LocalMapsPath)) do names[i] = map.name end
    maps.GetSaveTime = originalFunction
    test.Equal(table.concat(names, ", "), "tower|two, <b>castle, ruin", "names of the listed maps")
end)

test.RunCase("moving objects start when the fight begins, and stop during a pause", function()
    mapWriter.bin = engine.Assets.Load("blinker")
    mapWriter:SaveFiles("blinker", Utility.LocalMapsPath)
    require("match/maps").SetNextMap("blinker")
    test.Equal(StartFightOnNextMap(), "blinker", "name of the map")
    local block = game.LevelEditor.WorkshopLevelManager.current_map_parent:Find("BLINK(Clone)")
    local pause, began = engine.Scene.FindAll(game.PauseManager)[1], engine.Time.time
    wait(1)
    pause:PauseGame()
    waitReal(3)
    pause:ClosePauseMenu()
    while block:GetComponentInChildren(engine.BoxCollider, true).enabled do waitFrame() end
    test.Near(engine.Time.time - began, 2, 0.1, "seconds until the block disappears")
end)

test.RunCase("the heading \"My maps\" in the map menu is switched on if at least one of these maps is", function()
    local pauseManager, maps = engine.Scene.FindAll(game.PauseManager)[1], require "match/maps"
    for _, map in ipairs(maps.FindCustomMaps()) do maps.SetEnabled(map.name, false) end
    pauseManager:PauseGame()
    pauseManager:Options()
    pauseManager:OpenMapSelect() -- fills the list
    waitReal(0.5)
    local group = engine.Scene.Find("Match/Menus/maps/content/view/list"):GetChild(1)
    local heading = group:Find("heading"):GetComponent(engine.Toggle)
    local firstMap = group:Find("choices"):GetComponentInChildren(engine.Toggle)
    test.Equal(heading.isOn, false, "state of the heading while all maps are switched off")
    for _, isOn in ipairs {true, false} do
        firstMap.isOn = isOn
        test.Equal(heading.isOn, isOn, "state of the heading after switching the first map")
    end
    pauseManager:ClosePauseMenu()
end)

quit(test.GetExitCode())
