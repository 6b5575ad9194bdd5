-- Runs an online match. Everybody plays on their own device, and the relay leads all players through the home scene,
-- the rounds and the podium. One of them is the host, whose device also controls the bots and all objects. Other
-- modules: participants.lua knows where each player is, replication.lua handles what happens to fighters and objects,
-- and connection.lua sends and receives the messages.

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
local minFighters = 3 -- with fewer players, bots are added up to this number of fighters
local joinAttempt -- a table while we wait for the relay to accept us, otherwise nil
local joinRoutine -- the routine that joins a match

-- --- In the home scene

--- Tells players in the home scene who can begin the match.
local function ShowGreeting()
    if participants.GetMyLocation() == "fight" then return end -- the match has just begun
    if participants.GetMyLocation() == "waiting" then
        return hud.ShowBanner("A fight is on", 3, {small = "You are in the next one"})
    end
    local hostLocation = participants.GetLocation(connection.hostId)
    local small = participants.IsHost() and "The door begins the match"
        or hostLocation == "podium" and "The others still stand on the podium" or "The host opens the door"
    -- Bots may still be missing in the list.
    hud.ShowBanner("Hello, " .. math.max(#players.all, minFighters) .. " fighters", 2, {small = small})
end

--- Shows the home scene with the other players. While they fight, this player waits there with some bots.
local function EnterHome(greet)
    if participants.GetMyLocation() == "waiting" then
        players.SetOnline(true)
        players.all[1] = players.GetLocalPlayer()
        for slot = 2, minFighters do players.all[slot] = {name = players.ChooseBotName()} end
    else
        participants.SwitchToOnlinePlayers()
        local missingBots = participants.IsHost() and minFighters - #players.all or 0
        for _ = 1, missingBots do connection.Send("AddFighter", connection.myId, players.ChooseBotName()) end
    end
    require("match/rounds").ReturnHome(function()
        participants.SendLooks()
        greet()
    end)
end

--- Welcomes a player who has just joined. If several people play on this device, it explains why only one of them can
-- take part.
local function WelcomeNewPlayer()
    ShowGreeting()
    if not players.HasMoreLocalPlayers() then return end
    waitReal(2.5)
    hud.ShowBanner("One player for each device", 4, {small = "The others here wait at home"})
end

connection.On("Welcome", function(_, _, round) Manager.CurBattleCount = round end)

--- Switches off the menus for maps and weapons, unless this player is the host.
local function UpdateMenus()
    for _, name in ipairs {"Maps", "Weapons"} do
        local button = engine.Scene.Find("Menus"):Find("options/content/buttons/" .. name)
        button:GetComponent(engine.Button).interactable = participants.IsHost()
    end
end

--- Connects this module to a scene that was just loaded.
function match.ConnectToScene()
    chat.ConnectToScene()
    UpdateMenus()
end

--- The relay sends this message at the end of its welcome, and again when another player becomes the host.
connection.On("HostIs", function(id)
    joinAttempt, Manager.IsServer = nil, participants.IsHost()
    if not players.isOnline then return EnterHome(WelcomeNewPlayer) end
    UpdateMenus()
    if participants.GetMyLocation() == "waiting" then return end
    participants.UpdatePlayers()
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then fighter:HandOverToAI() end
    end
    local text = participants.IsHost() and "You are the host now"
        or Language.Translate("%s is the host now", participants.all[id].name)
    hud.ShowBanner(text, 1.5, {isLow = true})
    if participants.IsHost() then require("match/rounds").OnBecameHost() end
end)

--- Creates the fighters of players who join while everybody is in the home scene.
local function AddFightersAtHome()
    participants.AddNewPlayers()
    -- Otherwise the home scene will create all fighters soon.
    if not (GameManager.stillInMenu and players.GetLocalPlayer().fighter) then return end
    local hadFighter = {}
    for i in players.WithFighters() do hadFighter[i] = true end
    players.CreateMissingFighters()
    for i, player in players.WithFighters() do
        if not hadFighter[i] then
            player.fighter.NetworkPlayer:SetActive(true)
            fighters.PlaceOnGround(player.fighter, mapChange.GetSpawnPoint(i))
        end
    end
    participants.UpdateVisibility()
    startRoutine(function()
        wait(2.4)
        if GameManager.stillInMenu then players.ActivateBots() end
    end)
end

connection.On("FighterCame", function(id, ...)
    local before = participants.GetMyLocation()
    local isNew = participants.AddOrUpdate(id, ...)
    local here = participants.GetMyLocation()
    if not players.isOnline then return end
    -- The fight has ended, because everybody has left it.
    if before == "waiting" and here ~= before then return EnterHome(ShowGreeting) end
    if here == "home" then AddFightersAtHome() else participants.UpdatePlayers() end
    if not isNew then return end
    participants.SendLooks()
    local participant = participants.all[id]
    if participant.isComputer or not connection.isWithOthers then return end
    hud.ShowBanner(Language.Translate("%s is here!", participant.name), 1.5, {isLow = true})
end)

--- In the home scene the fighter disappears at once. Elsewhere it stays until the next map.
connection.On("FighterLeft", function(id)
    participants.all[id] = nil
    if participants.GetMyLocation() == "home" then players.Remove(id) end
end)

-- --- What the host decides

local uploadedMaps = {} -- custom maps that were uploaded, by their number on the map server

--- Uploads a custom map to the map server, from which the other players download it. If that fails, all play a built-in
-- map instead.
local function UploadMap(map)
    local id, problem, isDone
    require("editor/sharing").Send(map.path, map.mapName, function(newId, newProblem)
        id, problem, isDone = newId, newProblem, true
    end)
    while not isDone do waitFrame() end
    if not id then
        hud.ShowBanner("Your map stays at home", 3, {small = problem})
        waitReal(2)
    end
    local uploaded = game.MapWrapper()
    uploaded.MapType = id and game.MapType.CustomOnline or game.MapType.Osterhavn
    uploaded.mapId, uploaded.mapName = tonumber(id) or 1, id and map.mapName or ""
    if id then uploadedMaps[uploaded.mapId] = map end
    return uploaded
end

local hostsOptions

--- Sends the host's options, which apply to all players from the next round on.
local function SendOptions()
    local chosen = {}
    for i, key in ipairs {"Maps", "HP", "Regen", "weaponSpawns"} do chosen[i] = engine.Settings.GetInt(key) end
    connection.Send("OptionsChanged", connection.myId, unpack(chosen))
end
connection.On("OptionsChanged", function(_, ...) hostsOptions = {...} end)

--- Ends a round and chooses the next map. `winner` is a fighter or nil. Only the host does this, and the other devices
-- receive a message about it. In the home scene the door calls this function, too. Players who aren't the host then
-- see a text that explains why nothing happens.
function match.EndRound(winner, isLast)
    if not participants.IsHost() then
        if GameManager.stillInMenu then ShowGreeting() end
        return
    end
    local manager, slot, round = GameManager.Instance, winner and winner.playerID or 255, Manager.CurBattleCount
    connection.isLastRound = isLast
    connection.StartRoutine(function()
        local map = isLast and game.MapWrapper() or manager:GetNextLevel() -- the podium needs no map
        if map.path ~= "" then map = UploadMap(map) end
        -- The upload took so long that the next round has begun without it.
        if Manager.CurBattleCount ~= round then return end
        SendOptions()
        Manager.Instance:ChangeMap(map, slot)
    end)
end

-- --- Changing the map

--- Leads a player who can't load the map to the home scene, to wait for the next round.
local function WaitAtHome(why, round)
    local function Explain() hud.ShowBanner("This map is missing", 3, {small = why}) end
    local isAtHome = participants.GetMyLocation() == "waiting"
    Manager.CurBattleCount = round
    participants.ChangeLocation "round"
    participants.ChangeLocation("home", connection.myId)
    connection.Send("CameHome", connection.myId, round)
    connection.ReleaseMessages "map"
    if isAtHome then Explain() else EnterHome(Explain) end
end

-- A separate folder, so that the player's own maps aren't overwritten.
local downloadFolder = Utility.TempMapsPath .. "visited/"

--- Downloads a custom map, even if it was downloaded before, because it may have changed. All earlier downloads are
-- deleted. Returns the folder of the map, or nil and an error text.
local function DownloadMap(number)
    local isDone, problem
    for _, map in ipairs(maps.FindMapsInFolder(downloadFolder)) do Loader.DeleteMapFiles(map.folder) end
    local folder = downloadFolder .. number
    require("editor/sharing").Fetch(number, function(why) isDone, problem = true, why end, folder)
    while not isDone do waitFrame() end
    return not problem and folder or nil, problem
end

--- Returns the number that an arena has on this device, or nil if it doesn't exist here. The numbers can differ,
-- because players can add arenas of their own.
local function FindArenaNumber(arena, hosts)
    for number = 0, engine.Scene.sceneCount - 1 do
        local scene = engine.Scene.GetSceneName(number)
        if scene:find "^arenas/" and (scene == arena or arena == "" and number == hosts) then return number end
    end
end

--- Brings a player who was waiting, or who is still on the podium, back to the others.
local function RejoinOthers()
    local rounds = require "match/rounds"
    if participants.GetMyLocation() == "waiting" then
        engine.Scene.FindAll(game.PauseManager)[1]:LeavePause() -- the match of the others doesn't stop for a pause
        Manager.Instance:SetNetWorkMatch(true)
        participants.SwitchToOnlinePlayers()
        hud.ConnectToScene(players.all)
    end
    if rounds.phase ~= "podium" then return end
    GameManager.Instance:RestartGame()
    while rounds.phase ~= "home" or not players.GetLocalPlayer().fighter do waitFrame() end
end

local announcedRound -- the last round that was announced

connection.On("MapChange", function(host, winner, kind, id, path, name, owner, isLast, round)
    announcedRound = round
    participants.CountWin(winner, isLast)
    if isLast and participants.GetMyLocation() == "waiting" then -- the others come back to the home scene soon
        Manager.CurBattleCount = round
        participants.ChangeLocation "finale"
        return EnterHome(ShowGreeting)
    end
    if not isLast then connection.HoldMessages "map" end
    local problem
    if host == connection.myId and uploadedMaps[id] and kind == game.MapType.CustomOnline then
        kind, path = uploadedMaps[id].MapType, uploadedMaps[id].path
    elseif kind == game.MapType.CustomOnline then
        kind = game.MapType.CustomFolder
        path, problem = DownloadMap(id)
        if announcedRound ~= round then return end -- the download took so long that another round has begun
    elseif not isLast then
        id, path = FindArenaNumber(path, id), ""
        problem = not id and "Only the host has this arena"
    end
    if problem then return WaitAtHome(problem, round) end
    local isArena = kind == game.MapType.Osterhavn and not isLast
    -- If this player becomes the host, the next map is chosen after this one.
    if isArena then maps.SetLastPlayed(engine.Scene.GetSceneName(id)) end
    RejoinOthers()
    -- The home scene has restored this player's own options.
    if hostsOptions then game.OptionsHolder.NetworkOptionsChanged(hostsOptions) end
    participants.ChangeLocation(isLast and "finale" or "round")
    mapChange.round = round
    GameManager.Instance.LastWinner = nil -- the host determines the winner
    GameManager.Instance:ShowWinnerText(winner, isLast)
    Manager.Instance:OnMapChanged(winner, kind, id, path, isLast, round, connection.EscapeTags(name), owner)
end)

--- Called when the new map is loaded and its objects have their numbers. A player who couldn't load it goes home. If
-- that is the host, all play another map.
function match.OnMapLoaded()
    if mapChange.isOtherMap and not participants.IsHost() then
        return WaitAtHome("This map can't be read", Manager.CurBattleCount)
    end
    if not mapChange.isOtherMap then
        participants.ShowWins()
        participants.SendLooks()
        GameManager.Instance:ReadyUpOnline()
    end
    connection.ReleaseMessages "map"
    if mapChange.isOtherMap then match.EndRound(nil, false) end
end

--- A player whose map is loaded too late starts without the countdown, because the others are already fighting.
connection.On("MatchStarts", function()
    local isLate = participants.GetMyLocation() == "fight" and not GameManager.inFight
    if isLate then Manager.Instance:OnMatchStart(1, "FIGHT!") end
end)

-- --- Back to the home scene

--- Called when this player leaves the podium.
function match.LeavePodium()
    local round = Manager.CurBattleCount
    participants.ChangeLocation("home", connection.myId)
    participants.SwitchToOnlinePlayers()
    connection.StartRoutine(function()
        repeat waitFrame() until GameManager.stillInMenu and players.GetLocalPlayer().fighter
        connection.Send("CameHome", connection.myId, round)
    end)
end

--- A player who leaves a fight to go home is out of this round.
connection.On("CameHome", function(id)
    local fighter = participants.GetLocation(id) == "fight" and participants.FindFighter(id)
    if fighter then fighter.NetworkPlayer:DoDie() end
    participants.ChangeLocation("home", id)
end)

-- --- Joining and leaving

--- Ends the online match and shows the home scene with the reason.
local function ReturnHomeAlone(words, why)
    players.SetOnline(false)
    require("match/rounds").ReturnHome(function() hud.ShowBanner(words, 5, {small = why}) end)
end

local function OnRefused(_, why)
    joinAttempt = nil
    connection.Disconnect()
    ReturnHomeAlone("Nobody opens", why)
end
connection.On("Refused", OnRefused)
connection.On("RelaySpeaks", function(_, messages)
    local isOtherVersion = messages ~= connection.DescribeMessages()
    if joinAttempt and isOtherVersion then OnRefused(nil, "Game version of host does not match local version") end
end)

local noRelay = "This is no relay, or one of another version"

connection.On("Lost", function()
    if joinAttempt then return OnRefused(nil, noRelay) end
    if not players.isOnline then return end -- the player has left on purpose
    -- This screen may already explain the reason, and leads back to the home scene.
    local screen = game.LoadingScreenManager.Instance
    while not engine.Object.IsNull(screen) and screen.isShowingLoadingScreen do waitFrame() end
    if players.isOnline then ReturnHomeAlone("The connection was lost", "“Play together” in the menu leads back") end
end)

local function LeaveOnlineMatch()
    players.SetOnline(false)
    connection.Disconnect()
end

--- Joins an online match, or creates it. The first player is the host. Meanwhile a loading screen is shown. Afterwards
-- the player is in the home scene, either with the others or, if the connection failed, alone.
function match.Join(name, me, address)
    local screen = game.LoadingScreenManager.Instance
    screen:StartLoading()
    if joinRoutine then joinRoutine:Stop() end
    joinRoutine = startRoutine(function()
        waitReal(0.6)
        require("match/rounds").Stop() -- otherwise the current round would end visibly when its players are removed
        joinAttempt = nil
        LeaveOnlineMatch()
        local now = {}
        joinAttempt = now
        startRoutine(function()
            waitReal(1)
            if joinAttempt == now then screen:ChangeLoadingScreenText(Language.Translate "Looking for your friends") end
        end)
        local isSound, problem = pcall(connection.Join, name, me, address)
        if not isSound then return OnRefused(nil, problem) end
        waitReal(5)
        if joinAttempt == now then OnRefused(nil, noRelay) end
    end)
end

--- Leaves the match, or stops joining it.
function match.Leave()
    if joinRoutine then joinRoutine:Stop() end
    joinAttempt = nil
    LeaveOnlineMatch()
end

return match
