-- One of several games that play a match together. `PEOPLE`, `ROUNDS`, `PORT` and `NAME` stand before this text. People
-- are driven by the computer here, and at the end of every round each game prints what it knows: all must agree.

local bots = require "match/bots"
local link = require "online/link"
local match = require "online/match"
local players = require "match/players"

local function People()
    local count = 0
    for _, player in ipairs(players.all) do
        if player.id and not player.isComputer then count = count + 1 end
    end
    return count
end

local function Describe(player)
    local fighter = player.fighter
    if not fighter then return player.id .. " away" end
    local life = fighter.info.isDead and "dead" or ("%.0f"):format(fighter.HeaderHandler.health)
    return ("%d %s wins %d weapon %d"):format(player.id, life, players.WinsOf(fighter), fighter.fighting.CurrentWeaponIndex)
end

local function Tell(title)
    local lines = {}
    for i, player in ipairs(players.all) do lines[i] = Describe(player) end
    print("STATE " .. title .. ": " .. table.concat(lines, ", "))
end

bots.mercy = 0
local ended, wasFight = 0, false -- rounds; the first is that at home
link.On("MapChange", function(_, _, _, _, _, _, _, _, round)
    if round > 1 then Tell("round " .. round - 1) end
    ended = round - 1
end)

wait(0.5)
match.Join("evening", NAME, "127.0.0.1:" .. PORT)
while People() < PEOPLE do waitFrame() end

--- The host opens the door, at first and after every podium.
local function OpenDoor()
    while true do
        local isHome = game.GameManager.stillInMenu and link.host == link.me
        waitReal(1.5)
        if isHome and game.GameManager.stillInMenu then match.End(nil, false) end
    end
end
startRoutine(OpenDoor)

while ended < ROUNDS do
    if players.areFree and not wasFight and game.GameManager.inFight then bots.Wake(players.Me().fighter) end
    wasFight = players.areFree and game.GameManager.inFight
    engine.Input.SendKey("W", engine.Time.frameCount % 500 == 0) -- who never touches a key is sent home
    waitFrame()
end
quit(0)
