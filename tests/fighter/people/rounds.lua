-- Plays rounds as one kind of person and prints a line for each. `play` beside this file says what goes before it:
-- KIND, ROUNDS, and `kinds`.

local players = require "match/players"
local rounds = require "match/rounds"
local test = require "test"
local Input, Time = engine.Input, engine.Time
local longest = 90 -- seconds until a round counts as endless
local keys = {"A", "D", "Space", "C", "V", "F", "S"}

local held = {}
local function Hold(wanted)
    for _, key in ipairs(keys) do
        local down = wanted[key] and true or false
        if held[key] ~= down then Input.SendKey(key, down) end
        held[key] = down
    end
end

local function Nearest(me, others)
    local nearest, least = nil, math.huge
    for _, other in ipairs(others) do
        local distance = (other.Torso.position - me.Torso.position).magnitude
        if other.Torso.position.y < me.Torso.position.y - 6 then distance = distance + 100 end -- is falling
        if distance < least then nearest, least = other, distance end
    end
    return nearest
end

--- What one frame adds to the round's record.
local function Watch(all, round)
    round.quiet = round.quiet + Time.deltaTime
    for _, one in ipairs(all) do
        local fighter, health = one.fighter, one.fighter.HeaderHandler.health
        local lies = fighter.Torso.up.y < 0.34 and fighter.info.sinceGrounded < 0.1
        if health < one.health - 0.01 then round.quiet = 0 end
        if lies and not one.lies and not fighter.info.isDead then round.flat, round.quiet = round.flat + 1, 0 end
        if fighter.info.isDead and not one.dead then
            one.dead, round.quiet, round.deaths = true, 0, round.deaths + 1
            if health < -90 then round.edge = round.edge + 1 end -- only a fall hurts that much
        end
        one.health = health
        if lies then one.lies = true elseif fighter.Torso.up.y > 0.7 then one.lies = false end
    end
    round.longestQuiet = math.max(round.longestQuiet, round.quiet)
    for i, one in ipairs(all) do
        for j = i + 1, #all do
            local other = all[j]
            if not one.dead and not other.dead then
                local way = one.fighter.info.headTransform.position - other.fighter.info.headTransform.position
                if way.magnitude < 1.2 then
                    round.near = round.near + 1
                    if way.magnitude < 0.32 then round.overlap = round.overlap + 1 end -- of 0.48, a third
                end
            end
        end
    end
end

local function Arena()
    local maps = engine.Scene.FindAll(game.MapInfo)
    return #maps > 0 and maps[#maps].object.root.name:gsub(" ", "_") or "?"
end

local function Round(number)
    test.WaitForFight()
    local all, others = {}, {}
    for i, player in ipairs(players.all) do
        all[i] = {fighter = player.fighter, health = player.fighter.HeaderHandler.health}
    end
    local me = all[1].fighter
    local decide = kinds[KIND]()
    local round = {quiet = 0, longestQuiet = 0, flat = 0, deaths = 0, edge = 0, near = 0, overlap = 0, out = 0}
    local from = Time.time
    local living
    repeat
        others, living = {}, 0
        for _, one in ipairs(all) do
            if not one.fighter.info.isDead then
                living = living + 1
                if one.fighter ~= me then others[#others + 1] = one.fighter end
            end
        end
        Hold(not me.info.isDead and #others > 0 and decide(me, Nearest(me, others), others) or {})
        waitFrame()
        Watch(all, round)
        if me.info.isDead then round.out = round.out + Time.deltaTime end
    until living <= 1 or Time.time - from > longest
    Hold {}
    local winner = living > 1 and "endless" or not me.info.isDead and "me" or living == 1 and "bot" or "nobody"
    print(("round %s %d %s %.2f %s %.2f %d %d %d %d %d %d %.2f"):format(KIND, number, Arena(), Time.time - from, winner,
        round.longestQuiet, round.flat, round.deaths, round.edge, round.near, round.overlap, #all, round.out))
    if living > 1 then quit(0) end
    while rounds.phase == "fight" do waitFrame() end
end

for number = 1, ROUNDS do Round(number) end
quit(0)
