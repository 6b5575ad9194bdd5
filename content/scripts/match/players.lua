-- Manages the players of a match: people on this device, bots, and in online matches also people on other devices.

local bots = require "match/bots"
local fighters = require "match/fighters"
local hud = require "match/hud"
local CharacterActions = game.CharacterActions

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

local botNames = {"Noodle", "Wobbles", "Sir Flop", "Jelly", "Bonk", "Twiglet"}
-- The first player on this device. If nobody else plays here, texts address this player as "you".
local firstPlayer = {name = "You", isYou = true, actions = CharacterActions.CreateWithAnyBindings(), isUnplugged = false}
local localPlayers = {firstPlayer} -- the players on this device, and the bots
local players = {
    all = localPlayers,
    minParticipants = 3, -- if there are fewer people, bots take part; must equal kMinFighters in servers/match/Match.h
    canMove = false, -- whether the fighters may move
    isOnline = false, -- whether this is an online match
    areBotsActive = false, -- whether the bots are fighting; they all begin and stop together
}

--- Returns a random name for a bot. Recently used names are left out, so that two bots rarely have the same name.
function players.ChooseBotName()
    local name = table.remove(botNames, engine.Random.RangeInt(1, #botNames / 2 + 1))
    botNames[#botNames + 1] = name
    return name
end

-- --- Fighters

--- Returns the slot and the player to whom this fighter belongs, or nil.
function players.FindByFighter(fighter)
    for slot, player in ipairs(players.all) do
        if fighter and player.fighter == fighter then return slot, player end
    end
end

--- Iterates over the slots and players, but skips players without a fighter. Players who join during a fight may have
-- no fighter until the next map.
function players.EachPlayerWithFighter()
    local i = 0
    return function()
        repeat i = i + 1 until not players.all[i] or players.all[i].fighter
        if players.all[i] then return i, players.all[i] end
    end
end

--- Returns whether this player is a person, on this device or on another one, and not a bot. Only people on this device
-- have the field `actions`.
function players.IsPerson(player) return player.actions ~= nil or player.isRemote and not player.isComputer or false end

--- Returns whether this player is a bot that this device controls.
function players.IsLocalBot(player) return not player.actions and not player.isRemote end

--- Returns how many people and bots take part in the match. Bots without a fighter aren't counted.
function players.CountParticipants()
    local count = 0
    for _, player in ipairs(players.all) do
        if player.fighter or players.IsPerson(player) then count = count + 1 end
    end
    return count
end

--- Returns whether a player takes part in the match. If enough others do, the slot of a bot without a fighter stays
-- empty until somebody joins. Online, the host's device decides how many bots there are.
function players.TakesPart(player)
    return players.isOnline or player.fighter ~= nil or players.IsPerson(player)
        or players.CountParticipants() < players.minParticipants
end

--- Returns the country of the first player on this device, or an empty text if this player isn't logged in to the
-- lobby. The flag of the country is shown above the fighter.
function players.GetMyCountry()
    local lobby = game.SDKManager.Instance
    return lobby and lobby:UmboUserNation() or ""
end

--- Updates the names and countries that are shown above the fighters. Bots only have a name in online matches.
local function UpdateNamesAndCountries()
    for _, player in players.EachPlayerWithFighter() do
        local hasName = players.isOnline or players.IsPerson(player)
        player.fighter.player_name = hasName and hud.GetDisplayName(player) or ""
        player.fighter.nation = player == firstPlayer and players.GetMyCountry() or player.nation or ""
    end
end

--- Called by the game. Returns the fighters of all players.
function rules:GetAllPlayerList()
    UpdateNamesAndCountries()
    local all = {}
    for _, player in players.EachPlayerWithFighter() do all[#all + 1] = player.fighter end
    return all
end

local listeners = {}

--- Calls `listener(player)` whenever a player leaves, for example to close this player's menu. The fighter still exists
-- at this moment. Players leave by pressing the view button, by unplugging their gamepad, or by going to another match
-- or to the editor. If `panel` is given, the listener is removed when that panel is destroyed.
function players.AddLeaveListener(listener, panel) listeners[#listeners + 1] = {call = listener, panel = panel} end

--- Calls all functions that want to know when a player leaves.
function players.CallLeaveListeners(player)
    for i = #listeners, 1, -1 do
        if listeners[i].panel and engine.Object.IsNull(listeners[i].panel) then table.remove(listeners, i) end
    end
    -- Each listener has its own routine, so that an error in one doesn't stop the others.
    for _, listener in ipairs(listeners) do startRoutine(listener.call, player) end
end

--- Returns how many rounds a fighter has won in this match.
function players.GetWonRounds(fighter) return fighter and fighter:GetComponent(game.CharacterStats).wins or 0 end

--- Returns how many more rounds the best person has won than the best bot. The result is negative if a bot is leading.
function players.GetRoundLeadOverBots()
    local people, bots = 0, 0
    for _, player in ipairs(players.all) do
        local wins = players.GetWonRounds(player.fighter)
        if players.IsPerson(player) then people = math.max(people, wins) else bots = math.max(bots, wins) end
    end
    return people - bots
end

local function RemoveFighter(player)
    if not player.fighter then return end
    players.CallLeaveListeners(player)
    fighters.CancelActionsAndEffects(player.fighter) -- also releases other fighters that it holds
    game.GameManager.Instance:RemovePlayer(player.fighter)
    game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
    engine.Scene.Destroy(player.fighter.object)
    player.fighter = nil
end

function players.RemoveAllFighters()
    players.areBotsActive = false
    for _, player in ipairs(players.all) do
        RemoveFighter(player)
        player.formerGamepad, player.diedAt = nil, nil
    end
end

local function CreateFighter(player, slot, position)
    player.fighter = fighters.Create(slot - 1, position, player.actions, player)
end

--- Creates a fighter for each participant who has none. The new fighters appear high above the map.
function players.CreateMissingFighters()
    for i, player in ipairs(players.all) do
        if not player.fighter and players.TakesPart(player) then CreateFighter(player, i, engine.Vector3(0, 11, 3 - 2 * i)) end
    end
end

--- Revives one fighter, or all fighters if `fighter` is nil. In online matches, fighters of players in another location
-- stay hidden.
function players.ReviveOneOrAll(fighter)
    local manager = game.GameManager.Instance
    if fighter then manager:ReviveWithFullHealth(fighter) else manager:ReviveAllPlayers(true) end
    if players.isOnline then require("online/participants").UpdateFighterVisibility() end
end

local function ForEachBot(action)
    for _, player in ipairs(players.all) do
        if player.fighter and players.IsLocalBot(player) then action(player.fighter) end
    end
end

function players.ActivateBots()
    players.areBotsActive = true
    ForEachBot(bots.Activate)
end

function players.DeactivateBots()
    players.areBotsActive = false
    ForEachBot(fighters.StopAndDisarm)
end

--- Activates a bot that was just created or revived, if the other bots are active.
function players.ActivateBotIfOthersAreActive(player)
    if players.areBotsActive and players.IsLocalBot(player) then bots.Activate(player.fighter) end
end

--- Stops the fighters of all players, both people and bots.
function players.StopAndDisarmAll()
    players.areBotsActive = false
    for _, player in players.EachPlayerWithFighter() do fighters.StopAndDisarm(player.fighter) end
end

--- Called by the game when somebody joins a round. Applies the colors of all fighters again.
function rules:ChangePlayerColor()
    for _, player in ipairs(players.all) do
        if player.fighter then fighters.UpdateColor(player.fighter) end
    end
end

--- Adds bots until the list contains three players. In online matches, the host's device adds the bots instead.
function players.AddMissingBots()
    if players.isOnline then return end
    while #players.all < players.minParticipants do players.all[#players.all + 1] = {name = players.ChooseBotName()} end
end

-- --- Joining and leaving

--- Creates a fighter in the match scene, so that it isn't destroyed together with the current map. By default, the
-- fighter appears at a spawn point away from all others.
local function CreateFighterInMatchScene(player, slot, position)
    position = position or require("match/map_change").FindFreeSpawnPoint()
    local active = engine.Scene.activeScene
    engine.Scene.activeScene = "match"
    CreateFighter(player, slot, position)
    engine.Scene.activeScene = active
    game.GameManager.Instance:RevivePlayer(player.fighter)
end

--- Adds a bot to the current match and returns it. Returns nil if all four slots are taken.
function players.AddBot()
    local slot = 1
    while players.all[slot] and players.TakesPart(players.all[slot]) do slot = slot + 1 end
    if slot > 4 then return end
    players.all[slot] = {name = players.ChooseBotName()}
    CreateFighterInMatchScene(players.all[slot], slot)
    players.ActivateBotIfOthersAreActive(players.all[slot])
    return players.all[slot]
end

--- Gives a fighter to a player who joins. Nobody should get full health by leaving and joining again. During a match,
-- the result therefore depends on the old fighter in this slot:
--   - If a person played the old fighter before, the new player continues with it.
--   - If the old fighter belonged to a bot, the player gets a new fighter with the same health.
--   - If the old fighter is dead or there is none, the player waits for the next map.
local function GiveFighterToNewPlayer(player, slot)
    local oldFighter, manager = player.fighter, game.GameManager
    if oldFighter and player.formerGamepad and not manager.stillInMenu then
        return fighters.AssignInput(oldFighter, player.actions)
    end
    local isAlive = oldFighter and not oldFighter.info.isDead
    if manager.inFight and not isAlive then return RemoveFighter(player) end
    local position = isAlive and oldFighter.Torso.position - engine.Vector3(0, 0.95, 0)
    local health = isAlive and oldFighter.HeaderHandler.health
    RemoveFighter(player)
    CreateFighterInMatchScene(player, slot, position)
    if manager.inFight then player.fighter.HeaderHandler.health = health end
end

--- Removes bots from the home scene while more than three players take part. During a match, they stay until its end.
local function RemoveUnneededBots()
    for slot = #players.all, 1, -1 do
        local isUnneeded = players.IsLocalBot(players.all[slot]) and players.CountParticipants() > players.minParticipants
        if game.GameManager.stillInMenu and isUnneeded then RemoveFighter(players.all[slot]) end
    end
end

--- Updates the bots, the name of the first player, and the gamepads that this player can use. All of them depend on who
-- else plays on this device.
local function OnLocalPlayersChanged()
    RemoveUnneededBots()
    local taken = {}
    for _, player in ipairs(localPlayers) do taken[#taken + 1] = player.gamepad end
    firstPlayer.actions.ignored = taken
    firstPlayer.isYou = players.isOnline or #taken == 0
    firstPlayer.name = firstPlayer.isYou and "You" or "Player 1"
    UpdateNamesAndCountries()
end

--- Returns whether the gamepad of this player is unplugged. The player's slot stays reserved until the next round.
function players.IsGamepadUnplugged(player) return player.gamepad and not player.gamepad.isAttached end

--- Returns the player who used this gamepad before leaving, if a bot still controls that player's fighter.
function players.FindFormerOwner(gamepad)
    for _, player in ipairs(players.all) do
        if player.formerGamepad == gamepad and not player.actions then return player end
    end
end

--- Returns a slot for a new player, or nil if all slots are taken.
local function FindSlotForNewPlayer(gamepad)
    local formerOwner = players.FindFormerOwner(gamepad)
    local conditions = { -- in the order of preference
        function(player) return player == formerOwner and player.isUnplugged end, -- has plugged in the gamepad again
        players.IsGamepadUnplugged, -- continues with this gamepad
        function(player) return player == formerOwner end, -- comes back
        function(player) return not player.actions and player.formerGamepad end, -- has left
        -- a bot, or an empty slot; but not the winner of the match, who still has to be announced on the podium
        function(player) return not player.actions and players.GetWonRounds(player.fighter) < rules.winsNeeded end,
    }
    for _, isSuitable in ipairs(conditions) do
        for slot = 1, 4 do
            if isSuitable(players.all[slot] or {}) then return slot end
        end
    end
end

--- Adds a player who uses this gamepad. If the gamepad of another player is unplugged, that player continues with this
-- one instead. Does nothing if all slots are taken.
function players.AddPlayer(gamepad)
    local slot = FindSlotForNewPlayer(gamepad)
    if not slot then return end
    local player = players.all[slot] or {}
    local isNew = not player.gamepad
    if isNew then player.name, player.actions = "Player " .. slot, CharacterActions.CreateWithControllerBindings() end
    player.gamepad, player.isUnplugged = gamepad, false
    player.joined = engine.Time.unscaledTime
    player.actions.device = gamepad
    players.all[slot] = player
    if isNew then GiveFighterToNewPlayer(player, slot) end
    OnLocalPlayersChanged()
    hud.ShowPlayerNames(2.5)
    local function GetName(button) return Language.Translate(hud.GetButtonName(button, gamepad)) end
    local keys = Language.Translate("%s: jump · %s: punch · %s: block · %s: leave",
                                    GetName "A", GetName "X", GetName "LT", GetName "view")
    -- This banner stays longer than the players' names, because it explains the buttons.
    hud.ShowBanner(Language.Translate("%s joins!", hud.GetDisplayName(player)), 6, {small = keys})
end

--- Makes the computer control the fighter of a player who leaves.
function players.ReplaceWithBot(player)
    players.CallLeaveListeners(player)
    player.name, player.gamepad, player.actions, player.formerGamepad = players.ChooseBotName(), nil, nil, player.gamepad
    if player.fighter then
        fighters.AssignInput(player.fighter)
        players.ActivateBotIfOthersAreActive(player)
    end
    OnLocalPlayersChanged()
end

--- Lets bots replace the players whose gamepad is still unplugged. A player who plugs it in again during this match gets
-- the fighter back. Not called before the podium, because a bot would be announced as the winner.
function players.ReplaceUnpluggedPlayersWithBots()
    for _, player in ipairs(players.all) do
        if players.IsGamepadUnplugged(player) then players.ReplaceWithBot(player) end
    end
end

--- Returns the player who has taken this gamepad, if any.
function players.FindOwner(gamepad)
    for _, player in ipairs(localPlayers) do
        if player.gamepad == gamepad then return player end
    end
end

-- --- Online matches

-- In an online match, all devices have the same players in the same slots. One person plays on each device.

--- Begins or ends an online match. All fighters are removed. At the beginning of an online match, the list of players
-- is empty.
function players.SetOnlineMode(isOnline)
    players.RemoveAllFighters()
    players.isOnline = isOnline
    players.all = isOnline and {} or localPlayers
    firstPlayer.id, firstPlayer.isRemote, firstPlayer.isComputer = nil, nil, nil
    OnLocalPlayersChanged()
end

--- Returns the first player on this device. In online matches, nobody else can play on this device.
function players.GetLocalPlayer() return firstPlayer end

--- Returns whether several people play on this device. In online matches, all except the first player have to wait.
function players.HasSeveralLocalPlayers() return #firstPlayer.actions.ignored > 0 end

function players.SetPlayer(slot, player)
    if players.all[slot] then RemoveFighter(players.all[slot]) end
    players.all[slot] = player
end

--- Removes the fighter of the player with this id.
function players.RemoveFighterById(id)
    for _, player in ipairs(players.all) do
        if player.id == id then RemoveFighter(player) end
    end
end

return players
