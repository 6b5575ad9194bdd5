-- An online match: who takes part, and what happens to them. Everybody plays on their own device, the host drives the
-- computer's fighters and everything that belongs to nobody, and `link.lua` carries what they tell each other.

local bots = require "match/bots"
local fighters = require "match/fighters"
local hearts = require "match/hearts"
local hud = require "match/hud"
local link = require "online/link"
local players = require "match/players"
local travel = require "match/travel"
local wardrobe = require "match/wardrobe"
local weapons = require "match/weapons"
local Manager, GameManager = game.MultiplayerManager, game.GameManager
local match = {}
local wanted = 3 -- fighters, when there are fewer people
local deadly = 666.666015625 -- between devices, this much damage means death
local knocking -- until the relay has let us in
local isWaiting = false -- at home, while the others fight
local isCatchingUp = false -- in the first round after that

local function IsHost() return link.host == link.me end

--- The fighter of that id. One that was made in this very frame doesn't listen, nor does one that isn't to be seen here.
local function Find(id)
    local fighter = Manager.Instance:GetPlayerController(id)
    return fighter and fighter.NetworkPlayer.hasStarted and fighter.object.activeInHierarchy and fighter
end

-- --- Who takes part

--- The computer's fighters are driven by the host, whoever that is now.
local function TakeOver(player)
    player.isRemote = player.id ~= link.me and not (player.isComputer and IsHost())
    local fighter = player.fighter
    if not fighter or player.isRemote or fighter.HasControl then return end
    fighter.HasControl = true
    fighter.NetworkPlayer:TakeLocalControl()
    if players.areFree then bots.Wake(fighter) end
end

--- Everybody tells what their own fighter wears, whose flag it has, and how many rounds it has won; the host also of the
--- computer's fighters.
local function TellLooks()
    for _, player in ipairs(players.all) do
        if player.id and player.fighter and not player.isRemote then
            local nation = player.id == link.me and players.Nation() or ""
            local wins = players.WinsOf(player.fighter)
            link.Say("LooksShown", player.id, ("%s %s+%d"):format(wardrobe.Clothes(player.fighter), nation, wins))
        end
    end
end

--- Who comes while all are at home is there at once; later, the next map brings them.
local function LetIn(player, place)
    local isOpen = GameManager.stillInMenu and link.isHere and players.Me().fighter -- before that, home makes everybody
    if player.fighter or not isOpen then return end
    players.Gather()
    player.fighter.NetworkPlayer:SetActive(true)
    if not player.isRemote then TellLooks() end
    fighters.Move(player.fighter, travel.SpawnOf(place))
    startRoutine(function()
        wait(2.4)
        if GameManager.stillInMenu then players.WakeBots() end
    end)
end

local function Add(id)
    local came = link.fighters[id]
    local place = came.place + 1
    local player = players.all[place]
    if not player or player.id ~= id then
        player = {id = id}
        if id == link.me then player = players.Me() player.id = id end
        players.Put(place, player)
    end
    player.isComputer = came.isComputer
    if id ~= link.me then player.name, player.nation, player.clothes = came.name, came.nation, came.clothes end
    TakeOver(player)
    LetIn(player, place)
end

local function Fill()
    if not IsHost() then return end
    for _ = #players.all + 1, wanted do link.Say("AddFighter", link.me, players.TakeBotName()) end
end

local function Greet()
    if isWaiting then return hud.Shout("A fight is on", 3, {small = "You are in the next one"}) end
    hud.Shout("Hello, " .. #players.all .. (#players.all == 1 and " fighter" or " fighters"), 1.5,
              {small = IsHost() and "The door begins the match" or "The host opens the door"})
end

local isApart, atHome = false, {} -- after the podium, which everybody leaves when they like; who has done so, by id

--- Of the others one sees those who are where one is, and the computer's fighters where the host is.
local function ShowWhoIsHere()
    if not isApart then return end
    for _, player in players.Present() do
        local id = player.isComputer and link.host or player.id
        player.fighter.object:SetActive(id == link.me or GameManager.stillInMenu == (atHome[id] or false))
    end
end

--- For who leaves the podium.
function match.GoHome()
    startRoutine(function()
        repeat waitFrame() until GameManager.stillInMenu and players.Me().fighter
        ShowWhoIsHere()
        TellLooks()
    end)
end

--- Who came late hears on the first map what the others have won before. Later everybody counts by themselves.
local function LearnWins(fighter, wins)
    if not isCatchingUp or not fighter then return end
    fighter:GetComponent(game.CharacterStats).wins = tonumber(wins) or 0
    engine.Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
end

link.On("LooksShown", function(id, looks)
    local came, wins = link.fighters[id], nil
    if not came then return end
    came.clothes, came.nation, wins = looks:match "^([%d ]*)([^+]*)%+?(%d?%d?)"
    if not players.isOnline or isWaiting then return end
    Add(id)
    local _, player = players.Find(Manager.Instance:GetPlayerController(id))
    if player and player.isRemote then
        wardrobe.PutOn(player.fighter, came.clothes)
        LearnWins(player.fighter, wins)
    end
    atHome[id] = isApart
    ShowWhoIsHere()
    Manager.Instance:UpdateClient()
end)

--- Others see at once what somebody has put on.
local save = wardrobe.Save
function wardrobe.Save(fighter)
    save(fighter)
    TellLooks()
end

--- The people of this match instead of those who sit here.
local function Meet()
    isWaiting, link.isHere = false, true
    players.PlayOnline(true)
    for id in pairs(link.fighters) do Add(id) end
end

--- Who comes in the middle of a fight would find nobody at home, and has computer opponents of their own there until the
-- next map.
local function Wait()
    isWaiting = true
    players.PlayOnline(true)
    for i = 1, wanted do players.all[i] = i == 1 and players.Me() or {name = players.TakeBotName()} end
end

--- Back home.
local function Enter()
    knocking = nil
    if link.isHere or IsHost() then Meet() else Wait() end
    require("match/rounds").Restart()
    Fill()
    startRoutine(function()
        waitReal(0.5)
        ShowWhoIsHere()
        TellLooks()
        Greet()
    end)
end

link.On("Welcome", function(_, _, round, areHome) Manager.CurBattleCount, link.isHere, isApart = round, areHome, false end)
link.On("HostIs", function(id)
    Manager.IsServer = IsHost()
    if not players.isOnline or isWaiting and IsHost() then return Enter() end
    if isWaiting then return end
    ShowWhoIsHere()
    for _, player in ipairs(players.all) do TakeOver(player) end
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then fighter:DriveByComputer() end
    end
    hud.Shout(IsHost() and "You are the host now" or Language.Say("%s is the host now", link.fighters[id].name), 1.5, {isLow = true})
end)
link.On("FighterCame", function(id, _, isComputer)
    if not players.isOnline or isWaiting then return end
    Add(id)
    Manager.Instance:UpdateClient()
    if isComputer or id == link.me then return end
    hud.Shout(Language.Say("%s is here!", link.fighters[id].name), 1.5, {isLow = true})
    if not isApart or GameManager.stillInMenu then TellLooks() end
end)
link.On("FighterLeft", function(id)
    if players.isOnline then players.Remove(id) end
end)

local function ComeHome(words, why)
    players.PlayOnline(false)
    require("match/rounds").Restart()
    waitReal(0.5) -- until there is a place to read it
    hud.Shout(words, 5, {small = why})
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
    link.isHere, isWaiting = false, false
    if knocking then return BeRefused(nil, noRelay) end
    if not players.isOnline then return end -- on purpose
    local screen = game.LoadingScreenManager.Instance -- who is sent home reads there why, and is led there by it
    while not engine.Object.IsNull(screen) and screen.isShowingLoadingScreen do waitFrame() end
    if players.isOnline then ComeHome("The connection was lost", "“Play together” in the menu leads back") end
end)

-- --- From round to round

local sent = {} -- by number in the store: maps that were built here

--- A map that was built here goes to the map store, where the others fetch it. Without the store another one is played.
local function Share(map)
    local number, isDone
    require("editor/sharing").Send(map.path, map.mapName, function(given) number, isDone = given, true end)
    while not isDone do waitFrame() end
    local shared = game.MapWrapper()
    shared.MapType = number and game.MapType.CustomOnline or game.MapType.Osterhavn
    shared.mapId, shared.mapName = tonumber(number) or 1, number and map.mapName or ""
    if number then sent[shared.mapId] = map end
    return shared
end

local optionKeys = {"Maps", "HP", "Regen", "weaponSpawns"}

--- All fight by the host's rules. Whoever came since the last round hears them, too.
local function TellOptions()
    local chosen = {}
    for i, key in ipairs(optionKeys) do chosen[i] = engine.Settings.GetInt(key) end
    link.Say("OptionsChanged", link.me, unpack(chosen))
end
link.On("OptionsChanged", function(_, ...) game.OptionsHolder.NetworkOptionsChanged({...}) end)

--- The host has seen who won; the others hear it from there. At home, the door asks for it: who isn't the host reads why
-- nothing happens.
function match.End(winner, isLast)
    if not IsHost() then
        if GameManager.stillInMenu then Greet() end
        return
    end
    local manager, slot, round = GameManager.Instance, winner and winner.playerID or 255, Manager.CurBattleCount
    link.isLast = isLast
    startRoutine(function()
        local map = isLast and game.MapWrapper() or manager:GetNextLevel() -- the podium needs none
        if map.path ~= "" then map = Share(map) end
        if Manager.CurBattleCount ~= round then return end -- the store was so slow that the others have gone on
        TellOptions()
        Manager.Instance:ChangeMap(map, slot)
    end)
end

--- Anew each time: its builder may have changed it. Returns what went wrong, if anything.
local function Fetch(number)
    local isDone, problem
    require("editor/sharing").Fetch(number, function(why) isDone, problem = true, why end)
    while not isDone do waitFrame() end
    return problem
end

local isSittingOut = false

local function CountWin(winner)
    local best = Manager.Instance.PlayerControllers[winner + 1]
    local stats = best and best:GetComponent(game.CharacterStats)
    if stats then stats.wins = stats.wins + 1 end
end

--- Whoever can't have the map waits for the next one, and the others don't wait for him.
local function SitOut(why, round)
    hud.Shout("This map is missing", 3, {small = why})
    link.isHere, isSittingOut, Manager.CurBattleCount = false, true, round
    Manager.Instance:ReadyUp()
    if isWaiting then return end
    players.Me().fighter.NetworkPlayer:SetActive(false)
    for _, player in players.Present() do
        if player ~= players.Me() then player.fighter.object:SetActive(false) end -- is over there
    end
end

--- The number here of an arena that the host names: friends may have others, and then they are counted otherwise.
local function NumberOf(arena, hosts)
    for number = 0, engine.Scene.sceneCount - 1 do
        local scene = engine.Scene.GetSceneName(number)
        if scene:find "^arenas/" and (scene == arena or arena == "" and number == hosts) then return number end
    end
end

--- Who still stands on the podium when the host opens the door begins anew with the others; who waited is among them.
local function Join()
    local rounds = require "match/rounds"
    if isWaiting then
        Manager.Instance:SetNetWorkMatch(true)
        Meet()
        hud.Open(players.all)
    end
    if rounds.phase ~= "podium" then return end
    GameManager.Instance:RestartGame()
    while rounds.phase ~= "home" or not players.Me().fighter do waitFrame() end
end

local newest -- the round that was announced last
local journey -- by its round

--- What happens on the next map waits until one is there, but not for ever.
local function Travel(round)
    journey = "round " .. round
    link.Hold(journey)
    local began = journey
    startRoutine(function()
        waitReal(12)
        link.GoOn(began)
    end)
end

--- On the next map, where everything has its number now. If it couldn't be built here, the others fight elsewhere: only
--- the host can call them away from there.
function match.Arrive()
    if not travel.isAstray then
        TellLooks()
        GameManager.Instance:ArriveOnline()
    elseif not IsHost() then
        SitOut("This map can't be read", Manager.CurBattleCount)
    end
    link.GoOn(journey)
    if travel.isAstray and IsHost() then match.End(nil, false) end
end

link.On("MapChange", function(host, winner, kind, id, path, name, owner, isLast, round)
    newest = round
    isApart, atHome = isLast, {}
    if isLast and isWaiting then -- the others come home soon
        link.isHere, Manager.CurBattleCount = true, round
        return Enter()
    end
    if not isLast then Travel(round) end
    local problem
    if host == link.me and sent[id] and kind == game.MapType.CustomOnline then
        kind, path = sent[id].MapType, sent[id].path
    elseif kind == game.MapType.CustomOnline then
        problem = Fetch(id)
        if round ~= newest then return CountWin(winner) end -- it took so long that the others have gone on
    elseif not isLast then
        id, path = NumberOf(path, id), ""
        problem = not id and "Only the host has this arena"
    end
    if problem then
        link.GoOn(journey)
        CountWin(winner)
        return SitOut(problem, round)
    end
    isCatchingUp = isWaiting
    Join()
    link.isHere, isSittingOut = true, false
    travel.round = round
    GameManager.Instance.LastWinner = nil -- the host has seen who won, if anybody did
    GameManager.Instance:ShowWinnerText(winner, isLast)
    Manager.Instance:OnMapChanged(winner, kind, id, path, isLast, round, link.AsTyped(name), owner)
end)
link.On("MatchStarts", function()
    if link.isHere then return Manager.Instance:OnMatchStart(1, "FIGHT!") end
    if not isSittingOut then return end
    waitReal(2) -- the others may still be on their way
    local me = link.me -- the fighter whom they brought along is out
    link.Say("UnitWasDamaged", me, me, me, deadly, 0, 0, 0, 0, Manager.CurBattleCount)
end)

-- --- What happens to fighters. Who isn't here yet, or on the way to the next map, doesn't care.

--- Copies of fighters slide to where they were seen. Beyond so many units they jump.
function CSCallback:GetNetPlayerForceSetPosDistance() return 20, 0.02, false end

--- Calls that operation on the network half of a fighter: the one whom the message is about, or whom it names first.
local function Tell(name, operation, isNamed)
    link.On(name, function(about, ...)
        local fighter = link.isHere and players.areFree and Find(isNamed and ... or about)
        if not fighter then return end
        fighter.NetworkPlayer[operation](fighter.NetworkPlayer, select(isNamed and 2 or 1, ...))
    end)
end
Tell("SendPlayerFightingState", "SyncClientState")
Tell("SendProjectilePackage", "SyncProjectilePackage")
Tell("SendAddedForce", "SyncAddedForce", true)
Tell("SendAddedLavaForce", "SyncAddedLavaForce", true)
Tell("SendAddedForceAndPlayBlock", "SyncAddedForceAndPlayBlock", true)

--- How a weapon leaves the hand: 0 = thrown, 1 = let go when it is used up, 2 = thrown empty, which only scripts know.
local askToThrow = cly2svo.RequestingWeaponThrow
function cly2svo:RequestingWeaponThrow(id, how, ...)
    local isEmpty = how == 0 and Find(id).fighting.bulletsLeft <= 1
    askToThrow(self, id, isEmpty and 2 or how, ...)
end
link.On("ThrowWeapon", function(id, how, ...)
    local fighter = link.isHere and players.areFree and Find(id)
    if not fighter then return end
    fighter.NetworkPlayer:SyncClientWeaponThrow(how, ...)
    if how == 2 then weapons.Waste(fighter) end
end)

--- Between two maps everybody gets their strength back. Of a blow on the way out, others would hear only after that.
local tellHarm = cly2svo.UnitWasDamaged
function cly2svo:UnitWasDamaged(...)
    if not link.IsOnHold() then tellHarm(self, ...) end
end

--- The last blow is told by whoever struck it. Of an abyss the victim tells, and that drops no hearts.
link.On("UnitWasDamaged", function(teller, from, to, damage, ...)
    local fighter = link.isHere and Find(to)
    if not fighter then return end
    if damage == deadly and teller == from then hearts.Drop(from, to) end
    fighter.NetworkPlayer:SyncClienthealth(from, to, damage, ...)
end)
link.On("FallOut", function(id, ...)
    local fighter = link.isHere and Find(id)
    if fighter then fighter.NetworkPlayer:SyncClientFallOut(id, ...) end
end)
link.On("Die", function(id, killer)
    local fighter = link.isHere and Find(id)
    if not fighter then return end
    fighter.damager = killer ~= id and Find(killer) or nil
    fighter.NetworkPlayer:DoDie()
end)

-- --- What happens to things

local function TellManager(name, operation)
    link.On(name, function(_, ...)
        if link.isHere then Manager.Instance[operation](Manager.Instance, ...) end
    end)
end
TellManager("WeaponPickUp", "OnWeaponWasPickedUp")
TellManager("ClientRequestingWeaponPickUp", "OnPlayerRequestingWeaponPickUp")
TellManager("WeaponSpawned", "OnWeaponSpawned")
TellManager("WeaponDropped", "OnWeaponDropped")
TellManager("ObjectSpawned", "OnObjectSpawned")
TellManager("GroundWeapoinInit", "OnGroundWeaponsInit")
TellManager("ObjectUpdate", "SyncObjectUpdate")
TellManager("SnakeUpdate", "SyncSnakeUpdate")
TellManager("SyncalbeOjbAddedForce", "SyncalbeOjbAddedForce")
TellManager("MapInfoSync", "OnMapDataRecieved")
link.On("RequestingWeaponThrow", function(id, justDrop, index, y, z, turnY, turnZ, aimY, aimZ)
    Manager.Instance:OnPlayerThrowWeapon(justDrop, index, y, z, turnY, turnZ, aimY, aimZ, id)
end)
link.On("ObjectDestructionCollision", function(_, kind, y, z, forceX, forceY, forceZ, multiplier)
    if link.isHere then Manager.Instance:OnDestructionCollision(kind, y, z, forceX, forceY, forceZ, multiplier, false) end
end)
link.On("ObjectHello", function(_, number, step)
    local thing = Manager.Instance:GetSyncableObject(number)
    if thing then thing:SyncObjectHelloPakage(step) end
end)

-- --- Coming and going

--- Whoever comes first is the host. The screen has closed before the game stands still to connect, and opens at home:
-- among the others, or alone when nobody lets one in.
function match.Join(name, me, address)
    game.LoadingScreenManager.Instance:StartLoading()
    startRoutine(function()
        waitReal(0.6)
        if players.isOnline then match.Leave() end
        local now = {}
        knocking = now
        local isSound, problem = pcall(link.Join, name, me, address)
        if not isSound then return BeRefused(nil, problem) end
        waitReal(5)
        if knocking == now then BeRefused(nil, noRelay) end
    end)
end
function match.Leave()
    players.PlayOnline(false)
    link.Leave()
end

return match
