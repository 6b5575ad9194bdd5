-- Nothing stalls a round: when nobody hits anybody for a while, a boxing glove on a spring comes for whoever does least.
-- It passes through walls and never misses. After three quarters of a minute it comes without being asked, and means it.

local Time, Vector3 = engine.Time, engine.Vector3
local blows = require "match/blows"
local hud = require "match/hud"
local stuck = require "match/stuck"

local stall = {
    patience = 7,   -- seconds without a hit
    damage = 15,
    late = 47,      -- seconds of fight from which nobody waits for anybody; two uninvited guests have come by then
    every = 3,      -- seconds between gloves then
}

local sounds = {}
for i = 1, 3 do sounds[i] = engine.Assets.Load("sounds/heavy" .. i) end

local function Living()
    local living = {}
    for _, one in ipairs(game.ControllerHandler.players) do
        if one and not one.info.isDead then living[#living + 1] = one end
    end
    return living
end

--- Who hit somebody, or was hit, the longest time ago. Of two alike, who stands further from the others.
local function Idlest(living, deeds)
    local idlest, least = nil, math.huge
    for _, one in ipairs(living) do
        local alone = math.huge
        for _, other in ipairs(living) do
            if other ~= one then alone = math.min(alone, (other.Torso.position - one.Torso.position).magnitude) end
        end
        local rank = (deeds[one] or 0) - alone * 0.01
        if rank < least then idlest, least = one, rank end
    end
    return idlest
end

--- Towards the next one who could do with company.
local function Towards(living, one)
    local aside, nearest = 0, math.huge
    for _, other in ipairs(living) do
        local way = other.Torso.position.z - one.Torso.position.z
        if other ~= one and math.abs(way) < nearest then aside, nearest = way, math.abs(way) end
    end
    return aside < 0 and -1 or 1
end

--- The spring between the fist and where it hangs.
local function DrawSpring(line, from, to)
    local turns = 24
    line.positionCount = turns + 1
    local way = to - from
    local across = Vector3(0, -way.z, way.y).normalized * 0.3
    for i = 0, turns do
        line:SetPosition(i, from + way * (i / turns) + across * (i == 0 and 0 or i == turns and 0 or i % 2 * 2 - 1))
    end
end

--- Returns when it is there.
local function Move(glove, seconds, ease, step)
    local way = engine.Tween.On(glove, seconds, step)
    game.TweenImpl.SetEase(way, ease)
    while not engine.Object.IsNull(way) do waitFrame() end
end

local function Swing(one, aside, damage)
    local glove = engine.Scene.Copy(engine.Assets.Load("props/glove").root)
    local line = glove:GetComponent(engine.LineRenderer)
    local hook = one.Torso.position + Vector3(0, 7, -aside * 15)
    local function Place(share)
        local at = hook + (one.Torso.position - hook) * share
        glove.position = at
        glove.rotation = engine.Quaternion.LookRotation(one.Torso.position - hook)
        DrawSpring(line, hook, at)
    end
    Move(glove, 0.48, "InQuad", function(share)
        if not engine.Object.IsNull(one) then Place(share) end
    end)
    if engine.Object.IsNull(glove) then return end -- the arena has gone, and it went along
    if engine.Object.IsNull(one) then return engine.Scene.Destroy(glove) end
    game.AudioManager.PlayOneOf(sounds, 1)
    if one.HasControl then -- others' fighters are hit on their own device
        CSharpCallLuaManager:RecordAttack(-2, "none", false, "")
        one.HeaderHandler:TakeDamage(damage, nil, game.DamageType.Other, false)
        blows.Launch(one, Vector3(0, 7, aside * 9))
    end
    local way = glove.position - hook
    Move(glove, 0.35, "Linear", function(share)
        glove.position = hook + way * (1 - share)
        DrawSpring(line, hook, glove.position)
    end)
    if not engine.Object.IsNull(glove) then engine.Scene.Destroy(glove) end
end

--- Notes who had to do with a hit. Returns whether there was one.
local function WatchHits(living, health, deeds)
    local hit = false
    for _, one in ipairs(living) do
        local now = one.HeaderHandler.health
        if now < (health[one] or now) - 0.5 then
            hit, deeds[one] = true, Time.time
            if one.damager then deeds[one.damager] = Time.time end
        end
        health[one] = now
    end
    return hit
end

--- Who asked for more guests meets them all. Online each device has its own choice, and one bedtime is for all.
local function Bedtime()
    local guests = game.MatchmakingHandler.IsNetworkMatch and 2 or math.max(game.OptionsHolder.bots, 2)
    return stall.late + 10 * (guests - 2)
end

--- From the beginning of a fight to its end.
function stall.Watch()
    local health, deeds, downs = {}, {}, {}
    local from, quietSince, lastGlove = Time.time, Time.time, 0
    startRoutine(function()
        local living = Living()
        while game.GameManager.inFight and #living > 1 do
            if WatchHits(living, health, deeds) then quietSince = Time.time end
            stuck.Watch(living, downs)
            local isLate = Time.time - from > Bedtime()
            local due = isLate and lastGlove + stall.every or math.max(quietSince, lastGlove) + stall.patience
            if Time.time > due then
                lastGlove = Time.time
                if isLate then hud.Shout("<size=64>Bedtime!</size>", 1, {isLow = true}) end
                local one = Idlest(living, deeds)
                startRoutine(function() Swing(one, Towards(living, one), isLate and 1000 or stall.damage) end)
            end
            waitFrame()
            living = Living()
        end
    end)
end

return stall
