-- The people and bots in an online match, and where each of them is:
--
--   "home"     in the home scene, before the first round or after the podium
--   "waiting"  in the home scene with some bots, while the others fight
--   "fight"    in a fight, or on the way to it
--   "podium"   on the podium, which players leave when they like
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

--- For each event: from which location players go where. Players in other locations stay there.
local locationChanges = {
    round = {home = "fight", waiting = "fight", podium = "fight"},
    finale = {fight = "podium", waiting = "home"},
    home = {podium = "home", fight = "waiting"},
}

function participants.IsHost() return connection.hostId == connection.myId end

--- Returns where a player is. Bots are always where the host is, because its device controls them.
function participants.GetLocation(id)
    local participant = participants.all[id]
    if participant and participant.isComputer then participant = participants.all[connection.hostId] end
    return participant and participant.location or "away"
end

function participants.GetMyLocation() return participants.GetLocation(connection.myId) end

--- Shows only the fighters in the same location as this player. Players who are waiting see none of the others.
function participants.UpdateVisibility()
    local here = participants.GetMyLocation()
    connection.isWithOthers = players.isOnline and here ~= "waiting" and here ~= "away"
    if not connection.isWithOthers then return end
    for _, player in players.WithFighters() do
        if participants.all[player.id] then player.fighter.object:SetActive(participants.GetLocation(player.id) == here) end
    end
end

--- Returns the fighter with this id if it is visible here. A fighter that was created in this frame can't handle
-- messages yet.
function participants.FindFighter(id)
    local fighter = id and connection.isWithOthers and Manager.Instance:GetPlayerController(id)
    return fighter and fighter.NetworkPlayer.hasStarted and fighter.object.activeInHierarchy and fighter
end

--- Changes the location of a player, or of all players if `id` is nil. `event` is "round", "finale" or "home".
function participants.ChangeLocation(event, id)
    for otherId, participant in pairs(participants.all) do
        if not id or otherId == id then
            participant.location = locationChanges[event][participant.location] or participant.location
        end
    end
    participants.UpdateVisibility()
end

--- Stores what the relay reports about a player. Returns true if the player is new.
function participants.AddOrUpdate(id, slot, isComputer, name, wins, location)
    local known = participants.all[id]
    local participant = known or {}
    participant.slot, participant.isComputer, participant.name = slot, isComputer, connection.EscapeTags(name)
    participant.wins, participant.location = wins, location
    participants.all[id] = participant
    participants.UpdateVisibility()
    return not known
end

-- --- Fighters of the players

--- Determines whether this device controls the fighter. When the host leaves, the new host takes control of the bots.
local function UpdateControl(player)
    player.isRemote = player.id ~= connection.myId and not (player.isComputer and participants.IsHost())
    local fighter = player.fighter
    if not fighter or player.isRemote or fighter.HasControl then return end
    fighter.HasControl = true
    fighter.NetworkPlayer:TakeLocalControl()
    players.ActivateBotIfOthersAreActive(player)
end

--- Updates the list of players with the data from the relay.
function participants.UpdatePlayers()
    for _, player in ipairs(players.all) do
        local participant = participants.all[player.id]
        if participant then
            player.isComputer = participant.isComputer
            if player.id ~= connection.myId then
                player.name, player.clothes = participant.name, participant.clothes
                player.nation = not participant.isComputer and participant.nation or nil
            end
            UpdateControl(player)
        end
    end
    participants.UpdateVisibility()
    Manager.Instance:UpdateClient()
end

--- Adds everybody who has joined to the list of players. If two of them have the same slot, the newer one gets it. The
-- list can't have gaps, so that players behind an empty slot have to wait until it is filled.
function participants.AddNewPlayers()
    local ids = {} -- by slot
    for id, participant in pairs(participants.all) do
        local slot = participant.slot + 1
        ids[slot] = math.max(id, ids[slot] or 0)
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
    participants.UpdatePlayers()
end

--- Replaces the people on this device by the players of the online match.
function participants.SwitchToOnlinePlayers()
    players.SetOnline(true)
    participants.AddNewPlayers()
end

-- --- Clothes and victories

--- Sends the clothes and the country of each fighter that this device controls. Waiting players do so, too, so that the
-- others see them in their clothes later.
function participants.SendLooks()
    if not players.isOnline then return end
    for _, player in ipairs(players.all) do
        local isMe = player == players.GetLocalPlayer()
        local id = isMe and connection.myId or player.id
        if id and player.fighter and not player.isRemote then
            local country = isMe and players.GetCountry() or ""
            connection.Send("LooksShown", id, wardrobe.GetItemIds(player.fighter) .. " " .. country)
        end
    end
end

connection.On("LooksShown", function(id, looks)
    local participant = participants.all[id]
    if not participant then return end
    participant.clothes, participant.nation = looks:match "^([%d ]*)(.*)"
    if not players.isOnline then return end
    participants.UpdatePlayers()
    for _, player in players.WithFighters() do
        if player.id == id and player.isRemote then wardrobe.WearItems(player.fighter, participant.clothes) end
    end
end)

--- Also sends the clothes to the others when a player has changed them.
local save = wardrobe.Save
function wardrobe.Save(fighter)
    save(fighter)
    participants.SendLooks()
end

local lastWinnerSlot -- slot of the player who won the last round

--- Counts a victory for the player in this slot. After the last round of a match, everybody begins again with zero.
function participants.CountWin(slot, isLast)
    lastWinnerSlot = slot
    for _, participant in pairs(participants.all) do
        if participant.slot == slot and participant.location ~= "waiting" then participant.wins = participant.wins + 1 end
        if isLast then participant.wins = 0 end
    end
end

--- Shows how often everybody has won, and who wears the crown. New fighters don't know that yet.
function participants.ShowWins()
    local crown = engine.Scene.FindAll(game.Crown)[1]
    for _, player in players.WithFighters() do
        local participant = participants.all[player.id]
        if participant then
            player.fighter:GetComponent(game.CharacterStats).wins = participant.wins
            if participant.slot == lastWinnerSlot and participant.wins > 0 then crown:SetNewKing(player.fighter, true) end
        end
    end
    engine.Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
end

connection.On("Lost", function() participants.all, lastWinnerSlot = {}, nil end)

return participants
