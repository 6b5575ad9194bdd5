-- The home scene, where the game begins. Players can fight here, fighters that die come back to life, and a door
-- starts the match.

local fighters = require "match/fighters"
local ground = require "match/ground"
local hud = require "match/hud"
local mapChange = require "match/map_change"
local players = require "match/players"
local wardrobeMenu = require "match/wardrobe_menu"
local weaponBox = require "match/weapon_box"
local joinMenu = require "online/join_menu" -- its menu opens when a player climbs into the box
local Scene, Time, Vector3 = engine.Scene, engine.Time, engine.Vector3
local GameManager, TimeHandler = game.GameManager, game.TimeHandler

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager
local home = {isOpen = false}

local reviveDelay = 1.5 -- how long dead fighters lie on the ground before they revive
local botDelay = 2.4 -- how long the bots wait before they fight

local creaks = {engine.Assets.Load("sounds/creak1"), engine.Assets.Load("sounds/creak2")}
local signs = {} -- the English text of each sign

--- Translates the signs in the scene. The player may change the language at any time.
local function TranslateSigns()
    for sign, text in pairs(signs) do
        if engine.Object.IsNull(sign) then signs[sign] = nil else sign.text = Language.Translate(text) end
    end
end

--- Starts the home scene, which is a part of the match scene that was just loaded.
function home.Open()
    home.isOpen, home.areBotsStopped = true, false
    local manager = GameManager.Instance
    manager.currentMapInfo = Scene.Find("Match/Map"):GetComponent(game.MapInfo)
    for _, sign in ipairs(manager.currentMapInfo.object:GetComponentsInChildren(engine.TextRenderer, true)) do
        signs[sign] = sign.text
    end
    TranslateSigns()
    weaponBox.ConnectToScene()
    players.canMove = true
    joinMenu.ConnectToScene()
    if players.isOnline then require("online/match").ConnectToScene() end
    hud.ShowControls(true)
    game.MusicHandler.Instance:StartMusic()
end

--- Revives a fighter, or all of them without an argument. Afterwards the game's list of living fighters contains only
-- those of players, so that the doors and the box ignore the bots.
local function ReviveFighters(fighter)
    players.Revive(fighter)
    local people = {}
    for _, player in ipairs(players.all) do
        if player.actions and player.fighter then people[#people + 1] = player.fighter end
    end
    GameManager.Instance.playersAlive = people
end

local botsRoutine

--- Called by the game when the home scene is ready. Creates the fighters.
function rules:CreateMainPlayer()
    if not home.isOpen then return end
    -- Loading the scene has reset whether this is an online match.
    game.MatchmakingHandler.SetNetworkMatch(players.isOnline and require("online/connection").isWithOthers)
    players.FillWithBots()
    players.CreateMissingFighters()
    ReviveFighters()
    for i, player in ipairs(players.all) do fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i)) end
    hud.ShowNames(botDelay + 0.8)
    if botsRoutine then botsRoutine:Stop() end
    botsRoutine = startRoutine(function()
        wait(botDelay)
        if home.isOpen and not engine.Menu.current then players.ActivateBots() end
    end)
end

--- Stops the bots while a player uses the wardrobe or types in a menu, so that nobody is attacked meanwhile.
local function StopBotsInMenus()
    local isBusy = engine.Menu.current ~= nil and not game.PauseManager.isPaused
    if isBusy == home.areBotsStopped then return end
    home.areBotsStopped = isBusy
    if isBusy then players.StopBots() else players.ActivateBots() end
end

--- Hides the button of the level editor while a menu is open. It would look like a part of that menu, and a click on it
-- would leave the scene.
local function UpdateEditorButton()
    local workshop = Scene.Find("workshop")
    if workshop then workshop:Find("Build"):SetActive(engine.Menu.current == nil) end
end

--- Called four times per second. Revives fighters that died, and creates one for each player who has none.
local function UpdateFighters()
    home.isOpen = home.isOpen and GameManager.stillInMenu
    if not home.isOpen then return end
    TranslateSigns()
    StopBotsInMenus()
    UpdateEditorButton()
    for i, player in ipairs(players.all) do
        local isUp = player.fighter and not player.fighter.info.isDead
        player.diedAt = not isUp and (player.diedAt or Time.time) or nil
        if player.diedAt and Time.time - player.diedAt > reviveDelay then
            players.CreateMissingFighters()
            ReviveFighters(player.fighter)
            players.ActivateBotIfOthersAreActive(player)
            fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i))
        end
    end
end
TickSystem.Start(250, UpdateFighters, "home")

-- --- Doors

--- For each door, the function that is called when a player enters it. It returns whether the door has opened.
local doors = {
    match = function()
        local manager = GameManager.Instance
        hud.ShowBanner("Off we go!", 1.3, {small = "Mind the step"}) -- shown while the game slows down
        if players.isOnline then
            require("online/match").EndRound(nil, false)
        else
            manager:StartMatch(manager:GetNextLevel(), true, false, 0)
        end
        return true
    end,
    --- The wardrobe stays closed for players who were hit within the last second. The fighter is placed anew, because a
    -- running one would slide on and fall off the edge.
    closet = function(player, place)
        if player.fighter.HeaderHandler.sinceDamage < 1 or not wardrobeMenu.Open(player.fighter) then return false end
        fighters.PlaceOnGround(player.fighter, Vector3(0, ground.FindHeight(place.z, place.y), place.z))
        return true
    end,
}

doors.LeftDoor, doors.RightDoor = doors.match, doors.match -- the doors of home scenes that players built

--- Returns the players at a door, including those who are jumping.
local function FindPlayersAt(door)
    local playersAtDoor = {}
    for _, player in ipairs(players.all) do
        local isHere = player.actions and player.fighter and not players.IsGamepadUnplugged(player)
        local distance = isHere and player.fighter.Torso.position - door
        if distance and math.abs(distance.z) < 1.5 and math.abs(distance.y) < 3.5 then
            playersAtDoor[#playersAtDoor + 1] = player
        end
    end
    return playersAtDoor
end

--- Opens a door for each player who walks or jumps to it. It stays closed for bots, and for players who were thrown
-- there by a hit. This routine ends when nobody has been near the door for a second, or when a match begins.
local function WatchDoor(name)
    local door, lastSeen, lastEntered = Scene.Find(name).position, Time.time, {}
    while home.isOpen and TimeHandler.managerTime == 1 and Time.time < lastSeen + 1 do
        for _, player in ipairs(FindPlayersAt(door)) do
            lastSeen = Time.time
            local hasEntered = Time.time < (lastEntered[player] or -math.huge) + 1
            local isThrown = not player.fighter.info.isGrounded and player.fighter.HeaderHandler.sinceDamage < 2
            local cameByItself = fighters.MovedByItself(player.fighter) and not isThrown
            if not hasEntered and cameByItself and doors[name](player, door) then
                hasEntered = true
                game.AudioManager.PlayOneOf(creaks)
            end
            if hasEntered then lastEntered[player] = Time.time end
        end
        waitFrame()
    end
end

local watching = {} -- the running routine of each door

--- Called by the game when a fighter touches a door.
function rules:ChangeSceneFromDoor(name)
    local isWatched = watching[name] and not watching[name].done
    if doors[name] and not isWatched then watching[name] = startRoutine(WatchDoor, name) end
end

return home
