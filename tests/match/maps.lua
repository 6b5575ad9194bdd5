-- Tests the order of maps, custom maps, and maps that don't exist.

local test = require "test"
local maps = require "match/maps"
local rounds = require "match/rounds"
local GameManager, Scene = game.GameManager, engine.Scene

local function StartFightOnMap(map)
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(map, true, false, 0)
    while rounds.phase == "fight" do waitFrame() end
    test.WaitForFight()
end

--- Returns a custom map, whose files are in the folder `folderPath`.
local function CreateCustomMap(folderPath)
    local map = game.MapWrapper()
    map.MapType, map.path, map.mapName = 1, folderPath, "Mine"
    return map
end

--- Returns the numbers of the next maps, as if the game had just been started.
local function ReloadScriptAndChooseMaps(mapCount)
    package.loaded["match/maps"] = nil
    require "match/maps"
    local numbers = {}
    for i = 1, mapCount do numbers[i] = CSharpCallLuaManager:GetRandomLevel(-1, false)[1] end
    return numbers
end

test.WaitForFight()
test.RunCase("players see all arenas, even if they start the game anew after a few rounds", function()
    local count, seen = 0, {}
    for _ = 1, 3 do
        for _, number in ipairs(ReloadScriptAndChooseMaps(5)) do
            count = count + (seen[number] and 0 or 1)
            seen[number] = true
        end
    end
    test.Equal(count, #test.GetArenaScenes(), "number of different arenas in three starts with five rounds each")
end)

test.RunCase("a match starts with any stored value for the last map", function()
    local handler, first = game.MapSelectionHandler.Instance, ReloadScriptAndChooseMaps(1)[1]
    local second = ReloadScriptAndChooseMaps(1)[1]
    engine.Settings.SetString("LastMap", Scene.GetSceneName(tonumber(first)))
    handler:SetMapEnabled(first, false)
    test.Equal(ReloadScriptAndChooseMaps(1)[1], second, "arena after one that is switched off")
    handler:SetMapEnabled(first, true)
    for _, storedValue in ipairs {"arenas/removed_arena", "\n%", ""} do
        engine.Settings.SetString("LastMap", storedValue)
        test.True(ReloadScriptAndChooseMaps(1)[1], "an arena is chosen after the stored text '" .. storedValue .. "'")
    end
    engine.Settings.SetInt("LastMap", 7)
    test.True(ReloadScriptAndChooseMaps(1)[1], "an arena is chosen after a stored number")
    handler:SetRandomOrder(true)
    local lastNumber = ReloadScriptAndChooseMaps(1)[1]
    for _, number in ipairs(ReloadScriptAndChooseMaps(60)) do
        test.True(number ~= lastNumber, "no arena is chosen twice in a row")
        lastNumber = number
    end
    handler:SetRandomOrder(false)
end)

test.RunCase("a custom map can be played", function()
    local writer = Scene.New("writer"):AddComponent(game.MapEditData)
    writer.bin = engine.Assets.Load("arena")
    writer:SaveFiles("mine", game.LevelEditor.Utility.LocalMapsPath)
    StartFightOnMap(CreateCustomMap(game.LevelEditor.Utility.LocalMapsPath .. "mine"))
    test.Equal(Scene.activeScene, "custom", "active scene")
    for _, z in ipairs {7, -7} do
        local hits = engine.Physics.RaycastAll(engine.Vector3(0, 8, z), engine.Vector3(0, -1, 0), 8)
        test.True(#hits > 0, "there is ground at " .. z)
    end
    Scene.New("left behind")
end)

test.RunCase("another map is played if the files of a custom map are missing", function()
    for _, path in ipairs {"/etc", "../../secrets", ""} do
        StartFightOnMap(CreateCustomMap(path))
        test.Equal(Scene.activeScene, "arenas/island", "active scene")
        test.Equal(Scene.Find("left behind"), nil, "object from the last map")
    end
end)

test.RunCase("in random order, no map is repeated before all others were played", function()
    local handler, count, orders = game.MapSelectionHandler.Instance, #test.GetArenaScenes() + 1, {} -- with the custom map
    handler:SetRandomOrder(true)
    for match = 1, 2 do
        local numbers, seen = ReloadScriptAndChooseMaps(count), {}
        for _, number in ipairs(numbers) do
            test.True(not seen[number], "map " .. number .. " is played once")
            seen[number] = true
        end
        orders[match] = table.concat(numbers, " ")
    end
    handler:SetRandomOrder(false)
    test.True(orders[1] ~= orders[2], "the second match has another order")
end)

test.RunCase("playing a map several times in a row leaves only one copy of the map", function()
    local originalLoad = maps.Load
    for delayFrames = 0, 8 do -- the old map may be removed before, together with or after the arrival on the new one
        maps.Load = function(...)
            for _ = 1, delayFrames do waitFrame() end
            originalLoad(...)
        end
        local map = game.MapWrapper()
        map.mapId = 2
        StartFightOnMap(map)
        local moment = " if loading takes " .. delayFrames .. " frames longer"
        test.Equal(Scene.activeScene, Scene.GetSceneName(2), "active scene" .. moment)
        test.Equal(#Scene.FindAll(game.MapInfo), 1, "number of maps" .. moment)
    end
    maps.Load = originalLoad
end)

test.RunCase("objects that an arena creates in its first frame disappear together with it", function()
    startRoutine(function()
        while not Scene.IsLoaded("arenas/seesaw") do waitFrame() end
        Scene.New("early object")
    end)
    StartFightOnMap(maps.FindArena("seesaw"))
    test.True(Scene.Find("early object"), "the object exists in the arena")
    StartFightOnMap(maps.FindArena("island"))
    test.Equal(Scene.Find("early object"), nil, "object of the last arena")
end)

test.RunCase("arenas stay switched off if a mod changes their order", function()
    local function GetWoods() return game.MapSelectionHandler.Instance.Categories[1].CategoryMaps end
    game.MapSelectionHandler.Instance:SetMapEnabled(GetWoods()[1].MapIndex, false)
    engine.Settings.DeleteKey "UnwantedArenas" -- earlier versions of the game didn't store the names
    rounds.ReturnHome()
    wait(1)
    local scenes = require("match/maps").worlds.Woods
    scenes[1], scenes[2] = scenes[2], scenes[1]
    rounds.ReturnHome()
    wait(1)
    test.Equal(GetWoods()[1].IsLocallyActive, true, "state of the arena that is now the first one")
    test.Equal(GetWoods()[2].IsLocallyActive, false, "state of the arena that was the first one")
end)

test.RunCase("a fighter appears above a block that covers its spawn point", function()
    local mapChange = require "match/map_change"
    local place, block = mapChange.GetSpawnPoint(1), engine.Scene.New("block")
    block.position = place + engine.Vector3(0, 1, 0)
    block:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.6, 4)
    waitFrame()
    test.Near(mapChange.GetSpawnPoint(1).y, place.y + 1.3, 0.2, "height of the fighter's place")
    engine.Scene.Destroy(block)
end)

quit(test.GetExitCode())
