-- Prevents fights without any action. If nobody is hit for some seconds, a boxing glove on a spring hits the least
-- active fighter. It passes through walls and never misses. After 47 seconds of a round, a glove comes every three
-- seconds and kills.

local Time, Vector3 = engine.Time, engine.Vector3
local hitReactions = require "match/hit_reactions"
local hud = require "match/hud"
local stuckFighters = require "match/stuck_fighters"

local boxingGlove = {
    secondsWithoutHit = 7, -- before a glove comes
    damage = 15,
    deadlyAfter = 47,      -- seconds of a fight after which gloves kill; two additional opponents have appeared by then
    deadlyInterval = 3,    -- seconds between these gloves
}

local sounds = {}
for i = 1, 3 do sounds[i] = engine.Assets.Load("sounds/heavy" .. i) end

local function FindLivingFighters()
    local living = {}
    for _, fighter in ipairs(game.ControllerHandler.players) do
        if fighter and not fighter.info.isDead then living[#living + 1] = fighter end
    end
    return living
end

--- Returns the fighter whose last hit is the longest time ago, no matter whether it hit somebody or was hit. If several
-- are equal, it is the one who is furthest away from the others.
local function FindLeastActive(living, lastHitTimes)
    local leastActive, lowestRank = nil, math.huge
    for _, fighter in ipairs(living) do
        local distance = math.huge
        for _, other in ipairs(living) do
            if other ~= fighter then
                distance = math.min(distance, (other.Torso.position - fighter.Torso.position).magnitude)
            end
        end
        local rank = (lastHitTimes[fighter] or 0) - distance * 0.01
        if rank < lowestRank then leastActive, lowestRank = fighter, rank end
    end
    return leastActive
end

--- Returns the direction (1 or -1) in which the nearest other fighter is.
local function GetDirectionToNearest(living, fighter)
    local nearest, shortest = 0, math.huge
    for _, other in ipairs(living) do
        local distance = other.Torso.position.z - fighter.Torso.position.z
        if other ~= fighter and math.abs(distance) < shortest then nearest, shortest = distance, math.abs(distance) end
    end
    return nearest < 0 and -1 or 1
end

--- Draws the spring between the glove and its starting point.
local function DrawSpring(line, from, to)
    local turns = 24
    line.positionCount = turns + 1
    local direction = to - from
    local sideways = Vector3(0, -direction.z, direction.y).normalized * 0.3
    for i = 0, turns do
        line:SetPosition(i, from + direction * (i / turns) + sideways * (i == 0 and 0 or i == turns and 0 or i % 2 * 2 - 1))
    end
end

--- Moves the glove, and returns when the movement is finished. `step` is called in every frame with its progress from 0
-- to 1.
local function MoveGlove(glove, seconds, ease, step)
    local tween = engine.Tween.Animate(glove, seconds, step)
    game.TweenImpl.SetEase(tween, ease)
    while not engine.Object.IsNull(tween) do waitFrame() end
end

--- Lets a glove fly to a fighter, hit it in the given direction (1 or -1) and return.
local function HitWithGlove(fighter, direction, damage)
    local glove = engine.Scene.Copy(engine.Assets.Load("props/glove").root)
    local line = glove:GetComponent(engine.LineRenderer)
    local start = fighter.Torso.position + Vector3(0, 7, -direction * 15)
    local function MoveTo(share)
        local position = start + (fighter.Torso.position - start) * share
        glove.position = position
        glove.rotation = engine.Quaternion.LookRotation(fighter.Torso.position - start)
        DrawSpring(line, start, position)
    end
    MoveGlove(glove, 0.48, "InQuad", function(share)
        if not engine.Object.IsNull(fighter) then MoveTo(share) end
    end)
    if engine.Object.IsNull(glove) then return end -- it was destroyed together with the map
    if engine.Object.IsNull(fighter) then return engine.Scene.Destroy(glove) end
    game.AudioManager.PlayOneOf(sounds, 1)
    if fighter.HasControl then -- remote fighters are hit on their own device
        CSharpCallLuaManager:RecordAttack(-2, "none", false, "")
        fighter.HeaderHandler:TakeDamage(damage, nil, game.DamageType.Other, false)
        hitReactions.KnockDown(fighter, Vector3(0, 7, direction * 9))
    end
    local distance = glove.position - start
    MoveGlove(glove, 0.35, "Linear", function(share)
        glove.position = start + distance * (1 - share)
        DrawSpring(line, start, glove.position)
    end)
    if not engine.Object.IsNull(glove) then engine.Scene.Destroy(glove) end
end

--- Stores the time of the last hit for each fighter that was involved. Returns whether somebody was hit since the last
-- call.
local function RecordHits(living, lastHealth, lastHitTimes)
    local hit = false
    for _, fighter in ipairs(living) do
        local health = fighter.HeaderHandler.health
        if health < (lastHealth[fighter] or health) - 0.5 then
            hit, lastHitTimes[fighter] = true, Time.time
            if fighter.damager then lastHitTimes[fighter.damager] = Time.time end
        end
        lastHealth[fighter] = health
    end
    return hit
end

--- Returns after how many seconds the gloves begin to kill. If the player chose more than two additional opponents, it
-- is later, so that all of them can appear. Online all devices use the same time, because each player has their own
-- settings.
local function GetDeadlyTime()
    local opponents = game.MatchmakingHandler.IsNetworkMatch and 2 or math.max(game.OptionsHolder.bots, 2)
    return boxingGlove.deadlyAfter + 10 * (opponents - 2)
end

--- Watches a fight until it ends. Called when it begins.
function boxingGlove.WatchFight()
    local lastHealth, lastHitTimes, stuckStates = {}, {}, {}
    local startTime, quietSince, lastGlove = Time.time, Time.time, 0
    startRoutine(function()
        local living = FindLivingFighters()
        while game.GameManager.inFight and #living > 1 do
            if RecordHits(living, lastHealth, lastHitTimes) then quietSince = Time.time end
            stuckFighters.Update(living, stuckStates)
            local isDeadly = Time.time - startTime > GetDeadlyTime()
            local nextGlove = isDeadly and lastGlove + boxingGlove.deadlyInterval
                or math.max(quietSince, lastGlove) + boxingGlove.secondsWithoutHit
            if Time.time > nextGlove then
                lastGlove = Time.time
                if isDeadly then hud.ShowBanner("<size=64>Bedtime!</size>", 1, {isLow = true}) end
                local fighter = FindLeastActive(living, lastHitTimes)
                local direction = GetDirectionToNearest(living, fighter)
                startRoutine(HitWithGlove, fighter, direction, isDeadly and 1000 or boxingGlove.damage)
            end
            waitFrame()
            living = FindLivingFighters()
        end
    end)
end

return boxingGlove
