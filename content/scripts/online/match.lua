-- An evening online. Everybody plays on their own device, and the relay leads them from place to place: home, round after
-- round, and the podium. The host drives the computer's fighters and everything that belongs to nobody. `people.lua` knows
-- who is where, `news.lua` what others do there, and `link.lua` carries what they tell each other.

local chat = require "online/chat"
local fighters = require "match/fighters"
local hud = require "match/hud"
local link = require "online/link"
local maps = require "match/maps"
local people = require "online/people"
local players = require "match/players"
local travel = require "match/travel"
require "online/news"
local Manager, GameManager = game.MultiplayerManager, game.GameManager
local Utility, Loader = game.LevelEditor.Utility, game.LevelEditor.WorkshopMapsLoader
local match = {}
local wanted = 3 -- fighters, when there are fewer people
local knocking -- until the relay has let us in
local joining -- the way in, a routine

-- --- At home

local function Greet()
    if people.WhereAmI() == "fight" then return end -- all have just set out
    if people.WhereAmI() == "waiting" then
        return hud.Shout("A fight is on", 3, {small = "You are in the next one"})
    end
    local small = people.IsHost() and "The door begins the match" or
        people.WhereIs(link.host) == "podium" and "The others still stand on the podium" or "The host opens the door"
    hud.Shout("Hello, " .. math.max(#players.all, wanted) .. " fighters", 2, {small = small}) -- the computer's may be on the way
end

--- Among the others; or with computer opponents of one's own, until those have fought.
local function Enter(greet)
    if people.WhereAmI() == "waiting" then
        players.PlayOnline(true)
        for i = 1, wanted do players.all[i] = i == 1 and players.Me() or {name = players.TakeBotName()} end
    else
        people.Meet()
        local missing = people.IsHost() and wanted - #players.all or 0
        for _ = 1, missing do link.Say("AddFighter", link.me, players.TakeBotName()) end
    end
    require("match/rounds").Restart(function()
        people.TellLooks()
        greet()
    end)
end

--- The first word for who comes. Two on one sofa may wonder.
local function WelcomeUs()
    Greet()
    if not players.HaveCompany() then return end
    waitReal(2.5)
    hud.Shout("One player for each device", 4, {small = "The others here wait at home"})
end

link.On("Welcome", function(_, _, round) Manager.CurBattleCount = round end)

--- Only the host chooses maps and weapons.
local function LockMenus()
    for _, name in ipairs {"Maps", "Weapons"} do
        local button = engine.Scene.Find("Menus"):Find("options/content/buttons/" .. name)
        button:GetComponent(engine.Button).interactable = people.IsHost()
    end
end

--- For each new scene.
function match.Attach()
    chat.Attach()
    LockMenus()
end

--- The last word of the relay's welcome, and later what one hears when the host has gone.
link.On("HostIs", function(id)
    knocking, Manager.IsServer = nil, people.IsHost()
    if not players.isOnline then return Enter(WelcomeUs) end
    LockMenus()
    if people.WhereAmI() == "waiting" then return end
    people.Refresh()
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then fighter:HandOverToAI() end
    end
    hud.Shout(people.IsHost() and "You are the host now" or Language.Say("%s is the host now", people.all[id].name), 1.5, {isLow = true})
    if people.IsHost() then require("match/rounds").BecomeHost() end
end)

--- Who comes while all are at home is there at once.
local function LetIn()
    people.TakeIn()
    if not (GameManager.stillInMenu and players.Me().fighter) then return end -- home makes everybody soon
    local were = {}
    for i in players.Present() do were[i] = true end
    players.Gather()
    for i, player in players.Present() do
        if not were[i] then
            player.fighter.NetworkPlayer:SetActive(true)
            fighters.Move(player.fighter, travel.SpawnOf(i))
        end
    end
    people.Show()
    startRoutine(function()
        wait(2.4)
        if GameManager.stillInMenu then players.WakeBots() end
    end)
end

link.On("FighterCame", function(id, ...)
    local before = people.WhereAmI()
    local isNew = people.Note(id, ...)
    local here = people.WhereAmI()
    if not players.isOnline then return end
    if before == "waiting" and here ~= before then return Enter(Greet) end -- nobody is left in the fight
    if here == "home" then LetIn() else people.Refresh() end
    if not isNew then return end
    people.TellLooks()
    local one = people.all[id]
    if not one.isComputer and link.isHere then hud.Shout(Language.Say("%s is here!", one.name), 1.5, {isLow = true}) end
end)

--- Gives way to somebody, who elsewhere comes with the next map.
link.On("FighterLeft", function(id)
    people.all[id] = nil
    if people.WhereAmI() == "home" then players.Remove(id) end
end)

-- --- The host leads on

local sent = {} -- by number in the store: maps that were built here

--- A map that was built here goes to the map store, where the others fetch it. Without the store another one is played.
local function Share(map)
    local number, why, isDone
    require("editor/sharing").Send(map.path, map.mapName, function(given, problem) number, why, isDone = given, problem, true end)
    while not isDone do waitFrame() end
    if not number then
        hud.Shout("Your map stays at home", 3, {small = why})
        waitReal(2)
    end
    local shared = game.MapWrapper()
    shared.MapType = number and game.MapType.CustomOnline or game.MapType.Osterhavn
    shared.mapId, shared.mapName = tonumber(number) or 1, number and map.mapName or ""
    if number then sent[shared.mapId] = map end
    return shared
end

local hostsOptions

--- All fight by the host's options, from the next round on.
local function TellOptions()
    local chosen = {}
    for i, key in ipairs {"Maps", "HP", "Regen", "weaponSpawns"} do chosen[i] = engine.Settings.GetInt(key) end
    link.Say("OptionsChanged", link.me, unpack(chosen))
end
link.On("OptionsChanged", function(_, ...) hostsOptions = {...} end)

--- The host has seen who won; the others hear it from there. At home, the door asks for it: who isn't the host reads why
-- nothing happens.
function match.End(winner, isLast)
    if not people.IsHost() then
        if GameManager.stillInMenu then Greet() end
        return
    end
    local manager, slot, round = GameManager.Instance, winner and winner.playerID or 255, Manager.CurBattleCount
    link.isLast = isLast
    link.Start(function()
        local map = isLast and game.MapWrapper() or manager:GetNextLevel() -- the podium needs none
        if map.path ~= "" then map = Share(map) end
        if Manager.CurBattleCount ~= round then return end -- the store was so slow that the others have gone on
        TellOptions()
        Manager.Instance:ChangeMap(map, slot)
    end)
end

-- --- From map to map

--- Whoever can't have the map waits at home for the next one.
local function SitOut(why, round)
    local function Explain() hud.Shout("This map is missing", 3, {small = why}) end
    local isAtHome = people.WhereAmI() == "waiting"
    Manager.CurBattleCount = round
    people.Go "round"
    people.Go("home", link.me)
    link.Say("CameHome", link.me, round)
    link.GoOn "map"
    if isAtHome then Explain() else Enter(Explain) end
end

local visited = Utility.TempMapsPath .. "visited/" -- beside what the player was just building

--- Anew each time: its builder may have changed it. It is none of the player's own maps, and makes room for the next one.
-- Returns its folder, or nothing and what went wrong.
local function Fetch(number)
    local isDone, problem
    for _, map in ipairs(maps.FindFolders(visited)) do Loader.DeleteMapFiles(map.folder) end
    local folder = visited .. number
    require("editor/sharing").Fetch(number, function(why) isDone, problem = true, why end, folder)
    while not isDone do waitFrame() end
    return not problem and folder or nil, problem
end

--- The number here of an arena that the host names: friends may have others, and then they are counted otherwise.
local function NumberOf(arena, hosts)
    for number = 0, engine.Scene.sceneCount - 1 do
        local scene = engine.Scene.GetSceneName(number)
        if scene:find "^arenas/" and (scene == arena or arena == "" and number == hosts) then return number end
    end
end

--- Whoever waited is among the others from now on, and who still stands on the podium begins anew with them.
local function Join()
    local rounds = require "match/rounds"
    if people.WhereAmI() == "waiting" then
        engine.Scene.FindAll(game.PauseManager)[1]:LeavePause() -- one's company at home stands still in it, the others don't
        Manager.Instance:SetNetWorkMatch(true)
        people.Meet()
        hud.Open(players.all)
    end
    if rounds.phase ~= "podium" then return end
    GameManager.Instance:RestartGame()
    while rounds.phase ~= "home" or not players.Me().fighter do waitFrame() end
end

local announced -- the last round

link.On("MapChange", function(host, winner, kind, id, path, name, owner, isLast, round)
    announced = round
    people.CountWin(winner, isLast)
    if isLast and people.WhereAmI() == "waiting" then -- the others come home soon
        Manager.CurBattleCount = round
        people.Go "finale"
        return Enter(Greet)
    end
    if not isLast then link.Hold "map" end
    local problem
    if host == link.me and sent[id] and kind == game.MapType.CustomOnline then
        kind, path = sent[id].MapType, sent[id].path
    elseif kind == game.MapType.CustomOnline then
        kind = game.MapType.CustomFolder
        path, problem = Fetch(id)
        if announced ~= round then return end -- it took so long that the others have gone on
    elseif not isLast then
        id, path = NumberOf(path, id), ""
        problem = not id and "Only the host has this arena"
    end
    if problem then return SitOut(problem, round) end
    local isArena = kind == game.MapType.Osterhavn and not isLast
    if isArena then maps.HadItsTurn(engine.Scene.GetSceneName(id)) end -- whoever is host next goes on from there
    Join()
    if hostsOptions then game.OptionsHolder.NetworkOptionsChanged(hostsOptions) end -- home has brought back one's own
    people.Go(isLast and "finale" or "round")
    travel.round = round
    GameManager.Instance.LastWinner = nil -- the host has seen who won, if anybody did
    GameManager.Instance:ShowWinnerText(winner, isLast)
    Manager.Instance:OnMapChanged(winner, kind, id, path, isLast, round, link.AsTyped(name), owner)
end)

--- On the next map, where everything has its number now. If it couldn't be built here, the others fight elsewhere: only
-- the host can call them away from there.
function match.Arrive()
    if travel.isAstray and not people.IsHost() then return SitOut("This map can't be read", Manager.CurBattleCount) end
    if not travel.isAstray then
        people.ShowWins()
        people.TellLooks()
        GameManager.Instance:ReadyUpOnline()
    end
    link.GoOn "map"
    if travel.isAstray then match.End(nil, false) end
end

--- Who arrives too late begins alone: the others fight already.
link.On("MatchStarts", function()
    if people.WhereAmI() == "fight" and not GameManager.inFight then Manager.Instance:OnMatchStart(1, "FIGHT!") end
end)

-- --- Home again

--- From the podium.
function match.GoHome()
    local round = Manager.CurBattleCount
    people.Go("home", link.me)
    people.Meet()
    link.Start(function()
        repeat waitFrame() until GameManager.stillInMenu and players.Me().fighter
        link.Say("CameHome", link.me, round)
    end)
end

--- Who goes home in a fight is out.
link.On("CameHome", function(id)
    local fighter = people.WhereIs(id) == "fight" and people.FighterOf(id)
    if fighter then fighter.NetworkPlayer:DoDie() end
    people.Go("home", id)
end)

-- --- Coming and going

local function ComeHome(words, why)
    players.PlayOnline(false)
    require("match/rounds").Restart(function() hud.Shout(words, 5, {small = why}) end)
end

local function BeRefused(_, why)
    knocking = nil
    link.Leave()
    ComeHome("Nobody opens", why)
end
link.On("Refused", BeRefused)
link.On("RelaySpeaks", function(_, messages)
    if knocking and messages ~= link.Describe() then BeRefused(nil, "Game version of host does not match local version") end
end)

local noRelay = "This is no relay, or one of another version"

link.On("Lost", function()
    if knocking then return BeRefused(nil, noRelay) end
    if not players.isOnline then return end -- on purpose
    local screen = game.LoadingScreenManager.Instance -- who is sent home reads there why, and is led there by it
    while not engine.Object.IsNull(screen) and screen.isShowingLoadingScreen do waitFrame() end
    if players.isOnline then ComeHome("The connection was lost", "“Play together” in the menu leads back") end
end)

local function GoAway()
    players.PlayOnline(false)
    link.Leave()
end

--- Whoever comes first is the host. The screen closes meanwhile, and opens at home: among the others, or alone when nobody
-- lets one in.
function match.Join(name, me, address)
    local screen = game.LoadingScreenManager.Instance
    screen:StartLoading()
    if joining then joining:Stop() end
    joining = startRoutine(function()
        waitReal(0.6)
        require("match/rounds").Stop() -- or one would hear how the round ends without people
        knocking = nil
        GoAway()
        local now = {}
        knocking = now
        startRoutine(function()
            waitReal(1)
            if knocking == now then screen:ChangeLoadingScreenText(Language.Say "Looking for your friends") end
        end)
        local isSound, problem = pcall(link.Join, name, me, address)
        if not isSound then return BeRefused(nil, problem) end
        waitReal(5)
        if knocking == now then BeRefused(nil, noRelay) end
    end)
end

--- Also before anybody has opened.
function match.Leave()
    if joining then joining:Stop() end
    knocking = nil
    GoAway()
end

return match
