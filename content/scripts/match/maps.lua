-- The built-in maps: which there are, which is next, and how one comes into play.

local lines = require "framework/lines"
local Scene, GameManager = engine.Scene, game.GameManager

CSharpCallLuaManager = CSharpCallLuaManager or {}
local answers = CSharpCallLuaManager

local maps = {
    --- Where rounds are fought: each world's scenes. A new one needs its name here and a place in "scenes/index.json".
    -- The program knows these worlds and no others.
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

if Scene.GetSceneName(Scene.sceneCount - 1) ~= "match" then error("scenes/index.json has to end with 'match'", 0) end

local function NumberOf(scene)
    for number = 0, Scene.sceneCount - 2 do
        if Scene.GetSceneName(number) == scene then return number end
    end
    error("scenes/index.json doesn't name '" .. scene .. "'", 0)
end

for name, scenes in pairs(maps.worlds) do
    if not rawget(game.MapWorldsEnum, name) then
        lines.Complain("There is no world '" .. name .. "': nobody will fight on its arenas")
    end
    lines.Keep(scenes, NumberOf)
end

function answers:GetLevelsWithWorld(world)
    local numbers = {}
    for name, number in pairs(game.MapWorldsEnum) do
        if number == world then
            for i, scene in ipairs(maps.worlds[name] or {}) do numbers[i] = NumberOf(scene) end
        end
    end
    return numbers
end

local Utility, Loader = game.LevelEditor.Utility, game.LevelEditor.WorkshopMapsLoader
local CSCall, Settings = game.CSCall, engine.Settings

--- When a file was written; nothing when it isn't there.
function maps.WrittenAt(file)
    local isThere, time = pcall(CSCall.LastWriteTime, file)
    return isThere and time or nil
end

--- The maps below a folder, each with a `folder`, the `time` when it was saved, and a `name`, which may hold any sign but
-- "/".
function maps.FindFolders(root)
    local found = {}
    for _, entry in ipairs(CSCall.IsDirectoryExists(root) and Loader.GetDirectories(root) or {}) do
        local folder, name = entry:match("^(.*/([^/]+))|%2$")
        local time = maps.WrittenAt(CSCall.GetBinFilePath(folder))
        if time then found[#found + 1] = {name = name, folder = folder, time = time} end
    end
    return found
end

local damaged = {} -- maps of one's own that can't be read, by folder: when they were saved

--- Maps from the level editor, and those fetched from friends.
function maps.Own()
    local own = {}
    for _, root in ipairs {Utility.LocalMapsPath, Utility.WorkshopMapsPath} do
        for _, map in ipairs(maps.FindFolders(root)) do
            local isBuiltIn = map.name == "home" or map.name == "editor"
            if root == Utility.WorkshopMapsPath then map.name = "No. " .. map.name end
            if not isBuiltIn and damaged[map.folder] ~= map.time then own[#own + 1] = map end
        end
    end
    return own
end

--- Names of one's own maps, kept under a key, each between two line breaks.
local function Holds(key, name) return Settings.GetString(key):find("\n" .. name .. "\n", 1, true) ~= nil end
local function Note(key, name, isIn)
    local names = {}
    for other in Settings.GetString(key):gmatch("[^\n]+") do
        if other ~= name then names[#names + 1] = other end
    end
    if isIn then names[#names + 1] = name end
    Settings.SetString(key, #names > 0 and "\n" .. table.concat(names, "\n\n") .. "\n" or "")
end

--- Whether the player wants to meet a map of one's own.
function maps.IsWanted(name) return not Holds("UnwantedMaps", name) end
function maps.Want(name, isWanted) Note("UnwantedMaps", name, not isWanted) end

--- The others come first from now on.
function maps.HadItsTurn(id) Settings.SetString("LastMap", id) end

--- The maps that the player wants to meet; all arenas when there is none. They begin after the last one that had its turn,
-- were it on another evening: who plays one match a day meets all of them, too.
local function Wanted()
    local all, place, last = {}, 0, Settings.GetString("LastMap")
    local function Add(map, id, isWanted)
        map.id, map.isWanted = id, isWanted
        all[#all + 1] = map
        if id == last then place = #all end
    end
    for _, category in ipairs(game.MapSelectionHandler.Instance.Categories) do
        for _, map in ipairs(category.CategoryMaps) do
            Add({number = map.MapIndex}, Scene.GetSceneName(tonumber(map.MapIndex)), map.IsLocallyActive)
        end
    end
    for _, map in ipairs(maps.Own()) do Add(map, map.folder, maps.IsWanted(map.name)) end

    local wanted, arenas = {}, {}
    for i = 1, #all do
        local map = all[(place + i - 1) % #all + 1]
        if map.isWanted then wanted[#wanted + 1] = map end
        if map.number then arenas[#arenas + 1] = map end
    end
    return #wanted > 0 and wanted or arenas
end

--- As the program takes it: an arena's number, or one above those of the arenas, the name, whose it is, and the folder.
local function Told(map) return map.folder and {"1001", map.name, "0", map.folder} or {map.number} end

--- The next fight is on this map of one's own, also when nobody wanted it, or an older one of that name, until now. From
-- the editor everything begins anew, so the disk has to remember it.
function maps.PlayNext(name)
    maps.Want(name, true)
    Settings.SetString("NextMap", name)
end

--- What people have just built, or a map that they never met.
local function FindNew(wanted)
    local built = Settings.GetString("NextMap")
    Settings.DeleteKey("NextMap")
    for _, map in ipairs(wanted) do
        if map.folder and map.name == built then return map end
    end
    for _, map in ipairs(wanted) do
        if map.folder and not Holds("MetMaps", map.name) then return map end
    end
end

--- New ones first, between the others, which come in turn, or at random and never twice in a row.
local function Choose()
    local wanted = Wanted()
    local isRandom = game.MapSelectionHandler.Instance.RandomOrderMaps and #wanted > 1
    local map = FindNew(wanted) or wanted[isRandom and engine.Random.Whole(1, #wanted) or 1]
    if isRandom or map == wanted[1] then maps.HadItsTurn(map.id) end
    if map.folder then Note("MetMaps", map.name, true) end
    return map
end

function answers:GetRandomLevel(battle, useBackup)
    local map = Choose()
    while map.folder and not Loader.LoadLevelBinFile(map.folder) do
        damaged[map.folder] = map.time
        map = Choose()
    end
    return Told(map)
end

--- By a part of the name of its scene.
function maps.Find(text)
    local names = {}
    for _, scenes in pairs(maps.worlds) do
        for _, scene in ipairs(scenes) do
            names[#names + 1] = scene:match "[^/]+$"
            if scene:find(text, 1, true) then
                local map = game.MapWrapper()
                map.mapId = NumberOf(scene)
                return map
            end
        end
    end
    error(("no arena is called '%s'; there are %s"):format(text, table.concat(names, ", ")), 0)
end

local function FindAll()
    local found = {}
    for _, info in ipairs(Scene.FindAll(game.MapInfo)) do found[info] = true end
    return found
end

local function IsIn(scene, object)
    for _, root in ipairs(Scene.GetRoots(scene)) do
        if root == object.root then return true end
    end
end

--- All maps but that one go at once, with all that was made on them: belts would still pull at people, and shots that were
-- on their way would open a black hole among those who have just arrived. Home is a part of the match.
function maps.RemoveAllBut(current)
    for info in pairs(FindAll()) do
        if info ~= current then
            Scene.Destroy(info.object)
            if not IsIn("match", info.object) then Scene.Unload(info.object) end
        end
    end
end

--- Loads a map by `load`, waits for it, and makes it the one that is played. What is made from then on goes with it.
function maps.Bring(map, scene, load)
    local manager, before = GameManager.Instance, FindAll()
    load()
    local info
    for _ = 1, map.MapType == 0 and 250 or 5 do -- home-made ones are built at once
        waitFrame()
        for one in pairs(FindAll()) do
            if not before[one] and IsIn(scene, one.object) then info = one end
        end
        if info then break end
    end
    if not info and Scene.IsLoaded(scene) then
        lines.Complain(scene .. " has no MapInfo: nobody can fight there")
        Scene.Unload(scene)
    end
    if not info then error("the map doesn't come: " .. scene, 0) end
    if #info.spawnPoints == 0 then
        lines.Complain(scene .. ' has no "spawns" with places to begin')
        error("nobody can begin on " .. scene, 0)
    end
    if map.MapType ~= 0 then -- it was built beside the picture
        info.object.position = engine.Vector3(0, 0, 0)
        info.metaData = {map.mapName}
    end
    manager.currentMapInfo, manager.lastMapNumber = info, map
    manager.dontSpawnItems, manager.extraSpawnWeaponTime = info.dontSpawnItems, info.extraWeaponSpawnTime
    if Scene.IsLoaded(scene) then Scene.activeScene = scene end
end

return maps
