-- Shows the end of a match. All players stand on the podium and read jokes about themselves, until somebody holds the
-- jump button to return to the home scene.

local fighters = require "match/fighters"
local hud = require "match/hud"
local mapChange = require "match/map_change"
local maps = require "match/maps"
local players = require "match/players"
local touch = require "match/touch"
local uiSounds = require "match/ui_sounds"
local Scene, GameManager = engine.Scene, game.GameManager

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager
local podium = {}
local scene = "podium"

local function LoadPodium()
    maps.Load(game.MapWrapper(), scene, function() SceneLoadManager.Load(scene) end)
end

--- Returns the players from first to last place, ordered by won rounds and then by kills. In online matches, the slot
-- replaces the kills, because a device that joined late hasn't counted all of them. Otherwise, two players could get the
-- same place.
local function RankPlayers()
    local ranked = {}
    for _, player in ipairs(players.all) do
        if player.fighter and player.fighter.object.activeInHierarchy then ranked[#ranked + 1] = player end
    end
    local function GetPoints(player)
        local stats = player.fighter:GetComponent(game.CharacterStats)
        return stats.wins * 1000 + (players.isOnline and -player.fighter.playerID or stats.kills)
    end
    table.sort(ranked, function(a, b) return GetPoints(a) > GetPoints(b) end)
    return ranked
end

--- Called by the game. Returns the place of each fighter on the podium. The highest place is 0.
function rules:GetRankPlayer()
    local places = {}
    for i, player in ipairs(RankPlayers()) do places[i] = {controller = player.fighter, posIdx = i - 1} end
    return places
end

local function MoveFightersToPodium() GameManager.Instance:SetRankPlayerPos() end

--- Called by the game when everybody stands on the podium. The fighters can move and push each other, but nobody can be
-- hurt.
function rules:OpenRankScene()
    players.canMove = true
    for _, player in players.EachPlayerWithFighter() do
        for _, body in ipairs(player.fighter.Rigidbodies) do body.isKinematic = false end
        player.fighter:SetCollision(true)
    end
    local best = RankPlayers()[1]
    hud.ShowBanner(best.isYou and "You win it all!" or Language.Translate("%s wins it all!", hud.GetDisplayName(best)), 3,
              {small = "The others took part", winner = players.FindByFighter(best.fighter)})
    game.MusicHandler.Instance:PlayerUISoundEffect(uiSounds.win)
    game.AudioManager.PlayOneOf(GameManager.Instance.winClips)
    Scene.Find("Hud"):Find("podium_messages"):SetActive(true)
end

--- Returns whether a player is holding the jump button. The other buttons don't end the scene, because players use them
-- to dance and to push each other.
local function IsJumpButtonHeld()
    for _, player in ipairs(players.all) do
        local actions = player.actions
        if actions and (actions:Find("Jump").isHeld or actions:Find("Jump2").isHeld) then return true end
    end
    return touch.IsJumpButtonHeld()
end

local function IsRandomEventDue(timesPerSecond) return engine.Random.Range(0, 1) < timesPerSecond * engine.Time.deltaTime end

--- Makes the bots dance at random. Bots with a better place jump more often. The last one also falls over from time to
-- time.
local function MakeBotsDance(rankedPlayers)
    for place, player in ipairs(rankedPlayers) do
        local fighter = player.fighter
        if fighter and players.IsLocalBot(player) then
            if IsRandomEventDue(1.3 - 0.25 * place) then fighter:Jump() end
            if IsRandomEventDue(0.4) then fighter:SetLookDirection(not fighter:GetLookDirection()) end
            if place == #rankedPlayers and IsRandomEventDue(0.25) then fighter.info.sinceFallen = -1 end
        end
    end
end

--- Places the fighters that have fallen off the stage on the stage again.
local function ReturnFallenFighters()
    for i, player in players.EachPlayerWithFighter() do
        local isFalling = player.fighter.HasControl and player.fighter.Torso.position.y < -14
        if isFalling then
            player.fighter.grabHandler:DetachFromEverything()
            fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i))
        end
    end
end

--- Waits until a player has held the jump button for 0.8 seconds, or until all texts were shown. Then returns to the
-- home scene.
local function WaitForJumpButton()
    local ranked = RankPlayers()
    local secondsHere, secondsHeld = 0, 0
    while secondsHeld < 0.8 and secondsHere < 84 do
        secondsHere = secondsHere + game.TimeHandler.playedDeltaTime
        local mayLeave = secondsHere > 3.5
        hud.ShowReturnHomeHint(mayLeave)
        secondsHeld = mayLeave and IsJumpButtonHeld() and secondsHeld + engine.Time.deltaTime or 0
        if players.canMove then
            MakeBotsDance(ranked)
            ReturnFallenFighters()
        end
        waitFrame()
    end
    startRoutine(function() GameManager.Instance:RestartGame() end) -- a new routine, because this one will be stopped
end

-- The steps that bring all players from the last map to the podium, and then to the home scene. rounds.lua runs these
-- functions one after another.
podium.steps = {
    mapChange.LeaveCurrentMap, mapChange.ReviveFighters, LoadPodium,
    mapChange.FlyFightersToMap, mapChange.PlaceFightersOnMap, MoveFightersToPodium, WaitForJumpButton,
}

return podium
