-- Who plays: people on this device, the computer's fighters, and in online matches people on other devices.

local bots = require "match/bots"
local fighters = require "match/fighters"
local hud = require "match/hud"
local touch = require "match/touch"
local CharacterActions = game.CharacterActions

CSharpCallLuaManager = CSharpCallLuaManager or {}
local answers = CSharpCallLuaManager

local botNames = {"Noodle", "Wobbles", "Sir Flop", "Jelly", "Bonk", "Twiglet"}
-- Whoever sits here alone is spoken to as "you", whatever others call themselves
local first = {name = "You", isYou = true, actions = CharacterActions.CreateWithAnyBindings(), isUnplugged = false}
local atHome = {first} -- who sits here, and the computer's fighters
local players = {
    all = atHome,
    areFree = false, -- to move
    isOnline = false, -- some play on other devices
}

--- One of those that weren't heard for longest; three opponents never share one.
function players.TakeBotName()
    local name = table.remove(botNames, engine.Random.Whole(1, #botNames / 2 + 1))
    botNames[#botNames + 1] = name
    return name
end

-- --- Their fighters

function players.Find(fighter)
    for i, player in ipairs(players.all) do
        if fighter and player.fighter == fighter then return i, player end
    end
end

--- Place and player of those who are here. Who comes while the others travel waits for the next map.
function players.Present()
    local i = 0
    return function()
        repeat i = i + 1 until not players.all[i] or players.all[i].fighter
        if players.all[i] then return i, players.all[i] end
    end
end

--- Here or on another device, and not the computer. Whoever has `actions` plays here.
function players.IsPerson(player) return player.actions ~= nil or player.isRemote and not player.isComputer or false end

--- The computer's, and driven by this device.
function players.IsBot(player) return not player.actions and not player.isRemote end

--- Whoever is known to the lobby shows a flag at home and in fights.
function players.Nation()
    local lobby = game.SDKManager.Instance
    return lobby and lobby:UmboUserNation() or ""
end

--- The names of people stand over their heads.
local function ShowNames()
    for _, player in players.Present() do
        player.fighter.player_name = players.IsPerson(player) and hud.NameOf(player) or ""
        player.fighter.nation = player == first and players.Nation() or player.nation or ""
    end
end

--- Who fights.
function answers:GetAllPlayerList()
    ShowNames()
    local all = {}
    for _, player in players.Present() do all[#all + 1] = player.fighter end
    return all
end

local listeners = {}

--- `hear` gets each player who goes, while there still is a fighter: by the view button, with an empty battery, into another
-- match or the editor. What belongs to somebody, such as a panel, closes then. With `panel` it ends when that is gone: the
-- next match has another one.
function players.WhenGone(hear, panel) listeners[#listeners + 1] = {hear = hear, panel = panel} end

function players.TellGone(player)
    for i = #listeners, 1, -1 do
        if listeners[i].panel and engine.Object.IsNull(listeners[i].panel) then table.remove(listeners, i) end
    end
    for _, listener in ipairs(listeners) do startRoutine(listener.hear, player) end -- an error ends only that one
end

--- Rounds won in this match.
function players.WinsOf(fighter) return fighter and fighter:GetComponent(game.CharacterStats).wins or 0 end

--- By how many rounds the best of the people is ahead of the best computer opponent.
function players.Lead()
    local people, bots = 0, 0
    for _, player in ipairs(players.all) do
        local wins = players.WinsOf(player.fighter)
        if players.IsPerson(player) then people = math.max(people, wins) else bots = math.max(bots, wins) end
    end
    return people - bots
end

local function RemoveFighter(player)
    if not player.fighter then return end
    players.TellGone(player)
    fighters.LetGo(player.fighter) -- of others, too
    game.GameManager.Instance:RemovePlayer(player.fighter)
    game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
    engine.Scene.Destroy(player.fighter.object)
    player.fighter = nil
end

local areAwake = false -- the computer's fighters, all or none

function players.RemoveFighters()
    areAwake = false
    for _, player in ipairs(players.all) do
        RemoveFighter(player)
        player.wasPersons, player.diedAt = nil, nil
    end
end

local function Create(player, i, place)
    player.fighter = fighters.Create(i - 1, place, player.actions, player)
end

--- Whoever has no fighter yet gets one, at first high above everybody.
function players.Gather()
    for i, player in ipairs(players.all) do
        if not player.fighter then Create(player, i, engine.Vector3(0, 11, 3 - 2 * i)) end
    end
end

--- Everybody lives again, or only this one. Online, one sees only those who are here.
function players.Revive(fighter)
    local manager = game.GameManager.Instance
    if fighter then manager:Revive(fighter) else manager:ReviveAllPlayers(true) end
    if players.isOnline then require("online/people").Show() end
end

local function ForBots(act)
    for _, player in ipairs(players.all) do
        if player.fighter and players.IsBot(player) then act(player.fighter) end
    end
end

function players.WakeBots()
    areAwake = true
    ForBots(bots.Wake)
end

function players.RestBots()
    areAwake = false
    ForBots(fighters.Rest)
end

--- Whoever the computer takes over, or who gets up again, does as its others do.
function players.WakeLikeOthers(player)
    if areAwake and players.IsBot(player) then bots.Wake(player.fighter) end
end

--- People, too.
function players.RestAll()
    areAwake = false
    for _, player in players.Present() do fighters.Rest(player.fighter) end
end

--- Somebody came into the round: everybody shows the colour of their slot.
function answers:ChangePlayerColor()
    for _, player in ipairs(players.all) do
        if player.fighter then fighters.Paint(player.fighter) end
    end
end

--- Computer opponents take the empty places. Online the host calls them.
function players.Fill()
    if players.isOnline then return end
    while #players.all < 3 do players.all[#players.all + 1] = {name = players.TakeBotName()} end
end

-- --- Coming and going

--- Makes a fighter that stays for the whole match, wherever we are.
local function Make(player, i, place)
    local active = engine.Scene.activeScene
    engine.Scene.activeScene = "match"
    Create(player, i, place)
    engine.Scene.activeScene = active
    game.GameManager.Instance:RevivePlayer(player.fighter)
end

local function SpawnPoint(i) return game.GameManager.Instance.currentMapInfo.spawnPoints[i].position end

--- One more computer opponent comes at once, if there is a place.
function players.AddBot()
    local i = #players.all + 1
    if i > 4 then return end
    players.all[i] = {name = players.TakeBotName()}
    Make(players.all[i], i, SpawnPoint(i))
    players.WakeLikeOthers(players.all[i])
    return players.all[i]
end

--- Somebody takes over from the computer, or comes anew. Nobody gets well by that: during a match, a fighter that was
-- somebody's goes on as it is, and one that was the computer's is as strong as before. Who finds none alive in a fight waits
-- for the next map.
local function TakeOver(player, i)
    local before, manager = player.fighter, game.GameManager
    if before and player.wasPersons and not manager.stillInMenu then return fighters.HandOver(before, player.actions) end
    local lives = before and not before.info.isDead
    if manager.inFight and not lives then return RemoveFighter(player) end
    local place = lives and before.Torso.position - engine.Vector3(0, 0.95, 0) or SpawnPoint(i)
    local health = lives and before.HeaderHandler.health
    RemoveFighter(player)
    Make(player, i, place)
    if manager.inFight then player.fighter.HeaderHandler.health = health end
end

local function ShareControllers()
    local taken = {}
    for _, player in ipairs(atHome) do taken[#taken + 1] = player.pad end
    first.actions.ignored = taken
    touch.othersPads = taken
    first.isYou = players.isOnline or #taken == 0
    first.name = first.isYou and "You" or "Player 1"
    ShowNames()
end

--- Whose controller is gone. The place waits until the next round.
function players.IsAway(player) return player.pad and not player.pad.isAttached end

--- That of somebody who has gone, of a computer opponent, or one that is still free.
local function FindPlace()
    local free
    for i = 1, 4 do
        local player = players.all[i] or {}
        if players.IsAway(player) or not player.actions and player.wasPersons then return i end
        if not player.actions then free = free or i end
    end
    return free
end

function players.Join(pad)
    local i = FindPlace()
    if not i then return end
    local player = players.all[i] or {}
    local isNew = not player.pad
    if isNew then player.name, player.actions = "Player " .. i, CharacterActions.CreateWithControllerBindings() end
    player.pad, player.isUnplugged, player.joined = pad, false, engine.Time.unscaledTime
    player.actions.device = pad
    players.all[i] = player
    if isNew then TakeOver(player, i) end
    ShareControllers()
    hud.ShowTags(2.5)
    local keys = "A jump, X punch, left trigger block, view leave"
    hud.Shout(Language.Say("%s joins!", hud.NameOf(player)), 6, {small = keys, isHigh = true}) -- longer than the tags
end

--- The fighter goes on with the computer.
function players.Leave(player)
    players.TellGone(player)
    player.name, player.pad, player.actions, player.wasPersons = players.TakeBotName(), nil, nil, true
    if player.fighter then
        fighters.HandOver(player.fighter)
        players.WakeLikeOthers(player)
    end
    ShareControllers()
end

--- Whoever pulled out the controller and stays away gives the place to the computer.
function players.DropAbsent()
    for _, player in ipairs(players.all) do
        if players.IsAway(player) then players.Leave(player) end
    end
end

--- Who took that controller, if anybody.
function players.OwnerOf(pad)
    for _, player in ipairs(atHome) do
        if player.pad == pad then return player end
    end
end

-- --- Online, the list is that of the match: on every device everybody has the same place, and one plays

function players.PlayOnline(isOnline)
    players.RemoveFighters()
    players.isOnline = isOnline
    players.all = isOnline and {} or atHome
    first.id, first.isRemote, first.isComputer = nil, nil, nil
    ShareControllers()
end

--- Who plays on this device.
function players.Me() return first end

--- Whether others sit here, too, who wait at home meanwhile.
function players.HaveCompany() return #first.actions.ignored > 0 end

function players.Put(place, player)
    if players.all[place] then RemoveFighter(players.all[place]) end
    players.all[place] = player
end

function players.Remove(id)
    for _, player in ipairs(players.all) do
        if player.id == id then RemoveFighter(player) end
    end
end

return players
