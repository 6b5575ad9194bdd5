-- Tests custom maps in matches, including maps from other programs and damaged ones.

local test = require "test"
local editor = game.LevelEditor
local Levels, Vector3 = editor.WorkshopLevelManager, engine.Vector3
test.Arena()

--- Saves a level from the content folder as a map of the player, and loads it again.
local function Stored(asset)
    local writer = engine.Scene.New("writer"):AddComponent(game.MapEditData)
    writer.bin = engine.Assets.Load(asset)
    writer:SaveFiles("test", editor.Utility.TempMapsPath)
    engine.Scene.Destroy(writer.object)
    return editor.WorkshopMapsLoader.LoadLevelBinFile(editor.Utility.TempMapsPath .. "test")
end

local function Build(level)
    Levels.LastLoadedLevel = level
    test.True(Levels.InitCurrentLoadedLevel(true, 1), "built")
    waitFrame()
    return Levels.current_map_parent
end

local function Object(id, place, more)
    local record = {ObjectID = id, PositionX = place.y, PositionY = place.z, ScaleX = 1, ScaleY = 1, ScaleZ = 1, PropsSeed = -2147483648, NetworkID = -1}
    for key, value in pairs(more or {}) do record[key] = value end
    return record
end

test.Case("a map of another program has ground, places to begin, and room for a fight", function()
    local map = Build(Stored("arena"))
    test.Equal(#map:GetComponent(game.MapInfo).spawnPoints, 4, "places to begin")
    for _, z in ipairs {7, -7} do
        test.True(#engine.Physics.RaycastAll(Vector3(0, 8, z), Vector3(0, -1, 0), 8) > 0, "ground at " .. z)
    end
    Levels.DestoryMap()
end)

test.Case("a damaged map is refused", function()
    engine.Log.Expect "The file ends too early"
    test.Equal(Stored("damaged"), nil, "the level")
end)

test.Case("grass is half a unit thick, level with the top of its block", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {
        Object("GROUND", Vector3(0, 20, 0), {ScaleZ = 2, PropsSeed = 17}),
        Object("NO SUCH THING", Vector3()),
        Object("Crate", Vector3(0, 23, 0)),
    }
    local map = Build(level)
    test.True(map:Find("CRATE(Clone)") ~= nil, "capitals don't matter")
    local block = map:Find("GROUND(Clone)")
    local grass = block:Find("Ground")
    test.Near((grass.localScale - Vector3(1.05, 0.25, 1)).magnitude, 0, 1e-4, "its size")
    test.Near((grass.localPosition - Vector3(0, 0.375, 0)).magnitude, 0, 1e-4, "its place")
    Levels.DestoryMap()
end)

test.Case("a platform travels as the map says, and takes a crate along", function()
    local level = editor.CustomLevel()
    local ways = {moveHDistance = 3, moveHSpeed = 2, moveHWaitStart = 1, moveHEndType = 5}
    level.PlacedObjects = {Object("PLATFORM", Vector3(0, 20, 0), {extendInfo = ways}), Object("CRATE", Vector3(0, 20.8, 0))}
    local map = Build(level)
    local platform, crate = map:Find("PLATFORM(Clone)"), map:Find("CRATE(Clone)")
    wait(0.8)
    test.Near(platform.position.z, 0, 1e-3, "waits")
    wait(2.5)
    test.Near(platform.position.z, 3, 0.1, "arrives")
    test.Near(crate.position.z, 3, 0.3, "the crate came along")
    Levels.DestoryMap()
end)

test.Case("nobody's map ends the game by a long thing without height", function()
    local level = editor.CustomLevel()
    level.PlacedObjects = {Object("MUSHROOM", Vector3(0, 3, 7), {ScaleY = 100, ScaleZ = 0, RotationX = 30})}
    Build(level)
    Levels.DestoryMap()
end)

test.Case("nobody's map stops the game by heaps of characters, or by loose things larger than the picture", function()
    local level, characters, things = editor.CustomLevel(), {}, {}
    for i = 1, 500 do characters[i] = {name = "CRATE", PositionX = 0, PositionY = 3} end
    for i = 1, 20 do things[i] = Object("CRATE", Vector3(0, 3, i * 15), {ScaleY = 15, ScaleZ = 15}) end
    level.NpcObjects, level.PlacedObjects = characters, things
    local map, small, large = Build(level), 0, 0
    for _, crate in ipairs(map:GetComponentsInChildren(game.DestructiblePiece)) do
        if crate.object.localScale.z > 1 then large = large + 1 else small = small + 1 end
    end
    test.Equal(small, 10, "characters in one heap")
    test.Equal(large, 2, "crates of 15 m")
    Levels.DestoryMap()
end)

test.Case("a stranger's map brings no more than the editor could have placed", function()
    local level = editor.CustomLevel()
    level.SpawnPoints = {{X = 3e38, Y = 0}, {X = 6, Y = 2}}
    local things = {Object("menus/loading", Vector3()), Object("themes/nobody", Vector3()), Object("CRATE", Vector3(0, 1e6, 0))}
    for i = 1, 100 do things[#things + 1] = Object("PLANK", Vector3(0, 2, 3)) end
    for i = 1, 2100 do things[#things + 1] = Object("SPIKE", Vector3(0, i / 5, 0)) end
    level.PlacedObjects = things
    Levels.SetNewLoadedLevel(level, game.MapWrapper())
    test.True(Levels.InitCurrentLoadedLevel(true, 1), "built")
    local map, planks, spikes = Levels.current_map_parent, 0, 0
    for i = 0, map.childCount - 1 do
        local name = map:GetChild(i).name
        if name:find "PLANK" then planks = planks + 1 end
        if name:find "SPIKE" then spikes = spikes + 1 end
        test.True(not name:find "loading" and not name:find "CRATE", name .. " is left out")
    end
    test.Equal(planks, 10, "planks in one heap")
    test.Equal(spikes, Levels.MostThings - 102, "spikes")
    for _, place in ipairs(map:GetComponent(game.MapInfo).spawnPoints) do test.Equal(place.position.z, 6, "a place to begin") end
    Levels.DestoryMap()
end)

quit(test.Result())
