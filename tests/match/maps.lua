-- Tests the order of maps, custom maps, and maps that don't exist.

local test = require "test"
local rounds = require "match/rounds"
local GameManager, Scene = game.GameManager, engine.Scene

local function Play(map)
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(map, true, false, 0)
    while rounds.phase == "fight" do waitFrame() end
    test.WaitForFight()
end

local function Custom(kind, path)
    local map = game.MapWrapper()
    map.MapType, map.path, map.mapName = kind, path, "Mine"
    return map
end

--- The next so many, as the game asks for them after it was started.
local function Evening(rounds)
    package.loaded["match/maps"] = nil
    require "match/maps"
    local numbers = {}
    for i = 1, rounds do numbers[i] = CSharpCallLuaManager:GetRandomLevel(-1, false)[1] end
    return numbers
end

test.WaitForFight()
test.Case("short matches go through all arenas in turn", function()
    local count, seen = 0, {}
    for _ = 1, 3 do
        for _, number in ipairs(Evening(5)) do
            count = count + (seen[number] and 0 or 1)
            seen[number] = true
        end
    end
    test.Equal(count, #test.AllArenas(), "arenas in three evenings of five rounds")
end)

test.Case("a match starts with any stored value for the last map", function()
    local handler, first = game.MapSelectionHandler.Instance, Evening(1)[1]
    local next = Evening(1)[1]
    engine.Settings.SetString("LastMap", Scene.GetSceneName(tonumber(first)))
    handler:SetMapEnabled(first, false)
    test.Equal(Evening(1)[1], next, "after one that was switched off")
    handler:SetMapEnabled(first, true)
    for _, kept in ipairs {"arenas/that_was_taken_out", "\n%", ""} do
        engine.Settings.SetString("LastMap", kept)
        test.True(Evening(1)[1], "an arena")
    end
    engine.Settings.SetInt("LastMap", 7)
    test.True(Evening(1)[1], "an arena")
    handler:SetRandomOrder(true)
    local before = Evening(1)[1]
    for i, number in ipairs(Evening(60)) do
        test.True(number ~= before, "the same twice in a row")
        before = number
    end
    handler:SetRandomOrder(false)
end)

test.Case("a custom map", function()
    local writer = Scene.New("writer"):AddComponent(game.MapEditData)
    writer.bin = engine.Assets.Load("arena")
    writer:SaveFiles("mine", game.LevelEditor.Utility.LocalMapsPath)
    Play(Custom(1, game.LevelEditor.Utility.LocalMapsPath .. "mine"))
    test.Equal(Scene.activeScene, "custom", "scene")
    for _, z in ipairs {7, -7} do
        local below = engine.Physics.RaycastAll(engine.Vector3(0, 8, z), engine.Vector3(0, -1, 0), 8)
        test.True(#below > 0, "no ground at " .. z)
    end
    Scene.New("left behind")
end)

test.Case("a custom map without files", function()
    for _, path in ipairs {"/etc", "../../secrets", ""} do
        Play(Custom(1, path))
        test.Equal(Scene.activeScene, "arenas/island", "what is played instead")
        test.Equal(Scene.Find("left behind"), nil, "what was made on the map before")
    end
end)

test.Case("the same map twice", function()
    local manager = GameManager.Instance
    for _ = 1, 2 do
        local map = game.MapWrapper()
        map.mapId = 2
        Play(map)
    end
    waitReal(1.2)
    test.Equal(Scene.activeScene, Scene.GetSceneName(2), "scene")
    test.Equal(#Scene.FindAll(game.MapInfo), 1, "maps")
end)

quit(test.Result())
