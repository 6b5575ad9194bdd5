-- The end of a match: everybody on the podium, quips about them, and home again when somebody holds the jump button.

local hud = require "match/hud"
local maps = require "match/maps"
local players = require "match/players"
local sounds = require "match/sounds"
local touch = require "match/touch"
local travel = require "match/travel"
local Scene, GameManager = engine.Scene, game.GameManager

CSharpCallLuaManager = CSharpCallLuaManager or {}
local answers = CSharpCallLuaManager
local podium = {}
local scene = "podium"

local function Bring()
    maps.Bring(game.MapWrapper(), scene, function() SceneLoadManager.Load(scene) end)
end

--- Whoever won more rounds stands higher; of equals, who killed more.
local function Ranked()
    local ranked = {}
    for _, player in ipairs(players.all) do
        if player.fighter and player.fighter.object.activeInHierarchy then ranked[#ranked + 1] = player end
    end
    local function Points(player)
        local stats = player.fighter:GetComponent(game.CharacterStats)
        return stats.wins * 1000 + stats.kills
    end
    table.sort(ranked, function(a, b) return Points(a) > Points(b) end)
    return ranked
end

function answers:GetRankPlayer()
    local places = {}
    for i, player in ipairs(Ranked()) do places[i] = {controller = player.fighter, posIdx = i - 1} end
    return places
end

local function Climb()
    answers.isPeaceful = true
    GameManager.Instance:SetRankPlayerPos()
end

--- They stand up there; from now on they may dance, and push each other, but nobody is hurt.
function answers:OpenRankScene()
    players.areFree = true
    for _, player in players.Present() do
        for _, body in ipairs(player.fighter.Rigidbodies) do body.isKinematic = false end
        player.fighter:SetCollision(true)
    end
    local best = Ranked()[1]
    hud.Shout(best.isYou and "You win it all!" or Language.Say("%s wins it all!", hud.NameOf(best)), 3,
              {small = "The others took part", winner = players.Find(best.fighter)})
    game.MusicHandler.Instance:PlayerUISoundEffect(sounds.win)
    game.AudioManager.PlayOneOf(GameManager.Instance.winClips)
    Scene.Find("Hud"):Find("quips"):SetActive(true)
end

--- Whoever hammers the buttons of the fight, dances or pushes, doesn't leave yet: that takes a jump held down.
local function SomebodyHoldsJump()
    for _, player in ipairs(players.all) do
        local actions = player.actions
        if actions and (actions:Find("Jump").isHeld or actions:Find("Jump2").isHeld) then return true end
    end
    return touch.HoldsJump()
end

local function Chance(perSecond) return engine.Random.Range(0, 1) < perSecond * engine.Time.deltaTime end

--- The computer's fighters can't keep still up there, least of all the winner. The last one is overcome by it all.
local function Dance(ranked)
    for place, player in ipairs(ranked) do
        local one = player.fighter
        if one and players.IsBot(player) then
            if Chance(1.3 - 0.25 * place) then one:Jump() end
            if Chance(0.4) then one:SetLookDirection(not one:GetLookDirection()) end
            if place == #ranked and Chance(0.25) then one.info.sinceFallen = -1 end
        end
    end
end

--- All quips take a minute and a quarter.
local function Stay()
    local ranked = Ranked()
    local stood, held = 0, 0 -- seconds
    while held < 0.8 and stood < 84 do
        stood = stood + game.TimeHandler.playedDeltaTime
        local hasStood = stood > 3.5
        hud.ShowAgain(hasStood)
        held = hasStood and SomebodyHoldsJump() and held + engine.Time.deltaTime or 0
        if players.areFree then Dance(ranked) end
        waitFrame()
    end
    startRoutine(function() GameManager.Instance:RestartGame() end) -- which ends this routine
end

podium.steps = {travel.Leave, travel.Revive, Bring, travel.Fly, travel.Settle, Climb, Stay}

return podium
