-- Prevents fights without any action. If nobody is hit for seven seconds, a boxing glove on a spring hits the least
-- active fighter. The glove passes through walls and never misses. After 47 seconds of a fight, a glove appears every
-- three seconds, and its hit is deadly.

local Time, Vector3 = engine.Time, engine.Vector3
local hitReactions = require "match/hit_reactions"
local hud = require "match/hud"
local stuckFighters = require "match/stuck_fighters"

local boxingGlove = {
    secondsWithoutHit = 7, -- seconds without a hit until a glove appears
    damage = 15,
    -- Seconds of a fight after which gloves kill. By then, the two additional opponents of a long fight have appeared.
    deadlyAfter = 47,
    deadlyInterval = 3,    -- seconds between two deadly gloves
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

--- Returns the fighter that hasn't hit anybody, and wasn't hit, for the longest time. If this is true for several
-- fighters, returns the one that is furthest away from the others.
local function FindLeastActiveFighter(livingFighters, lastHitTimes)
    local leastActive, lowestRank = nil, math.huge
    for _, fighter in ipairs(livingFighters) do
        local distance = math.huge
        for _, other in ipairs(livingFighters) do
            if other ~= fighter then
                distance = math.min(distance, (other.Torso.position - fighter.Torso.position).magnitude)
            end
        end
        local rank = (lastHitTimes[fighter] or 0) - distance * 0.01
        if rank < lowestRank then leastActive, lowestRank = fighter, rank end
    end
    return leastActive
end

--- Returns the direction (1 or -1) from a fighter to the nearest other fighter.
local function GetDirectionToNearestFighter(livingFighters, fighter)
    local nearest, shortest = 0, math.huge
    for _, other in ipairs(livingFighters) do
        local distance = other.Torso.position.z - fighter.Torso.position.z
        if other ~= fighter and math.abs(distance) < shortest then nearest, shortest = distance, math.abs(distance) end
    end
    return nearest < 0 and -1 or 1
end

--- Draws the spring between the boxing glove and its starting point.
local function DrawSpring(line, from, to)
    local turns = 24
    line.positionCount = turns + 1
    local direction = to - from
    local sideways = Vector3(0, -direction.z, direction.y).normalized * 0.3
    for i = 0, turns do
        line:SetPosition(i, from + direction * (i / turns) + sideways * (i == 0 and 0 or i == turns and 0 or i % 2 * 2 - 1))
    end
end

--- Moves the boxing glove, and returns when the movement is finished. `onProgress` is called in every frame with the
-- progress of the movement, from 0 to 1.
local function AnimateGlove(glove, seconds, easing, onProgress)
    local tween = engine.Tween.Animate(glove, seconds, onProgress)
    game.TweenImpl.SetEase(tween, easing)
    while not engine.Object.IsNull(tween) do waitFrame() end
end

--- Makes a boxing glove fly to a fighter, hit the fighter in the given direction (1 or -1), and fly back.
local function HitFighterWithGlove(fighter, direction, damage)
    local glove = engine.Scene.Copy(engine.Assets.Load("props/glove").root)
    local line = glove:GetComponent(engine.LineRenderer)
    -- Start beyond the edge of the screen. Otherwise the glove would appear in the middle of the air.
    local screenEdge = engine.Camera.main:ViewportToWorldPoint(Vector3(direction > 0 and 1 or 0, 0, 0))
    local distance = math.max(15, math.abs(screenEdge.z - fighter.Torso.position.z) + 1.5)
    local start = fighter.Torso.position + Vector3(0, 7, -direction * distance)
    local function MoveTo(progress)
        local position = start + (fighter.Torso.position - start) * progress
        glove.position = position
        glove.rotation = engine.Quaternion.LookRotation(fighter.Torso.position - start)
        DrawSpring(line, start, position)
    end
    MoveTo(0) -- the animation begins in the next frame
    AnimateGlove(glove, 0.48, "InQuad", function(progress)
        if not engine.Object.IsNull(fighter) then MoveTo(progress) end
    end)
    if engine.Object.IsNull(glove) then return end -- it was destroyed together with the map
    if engine.Object.IsNull(fighter) then return engine.Scene.Destroy(glove) end
    game.AudioManager.PlayOneOf(sounds, 1)
    if fighter.HasControl then -- remote fighters are hit on their own device
        CSharpCallLuaManager:RecordAttack(game.CommonDefinition.NoneWeaponId, "none", false, "")
        fighter.HeaderHandler:TakeDamage(damage, nil, game.DamageType.Other, false)
        hitReactions.KnockDown(fighter, Vector3(0, 7, direction * 9))
    end
    local extension = glove.position - start
    AnimateGlove(glove, 0.35, "Linear", function(progress)
        glove.position = start + extension * (1 - progress)
        DrawSpring(line, start, glove.position)
    end)
    if not engine.Object.IsNull(glove) then engine.Scene.Destroy(glove) end
end

--- Stores the current time for all fighters that were hit since the last call, and for their attackers. Returns whether
-- anybody was hit. Dead fighters are included, because the hit that killed them counts, too.
local function UpdateLastHitTimes(lastHealth, lastHitTimes)
    local hit = false
    for _, fighter in ipairs(game.ControllerHandler.players) do
        local health = fighter and fighter.HeaderHandler.health
        if fighter and health < (lastHealth[fighter] or health) - 0.5 then
            hit, lastHitTimes[fighter] = true, Time.time
            if fighter.damager then lastHitTimes[fighter.damager] = Time.time end
        end
        if fighter then lastHealth[fighter] = health end
    end
    return hit
end

--- Returns the number of seconds after which the boxing gloves become deadly. If the options allow more than two
-- additional opponents, this takes longer, so that all of them can appear. In online matches, this function ignores
-- the options, because they can differ between the devices.
local function GetSecondsUntilDeadlyGloves()
    local opponents = game.MatchmakingHandler.IsNetworkMatch and 2 or math.max(game.OptionsHolder.bots, 2)
    return boxingGlove.deadlyAfter + 10 * (opponents - 2)
end

--- Lets boxing gloves hit inactive fighters until the fight ends, and frees fighters that are stuck. Called at the
-- beginning of each fight.
function boxingGlove.HitInactiveFighters()
    local lastHealth, lastHitTimes, stuckStates = {}, {}, {}
    local startTime, quietSince, lastGlove = Time.time, Time.time, 0
    startRoutine(function()
        local living = FindLivingFighters()
        while game.GameManager.inFight and #living > 1 do
            if UpdateLastHitTimes(lastHealth, lastHitTimes) then quietSince = Time.time end
            stuckFighters.FreeStuckFighters(living, stuckStates)
            local isDeadly = Time.time - startTime > GetSecondsUntilDeadlyGloves()
            local nextGlove = isDeadly and lastGlove + boxingGlove.deadlyInterval
                or math.max(quietSince, lastGlove) + boxingGlove.secondsWithoutHit
            if Time.time > nextGlove then
                lastGlove = Time.time
                if isDeadly then hud.ShowBanner("<size=64>Bedtime!</size>", 1) end
                local fighter = FindLeastActiveFighter(living, lastHitTimes)
                local direction = GetDirectionToNearestFighter(living, fighter)
                startRoutine(HitFighterWithGlove, fighter, direction, isDeadly and 1000 or boxingGlove.damage)
            end
            waitFrame()
            living = FindLivingFighters()
        end
    end)
end

return boxingGlove
