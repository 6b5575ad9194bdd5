-- One of several games that play a match together. `PEOPLE`, `ROUNDS`, `RELAY`, `NAME`, `PICTURES` and `RESTLESS` stand
-- before this text. People are driven by the computer here, and at the end of every round each game prints what it knows:
-- all must agree.

local bots = require "match/bots"
local rounds = require "match/rounds"
local connection = require "online/connection"
local match = require "online/match"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Time = engine.Time

local function People()
    local count = 0
    for _, player in ipairs(players.all) do
        if player.id and not player.isComputer then count = count + 1 end
    end
    return count
end

-- --- What there is

function players.GetMyCountry() return NAME == "Ada" and "Japan" or "Peru" end

local function Describe(player)
    local fighter = player.fighter
    if not fighter or not player.id then return (player.id or player.name) .. " away" end -- or at home with one who waits
    local rounding = 0.01 -- blows came in another order elsewhere, and 74.5 may be a hair less there
    local life = fighter.info.isDead and "dead" or ("%.0f"):format(fighter.HeaderHandler.health + rounding)
    local looks = ("%s %s %s"):format(fighter.nation, wardrobe.GetColor(fighter), wardrobe.GetWornItemIds(fighter))
    return ("%d %s %s wins %d weapon %d"):format(player.id, looks, life, players.GetWonRounds(fighter), fighter.fighting.CurrentWeaponIndex)
end

--- By number: {place, or none once it is gone, and since when}. That is game time: what flies seems to stand still while the
--- last blow is shown slowly.
local things = {}
local lost = -50 -- height: the host tells no more of what has fallen so deep, and it stays there on other devices

local function SeeThings()
    for number = 0, 80 do
        local thing = game.MultiplayerManager.Instance:GetSyncableObject(number)
        local place = thing and not thing:GetComponent(game.Controller) and thing.object.position or nil
        if place and place.y < lost then place = nil end
        local before = things[number] or {since = 0}
        local isStill = place and before.place and (before.place - place).magnitude < 0.4 or not place and not before.place
        things[number] = isStill and before or {place = place, since = Time.time}
    end
end

--- What lies still with its place; what moves, or has just come or gone, by number only.
local function DescribeThings()
    local lines = {}
    for number = 0, 80 do
        local thing = things[number]
        local isCalm = Time.time - thing.since > 0.5
        if not isCalm then
            lines[#lines + 1] = number
        elseif thing.place then
            lines[#lines + 1] = ("%d:%.1f/%.1f"):format(number, thing.place.z, thing.place.y)
        end
    end
    return table.concat(lines, " ")
end

local seen = {people = "", things = ""}

--- In every frame: a new map changes things before anybody hears of it.
local function See()
    local lines = {}
    for i, player in ipairs(players.all) do lines[i] = Describe(player) end
    SeeThings()
    seen = {people = table.concat(lines, ", "), things = DescribeThings()}
end

local function Tell(title)
    print("STATE " .. title .. ": " .. seen.people)
    print("THINGS " .. title .. ": " .. seen.things)
end

local copies = {} -- by fighter: {place, when it last jumped}

--- Copies of fighters may jump by more than two units in one frame, but not twice in a second.
local function WatchCopies()
    for _, player in ipairs(players.all) do
        local fighter = player.isRemote and players.canMove and player.fighter
        local lives = fighter and not fighter.info.isDead
        local copy = lives and (copies[fighter] or {jumped = 0})
        local place = lives and fighter.Torso.position
        if copy and copy.place and (place - copy.place).magnitude > 2 then
            local armed = fighter.fighting.weapon
            local blinks = armed and armed.object.name:find("Blink")
            if Time.unscaledTime - copy.jumped < 1 and not blinks then print("JUMPED twice: " .. player.id) end
            copy.jumped = Time.unscaledTime
        end
        if copy then copy.place = place end
        if fighter then copies[fighter] = copy or nil end
    end
end

-- --- The evening

bots.handicap = 0
require("match/hearts").healthGain = 0 -- the last one may reach its fighter just as the map changes, and others hear of it too late
local ended, wasFight, hasFought = 0, false, false -- rounds; the first is that at home
local hear = Relay2Game.MapChange
function Relay2Game:MapChange(...)
    See() -- on a bad line, much arrives in the same frame
    hear(self, ...)
end
connection.On("MapChange", function(_, _, _, _, _, _, _, _, round)
    if hasFought then Tell("round " .. round - 1) end -- else it was the way home
    ended, hasFought = round - 1, false
end)
connection.On("MatchStarts", function()
    print "FIGHTS"
    waitReal(5)
    local file = ("%s/round_%d.png"):format(engine.Application.persistentPath, ended + 1)
    if PICTURES then engine.Renderer.SavePicture(file) end
end)

engine.Log.Expect "Failed To Get Weapon" -- which lies elsewhere for a moment
wait(0.5)
match.Join("evening", NAME, RELAY)
while People() < PEOPLE do waitFrame() end

-- By the round in which somebody has had enough.
local breaks = RESTLESS and {
    [2] = NAME == "Bo" and function()
        match.Leave()
        rounds.ReturnHome()
        waitReal(3)
        match.Join("evening", NAME, RELAY)
    end,
    [3] = NAME == "Cleo" and function()
        local pause = engine.Scene.FindAll(game.PauseManager)[1]
        pause:PauseGame()
        pause:GoToLevelEditor()
        waitReal(8)
        engine.Scene.Find("Panels"):Find("desk/bar/quit/leave"):GetComponent(engine.Button):Click() -- this script begins anew
    end,
} or {}

--- The host opens the door, at first and after every podium, and gives everybody time to go.
local function OpenDoor()
    while true do
        waitReal(1.5)
        if players.isOnline and game.GameManager.stillInMenu and connection.hostId == connection.myId then
            match.EndRound(nil, false)
            waitReal(6)
        end
    end
end
startRoutine(OpenDoor)

while ended < ROUNDS do
    local round = game.MultiplayerManager.CurBattleCount
    if wasFight and breaks[round] then
        startRoutine(breaks[round])
        breaks[round] = nil
    end
    if players.canMove and not wasFight and game.GameManager.inFight then bots.Activate(players.GetLocalPlayer().fighter) end
    wasFight = players.canMove and game.GameManager.inFight
    hasFought = hasFought or wasFight
    engine.Input.SendKey("W", Time.frameCount % 500 == 0) -- who never touches a key is sent home
    See()
    WatchCopies()
    waitFrame()
end
quit(0)
