-- The players of a match. They are people on this device, bots, and in online matches also people on other devices.

local bots = require "match/bots"
local fighters = require "match/fighters"
local hud = require "match/hud"
local touch = require "match/touch"
local CharacterActions = game.CharacterActions

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

local botNames = {"Noodle", "Wobbles", "Sir Flop", "Jelly", "Bonk", "Twiglet"}
-- The first player on this device. Texts address a player who is alone as "you".
local firstPlayer = {name = "You", isYou = true, actions = CharacterActions.CreateWithAnyBindings(), isUnplugged = false}
local localPlayers = {firstPlayer} -- the players on this device, and the bots
local players = {
    all = localPlayers,
    canMove = false, -- whether the fighters may move
    isOnline = false, -- whether this is an online match
}

--- Returns a random name for a bot. Recently used names are left out, so that three bots never have the same one.
function players.ChooseBotName()
    local name = table.remove(botNames, engine.Random.RangeInt(1, #botNames / 2 + 1))
    botNames[#botNames + 1] = name
    return name
end

-- --- Fighters of the players

--- Returns the slot and the player to whom this fighter belongs.
function players.FindByFighter(fighter)
    for slot, player in ipairs(players.all) do
        if fighter and player.fighter == fighter then return slot, player end
    end
end

--- Iterates over all players who have a fighter, and returns their slot, too. Players who join while the map changes
-- get a fighter on the next map.
function players.WithFighters()
    local i = 0
    return function()
        repeat i = i + 1 until not players.all[i] or players.all[i].fighter
        if players.all[i] then return i, players.all[i] end
    end
end

--- Returns whether a person controls this player, on this device or on another one. Only people on this device have
-- `actions`.
function players.IsPerson(player) return player.actions ~= nil or player.isRemote and not player.isComputer or false end

--- Returns whether this is a bot that this device controls.
function players.IsBot(player) return not player.actions and not player.isRemote end

--- Returns the country of a player who is logged in to the lobby. Its flag is shown at the fighter.
function players.GetCountry()
    local lobby = game.SDKManager.Instance
    return lobby and lobby:UmboUserNation() or ""
end

--- Writes the names of people above their fighters. Bots have no name there.
local function ShowNames()
    for _, player in players.WithFighters() do
        player.fighter.player_name = players.IsPerson(player) and hud.GetDisplayName(player) or ""
        player.fighter.nation = player == firstPlayer and players.GetCountry() or player.nation or ""
    end
end

--- Called by the game. Returns the fighters of all players.
function rules:GetAllPlayerList()
    ShowNames()
    local all = {}
    for _, player in players.WithFighters() do all[#all + 1] = player.fighter end
    return all
end

local listeners = {}

--- Calls `listener` whenever a player leaves, while the fighter still exists. That is the moment to close a menu of
-- this player. Players leave by pressing the view button, when their gamepad is unplugged, or when they go to another
-- match or to the editor. If `panel` is given, the calls end when that panel is destroyed, because the next match has
-- a new one.
function players.OnLeave(listener, panel) listeners[#listeners + 1] = {call = listener, panel = panel} end

--- Calls the listeners of `OnLeave`.
function players.NotifyLeave(player)
    for i = #listeners, 1, -1 do
        if listeners[i].panel and engine.Object.IsNull(listeners[i].panel) then table.remove(listeners, i) end
    end
    -- An error in one function doesn't stop the others.
    for _, listener in ipairs(listeners) do startRoutine(listener.call, player) end
end

--- Returns how many rounds a fighter has won in this match.
function players.GetWins(fighter) return fighter and fighter:GetComponent(game.CharacterStats).wins or 0 end

--- Returns how many more rounds the best person has won than the best bot.
function players.GetLeadOverBots()
    local people, bots = 0, 0
    for _, player in ipairs(players.all) do
        local wins = players.GetWins(player.fighter)
        if players.IsPerson(player) then people = math.max(people, wins) else bots = math.max(bots, wins) end
    end
    return people - bots
end

local function RemoveFighter(player)
    if not player.fighter then return end
    players.NotifyLeave(player)
    fighters.ResetState(player.fighter) -- also releases other fighters that it holds
    game.GameManager.Instance:RemovePlayer(player.fighter)
    game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
    engine.Scene.Destroy(player.fighter.object)
    player.fighter = nil
end

local areBotsActive = false -- whether the bots are fighting; they all begin and stop together

function players.RemoveFighters()
    areBotsActive = false
    for _, player in ipairs(players.all) do
        RemoveFighter(player)
        player.wasPlayedByPerson, player.diedAt = nil, nil
    end
end

local function CreateFighter(player, slot, position)
    player.fighter = fighters.Create(slot - 1, position, player.actions, player)
end

--- Creates a fighter for each player who has none. It begins high above the map.
function players.CreateMissingFighters()
    for i, player in ipairs(players.all) do
        if not player.fighter then CreateFighter(player, i, engine.Vector3(0, 11, 3 - 2 * i)) end
    end
end

--- Revives a fighter, or all of them without an argument. In online matches, fighters of players who are elsewhere stay
-- hidden.
function players.Revive(fighter)
    local manager = game.GameManager.Instance
    if fighter then manager:Revive(fighter) else manager:ReviveAllPlayers(true) end
    if players.isOnline then require("online/participants").UpdateVisibility() end
end

local function ForEachBot(act)
    for _, player in ipairs(players.all) do
        if player.fighter and players.IsBot(player) then act(player.fighter) end
    end
end

function players.ActivateBots()
    areBotsActive = true
    ForEachBot(bots.Activate)
end

function players.StopBots()
    areBotsActive = false
    ForEachBot(fighters.StopAndDisarm)
end

--- Activates a bot if the other bots are active. This is for bots that were just created or revived.
function players.ActivateBotIfOthersAreActive(player)
    if areBotsActive and players.IsBot(player) then bots.Activate(player.fighter) end
end

--- Stops all fighters, those of people and of bots.
function players.StopAllFighters()
    areBotsActive = false
    for _, player in players.WithFighters() do fighters.StopAndDisarm(player.fighter) end
end

--- Called by the game when somebody joins a round. Applies the colours of all fighters again.
function rules:ChangePlayerColor()
    for _, player in ipairs(players.all) do
        if player.fighter then fighters.ApplyColor(player.fighter) end
    end
end

--- Adds bots until there are three players. In online matches the host does this.
function players.FillWithBots()
    if players.isOnline then return end
    while #players.all < 3 do players.all[#players.all + 1] = {name = players.ChooseBotName()} end
end

-- --- Joining and leaving

--- Creates a fighter in the match scene, so that it isn't destroyed together with the current map.
local function CreateFighterInMatch(player, slot, position)
    local active = engine.Scene.activeScene
    engine.Scene.activeScene = "match"
    CreateFighter(player, slot, position)
    engine.Scene.activeScene = active
    game.GameManager.Instance:RevivePlayer(player.fighter)
end

local function GetSpawnPoint(slot) return game.GameManager.Instance.currentMapInfo.spawnPoints[slot].position end

--- Adds a bot at once and returns it, or nil if all four slots are taken.
function players.AddBot()
    local slot = #players.all + 1
    if slot > 4 then return end
    players.all[slot] = {name = players.ChooseBotName()}
    CreateFighterInMatch(players.all[slot], slot, GetSpawnPoint(slot))
    players.ActivateBotIfOthersAreActive(players.all[slot])
    return players.all[slot]
end

--- Gives a fighter to a player who joins. During a match, it depends on the old fighter in this slot, so that nobody gets
-- new health by leaving and joining:
--   - If another person played it before, the player continues with it.
--   - If it belonged to a bot, the player gets a new fighter with the same health.
--   - If it is dead, the player waits for the next map.
local function GiveFighter(player, slot)
    local oldFighter, manager = player.fighter, game.GameManager
    if oldFighter and player.wasPlayedByPerson and not manager.stillInMenu then
        return fighters.AssignInput(oldFighter, player.actions)
    end
    local isAlive = oldFighter and not oldFighter.info.isDead
    if manager.inFight and not isAlive then return RemoveFighter(player) end
    local position = isAlive and oldFighter.Torso.position - engine.Vector3(0, 0.95, 0) or GetSpawnPoint(slot)
    local health = isAlive and oldFighter.HeaderHandler.health
    RemoveFighter(player)
    CreateFighterInMatch(player, slot, position)
    if manager.inFight then player.fighter.HeaderHandler.health = health end
end

--- Leaves the gamepads that nobody has taken to the first player.
local function ShareGamepads()
    local taken = {}
    for _, player in ipairs(localPlayers) do taken[#taken + 1] = player.pad end
    firstPlayer.actions.ignored = taken
    touch.otherPlayersGamepads = taken
    firstPlayer.isYou = players.isOnline or #taken == 0
    firstPlayer.name = firstPlayer.isYou and "You" or "Player 1"
    ShowNames()
end

--- Returns whether the gamepad of this player is unplugged. The slot stays reserved until the next round.
function players.IsGamepadUnplugged(player) return player.pad and not player.pad.isAttached end

--- Returns a slot for a new player. A slot whose player has left is better than one of a bot or a free one.
local function FindSlotForPlayer()
    local free
    for slot = 1, 4 do
        local player = players.all[slot] or {}
        if players.IsGamepadUnplugged(player) or not player.actions and player.wasPlayedByPerson then return slot end
        if not player.actions then free = free or slot end
    end
    return free
end

function players.Join(gamepad)
    local slot = FindSlotForPlayer()
    if not slot then return end
    local player = players.all[slot] or {}
    local isNew = not player.pad
    if isNew then player.name, player.actions = "Player " .. slot, CharacterActions.CreateWithControllerBindings() end
    player.pad, player.isUnplugged, player.joined = gamepad, false, engine.Time.unscaledTime
    player.actions.device = gamepad
    players.all[slot] = player
    if isNew then GiveFighter(player, slot) end
    ShareGamepads()
    hud.ShowNames(2.5)
    local keys = "A jump, X punch, left trigger block, view leave"
    -- Longer than the names are shown.
    hud.ShowBanner(Language.Translate("%s joins!", hud.GetDisplayName(player)), 6, {small = keys, isHigh = true})
end

--- Lets the computer control the fighter of a player who leaves.
function players.Leave(player)
    players.NotifyLeave(player)
    player.name, player.pad, player.actions, player.wasPlayedByPerson = players.ChooseBotName(), nil, nil, true
    if player.fighter then
        fighters.AssignInput(player.fighter)
        players.ActivateBotIfOthersAreActive(player)
    end
    ShareGamepads()
end

--- Gives the slots of players whose gamepad is still unplugged to bots.
function players.ReplaceUnpluggedPlayers()
    for _, player in ipairs(players.all) do
        if players.IsGamepadUnplugged(player) then players.Leave(player) end
    end
end

--- Returns the player who has taken this gamepad, if any.
function players.FindOwner(gamepad)
    for _, player in ipairs(localPlayers) do
        if player.pad == gamepad then return player end
    end
end

-- --- Online matches: every device has the same players in the same slots, and one of them plays there

--- Removes all fighters, and changes between the players on this device and an empty list for an online match.
function players.SetOnline(isOnline)
    players.RemoveFighters()
    players.isOnline = isOnline
    players.all = isOnline and {} or localPlayers
    firstPlayer.id, firstPlayer.isRemote, firstPlayer.isComputer = nil, nil, nil
    ShareGamepads()
end

--- Returns the first player on this device. In online matches there is no other one.
function players.GetLocalPlayer() return firstPlayer end

--- Returns whether more people play on this device. During an online match they have to wait.
function players.HasMoreLocalPlayers() return #firstPlayer.actions.ignored > 0 end

function players.SetPlayer(slot, player)
    if players.all[slot] then RemoveFighter(players.all[slot]) end
    players.all[slot] = player
end

--- Removes the fighter of the player with this id.
function players.Remove(id)
    for _, player in ipairs(players.all) do
        if player.id == id then RemoveFighter(player) end
    end
end

return players
