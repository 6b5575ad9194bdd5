-- The home scene, where the game begins. Players can fight here, fighters that die come back to life, and a door starts
-- the match.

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
local home = {}

local reviveDelay = 1.5 -- seconds until dead fighters revive
local botDelay = 2.4 -- seconds until the bots begin to fight
local openedAt = 0 -- when the home scene was last opened

local creaks = {engine.Assets.Load("sounds/creak1"), engine.Assets.Load("sounds/creak2")}

--- Returns whether the players are in the home scene.
local function IsOpen() return require("match/rounds").phase == "home" end

--- Starts the home scene, which is a part of the match scene. Called when the match scene has been loaded.
function home.Open()
    openedAt = Time.time
    local manager = GameManager.Instance
    manager.currentMapInfo = Scene.Find("Match/Map"):GetComponent(game.MapInfo)
    weaponBox.SetUp()
    joinMenu.SetUpPauseMenuButton()
    if players.isOnline then require("online/match").SetUpChatAndMenus() end
    hud.ShowControlHints(true)
    game.MusicHandler.Instance:StartMusic()
end

--- Revives one fighter, or all fighters if `fighter` is nil. Then leaves only the people on this device in the game's
-- list of living fighters, so that the doors and the box ignore all others.
local function ReviveOneOrAll(fighter)
    players.ReviveOneOrAll(fighter)
    local people = {}
    for _, player in ipairs(players.all) do
        if player.actions and player.fighter then people[#people + 1] = player.fighter end
    end
    GameManager.Instance.playersAlive = people
end

--- Called by the game when the home scene is ready. Creates the fighters.
function rules:CreateMainPlayer()
    if not IsOpen() then return end
    -- Loading the scene has switched the online mode off, so it has to be restored.
    game.MatchmakingHandler.SetNetworkMatch(players.isOnline and require("online/connection").isTakingPart)
    players.AddMissingBots()
    players.CreateMissingFighters()
    ReviveOneOrAll()
    for i, player in players.EachPlayerWithFighter() do fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i)) end
    hud.ShowPlayerNames(botDelay + 0.8)
end

--- Lets the bots fight, but not in the first seconds, and not while a menu is open, for example the wardrobe. Otherwise
-- they would attack players who can't defend themselves.
local function StartAndStopBots()
    local isMenuOpen = engine.Menu.current ~= nil and not game.PauseManager.isPaused
    local mayFight = Time.time > openedAt + botDelay and not isMenuOpen
    if mayFight == players.areBotsActive then return end
    if mayFight then players.ActivateBots() else players.DeactivateBots() end
end

--- Hides the button of the level editor while a menu is open. Otherwise the button would look like a part of the menu,
-- and players would leave the scene by accident.
local function HideEditorButtonDuringMenus()
    local workshop = Scene.Find("workshop")
    if workshop then workshop:Find("Build"):SetActive(engine.Menu.current == nil) end
end

--- Updates the home scene four times per second. Revives dead fighters, and creates fighters for players who have none.
local function UpdateHomeScene()
    if not IsOpen() then return end
    StartAndStopBots()
    HideEditorButtonDuringMenus()
    for i, player in ipairs(players.all) do
        local isUp = player.fighter and not player.fighter.info.isDead
        player.diedAt = not isUp and players.TakesPart(player) and (player.diedAt or Time.time) or nil
        if player.diedAt and Time.time - player.diedAt > reviveDelay then
            players.CreateMissingFighters()
            ReviveOneOrAll(player.fighter)
            players.ActivateBotIfOthersAreActive(player)
            fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i))
        end
    end
end
TickSystem.Start(250, UpdateHomeScene, "home")

-- --- Doors

--- For each door: a function that is called when a player enters the door. It returns whether the door has opened.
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
    --- Opens the wardrobe, unless the player was hit within the last second. The fighter is placed at the door.
    -- Otherwise a running fighter would keep sliding and fall off the edge of the map.
    closet = function(player, doorPosition)
        if player.fighter.HeaderHandler.sinceDamage < 1 or not wardrobeMenu.Open(player.fighter) then return false end
        fighters.PlaceOnGround(player.fighter, Vector3(0, ground.FindHeight(doorPosition.z, doorPosition.y), doorPosition.z))
        return true
    end,
}

doors.LeftDoor, doors.RightDoor = doors.match, doors.match -- the doors of home scenes that players built

--- Returns the people on this device who are at a door, including those who are jumping there.
local function FindPlayersNearDoor(doorPosition)
    local playersAtDoor = {}
    for _, player in ipairs(players.all) do
        local isHere = player.actions and player.fighter and not players.IsGamepadUnplugged(player)
        local distance = isHere and player.fighter.Torso.position - doorPosition
        if distance and math.abs(distance.z) < 1.5 and math.abs(distance.y) < 3.5 then
            playersAtDoor[#playersAtDoor + 1] = player
        end
    end
    return playersAtDoor
end

--- Opens a door for each player who walks or jumps to it. The door stays closed for bots, and for players who were
-- thrown there by a hit. This routine ends when nobody has been near the door for a second, or when a match begins.
local function OpenDoorForPlayers(doorName)
    local doorPosition, lastSeen, lastEntered = Scene.Find(doorName).position, Time.time, {}
    while IsOpen() and TimeHandler.managerTime == 1 and Time.time < lastSeen + 1 do
        for _, player in ipairs(FindPlayersNearDoor(doorPosition)) do
            lastSeen = Time.time
            local hasEntered = Time.time < (lastEntered[player] or -math.huge) + 1
            local isThrown = not player.fighter.info.isGrounded and player.fighter.HeaderHandler.sinceDamage < 2
            local cameByItself = fighters.WasJustRunning(player.fighter) and not isThrown
            if hasEntered then
                lastEntered[player] = Time.time
            elseif cameByItself and doors[doorName](player, doorPosition) then
                lastEntered[player] = Time.time
                game.AudioManager.PlayOneOf(creaks)
                -- Only one player per frame opens the door. A second match would fail to start, and its map would be skipped.
                break
            end
        end
        waitFrame()
    end
end

local doorRoutines = {} -- the routine that opens each door, by the name of the door

--- Called by the game when a fighter touches a door. Starts the routine that opens the door, unless it is running.
function rules:ChangeSceneFromDoor(name)
    local isRunning = doorRoutines[name] and not doorRoutines[name].done
    if doors[name] and not isRunning then doorRoutines[name] = startRoutine(OpenDoorForPlayers, name) end
end

return home
