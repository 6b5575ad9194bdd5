-- Runs in each of several games that play an online match together. whole_match_test.py writes the variables
-- PLAYER_COUNT, ROUND_COUNT, RELAY, NAME, SAVE_PICTURES and LEAVE_AND_RETURN before this text. Bots control the
-- fighters of the players. At the end of each round, each game prints its state, and whole_match_test.py compares the
-- states.

local bots = require "match/bots"
local rounds = require "match/rounds"
local connection = require "online/connection"
local match = require "online/match"
local players = require "match/players"
local wardrobe = require "match/wardrobe"
local Time = engine.Time

local function CountHumanPlayers()
    local count = 0
    for _, player in ipairs(players.all) do
        if player.id and not player.isComputer then count = count + 1 end
    end
    return count
end

-- --- Describing the state of the game

function players.GetMyCountry() return NAME == "Ada" and "Japan" or "Peru" end

local function DescribePlayer(player)
    local fighter = player.fighter
    -- Players who wait for the next round have no fighter, or only one in their home scene.
    if not fighter or not player.id then return (player.id or player.name) .. " has no fighter" end
    local rounding = 0.01 -- other games may have applied the hits in another order, so that 74.5 is slightly less there
    local health = fighter.info.isDead and "dead" or ("%.0f"):format(fighter.HeaderHandler.health + rounding)
    local appearance = ("%s %s %s"):format(fighter.nation, wardrobe.GetColor(fighter), wardrobe.GetWornItemIds(fighter))
    local hasCrown = engine.Scene.FindAll(game.Crown)[1].crownBarrer == fighter
    return ("%d %s %s wins %d weapon %d%s"):format(player.id, appearance, health, players.GetWonRounds(fighter),
        fighter.fighting.CurrentWeaponIndex, hasCrown and " crown" or "")
end

--- The last known state of each object, by the number of the object:
--   position  the position, or nil if the object doesn't exist
--   since     the game time at which the position last changed. Real time would be wrong, because flying objects move so
--             little during slow motion that they would count as still.
local objects = {}
local minHeight = -50 -- objects below this height are ignored, because the host no longer sends their positions

local function UpdateObjectPositions()
    for number = 0, 80 do
        local object = game.MultiplayerManager.Instance:GetSyncableObject(number)
        local position = object and not object:GetComponent(game.Controller) and object.object.position or nil
        if position and position.y < minHeight then position = nil end
        local before = objects[number] or {since = 0}
        local isStill = position and before.position and (before.position - position).magnitude < 0.4
            or not position and not before.position
        objects[number] = isStill and before or {position = position, since = Time.time}
    end
end

--- Lists the objects with their positions. Objects that are moving, or have just appeared or disappeared, are listed
-- without a position.
local function DescribeObjectPositions()
    local lines = {}
    for number = 0, 80 do
        local object = objects[number]
        local isStill = Time.time - object.since > 0.5
        if not isStill then
            lines[#lines + 1] = number
        elseif object.position then
            lines[#lines + 1] = ("%d:%.1f/%.1f"):format(number, object.position.z, object.position.y)
        end
    end
    return table.concat(lines, " ")
end

local state = {players = "", objects = ""}

--- Stores the current state of players and objects. This must happen in every frame, because a new map changes the
-- objects before scripts are notified.
local function StoreGameState()
    local lines = {}
    for i, player in ipairs(players.all) do lines[i] = DescribePlayer(player) end
    UpdateObjectPositions()
    state = {players = table.concat(lines, ", "), objects = DescribeObjectPositions()}
end

local function PrintGameState(title)
    print("PLAYERS " .. title .. ": " .. state.players)
    print("OBJECTS " .. title .. ": " .. state.objects)
end

local remoteFighters = {} -- for each remote fighter: the last position, and the time of the last jump

--- Reports a remote fighter that jumps twice within a second. A jump is a movement by more than two units in one frame.
-- A single jump is allowed.
local function ReportPositionJumps()
    for _, player in ipairs(players.all) do
        local fighter = player.isRemote and players.canMove and player.fighter
        local isAlive = fighter and not fighter.info.isDead
        local previous = isAlive and (remoteFighters[fighter] or {jumpTime = 0})
        local position = isAlive and fighter.Torso.position
        if previous and previous.position and (position - previous.position).magnitude > 2 then
            local weapon = fighter.fighting.weapon
            local canTeleport = weapon and weapon.object.name:find("Blink")
            if Time.unscaledTime - previous.jumpTime < 1 and not canTeleport then print("JUMPED twice: " .. player.id) end
            previous.jumpTime = Time.unscaledTime
        end
        if previous then previous.position = position end
        if fighter then remoteFighters[fighter] = previous or nil end
    end
end

-- --- Playing the match

-- Hearts give no health in this test. Otherwise, a heart could reach a fighter just as the map changes, and the other
-- games would add the health too late.
require("match/hearts").healthGain = 0
local completedRounds, wasFight, hasFought = 0, false, false
local originalMapChange = Relay2Game.MapChange
function Relay2Game:MapChange(...)
    StoreGameState() -- with a bad connection, many messages arrive in the same frame
    originalMapChange(self, ...)
end
connection.On("MapChange", function(_, _, _, _, _, _, _, _, round)
    if hasFought then PrintGameState("round " .. round - 1) end -- without a fight, the players were only returning home
    completedRounds, hasFought = round - 1, false
end)
connection.On("MatchStarts", function()
    print "FIGHTS"
    waitReal(5)
    local file = ("%s/round_%d.png"):format(engine.Application.persistentPath, completedRounds + 1)
    if SAVE_PICTURES then engine.Renderer.SaveScreenshot(file) end
end)

engine.Log.ExpectError "Failed To Get Weapon" -- the weapon may be at another position on this device for a moment
wait(0.5)
match.Join("test", NAME, RELAY)
while CountHumanPlayers() < PLAYER_COUNT do waitFrame() end

-- If LEAVE_AND_RETURN is set, some players leave a round and return. The keys are the numbers of the rounds.
local interruptions = LEAVE_AND_RETURN and {
    [2] = NAME == "Bo" and function()
        match.Leave()
        rounds.ReturnHome()
        waitReal(3)
        match.Join("test", NAME, RELAY)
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

--- If this game is the host, starts a new match whenever the players are at home. The pauses give all players time to
-- return home.
local function StartMatchesAsHost()
    while true do
        waitReal(1.5)
        if players.isOnline and game.GameManager.stillInMenu and connection.hostId == connection.myId then
            game.GameManager.Instance:ChangeMap(game.Network.Protocol.kNobody)
            waitReal(6)
        end
    end
end
startRoutine(StartMatchesAsHost)

while completedRounds < ROUND_COUNT do
    local round = game.MultiplayerManager.CurBattleCount
    if wasFight and interruptions[round] then
        startRoutine(interruptions[round])
        interruptions[round] = nil
    end
    if players.canMove and not wasFight and game.GameManager.inFight then bots.Activate(players.GetLocalPlayer().fighter) end
    wasFight = players.canMove and game.GameManager.inFight
    hasFought = hasFought or wasFight
    engine.Input.SendKey("W", Time.frameCount % 500 == 0) -- players without input are sent home
    StoreGameState()
    ReportPositionJumps()
    waitFrame()
end
quit(0)
