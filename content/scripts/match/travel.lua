-- From one map to the next: the view leaves the old one with everybody, who then come down on the new one. Each function
-- is a step of its own; the next one sets right what a failed one left undone.

local fighters = require "match/fighters"
local hud = require "match/hud"
local maps = require "match/maps"
local players = require "match/players"
local Vector3, GameManager, TimeHandler = engine.Vector3, game.GameManager, game.TimeHandler
local travel = {
    round = 0, -- how many there have been in this match
    isAstray = false, -- on another map than the one that was wanted
}

-- Of three, one stands alone while the others have each other: at first you, who are still looking for the keys.
local places = {0, 1, 3, 2}

--- Where a player begins. Everybody changes places from round to round.
function travel.SpawnOf(i)
    local spawns = GameManager.Instance.currentMapInfo.spawnPoints
    return spawns[places[(i - 1 + travel.round) % #players.all + 1] % #spawns + 1].position
end

--- Clouds hide where the one place ends and the next begins, as long as the view is on its way.
local function ShowHalfway(isShown) engine.Scene.Find("Aside"):Find("halfway"):SetActive(isShown) end

--- The builders' button at home or the health of a boss would stay before the next place.
local function HideOverlays()
    local scene, home = engine.Scene.activeScene, GameManager.Instance.currentMapInfo
    for _, root in ipairs(scene ~= "match" and engine.Scene.GetRoots(scene) or home and {home.object} or {}) do
        for _, canvas in ipairs(root:GetComponentsInChildren(engine.Canvas)) do canvas.object:SetActive(false) end
    end
end

--- A match begins with nothing done: at home people try out weapons, and each other.
local function ForgetHome()
    local counts = {"kills", "deaths", "suicides", "falls", "crownSteals", "bulletsHit", "bulletsMissed", "bulletsShot",
                    "blocks", "punchesLanded", "weaponsPickedUp", "weaponsThrown"}
    for _, player in players.Present() do
        local stats = player.fighter:GetComponent(game.CharacterStats)
        for _, count in ipairs(counts) do stats[count] = 0 end
    end
end

--- The picture moves from now on, but the game doesn't.
function travel.Leave(map)
    HideOverlays()
    if GameManager.stillInMenu then ForgetHome() end
    TimeHandler.managerTime = 0
    GameManager.inFight, GameManager.stillInMenu, players.areFree = false, false, false
    engine.Scene.activeScene = "match" -- where new fighters stay
    players.DropAbsent()
    players.Gather()
    players.RestAll()
    for _, player in players.Present() do player.fighter:OnUnloadMap() end -- kills are counted anew
    ShowHalfway(true)
    GameManager.Instance:RemoveCurrentMap()
end

function travel.Revive()
    hud.ShowHint(false)
    players.Revive()
end

local function Bring(map)
    local scene = map.MapType == 0 and engine.Scene.GetSceneName(map.mapId) or "custom"
    maps.Bring(map, scene, function() GameManager.Instance:LoadMapCourotine(map, false) end)
end

--- A map that can't be had is no reason to stop.
function travel.Bring(map)
    local works, problem = pcall(Bring, map)
    travel.isAstray = not works
    if works then return end
    print("Another map is played: " .. tostring(problem))
    Bring(maps.Find("island"))
end

--- Everybody flies over, for as long as the view takes.
function travel.Fly()
    local from, share = {}, 0
    game.AudioManager.PlayOneOf({engine.Assets.Load("sounds/throw1"), engine.Assets.Load("sounds/throw2")}, 0.7)
    for i, player in players.Present() do from[i] = player.fighter.Torso.position end
    while share < 1 do
        waitFrame()
        share = math.min(share + TimeHandler.playedDeltaTime / 0.8, 1)
        local way = share * share * (3 - 2 * share)
        for i, player in players.Present() do
            local to = travel.SpawnOf(i) + Vector3(0, 1, 0)
            local start = from[i] or to -- somebody may have joined meanwhile
            fighters.Carry(player.fighter, start + (to - start) * way + Vector3(0, math.sin(share * math.pi) * 3, 0))
        end
    end
end

--- Nearly a second of game time, in which camera and fighters settle and one reads where one is.
function travel.Settle()
    ShowHalfway(false)
    maps.RemoveAllBut(GameManager.Instance.currentMapInfo)
    if players.isOnline then game.MultiplayerManager.Instance:NumberThings(GameManager.Instance.currentMapInfo.object) end
    for i, player in players.Present() do fighters.Move(player.fighter, travel.SpawnOf(i)) end
    TimeHandler.managerTime = 1
    local about = GameManager.Instance.currentMapInfo.metaData
    if #about > 0 then hud.Shout("<size=54>" .. about[1] .. "</size>", 2.6, {small = about[2], isHigh = true}) end
    hud.ShowTags(2.2)
    wait(0.8)
end

return travel
