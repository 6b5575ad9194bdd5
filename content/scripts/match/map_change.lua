-- Moves all players from one map to the next: the camera leaves the old map, and the fighters fly to the new one. The
-- functions are steps that rounds.lua runs one after another. If a step fails, the next one still works.

local fighters = require "match/fighters"
local ground = require "match/ground"
local hud = require "match/hud"
local maps = require "match/maps"
local players = require "match/players"
local Vector3, GameManager, TimeHandler = engine.Vector3, game.GameManager, game.TimeHandler
local mapChange = {
    round = 0, -- number of the current round in this match
    isReplacementMap = false, -- true if another map is played, because the chosen one couldn't be loaded
}

-- The order in which players get the spawn points. With three players, one starts alone and the other two close
-- together. In the first round, the first player is alone, to have time to learn the controls.
local spawnOrder = {0, 1, 3, 2}

--- Returns `place`, or the nearest free place above if there is ground in the way, as on some home-made maps. Otherwise the
-- fighter would be stuck in the ground for the whole round.
local function AvoidGround(place)
    local isInside = false
    for _, hit in ipairs(engine.Physics.OverlapBox(place + Vector3(0, 1.1, 0), Vector3(1, 0.4, 0.05))) do
        isInside = isInside or not hit.rigidbody
    end
    if not isInside then return place end
    for rise = 3, 9, 3 do
        local height = ground.FindHeight(place.z, place.y + rise)
        local above = Vector3(0, height or 0, place.z)
        if height and ground.HasRoomToStand(above) then return above end
    end
    return place
end

--- Returns the position of a spawn point. `number` is from 0 to 3. If the map has fewer spawn points, the other players
-- start beside them, closer to the middle of the map.
local function GetSpawnPosition(number)
    local spawns = GameManager.Instance.currentMapInfo.spawnPoints
    local position, distance = spawns[number % #spawns + 1].position, math.floor(number / #spawns) * 1.5
    return AvoidGround(position + Vector3(0, 0, position.z > 0 and -distance or distance))
end

--- Returns the position where the player in this slot starts the round. It changes from round to round.
function mapChange.GetSpawnPoint(playerSlot)
    return GetSpawnPosition(spawnOrder[(playerSlot - 1 + mapChange.round) % #players.all + 1])
end

--- Returns the spawn point that is farthest away from all fighters, for a player who joins.
function mapChange.FindFreeSpawnPoint()
    local best, bestDistance
    for number = 0, 3 do
        local position, distance = GetSpawnPosition(number), math.huge
        for _, player in players.EachPlayerWithFighter() do
            distance = math.min(distance, (player.fighter.Torso.position - position).magnitude)
        end
        if not best or distance > bestDistance then best, bestDistance = position, distance end
    end
    return best
end

--- Shows or hides the clouds that cover the gap between two maps while the camera moves.
local function ShowClouds(isShown) engine.Scene.Find("OldMapPosition"):Find("clouds"):SetActive(isShown) end

--- Hides the interface of the old map, for example the health bar of a boss. Otherwise it would stay on the screen
-- until the next map is loaded.
local function HideMapInterface()
    local scene, map = engine.Scene.activeScene, GameManager.Instance.currentMapInfo
    for _, root in ipairs(scene ~= "match" and engine.Scene.GetRoots(scene) or map and {map.object} or {}) do
        for _, canvas in ipairs(root:GetComponentsInChildren(engine.Canvas)) do canvas.object:SetActive(false) end
    end
end

--- Resets the statistics of all fighters, because the home scene isn't part of the match.
function mapChange.ResetStatistics()
    local counts = {"kills", "deaths", "suicides", "falls", "crownSteals", "bulletsHit", "bulletsMissed", "bulletsShot",
                    "blocks", "punchesLanded", "weaponsPickedUp", "weaponsThrown"}
    for _, player in players.EachPlayerWithFighter() do
        local stats = player.fighter:GetComponent(game.CharacterStats)
        for _, count in ipairs(counts) do stats[count] = 0 end
    end
end

--- Returns whether an object is a weapon, a shot, or a prop that a modder has copied into the scene. The names of copies
-- end with "(Clone)".
local function IsLooseObject(object)
    local isVisibleCopy = object.name:find "%(Clone%)$" and object:GetComponentInChildren(engine.Visual)
    return object:GetComponent(game.RemoveOnLevelChange) or isVisibleCopy and not object:GetComponent(game.Controller)
end

--- Attaches objects that lie around in the home scene to its map, so that they are destroyed together with the map.
-- Otherwise they would lie in the arenas of the match.
function mapChange.AttachLooseObjectsToHomeMap()
    local map = GameManager.Instance.currentMapInfo.object
    for _, object in ipairs(engine.Scene.GetRoots(engine.Scene.activeScene)) do
        if IsLooseObject(object) then object.parent = map end
    end
end

--- Removes the particles of all fighters. Otherwise, drops and dust of the last round would appear beside the next map.
local function ClearFighterParticles()
    for _, player in players.EachPlayerWithFighter() do
        local object = player.fighter.object
        for _, particles in ipairs(object:GetComponentsInChildren(engine.ParticleSystem)) do particles:Clear() end
    end
end

--- Stops all fighters, and makes the camera leave the old map.
function mapChange.LeaveCurrentMap(nextMap)
    HideMapInterface()
    engine.Scene.activeScene = "match" -- new fighters are created in this scene, which stays loaded
    players.CreateMissingFighters()
    players.StopAndDisarmAll()
    for _, player in players.EachPlayerWithFighter() do player.fighter:OnUnloadMap() end -- resets the kills of the last round
    ShowClouds(true)
    GameManager.Instance:RemoveCurrentMap()
    ClearFighterParticles()
end

function mapChange.ReviveFighters()
    hud.ShowControlHints(false)
    players.ReviveOneOrAll()
end

local function TryLoadMap(map)
    -- The map type 0 stands for arenas, and all others for custom maps.
    local scene = map.MapType == 0 and engine.Scene.GetSceneName(map.mapId) or "custom"
    maps.Load(map, scene, function() GameManager.Instance:LoadMapCourotine(map, false) end)
end

--- Returns the arena that is played instead of a map that can't be loaded. This function is independent of `maps.worlds`,
-- because mods can remove arenas from there.
function mapChange.GetReplacementArena()
    local map = game.MapWrapper()
    map.mapId = 0
    while engine.Scene.GetSceneName(map.mapId) ~= "arenas/island" do map.mapId = map.mapId + 1 end
    return map
end

--- Loads the next map. If that fails, another map is played instead.
function mapChange.LoadMap(map)
    local works, problem = pcall(TryLoadMap, map)
    mapChange.isReplacementMap = not works
    if works then return end
    print("Can't load the map, so another one is played: " .. tostring(problem))
    TryLoadMap(mapChange.GetReplacementArena())
end

--- Makes all fighters fly to their spawn points on the new map while the camera moves there. On the way, they straighten
-- up, because many of them lay on the ground.
function mapChange.FlyFightersToMap()
    local startPositions, progress, easedProgress = {}, 0, 0
    game.AudioManager.PlayOneOf({engine.Assets.Load("sounds/throw1"), engine.Assets.Load("sounds/throw2")}, 0.7)
    for i, player in players.EachPlayerWithFighter() do startPositions[i] = player.fighter.Torso.position end
    while progress < 1 do
        waitFrame()
        progress = math.min(progress + TimeHandler.playedDeltaTime / 0.8, 1)
        local lastEasedProgress = easedProgress
        easedProgress = progress * progress * (3 - 2 * progress)
        for i, player in players.EachPlayerWithFighter() do
            local to = mapChange.GetSpawnPoint(i) + Vector3(0, 1, 0)
            local start = startPositions[i] or to -- a player may have joined during the flight
            local height = Vector3(0, math.sin(progress * math.pi) * 3, 0)
            fighters.StraightenUp(player.fighter, (easedProgress - lastEasedProgress) / (1 - lastEasedProgress))
            fighters.SetTorsoPosition(player.fighter, start + (to - start) * easedProgress + height)
        end
    end
end

--- Places the fighters on the new map and shows its name. Then waits 0.8 seconds, until the camera and the fighters
-- have stopped moving.
function mapChange.PlaceFightersOnMap()
    ShowClouds(false)
    maps.UnloadAllExcept(GameManager.Instance.currentMapInfo)
    if players.isOnline then game.MultiplayerManager.Instance:AssignObjectNumbers(GameManager.Instance.currentMapInfo.object) end
    for i, player in players.EachPlayerWithFighter() do fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i)) end
    TimeHandler.managerTime = 1
    local texts = GameManager.Instance.currentMapInfo.metaData
    if #texts > 0 then hud.ShowBanner("<size=54>" .. texts[1] .. "</size>", 2.6, {small = texts[2]}) end
    hud.ShowPlayerNames(2.2)
    wait(0.8)
end

return mapChange
