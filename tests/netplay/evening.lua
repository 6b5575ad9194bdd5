-- Runs in each of several games that play an online match together. evening_test.py writes the variables PEOPLE,
-- ROUNDS, RELAY, NAME, PICTURES and RESTLESS before this text. Bots control the fighters of the players. At the end of
-- each round, each game prints its state, and evening_test.py compares the states.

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

-- --- Describing the state of the game

function players.GetMyCountry() return NAME == "Ada" and "Japan" or "Peru" end

local function Describe(player)
    local fighter = player.fighter
    -- The fighter doesn't exist, or belongs to the home scene of a player who waits.
    if not fighter or not player.id then return (player.id or player.name) .. " away" end
    local rounding = 0.01 -- other games may have applied the hits in another order, so that 74.5 is slightly less there
    local life = fighter.info.isDead and "dead" or ("%.0f"):format(fighter.HeaderHandler.health + rounding)
    local looks = ("%s %s %s"):format(fighter.nation, wardrobe.GetColor(fighter), wardrobe.GetWornItemIds(fighter))
    return ("%d %s %s wins %d weapon %d"):format(player.id, looks, life, players.GetWonRounds(fighter), fighter.fighting.CurrentWeaponIndex)
end

--- By the number of the object: its position (nil if it doesn't exist), and since when it hasn't changed. Uses game
--- time, because flying objects seem to stand still during slow motion.
local things = {}
local lost = -50 -- height; the host sends no more updates for objects below it, so they stay there on other devices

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

--- Lists the objects with their positions. Objects that are moving, or have just appeared or disappeared, are listed
--- without a position.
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

--- Stores the current state. Called in every frame, because a new map changes the objects before the scripts are
--- notified.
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

local copies = {} -- by remote fighter: the last position, and the time of the last jump

--- Reports remote fighters that move by more than two units in one frame twice within a second. A single jump is
--- allowed.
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

-- --- Playing the match

bots.handicap = 0
-- A heart could reach its fighter just as the map changes, and the other games would apply it too late.
require("match/hearts").healthGain = 0
local ended, wasFight, hasFought = 0, false, false -- "ended" is the number of completed rounds
local hear = Relay2Game.MapChange
function Relay2Game:MapChange(...)
    See() -- with a bad connection, many messages arrive in the same frame
    hear(self, ...)
end
connection.On("MapChange", function(_, _, _, _, _, _, _, _, round)
    if hasFought then Tell("round " .. round - 1) end -- otherwise the players were only returning home
    ended, hasFought = round - 1, false
end)
connection.On("MatchStarts", function()
    print "FIGHTS"
    waitReal(5)
    local file = ("%s/round_%d.png"):format(engine.Application.persistentPath, ended + 1)
    if PICTURES then engine.Renderer.SavePicture(file) end
end)

engine.Log.Expect "Failed To Get Weapon" -- the weapon may be at another position on this device for a moment
wait(0.5)
match.Join("evening", NAME, RELAY)
while People() < PEOPLE do waitFrame() end

-- What players do in the middle of a round if RESTLESS is set, by round.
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
        -- Leaving the editor starts this script again.
        engine.Scene.Find("Panels"):Find("desk/bar/quit/leave"):GetComponent(engine.Button):Click()
    end,
} or {}

--- Starts the next match if this game is the host. Waits before and after this, so that all players have time to return
--- home.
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
    engine.Input.SendKey("W", Time.frameCount % 500 == 0) -- players without input are sent home
    See()
    WatchCopies()
    waitFrame()
end
quit(0)
