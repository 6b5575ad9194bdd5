-- Maps that somebody built are played like others, and what can't be had is replaced.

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

test.WaitForFight()
test.Case("a home-made map", function()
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

test.Case("a map from a folder that holds none", function()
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
