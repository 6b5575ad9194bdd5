-- Chooses the next map and loads it. The built-in maps are called arenas. Custom maps are those that players built in
-- the level editor.

local lines = require "framework/lines"
local Scene, GameManager = engine.Scene, game.GameManager

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

local maps = {
    --- The arenas of each world, given by the names of their scenes. To add an arena, add its name here and in
    -- "scenes/index.json". The game defines the worlds, so that no others can be added.
    worlds = {
        Woods = {"arenas/island", "arenas/window_box"},
        Desert = {"arenas/seesaw"},
        Factory = {"arenas/rooftops", "arenas/sushi_works"},
        Castle = {"arenas/wobbly_bridge"},
        Winter = {"arenas/glacier", "arenas/cold_storage"},
        Western = {"arenas/noodle_express"},
        Laser = {"arenas/night_museum"},
        Lava = {"arenas/living_room"},
        Halloween = {"arenas/graveyard"},
        Boss = {"arenas/top_floor"},
    },
}

if Scene.GetSceneName(Scene.sceneCount - 1) ~= "match" then
    error("The last scene in scenes/index.json must be 'match'", 0)
end

local function GetSceneNumber(scene)
    for number = 0, Scene.sceneCount - 2 do
        if Scene.GetSceneName(number) == scene then return number end
    end
    error("The scene '" .. scene .. "' is missing in scenes/index.json", 0)
end

for name, scenes in pairs(maps.worlds) do
    if not rawget(game.MapWorldsEnum, name) then
        lines.Complain("There is no world '" .. name .. "', so its arenas can't be played")
    end
    lines.Keep(scenes, GetSceneNumber)
end

--- Called by the game. Returns the scene numbers of all arenas that belong to a world.
function rules:GetLevelsWithWorld(world)
    local numbers = {}
    for name, number in pairs(game.MapWorldsEnum) do
        if number == world then
            for i, scene in ipairs(maps.worlds[name] or {}) do numbers[i] = GetSceneNumber(scene) end
        end
    end
    return numbers
end

local Utility, Loader = game.LevelEditor.Utility, game.LevelEditor.WorkshopMapsLoader
local CSCall, Settings = game.CSCall, engine.Settings

--- Returns when a file was last changed, or nil if it doesn't exist.
function maps.GetSaveTime(file)
    local isThere, time = pcall(CSCall.LastWriteTime, file)
    return isThere and time or nil
end

--- Returns all maps in a folder. Each is a table with its `folder`, the `time` when it was saved, and its `name`, which
-- can contain any character except "/".
function maps.FindMapsInFolder(root)
    local found = {}
    for _, entry in ipairs(CSCall.IsDirectoryExists(root) and Loader.GetDirectories(root) or {}) do
        local folder, name = entry:match("^(.*/([^/]+))|%2$")
        local time = maps.GetSaveTime(CSCall.GetBinFilePath(folder))
        if time then found[#found + 1] = {name = name, folder = folder, time = time} end
    end
    return found
end

local damaged = {} -- for each custom map that can't be read: when it was saved

--- Returns all custom maps: those from the level editor, and those that were downloaded from friends.
function maps.FindCustomMaps()
    local own = {}
    for _, root in ipairs {Utility.LocalMapsPath, Utility.WorkshopMapsPath} do
        for _, map in ipairs(maps.FindMapsInFolder(root)) do
            local isBuiltIn = map.name == "home" or map.name == "editor"
            if root == Utility.WorkshopMapsPath then map.name = "No. " .. map.name end
            if not isBuiltIn and damaged[map.folder] ~= map.time then own[#own + 1] = map end
        end
    end
    return own
end

--- These functions read and change lists of custom maps in the settings. Each name is stored between two line breaks.
local function IsInList(key, name) return Settings.GetString(key):find("\n" .. name .. "\n", 1, true) ~= nil end
local function ChangeList(key, name, isIn)
    local names = {}
    for other in Settings.GetString(key):gmatch("[^\n]+") do
        if other ~= name then names[#names + 1] = other end
    end
    if isIn then names[#names + 1] = name end
    Settings.SetString(key, #names > 0 and "\n" .. table.concat(names, "\n\n") .. "\n" or "")
end

--- Returns whether a custom map is switched on in the map menu.
function maps.IsEnabled(name) return not IsInList("UnwantedMaps", name) end
function maps.SetEnabled(name, isWanted) ChangeList("UnwantedMaps", name, not isWanted) end

--- Stores which map was played last, so that the other maps come before it again.
function maps.SetLastPlayed(id) Settings.SetString("LastMap", id) end

--- Returns the maps that are switched on, or all arenas if there are none. The list begins after the map that was
-- played last. That map is stored in the settings, so that players who play one match per day get to see all maps,
-- too.
local function GetEnabledMaps()
    local all, lastIndex, lastId = {}, 0, Settings.GetString("LastMap")
    local function Add(map, id, isWanted)
        map.id, map.isWanted = id, isWanted
        all[#all + 1] = map
        if id == lastId then lastIndex = #all end
    end
    for _, category in ipairs(game.MapSelectionHandler.Instance.Categories) do
        for _, map in ipairs(category.CategoryMaps) do
            Add({number = map.MapIndex}, Scene.GetSceneName(tonumber(map.MapIndex)), map.IsLocallyActive)
        end
    end
    for _, map in ipairs(maps.FindCustomMaps()) do Add(map, map.folder, maps.IsEnabled(map.name)) end

    local wanted, arenas = {}, {}
    for i = 1, #all do
        local map = all[(lastIndex + i - 1) % #all + 1]
        if map.isWanted then wanted[#wanted + 1] = map end
        if map.number then arenas[#arenas + 1] = map end
    end
    return #wanted > 0 and wanted or arenas
end

--- Returns a map as the game expects it: the number of an arena, or for a custom map a number above all arenas, its
-- name, its owner and its folder.
local function ToGameFormat(map) return map.folder and {"1001", map.name, "0", map.folder} or {map.number} end

--- Makes a custom map the next one, and switches it on. The name is stored in the settings, because the scripts start
-- anew when a player leaves the level editor.
function maps.PlayNext(name)
    maps.SetEnabled(name, true)
    Settings.SetString("NextMap", name)
end

--- Returns the custom map that was just built, or one that was never played before.
local function FindNewMap(enabledMaps)
    local built = Settings.GetString("NextMap")
    Settings.DeleteKey("NextMap")
    for _, map in ipairs(enabledMaps) do
        if map.folder and map.name == built then return map end
    end
    for _, map in ipairs(enabledMaps) do
        if map.folder and not IsInList("MetMaps", map.name) then return map end
    end
end

--- Chooses the next map. New custom maps come first. The others follow in their order, or at random, but never the same
-- one twice in a row.
local function ChooseNextMap()
    local enabledMaps = GetEnabledMaps()
    local isRandom = game.MapSelectionHandler.Instance.RandomOrderMaps and #enabledMaps > 1
    local map = FindNewMap(enabledMaps) or enabledMaps[isRandom and engine.Random.RangeInt(1, #enabledMaps) or 1]
    if isRandom or map == enabledMaps[1] then maps.SetLastPlayed(map.id) end
    if map.folder then ChangeList("MetMaps", map.name, true) end
    return map
end

--- Called by the game. Returns the next map. Custom maps that can't be read are skipped.
function rules:GetRandomLevel(battle, useBackup)
    local map = ChooseNextMap()
    while map.folder and not Loader.LoadLevelBinFile(map.folder) do
        damaged[map.folder] = map.time
        map = ChooseNextMap()
    end
    return ToGameFormat(map)
end

--- Returns the arena whose scene name contains this text.
function maps.FindArena(text)
    local names = {}
    for _, scenes in pairs(maps.worlds) do
        for _, scene in ipairs(scenes) do
            names[#names + 1] = scene:match "[^/]+$"
            if scene:find(text, 1, true) then
                local map = game.MapWrapper()
                map.mapId = GetSceneNumber(scene)
                return map
            end
        end
    end
    error(("no arena is called '%s'; there are %s"):format(text, table.concat(names, ", ")), 0)
end

local function FindLoadedMaps()
    local found = {}
    for _, info in ipairs(Scene.FindAll(game.MapInfo)) do found[info] = true end
    return found
end

local function IsInScene(scene, object)
    for _, root in ipairs(Scene.GetRoots(scene)) do
        if root == object.root then return true end
    end
end

--- Destroys all maps except this one, and everything that was created on them. Otherwise conveyor belts and shots from
-- the old map could still affect the fighters. The home scene is a part of the match scene, which stays loaded.
function maps.RemoveAllExcept(current)
    for info in pairs(FindLoadedMaps()) do
        if info ~= current then
            Scene.Destroy(info.object)
            if not IsInScene("match", info.object) then Scene.Unload(info.object) end
        end
    end
end

--- Calls `load`, waits until it has loaded the map, and makes that the current one. Objects that are created afterwards
-- belong to its scene.
function maps.Load(map, scene, load)
    local manager, before = GameManager.Instance, FindLoadedMaps()
    load()
    local info
    for _ = 1, map.MapType == 0 and 250 or 5 do -- custom maps are ready at once
        waitFrame()
        for loadedMap in pairs(FindLoadedMaps()) do
            if not before[loadedMap] and IsInScene(scene, loadedMap.object) then info = loadedMap end
        end
        if info then break end
    end
    if not info and Scene.IsLoaded(scene) then
        lines.Complain(scene .. " can't be played, because it has no object with a MapInfo")
        Scene.Unload(scene)
    end
    if not info then error("The map " .. scene .. " could not be loaded", 0) end
    if #info.spawnPoints == 0 then
        lines.Complain(scene .. ' has no spawn points. Add an object "spawns" with a child for each of them')
        error("The map " .. scene .. " has no spawn points", 0)
    end
    if map.MapType ~= 0 then -- custom maps are built outside the picture
        info.object.position = engine.Vector3(0, 0, 0)
        info.metaData = {map.mapName}
    end
    manager.currentMapInfo, manager.lastMapNumber = info, map
    manager.dontSpawnItems, manager.extraSpawnWeaponTime = info.dontSpawnItems, info.extraWeaponSpawnTime
    if Scene.IsLoaded(scene) then Scene.activeScene = scene end
end

return maps
