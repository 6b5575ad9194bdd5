-- Runs an online match. Each player uses their own device, and the relay leads all players through the home scene, the
-- rounds and the podium. One player is the host. The host's device also controls the bots and all objects. Related
-- modules:
--   participants.lua   stores where each player is
--   replication.lua    handles what happens to fighters and objects
--   connection.lua     sends and receives the messages

local fighters = require "match/fighters"
local hud = require "match/hud"
local mapChange = require "match/map_change"
local maps = require "match/maps"
local players = require "match/players"
local chat = require "online/chat"
local connection = require "online/connection"
local participants = require "online/participants"
require "online/replication"
local Manager, GameManager = game.MultiplayerManager, game.GameManager
local Utility, Loader = game.LevelEditor.Utility, game.LevelEditor.WorkshopMapsLoader
local match = {}
local joinAttempt -- a new table for each attempt to join a match; nil as soon as the attempt has succeeded or failed
local joinRoutine

-- --- Home scene

--- Shows a message in the home scene that explains who can start the match, or that a fight is in progress.
local function ShowGreeting()
    if participants.GetMyLocation() == "fight" then return end -- the match has just begun
    if participants.GetMyLocation() == "waiting" then
        return hud.ShowBanner("Round in progress", 3, {small = "You'll join the next round"})
    end
    local hostLocation = participants.GetLocation(connection.hostId)
    local small = participants.IsHost() and "Walk through the door to start"
        or hostLocation == "podium" and "The others are still on the podium" or "The host starts the match"
    -- Count at least three fighters, because the list may not contain the bots yet.
    hud.ShowBanner("Hello, " .. math.max(#players.all, players.minParticipants) .. " fighters", 2, {small = small})
end

--- Opens the home scene with the other players. If the others are fighting, this player waits there with some bots.
-- `onArrival` is called when the scene is visible.
local function EnterHomeScene(onArrival)
    if participants.GetMyLocation() == "waiting" then
        players.SetOnlineMode(true)
        players.all[1] = players.GetLocalPlayer()
        for slot = 2, players.minParticipants do players.all[slot] = {name = players.ChooseBotName()} end
    else
        participants.SwitchToOnlinePlayers()
        local missingBots = participants.IsHost() and players.minParticipants - #players.all or 0
        for _ = 1, missingBots do connection.Send("AddFighter", connection.myId, players.ChooseBotName()) end
    end
    require("match/rounds").ReturnHome(function()
        participants.SendAppearance()
        onArrival()
    end)
end

--- Shows a greeting after this player has joined. If several people play on this device, a second message explains that
-- only one of them can take part.
local function ShowJoinMessages()
    ShowGreeting()
    if not players.HasSeveralLocalPlayers() then return end
    waitReal(2.5)
    hud.ShowBanner("Only one player per device", 4, {small = "Others on this device have to wait"})
end

connection.On("Welcome", function(_, _, round) Manager.CurBattleCount = round end)

--- Enables the menus for maps and weapons if this player is the host, and disables them otherwise.
local function EnableMapAndWeaponMenusForHost()
    for _, name in ipairs {"Maps", "Weapons"} do
        local button = engine.Scene.Find("Menus"):Find("options/content/buttons/" .. name)
        button:GetComponent(engine.Button).interactable = participants.IsHost()
    end
end

--- Locks or unlocks the options of the match while the options menu is open. The menu does so itself when it opens.
local function UpdateLocksOfOptions()
    local menu = engine.Scene.Find "Menus/options"
    for _, option in ipairs(menu:GetComponentsInChildren(game.OptionsButton)) do option:Init() end
end

--- Sets up the chat and the menus of a scene that was just loaded.
function match.SetUpChatAndMenus()
    chat.SetUpInputField()
    EnableMapAndWeaponMenusForHost()
end

--- The relay sends this message after a player has joined, and when another player becomes the host. After joining, the
-- player enters the home scene.
connection.On("HostIs", function(id)
    joinAttempt, Manager.IsServer = nil, participants.IsHost()
    if not players.isOnline then return EnterHomeScene(ShowJoinMessages) end
    EnableMapAndWeaponMenusForHost()
    UpdateLocksOfOptions()
    if participants.GetMyLocation() == "waiting" then return end
    participants.CopyParticipantsToPlayers()
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then fighter:HandOverToAI() end
    end
    local text = participants.IsHost() and "You are the host now"
        or Language.Translate("%s is the host now", participants.all[id].name)
    hud.ShowBanner(text, 1.5)
    if not participants.IsHost() then return end
    Manager.Instance:CheckForGroundWeapons() -- numbers the weapons of the map that the old host hasn't numbered
    require("match/rounds").OnBecameHost()
end)

--- Creates fighters for players who join while this player is in the home scene.
local function AddFightersToHomeScene()
    participants.AddNewPlayers()
    -- If the home scene is still loading, it will create all fighters itself.
    if not (GameManager.stillInMenu and players.GetLocalPlayer().fighter) then return end
    local hadFighter = {}
    for i in players.EachPlayerWithFighter() do hadFighter[i] = true end
    players.CreateMissingFighters()
    for i, player in players.EachPlayerWithFighter() do
        if not hadFighter[i] then
            player.fighter.NetworkPlayer:SetActive(true)
            fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i))
            players.ActivateBotIfOthersAreActive(player)
        end
    end
    participants.UpdateFighterVisibility()
end

connection.On("FighterCame", function(id, ...)
    local before = participants.GetMyLocation()
    local isNew = participants.AddOrUpdate(id, ...)
    local here = participants.GetMyLocation()
    if not players.isOnline then return end
    -- All players have left the fight, so this player doesn't have to wait any longer.
    if before == "waiting" and here ~= before then return EnterHomeScene(ShowGreeting) end
    if here == "home" then AddFightersToHomeScene() else participants.CopyParticipantsToPlayers() end
    if not isNew then return end
    participants.SendAppearance()
    local participant = participants.all[id]
    if participant.isComputer or not connection.isTakingPart then return end
    hud.ShowBanner(Language.Translate("%s joins!", participant.name), 1.5)
end)

--- The relay sends this message when a new player replaces a bot, and when a waiting player leaves and no bot takes
-- the slot. In the home scene, the fighter disappears immediately. Elsewhere, it stays until the next map.
connection.On("FighterLeft", function(id)
    participants.all[id] = nil
    if participants.GetMyLocation() == "home" then players.RemoveFighterById(id) end
end)

-- --- Host

local uploadedMaps = {} -- custom maps that were uploaded, by their number on the map server

--- Uploads a custom map to the map server, so that the other players can download it. If that fails, everybody plays a
-- built-in map instead.
local function UploadMap(map)
    local sharing = require "editor/sharing"
    local id, problem, isDone
    sharing.UploadMap(map.path, map.mapName, function(newId, newProblem)
        id, problem, isDone = newId, newProblem, true
    end, sharing.FindMatchServer(connection.relayComputer))
    while not isDone do waitFrame() end
    if not id then
        hud.ShowBanner("Couldn't upload your map", 3, {small = problem})
        waitReal(2)
    end
    local uploaded = game.MapWrapper()
    uploaded.MapType = id and game.MapType.CustomOnline or game.MapType.Osterhavn
    uploaded.mapId, uploaded.mapName = tonumber(id) or 1, id and map.mapName or ""
    if id then uploadedMaps[uploaded.mapId] = map end
    return uploaded
end

local hostOptions

--- Sends the host's options, which apply to all players from the next round on.
local function SendHostOptions()
    local chosen = {}
    for i, key in ipairs {"Maps", "HP", "Regen", "weaponSpawns"} do chosen[i] = engine.Settings.GetInt(key) end
    connection.Send("OptionsChanged", connection.myId, unpack(chosen))
end
connection.On("OptionsChanged", function(_, ...) hostOptions = {...} end)

--- Makes all devices change to a map, or to the podium if `isLastRound` is true.
local function SendMapChange(map, winnerSlot, isLastRound)
    SendHostOptions()
    -- Send the name of the scene, because its number may be different on other devices.
    local scene = map.MapType == game.MapType.Osterhavn and engine.Scene.GetSceneName(map.mapId) or ""
    connection.Send("MapChange", connection.myId, winnerSlot, map.MapType, map.mapId, scene, map.mapName, map.charId,
        isLastRound, Manager.CurBattleCount)
end

--- Called by `GameManager.ChangeMap` to start a map on all devices. Replaces the general function in connection.lua,
-- because custom maps of this device must be uploaded first.
function cly2svo:MapChange(_, winnerSlot, kind, id, path, name, owner)
    if connection.myId == 0 then return end
    local map, round = game.MapWrapper(), Manager.CurBattleCount
    map.MapType, map.mapId, map.path, map.mapName, map.charId = kind, id, path, name, owner
    connection.RunUntilDisconnect(function()
        if map.path ~= "" then map = UploadMap(map) end
        -- Don't change the map if the upload took so long that the next round has already begun.
        if Manager.CurBattleCount == round then SendMapChange(map, winnerSlot, false) end
    end)
end

--- Ends a round and starts the next map on all devices. Only works for the host. `winner` is a fighter or nil. The door
-- in the home scene also calls this function. If the player isn't the host, a message explains who can start the match.
function match.EndRound(winner, isLastRound)
    if not participants.IsHost() then
        if GameManager.stillInMenu then ShowGreeting() end
        return
    end
    local winnerSlot = winner and winner.playerID or game.Network.Protocol.kNobody
    if isLastRound then return SendMapChange(game.MapWrapper(), winnerSlot, true) end -- the podium needs no map
    GameManager.Instance:ChangeMap(winnerSlot)
end

-- --- Changing the map

--- Returns to the home scene to wait for the next round, because this player can't load the map. A banner shows the
-- reason.
local function WaitForNextRound(reason, roundNumber)
    local function Explain() hud.ShowBanner("Map not available", 3, {small = reason}) end
    local isAtHome = participants.GetMyLocation() == "waiting"
    Manager.CurBattleCount = roundNumber
    participants.UpdateLocations "round"
    participants.UpdateLocations("home", connection.myId)
    connection.Send("CameHome", connection.myId, roundNumber)
    connection.ResumeMessageDelivery "map"
    if isAtHome then Explain() else EnterHomeScene(Explain) end
end

-- Downloaded maps have their own folder, so that they don't overwrite the maps of this player.
local downloadFolder = Utility.TempMapsPath .. "visited/"

--- Downloads a custom map, and returns its folder, or nil and an error text. Returns early if the next round begins
-- during the download. Deletes all earlier downloads, because the maps may have changed since then.
local function DownloadMap(mapNumber)
    local isDone, problem
    for _, map in ipairs(maps.FindMapsInFolder(downloadFolder)) do Loader.DeleteMapFiles(map.folder) end
    local folder = downloadFolder .. mapNumber
    local sharing = require "editor/sharing"
    sharing.DownloadMap(mapNumber, function(why) isDone, problem = true, why end, folder,
        sharing.FindMatchServer(connection.relayComputer))
    while not isDone and not connection.IsMessageOnHold "MapChange" do
        require("match/rounds").ResetStuckTime()
        waitFrame()
    end
    return not problem and folder or nil, problem
end

--- Returns the scene number of an arena on this device, or nil if the arena doesn't exist here. The number may differ
-- from the host's number, because players can add arenas.
local function FindArenaNumber(arenaName, numberOnHost)
    for number = 0, engine.Scene.sceneCount - 1 do
        local scene = engine.Scene.GetSceneName(number)
        if scene:find "^arenas/" and (scene == arenaName or arenaName == "" and number == numberOnHost) then return number end
    end
end

--- Brings this player back to the others, either from the podium or from waiting in the home scene.
local function ReturnToOtherPlayers()
    local rounds = require "match/rounds"
    if participants.GetMyLocation() == "waiting" then
        engine.Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu() -- the others don't wait while this player pauses
        Manager.Instance:SetNetWorkMatch(true)
        participants.SwitchToOnlinePlayers()
        hud.SetUp(players.all)
    end
    if rounds.phase ~= "podium" then return end
    GameManager.Instance:RestartGame()
    while rounds.phase ~= "home" or not players.GetLocalPlayer().fighter do waitFrame() end
end

connection.On("MapChange", function(host, winner, kind, id, path, name, owner, isLast, round)
    require("match/rounds").ResetStuckTime() -- before, the players may have waited for a new host
    participants.AddWonRound(winner, isLast)
    if isLast and participants.GetMyLocation() == "waiting" then -- the others come back to the home scene soon
        Manager.CurBattleCount = round
        participants.UpdateLocations "finale"
        return EnterHomeScene(ShowGreeting)
    end
    if not isLast then connection.PauseMessageDelivery "map" end
    local problem
    if host == connection.myId and uploadedMaps[id] and kind == game.MapType.CustomOnline then
        kind, path = uploadedMaps[id].MapType, uploadedMaps[id].path
    elseif kind == game.MapType.CustomOnline then
        kind = game.MapType.CustomFolder
        path, problem = DownloadMap(id)
        -- If the download took so long that another round has begun, change to the map of that round.
        if connection.IsMessageOnHold "MapChange" then
            connection.isTakingPart = false -- ignore the messages about the map that was skipped
            return connection.ResumeMessageDelivery "map"
        end
    elseif not isLast then
        id, path = FindArenaNumber(path, id), ""
        problem = not id and "Only the host has this map"
    end
    if problem then return WaitForNextRound(problem, round) end
    local isArena = kind == game.MapType.Osterhavn and not isLast
    -- Store the current map, because this player may become the host, who chooses the maps that follow.
    if isArena then maps.SetLastPlayed(engine.Scene.GetSceneName(id)) end
    ReturnToOtherPlayers()
    -- Apply the host's options again, because the home scene has restored those of this player.
    if hostOptions then game.OptionsHolder.NetworkOptionsChanged(hostOptions) end
    participants.UpdateLocations(isLast and "finale" or "round")
    mapChange.round = round
    GameManager.Instance.LastWinner = nil -- the host determines the winner
    GameManager.Instance:ShowWinnerText(winner, isLast)
    Manager.Instance:OnMapChanged(winner, kind, id, path, isLast, round, name, owner)
end)

--- Called when the new map is loaded. Tells the other players that this one is ready. If the map couldn't be loaded,
-- this player returns to the home scene. If the host couldn't load it, everybody plays another map.
function match.ReportMapLoaded()
    if mapChange.isReplacementMap and not participants.IsHost() then
        return WaitForNextRound("This map can't be loaded", Manager.CurBattleCount)
    end
    if not mapChange.isReplacementMap then
        participants.CopyWonRoundsToFighters()
        participants.SendCrownOwner()
        participants.SendAppearance()
        GameManager.Instance:StartFightWhenAllReady()
    end
    connection.ResumeMessageDelivery "map"
    if mapChange.isReplacementMap then match.EndRound(nil, false) end
end

--- Starts the countdown when all players are ready. If this player is already fighting, because the others took too
-- long, the fight continues.
connection.On("MatchStarts", function()
    local isWaiting = participants.GetMyLocation() == "fight" and not GameManager.inFight
    if isWaiting then Manager.Instance:OnMatchStart(1, "FIGHT!") end
end)

-- --- Returning home

--- Called when this player leaves the podium. Tells the other players as soon as the home scene is ready.
function match.ReportReturnFromPodium()
    local round = Manager.CurBattleCount
    participants.UpdateLocations("home", connection.myId)
    participants.SwitchToOnlinePlayers()
    connection.RunUntilDisconnect(function()
        repeat waitFrame() until GameManager.stillInMenu and players.GetLocalPlayer().fighter
        connection.Send("CameHome", connection.myId, round)
    end)
end

--- Other players send this message when they return to the home scene. If they have left a fight, their fighter dies.
connection.On("CameHome", function(id)
    local fighter = participants.GetLocation(id) == "fight" and participants.FindVisibleFighter(id)
    if fighter then fighter.NetworkPlayer:DoDie() end
    participants.UpdateLocations("home", id)
    participants.SendHealth()
end)

-- --- Joining and leaving

--- Ends the online match and returns to the home scene, where a banner shows the title and the reason.
local function ReturnToOfflineHomeScene(bannerTitle, reason)
    players.SetOnlineMode(false)
    require("match/rounds").ReturnHome(function() hud.ShowBanner(bannerTitle, 5, {small = reason}) end)
end

local function OnJoinRefused(_, reason)
    joinAttempt = nil
    connection.Disconnect()
    ReturnToOfflineHomeScene("Couldn't join the match", reason)
end
connection.On("Refused", OnJoinRefused)
connection.On("RelaySpeaks", function(_, messages)
    if messages == connection.GetProtocolDescription() then return connection.Send("VersionMatches", 0, connection.returnKey) end
    OnJoinRefused(nil, "Game version of host does not match local version")
end)

local noRelayText = "No match server there, or a different version"

connection.On("Lost", function()
    if joinAttempt then return OnJoinRefused(nil, noRelayText) end
    if not players.isOnline then return end -- the player has left the match
    -- If the loading screen shows why the connection was lost, wait until it closes. The loading screen then ends the
    -- online match and returns to the home scene. In all other cases, this function has to do so.
    local screen = game.LoadingScreenManager.Instance
    while not engine.Object.IsNull(screen) and screen.isShowingLoadingScreen do waitFrame() end
    if players.isOnline then ReturnToOfflineHomeScene("Connection lost", "Choose “Play online” in the menu to rejoin") end
end)

local function LeaveOnlineMatch()
    players.SetOnlineMode(false)
    connection.Disconnect()
end

--- Joins an online match, or creates it if it doesn't exist. Uses the default values of the menu "Play online" for empty
-- names. A loading screen is shown until the player is in the home scene, either with the others or, if the connection
-- failed, alone.
function match.Join(matchName, playerName, address)
    local screen = game.LoadingScreenManager.Instance
    screen:StartLoading()
    if joinRoutine then joinRoutine:Stop() end
    joinRoutine = startRoutine(function()
        waitReal(0.6)
        require("match/rounds").StopMatch() -- otherwise the current round would end visibly when its players are removed
        joinAttempt = nil
        LeaveOnlineMatch()
        local thisAttempt = {}
        joinAttempt = thisAttempt
        startRoutine(function()
            waitReal(1)
            if joinAttempt == thisAttempt then screen:ChangeLoadingScreenText(Language.Translate "Connecting to the server") end
        end)
        local joinMenu = require "online/join_menu"
        if matchName == "" then
            require("sdk/account").WaitForSignIn() -- until then, the player's team isn't known
            matchName = joinMenu.GetDefaultValues().Match
        end
        if playerName == "" then playerName = joinMenu.GetDefaultValues().Player end
        local succeeded, problem = pcall(connection.Join, matchName, playerName, address)
        if not succeeded then return OnJoinRefused(nil, problem) end
        waitReal(8) -- with a slow connection, both answers of the relay may take this long
        if joinAttempt == thisAttempt then OnJoinRefused(nil, noRelayText) end
    end)
end

--- Leaves the online match, or stops joining it.
function match.Leave()
    if joinRoutine then joinRoutine:Stop() end
    joinAttempt = nil
    LeaveOnlineMatch()
end

return match
