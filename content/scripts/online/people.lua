-- Who takes part in an online match, and where everybody is, in one word:
--
--   "home"     where all meet, before the first round and after the podium
--   "waiting"  there as well, but with opponents of one's own, while the others fight
--   "fight"    or on the way to it
--   "podium"   which everybody leaves when they like
--   "away"     in no match
--
-- The relay (servers/match/Match.cpp) keeps the same picture, and tells it to whoever comes.

local link = require "online/link"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Manager = game.MultiplayerManager

local people = {
    all = {}, -- by the fighter's id: {name, place, isComputer, wins, where, clothes, nation}
}

--- What leads from where to where. Who is elsewhere stays there.
local ways = {
    round = {home = "fight", waiting = "fight", podium = "fight"},
    finale = {fight = "podium", waiting = "home"},
    home = {podium = "home", fight = "waiting"},
}

function people.IsHost() return link.host == link.me end

--- The computer's fighters are where the host is, who drives them.
function people.WhereIs(id)
    local one = people.all[id]
    if one and one.isComputer then one = people.all[link.host] end
    return one and one.where or "away"
end

function people.WhereAmI() return people.WhereIs(link.me) end

--- One hears and sees those who are where one is. Who waits has other company.
function people.Show()
    local here = people.WhereAmI()
    link.isHere = players.isOnline and here ~= "waiting" and here ~= "away"
    if not link.isHere then return end
    for _, player in players.Present() do
        if people.all[player.id] then player.fighter.object:SetActive(people.WhereIs(player.id) == here) end
    end
end

--- The fighter of that id, if it is to be seen here. One that was made in this very frame doesn't listen yet.
function people.FighterOf(id)
    local fighter = id and link.isHere and Manager.Instance:GetPlayerController(id)
    return fighter and fighter.NetworkPlayer.hasStarted and fighter.object.activeInHierarchy and fighter
end

--- That way somebody is elsewhere from now on, or everybody.
function people.Go(way, id)
    for who, one in pairs(people.all) do
        if not id or who == id then one.where = ways[way][one.where] or one.where end
    end
    people.Show()
end

--- What the relay tells of somebody, perhaps once more. Returns whether it is somebody new.
function people.Note(id, place, isComputer, name, wins, where)
    local before = people.all[id]
    local one = before or {}
    one.place, one.isComputer, one.name, one.wins, one.where = place, isComputer, link.AsTyped(name), wins, where
    people.all[id] = one
    people.Show()
    return not before
end

-- --- Their fighters

--- Those of others only follow what their device tells.
local function TakeOver(player)
    player.isRemote = player.id ~= link.me and not (player.isComputer and people.IsHost())
    local fighter = player.fighter
    if not fighter or player.isRemote or fighter.HasControl then return end
    fighter.HasControl = true
    fighter.NetworkPlayer:TakeLocalControl()
    players.WakeLikeOthers(player)
end

--- Brings what is known of those who take part into the list of players.
function people.Refresh()
    for _, player in ipairs(players.all) do
        local one = people.all[player.id]
        if one then
            player.isComputer = one.isComputer
            if player.id ~= link.me then
                player.name, player.clothes, player.nation = one.name, one.clothes, not one.isComputer and one.nation or nil
            end
            TakeOver(player)
        end
    end
    people.Show()
    Manager.Instance:UpdateClient()
end

--- From now on, all take part who have come. Of two with one place, it belongs to the newer. The list of players would end
-- at an empty place: whoever comes behind it waits until that is taken.
function people.TakeIn()
    local ids = {} -- by place
    for id, one in pairs(people.all) do ids[one.place + 1] = math.max(id, ids[one.place + 1] or 0) end
    for place = 1, 4 do
        local id = ids[place]
        if not id then break end
        if not players.all[place] or players.all[place].id ~= id then
            local player = id == link.me and players.Me() or {}
            player.id = id
            players.Put(place, player)
        end
    end
    people.Refresh()
end

--- The people of this match instead of those who sit here.
function people.Meet()
    players.PlayOnline(true)
    people.TakeIn()
end

-- --- What they wear, and how often they have won

--- Everybody tells it of their own fighter, the host also of the computer's. Who still waits comes dressed, too.
function people.TellLooks()
    if not players.isOnline then return end
    for _, player in ipairs(players.all) do
        local isMe = player == players.Me()
        local id = isMe and link.me or player.id
        if id and player.fighter and not player.isRemote then
            link.Say("LooksShown", id, wardrobe.Clothes(player.fighter) .. " " .. (isMe and players.Nation() or ""))
        end
    end
end

link.On("LooksShown", function(id, looks)
    local one = people.all[id]
    if not one then return end
    one.clothes, one.nation = looks:match "^([%d ]*)(.*)"
    if not players.isOnline then return end
    people.Refresh()
    for _, player in players.Present() do
        if player.id == id and player.isRemote then wardrobe.PutOn(player.fighter, one.clothes) end
    end
end)

--- Others see at once what somebody has put on.
local save = wardrobe.Save
function wardrobe.Save(fighter)
    save(fighter)
    people.TellLooks()
end

local lastWinner -- the place

--- The round that is over was won by whoever has that place, if by anybody. After the last one all begin anew.
function people.CountWin(place, isLast)
    lastWinner = place
    for _, one in pairs(people.all) do
        if one.place == place and one.where ~= "waiting" then one.wins = one.wins + 1 end
        if isLast then one.wins = 0 end
    end
end

--- A fighter that is new here may have won before, and wear the crown.
function people.ShowWins()
    local crown = engine.Scene.FindAll(game.Crown)[1]
    for _, player in players.Present() do
        local one = people.all[player.id]
        if one then
            player.fighter:GetComponent(game.CharacterStats).wins = one.wins
            if one.place == lastWinner and one.wins > 0 then crown:SetNewKing(player.fighter, true) end
        end
    end
    engine.Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
end

link.On("Lost", function() people.all, lastWinner = {}, nil end)

return people
