-- Home, where everybody meets. One can fight at once, who falls gets up again, and a door leads into the match.

local closet = require "match/closet"
local fighters = require "match/fighters"
local ground = require "match/ground"
local hud = require "match/hud"
local players = require "match/players"
local travel = require "match/travel"
local weaponBox = require "match/weapon_box"
local together = require "online/menu" -- opens when somebody climbs into the box
local Scene, Time, Vector3 = engine.Scene, engine.Time, engine.Vector3
local GameManager, TimeHandler = game.GameManager, game.TimeHandler

CSharpCallLuaManager = CSharpCallLuaManager or {}
local answers = CSharpCallLuaManager
local home = {isOpen = false}

local secondsDown = 1.5 -- that the dead lie there
local secondsCalm = 2.4 -- before the computer's fighters begin

local creaks = {engine.Assets.Load("sounds/creak1"), engine.Assets.Load("sounds/creak2")}
local signs = {} -- what they read in English, by themselves

--- The player may change the language while standing before them.
local function Translate()
    for sign, text in pairs(signs) do
        if engine.Object.IsNull(sign) then signs[sign] = nil else sign.text = Language.Say(text) end
    end
end

function home.Open()
    home.isOpen, home.isCalm = true, false
    local manager = GameManager.Instance
    manager.currentMapInfo = Scene.Find("Match/Map"):GetComponent(game.MapInfo)
    for _, sign in ipairs(manager.currentMapInfo.object:GetComponentsInChildren(engine.TextRenderer, true)) do signs[sign] = sign.text end
    Translate()
    weaponBox.Open()
    players.areFree = true
    together.Attach()
    if players.isOnline then require("online/match").Attach() end
    hud.ShowHint(true)
    game.MusicHandler.Instance:StartMusic()
end

--- Everybody lives again, or only this one. Only people count here: the box and the doors don't wait for the computer's
-- fighters.
local function Revive(fighter)
    players.Revive(fighter)
    local people = {}
    for _, player in ipairs(players.all) do
        if player.actions and player.fighter then people[#people + 1] = player.fighter end
    end
    GameManager.Instance.playersAlive = people
end

local waking

--- Asked for by the scene, once it is there.
function answers:CreateMainPlayer()
    if not home.isOpen then return end
    game.MatchmakingHandler.SetNetworkMatch(players.isOnline and require("online/link").isHere) -- the scene's beginning forgot it
    players.Fill()
    players.Gather()
    Revive()
    for i, player in ipairs(players.all) do fighters.Move(player.fighter, travel.SpawnOf(i)) end
    hud.ShowTags(secondsCalm + 0.8)
    if waking then waking:Stop() end
    waking = startRoutine(function()
        wait(secondsCalm)
        if home.isOpen and not engine.Menu.current then players.WakeBots() end
    end)
end

--- Nobody is beaten up while dressing, or while typing where friends are.
local function KeepCalm()
    local isBusy = engine.Menu.current ~= nil and not game.PauseManager.isPaused
    if isBusy == home.isCalm then return end
    home.isCalm = isBusy
    if isBusy then players.RestBots() else players.WakeBots() end
end

--- Beside an open panel its button would look like one of the panel's own, and lead away from what one is doing there.
local function ShowWorkshop()
    local workshop = Scene.Find("workshop")
    if workshop then workshop:Find("Build"):SetActive(engine.Menu.current == nil) end
end

--- The dead get up again where they began. Whoever has no fighter gets one.
local function HelpUp()
    home.isOpen = home.isOpen and GameManager.stillInMenu
    if not home.isOpen then return end
    Translate()
    KeepCalm()
    ShowWorkshop()
    for i, player in ipairs(players.all) do
        local isUp = player.fighter and not player.fighter.info.isDead
        player.diedAt = not isUp and (player.diedAt or Time.time) or nil
        if player.diedAt and Time.time - player.diedAt > secondsDown then
            players.Gather()
            Revive(player.fighter)
            players.WakeLikeOthers(player)
            fighters.Move(player.fighter, travel.SpawnOf(i))
        end
    end
end
TickSystem.Start(250, HelpUp, "home")

-- --- Its doors

--- What they do for somebody who comes in. Return whether they opened.
local doors = {
    match = function()
        local manager = GameManager.Instance
        hud.Shout("Off we go!", 1.3, {small = "Mind the step"}) -- while the world slows down
        if players.isOnline then
            require("online/match").End(nil, false)
        else
            manager:StartMatch(manager:GetNextLevel(), true, false, 0)
        end
        return true
    end,
    --- Nobody dresses while being beaten up. Whoever came running would slide on, off the edge.
    closet = function(player, place)
        if player.fighter.HeaderHandler.sinceDamage < 1 or not closet.Open(player.fighter) then return false end
        fighters.Move(player.fighter, Vector3(0, ground.Height(place.z, place.y), place.z))
        return true
    end,
}

doors.LeftDoor, doors.RightDoor = doors.match, doors.match -- of home-made homes

--- Also those who jump there.
local function PeopleAt(place)
    local people = {}
    for _, player in ipairs(players.all) do
        local isHere = player.actions and player.fighter and not players.IsAway(player)
        local way = isHere and player.fighter.Torso.position - place
        if way and math.abs(way.z) < 1.5 and math.abs(way.y) < 3.5 then people[#people + 1] = player end
    end
    return people
end

--- Lets in whoever came on their own feet, or by a jump of their own, once for each visit. The computer's fighters open
-- nothing, nor do people whom they threw there; but for as long as somebody is near, who may want to go in after all, this
-- goes on watching, until the world stands still for a match.
local function Watch(name)
    local place, lastSeen, wasIn = Scene.Find(name).position, Time.time, {}
    while home.isOpen and TimeHandler.managerTime == 1 and Time.time < lastSeen + 1 do
        for _, player in ipairs(PeopleAt(place)) do
            lastSeen = Time.time
            local isVisitor = Time.time < (wasIn[player] or -math.huge) + 1
            local isThrown = not player.fighter.info.isGrounded and player.fighter.HeaderHandler.sinceDamage < 2
            local came = fighters.CameByThemselves(player.fighter) and not isThrown
            if not isVisitor and came and doors[name](player, place) then
                isVisitor = true
                game.AudioManager.PlayOneOf(creaks)
            end
            if isVisitor then wasIn[player] = Time.time end
        end
        waitFrame()
    end
end

local watching = {} -- routines, by the door's name

function answers:ChangeSceneFromDoor(name)
    local isWatched = watching[name] and not watching[name].done
    if doors[name] and not isWatched then watching[name] = startRoutine(Watch, name) end
end

return home
