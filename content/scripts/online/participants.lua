-- Stores the people and bots in an online match, and the location of each of them:
--
--   "home"     in the home scene, before the first round or after the podium
--   "waiting"  in the home scene with some bots, while the others fight
--   "fight"    in a fight, or on the way to it
--   "podium"   on the podium, until the player leaves it
--   "away"     in no match
--
-- The relay stores the same data and sends it to players who join (servers/match/Match.cpp).

local players = require "match/players"
local wardrobe = require "match/wardrobe"
local connection = require "online/connection"
local Manager = game.MultiplayerManager

local participants = {
    all = {}, -- for each fighter id: {name, slot, isComputer, wins, location, clothes, nation}
}

--- For each event of a match: the new location of players, by their old location. Players in a location that isn't
-- listed stay there.
local locationChanges = {
    round = {home = "fight", waiting = "fight", podium = "fight"},
    finale = {fight = "podium", waiting = "home"},
    home = {podium = "home", fight = "waiting"},
}

function participants.IsHost() return connection.hostId == connection.myId end

--- Returns the location of a player. Bots are in the same location as the host, because the host's device controls them.
-- But a bot that replaces a waiting player also waits for the next round.
function participants.GetLocation(fighterId)
    local participant = participants.all[fighterId]
    local followsHost = participant and participant.isComputer and participant.location ~= "waiting"
    if followsHost then participant = participants.all[connection.hostId] end
    return participant and participant.location or "away"
end

function participants.GetMyLocation() return participants.GetLocation(connection.myId) end

--- Shows the fighters in the same location as this player, and hides all others.
function participants.UpdateFighterVisibility()
    local here = participants.GetMyLocation()
    connection.isTakingPart = players.isOnline and here ~= "waiting" and here ~= "away"
    if not connection.isTakingPart then return end
    for _, player in players.EachPlayerWithFighter() do
        if participants.all[player.id] then player.fighter.object:SetActive(participants.GetLocation(player.id) == here) end
    end
end

--- Returns the fighter with this id, or a false value if the fighter isn't visible here. New fighters are returned from
-- their second frame on, because they can't handle messages in the first one.
function participants.FindVisibleFighter(fighterId)
    local fighter = fighterId and connection.isTakingPart and Manager.Instance:GetPlayerController(fighterId)
    return fighter and fighter.NetworkPlayer.hasStarted and fighter.object.activeInHierarchy and fighter
end

--- Updates the location of a player after an event of the match: "round", "finale" or "home". Updates all players if
-- `optionalFighterId` is nil.
function participants.UpdateLocations(matchEvent, optionalFighterId)
    for otherId, participant in pairs(participants.all) do
        if not optionalFighterId or otherId == optionalFighterId then
            participant.location = locationChanges[matchEvent][participant.location] or participant.location
        end
    end
    participants.UpdateFighterVisibility()
end

--- Stores the data that the relay has sent about a player. Returns true if the player is new.
function participants.AddOrUpdate(fighterId, slot, isBot, playerName, wonRounds, location)
    local known = participants.all[fighterId]
    local participant = known or {}
    participant.slot, participant.isComputer, participant.name = slot, isBot, connection.EscapeTags(playerName)
    participant.wins, participant.location = wonRounds, location
    participants.all[fighterId] = participant
    participants.UpdateFighterVisibility()
    return not known
end

-- --- Fighters

--- Updates whether this device controls the fighter of a player. When the host leaves, the device of the new host takes
-- control of the bots.
local function TakeControlIfLocal(player)
    player.isRemote = player.id ~= connection.myId and not (player.isComputer and participants.IsHost())
    local fighter = player.fighter
    if not fighter or player.isRemote or fighter.HasControl then return end
    fighter.HasControl = true
    fighter.NetworkPlayer:TakeLocalControl()
    players.ActivateBotIfOthersAreActive(player)
end

--- Copies the data from the relay to the players in the match, and updates who controls their fighters.
function participants.CopyParticipantsToPlayers()
    for _, player in ipairs(players.all) do
        local participant = participants.all[player.id]
        if participant then
            player.isComputer = participant.isComputer
            if player.id ~= connection.myId then
                player.name, player.clothes = participant.name, participant.clothes
                player.nation = not participant.isComputer and participant.nation or nil
            end
            TakeControlIfLocal(player)
        end
    end
    participants.UpdateFighterVisibility()
    Manager.Instance:UpdateClient()
end

--- Adds new participants to the players in the match, and removes those who have left. If two participants have the same
-- slot, the newer one gets it. The list of players can't have gaps, so players behind an empty slot have to wait until it
-- is filled.
function participants.AddNewPlayers()
    local ids = {} -- by slot
    for id, participant in pairs(participants.all) do
        local slot = participant.slot + 1
        ids[slot] = math.max(id, ids[slot] or 0)
    end
    for slot = #players.all, 1, -1 do
        if ids[slot] then break end
        players.SetPlayer(slot, nil)
    end
    for slot = 1, 4 do
        local id = ids[slot]
        if not id then break end
        if not players.all[slot] or players.all[slot].id ~= id then
            local player = id == connection.myId and players.GetLocalPlayer() or {}
            player.id = id
            players.SetPlayer(slot, player)
        end
    end
    participants.CopyParticipantsToPlayers()
end

--- Replaces the players on this device with the players of the online match.
function participants.SwitchToOnlinePlayers()
    players.SetOnlineMode(true)
    participants.AddNewPlayers()
end

-- --- Clothes, health and victories

--- Sends the clothes and the country of each fighter that this device controls. Waiting players send them, too, so that
-- the others see the right clothes later.
function participants.SendAppearance()
    if not players.isOnline then return end
    for _, player in ipairs(players.all) do
        local isMe = player == players.GetLocalPlayer()
        local id = isMe and connection.myId or player.id
        if id and player.fighter and not player.isRemote then
            local country = isMe and players.GetMyCountry() or ""
            connection.Send("LooksShown", id, wardrobe.GetWornItemIds(player.fighter) .. " " .. country)
        end
    end
end

--- Sends the health of all hurt fighters that this device controls. Players need it when they arrive in the home scene,
-- because the others may already be fighting there.
function participants.SendHealth()
    if participants.GetMyLocation() ~= "home" then return end
    for _, player in players.EachPlayerWithFighter() do
        local health = player.fighter.HeaderHandler
        local healthFraction = health.health / health.maxHealth
        local isHurt = healthFraction > 0 and healthFraction < 1
        if player.id and not player.isRemote and isHurt then
            connection.Send("HealthShown", player.id, healthFraction, Manager.CurBattleCount)
        end
    end
end

connection.On("LooksShown", function(id, looks)
    local participant = participants.all[id]
    if not participant then return end
    if not participant.clothes then participants.SendHealth() end -- this player has just arrived
    participant.clothes, participant.nation = looks:match "^([%d ]*)(.*)"
    if not players.isOnline then return end
    participants.CopyParticipantsToPlayers()
    for _, player in players.EachPlayerWithFighter() do
        if player.id == id and player.isRemote then wardrobe.WearItems(player.fighter, participant.clothes) end
    end
end)

--- Extends `wardrobe.Save`, so that changed clothes are also sent to the other players.
local save = wardrobe.Save
function wardrobe.Save(fighter)
    save(fighter)
    participants.SendAppearance()
end

local lastWinnerSlot -- slot of the player who won the last round

--- Adds a won round for the player in this slot. After the last round of a match, the numbers of all players are reset.
function participants.AddWonRound(winnerSlot, isLastRound)
    lastWinnerSlot = winnerSlot
    for _, participant in pairs(participants.all) do
        if participant.slot == winnerSlot and participant.location ~= "waiting" then
            participant.wins = participant.wins + 1
        end
        if isLastRound then participant.wins = 0 end
    end
end

local function FindCrown() return engine.Scene.FindAll(game.Crown)[1] end

--- Updates how many rounds each fighter has won, and gives the crown to the winner of the last round. Called on each
-- map, because new fighters don't have these data.
function participants.CopyWonRoundsToFighters()
    local crown = FindCrown()
    for _, player in players.EachPlayerWithFighter() do
        local participant = participants.all[player.id]
        if participant then
            player.fighter:GetComponent(game.CharacterStats).wins = participant.wins
            if participant.slot == lastWinnerSlot and participant.wins > 0 then crown:SetNewKing(player.fighter, true) end
        end
    end
    engine.Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
end

--- If this player is the host, sends which fighter wears the crown. Players who have just joined need this message if
-- nobody has won the last round, because the crown then stays where it was.
function participants.SendCrownOwner()
    local _, owner = players.FindByFighter(FindCrown().crownBarrer)
    if owner and participants.IsHost() then connection.Send("CrownShown", owner.id, Manager.CurBattleCount) end
end

connection.On("CrownShown", function(id)
    local fighter = participants.FindVisibleFighter(id)
    if fighter then FindCrown():SetNewKing(fighter, true) end
end)

connection.On("Lost", function() participants.all, lastWinnerSlot = {}, nil end)

return participants
