-- Plays rounds as one kind of player, and prints the results of each round. The program `play` in this folder starts this
-- script, and defines KIND, ROUNDS and `kinds` before it.

local players = require "match/players"
local rounds = require "match/rounds"
local test = require "test"
local Input, Time = engine.Input, engine.Time
local maxSeconds = 90 -- longer rounds count as endless
local keys = {"A", "D", "Space", "C", "V", "F", "S"}

local heldKeys = {}

--- Holds the given keys, and releases all others.
local function HoldKeys(wantedKeys)
    for _, key in ipairs(keys) do
        local isHeld = wantedKeys[key] and true or false
        if heldKeys[key] ~= isHeld then Input.SendKey(key, isHeld) end
        heldKeys[key] = isHeld
    end
end

local function FindNearestFighter(me, others)
    local nearest, shortestDistance = nil, math.huge
    for _, other in ipairs(others) do
        local distance = (other.Torso.position - me.Torso.position).magnitude
        local isFalling = other.Torso.position.y < me.Torso.position.y - 6
        if isFalling then distance = distance + 100 end -- prefers fighters that aren't falling into an abyss
        if distance < shortestDistance then nearest, shortestDistance = other, distance end
    end
    return nearest
end

--- Updates the statistics of a round in every frame:
--   quiet          seconds since anything has happened; `longestQuiet` is the maximum
--   falls          how often a fighter has fallen to the ground
--   deaths, edge   how many fighters have died, and how many of them fell off the map
--   near, overlap  in how many frames two heads were close together, and how often they overlapped
local function UpdateRoundStatistics(fighterStates, round)
    round.quiet = round.quiet + Time.deltaTime
    for _, state in ipairs(fighterStates) do
        local fighter, health = state.fighter, state.fighter.HeaderHandler.health
        local isLying = fighter.Torso.up.y < 0.34 and fighter.info.sinceGrounded < 0.1
        if health < state.health - 0.01 then round.quiet = 0 end
        if isLying and not state.isDown and not fighter.info.isDead then round.falls, round.quiet = round.falls + 1, 0 end
        if fighter.info.isDead and not state.isDead then
            state.isDead, round.quiet, round.deaths = true, 0, round.deaths + 1
            if health < -90 then round.edge = round.edge + 1 end -- only a fall off the map does so much damage
        end
        state.health = health
        if isLying then state.isDown = true elseif fighter.Torso.up.y > 0.7 then state.isDown = false end
    end
    round.longestQuiet = math.max(round.longestQuiet, round.quiet)
    for i, state in ipairs(fighterStates) do
        for j = i + 1, #fighterStates do
            local other = fighterStates[j]
            if not state.isDead and not other.isDead then
                local offset = state.fighter.info.headTransform.position - other.fighter.info.headTransform.position
                if offset.magnitude < 1.2 then
                    round.near = round.near + 1
                    -- Heads have a diameter of 0.48 units. They count as overlapping if a third of them overlaps.
                    if offset.magnitude < 0.32 then round.overlap = round.overlap + 1 end
                end
            end
        end
    end
end

local function GetArenaName()
    local maps = engine.Scene.FindAll(game.MapInfo)
    return #maps > 0 and maps[#maps].object.root.name:gsub(" ", "_") or "?"
end

local function PlayRound(roundNumber)
    test.WaitForFight()
    local states, others = {}, {}
    for i, player in ipairs(players.all) do
        states[i] = {fighter = player.fighter, health = player.fighter.HeaderHandler.health}
    end
    local me = states[1].fighter
    local chooseKeys = kinds[KIND]()
    local round = {quiet = 0, longestQuiet = 0, falls = 0, deaths = 0, edge = 0, near = 0, overlap = 0, out = 0}
    local startTime = Time.time
    local livingCount
    repeat
        others, livingCount = {}, 0
        for _, state in ipairs(states) do
            if not state.fighter.info.isDead then
                livingCount = livingCount + 1
                if state.fighter ~= me then others[#others + 1] = state.fighter end
            end
        end
        local canPlay = not me.info.isDead and #others > 0
        HoldKeys(canPlay and chooseKeys(me, FindNearestFighter(me, others), others) or {})
        waitFrame()
        UpdateRoundStatistics(states, round)
        if me.info.isDead then round.out = round.out + Time.deltaTime end -- seconds for which the player has to wait
    until livingCount <= 1 or Time.time - startTime > maxSeconds
    HoldKeys {}
    local winner = livingCount > 1 and "endless" or not me.info.isDead and "me" or livingCount == 1 and "bot" or "nobody"
    print(("round %s %d %s %.2f %s %.2f %d %d %d %d %d %d %.2f"):format(KIND, roundNumber, GetArenaName(),
        Time.time - startTime, winner, round.longestQuiet, round.falls, round.deaths, round.edge, round.near,
        round.overlap, #states, round.out))
    if livingCount > 1 then quit(0) end
    while rounds.phase == "fight" do waitFrame() end
end

for number = 1, ROUNDS do PlayRound(number) end
quit(0)
