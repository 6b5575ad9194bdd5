-- Chooses the next map and loads it. Arenas are built-in maps. Custom maps are maps that players built in the level
-- editor.

local validation = require "framework/validation"
local Scene, GameManager = engine.Scene, game.GameManager

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

local maps = {
    --- The arenas of each world, given by the names of their scenes. To add an arena, add its name here and in
    -- "scenes/index.json". The worlds are defined by the game, so you can't add more of them.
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

local function GetSceneNumber(sceneName)
    for number = 0, Scene.sceneCount - 2 do
        if Scene.GetSceneName(number) == sceneName then return number end
    end
    error("The scene '" .. sceneName .. "' is missing in scenes/index.json; add it before \"match\"", 0)
end

for name, scenes in pairs(maps.worlds) do
    if not rawget(game.MapWorldsEnum, name) then
        local worlds = {}
        for world, number in pairs(game.MapWorldsEnum) do
            if number < game.MapWorldsEnum.CustomLocal then worlds[#worlds + 1] = world end
        end
        table.sort(worlds)
        validation.LogError(("There is no world '%s', so its arenas can't be played; the worlds are %s")
            :format(name, table.concat(worlds, ", ")))
    end
    validation.RemoveInvalidEntries(scenes, GetSceneNumber)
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
function maps.GetSaveTime(filePath)
    local isThere, time = pcall(CSCall.LastWriteTime, filePath)
    return isThere and time or nil
end

--- Returns all maps in a folder, the newest first. Each map is a table with its `folder`, the `time` when it was saved,
-- and its `name`, which can contain any character except "/".
function maps.FindMapsInFolder(parentFolder)
    local found = {}
    for _, entry in ipairs(CSCall.IsDirectoryExists(parentFolder) and Loader.GetDirectories(parentFolder) or {}) do
        local folder, name = entry:match("^(.*/([^/]+))|%2$")
        local time = maps.GetSaveTime(CSCall.GetBinFilePath(folder))
        if time then found[#found + 1] = {name = name, folder = folder, time = time} end
    end
    table.sort(found, function(a, b) return a.time > b.time or a.time == b.time and a.name < b.name end)
    return found
end

local damaged = {} -- for each custom map that can't be read: when it was saved

--- Returns all custom maps, both from the level editor and downloaded from friends. Maps that can't be read are left
-- out.
function maps.FindCustomMaps()
    local own = {}
    for _, root in ipairs {Utility.LocalMapsPath, Utility.WorkshopMapsPath} do
        for _, map in ipairs(maps.FindMapsInFolder(root)) do
            local isBuiltIn = map.name == "home" or map.name == "editor"
            if root == Utility.WorkshopMapsPath then map.name = "#" .. map.name end
            if not isBuiltIn and damaged[map.folder] ~= map.time then own[#own + 1] = map end
        end
    end
    return own
end

--- Returns the name under which older versions stored a downloaded map in the settings: "No. 7" instead of "#7".
local function GetOldName(mapName) return (mapName:gsub("^#(%d+)$", "No. %1")) end

--- Returns whether a list in the settings contains this custom map. "UnwantedMaps" lists the maps that are switched
-- off, and "MetMaps" those that were played before.
local function IsInSavedMapList(settingsKey, mapName)
    return Settings.IsInList(settingsKey, mapName) or Settings.IsInList(settingsKey, GetOldName(mapName))
end
local function UpdateSavedMapList(settingsKey, mapName, isInList)
    Settings.UpdateList(settingsKey, GetOldName(mapName), false)
    Settings.UpdateList(settingsKey, mapName, isInList)
end

--- Returns whether a custom map is switched on in the map menu.
function maps.IsEnabled(mapName) return not IsInSavedMapList("UnwantedMaps", mapName) end
function maps.SetEnabled(mapName, isEnabled) UpdateSavedMapList("UnwantedMaps", mapName, not isEnabled) end

--- Stores the id of the map that was played last, so that the other maps are played before it is repeated.
function maps.SetLastPlayed(mapId) Settings.SetString("LastMap", mapId) end

-- The random order of this match: a number for each map id. It is below 1 until the map was played.
local randomOrder, playedCount = {}, 0

--- Sorts maps in a random order. Maps that were played in this match come last, so that no map is repeated before the
-- others were played.
local function ShuffleMaps(all, lastId)
    if GameManager.stillInMenu then randomOrder, playedCount = {}, 0 end -- a new match begins
    playedCount = playedCount + 1
    randomOrder[lastId] = playedCount
    for _, map in ipairs(all) do randomOrder[map.id] = randomOrder[map.id] or engine.Random.Range(0, 1) end
    table.sort(all, function(a, b) return randomOrder[a.id] < randomOrder[b.id] end)
end

--- Returns the maps that are switched on, or all arenas if no map is switched on. The list starts after the map that
-- was played last. Because that map is stored in the settings, players see all maps even if they play only one match
-- per day.
local function GetEnabledMaps()
    local all, lastIndex, lastId = {}, 0, Settings.GetString("LastMap")
    local function Add(map, id, isWanted)
        map.id, map.isWanted = id, isWanted
        all[#all + 1] = map
    end
    for _, category in ipairs(game.MapSelectionHandler.Instance.Categories) do
        for _, map in ipairs(category.CategoryMaps) do
            Add({number = map.MapIndex}, Scene.GetSceneName(tonumber(map.MapIndex)), map.IsLocallyActive)
        end
    end
    for _, map in ipairs(maps.FindCustomMaps()) do Add(map, map.folder, maps.IsEnabled(map.name)) end
    if game.MapSelectionHandler.Instance.RandomOrderMaps then ShuffleMaps(all, lastId) end
    for i, map in ipairs(all) do
        if map.id == lastId then lastIndex = i end
    end

    local wanted, arenas = {}, {}
    for i = 1, #all do
        local map = all[(lastIndex + i - 1) % #all + 1]
        if map.isWanted then wanted[#wanted + 1] = map end
        if map.number then arenas[#arenas + 1] = map end
    end
    return #wanted > 0 and wanted or arenas
end

--- Returns a map as a list in the game's format. For an arena, the list contains only its number. For a custom map, it
-- contains a number above those of all arenas, the name, the owner and the folder.
local function ConvertMapToList(map) return map.folder and {"1001", map.name, "0", map.folder} or {map.number} end

--- Switches a custom map on, and makes it the next map that is played. Called when the player saves a map in the level
-- editor. The name is stored in the settings, because all scripts start again when the player leaves the editor.
function maps.SetNextMap(mapName)
    maps.SetEnabled(mapName, true)
    Settings.SetString("NextMap", mapName)
end

--- Returns the custom map that was just built, but only once. If there is none, returns a custom map that was never
-- played before, or nil.
local function FindNewCustomMap(enabledMaps)
    local built = Settings.GetString("NextMap")
    Settings.DeleteKey("NextMap")
    for _, map in ipairs(enabledMaps) do
        if map.folder and map.name == built then return map end
    end
    for _, map in ipairs(enabledMaps) do
        if map.folder and not IsInSavedMapList("MetMaps", map.name) then return map end
    end
end

--- Chooses the next map. New custom maps come first. The other maps follow in order, or in a random order. None of them
-- is played twice in a row, unless it is the only one that is switched on.
local function ChooseNextMap()
    local enabledMaps = GetEnabledMaps()
    local map = FindNewCustomMap(enabledMaps) or enabledMaps[1]
    -- Don't store a new custom map as the last one, so that the usual order continues where the new map interrupted it.
    local isRandom = game.MapSelectionHandler.Instance.RandomOrderMaps
    if isRandom or map == enabledMaps[1] then maps.SetLastPlayed(map.id) end
    if map.folder then UpdateSavedMapList("MetMaps", map.name, true) end
    return map
end

--- Called by the game. Returns the next map, and skips custom maps that can't be read.
function rules:GetRandomLevel(battle, useBackup)
    local map = ChooseNextMap()
    while map.folder and not Loader.LoadLevelBinFile(map.folder) do
        damaged[map.folder] = map.time
        map = ChooseNextMap()
    end
    return ConvertMapToList(map)
end

--- Returns an arena whose scene name contains `partOfName`. Raises an error if there is none.
function maps.FindArena(partOfName)
    local names = {}
    for _, scenes in pairs(maps.worlds) do
        for _, scene in ipairs(scenes) do
            names[#names + 1] = scene:match "[^/]+$"
            if scene:find(partOfName, 1, true) then
                local map = game.MapWrapper()
                map.mapId = GetSceneNumber(scene)
                return map
            end
        end
    end
    error(("no map has \"%s\" in its name; the maps are %s"):format(partOfName, table.concat(names, ", ")), 0)
end

local function FindLoadedMaps()
    local found = {}
    for _, info in ipairs(Scene.FindAll(game.MapInfo)) do found[info] = true end
    return found
end

local function IsInScene(sceneName, object)
    for _, root in ipairs(Scene.GetRoots(sceneName)) do
        if root == object.root then return true end
    end
end

--- Destroys all loaded maps except `currentMap`, with everything that was created on them. Otherwise, conveyor belts
-- and shots from the old map could still affect the fighters. Of the match scene, only the home map is destroyed.
function maps.UnloadAllExcept(currentMap)
    for info in pairs(FindLoadedMaps()) do
        if info ~= currentMap then
            Scene.Destroy(info.object)
            if not IsInScene("match", info.object) then Scene.Unload(info.object) end
        end
    end
end

--- Loads a map by calling `startLoading`, waits until the map exists, and makes it the current map. Objects that are
-- created afterwards belong to the scene of this map.
function maps.Load(map, sceneName, startLoading)
    local manager, before = GameManager.Instance, FindLoadedMaps()
    startLoading()
    local info
    for _ = 1, map.MapType == 0 and 250 or 5 do -- frames to wait; custom maps need fewer than arenas (type 0)
        waitFrame()
        for loadedMap in pairs(FindLoadedMaps()) do
            if not before[loadedMap] and IsInScene(sceneName, loadedMap.object) then info = loadedMap end
        end
        if info then break end
    end
    if not info and Scene.IsLoaded(sceneName) then
        validation.LogError(sceneName
            .. " can't be played, because no object in it has the component MapInfo; see docs/arenas.md")
        Scene.Unload(sceneName)
    end
    if not info then error("The map " .. sceneName .. " could not be loaded", 0) end
    if #info.spawnPoints == 0 then
        validation.LogError(sceneName .. ' has no spawn points. Add an object "spawns" with a child for each of them')
        error("The map " .. sceneName .. " has no spawn points", 0)
    end
    if map.MapType ~= 0 then -- custom maps are created outside the visible area
        info.object.position = engine.Vector3(0, 0, 0)
        -- The invisible character prevents the translation of names such as "Winter", which the game also uses.
        info.metaData = {"\u{2060}" .. require("online/connection").EscapeTags(map.mapName)}
    end
    manager.currentMapInfo, manager.lastMapNumber = info, map
    manager.dontSpawnItems, manager.extraSpawnWeaponTime = info.dontSpawnItems, info.extraWeaponSpawnTime
    if Scene.IsLoaded(sceneName) then Scene.activeScene = sceneName end
end

return maps
