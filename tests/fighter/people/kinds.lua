-- People as one meets them, pressing real keys. Each kind is a function that is asked in every game frame what to hold:
-- it returns a set of keys. `me` and `others` are fighters, `nearest` is who is closest.

local Physics, Random, Vector3 = engine.Physics, engine.Random, engine.Vector3
local kinds = {}

local function Chance(share) return Random.Range(0, 1) < share end
local function Towards(me, other) return other.Torso.position.z > me.Torso.position.z and "A" or "D" end -- A is left, +z
local function Away(me, other) return Towards(me, other) == "A" and "D" or "A" end
local function Distance(me, other) return (me.Torso.position - other.Torso.position).magnitude end

--- Is there ground a little further on that side?
local function IsSafe(me, key, step)
    local from = me.Torso.position
    return Physics.Raycast(Vector3(0, from.y, from.z + (key == "A" and 1 or -1) * (step or 1)), Vector3(0, -1, 0), 6)
end

--- A weapon that lies within reach of empty hands, which everybody runs for.
local function Prize(me)
    if me.fighting.HasWeapon then return end
    for _, weapon in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do
        local way = weapon.object.position - me.Torso.position
        if math.abs(way.z) < 5 and math.abs(way.y) < 2 then return way.z > 0 and "A" or "D" end
    end
end

--- Decides anew only every so often, as hands do.
local function Slowly(shortest, longest, decide)
    return function()
        local keys, frames = {}, 0
        return function(me, nearest, others)
            frames = frames - 1
            if frames <= 0 then
                frames = Random.RangeInt(shortest, longest)
                keys = decide(me, nearest, others)
            end
            return keys
        end
    end
end

--- Slow, now and then forgets the edge, hits when near, now and then a jump or a block for no reason.
kinds.beginner = Slowly(14, 26, function(me, nearest)
    if not IsSafe(me, "A", 0) then return {Space = true, [me.Torso.position.z > 0 and "D" or "A"] = true} end -- help!
    local keys, towards = {}, Prize(me) or Towards(me, nearest)
    if Distance(me, nearest) > 1.1 or Chance(0.2) then keys[towards] = IsSafe(me, towards, 3.2) or Chance(0.25) end
    local reach = me.fighting.HasWeapon and 8 or 2
    if Distance(me, nearest) < reach and Chance(0.7) then keys.C = true end
    if Chance(0.15) then keys.Space = true end
    if Chance(0.08) then keys.V = true end
    return keys
end)

--- Strikes from the longest distance, steps back, blocks what he sees coming, minds the edge.
kinds.good = Slowly(5, 9, function(me, nearest)
    local keys, distance = {}, Distance(me, nearest)
    local towards, away = Towards(me, nearest), Away(me, nearest)
    if distance < 1.7 and nearest.fighting.counter < 0.25 and Chance(0.5) then
        keys.V, keys[towards] = true, true
    elseif distance < (me.fighting.HasWeapon and 9 or 2.2) then
        keys.C = Chance(0.7)
        keys[distance > 1.6 and towards or away] = true
    else
        keys[Prize(me) or towards] = true
        if nearest.Torso.position.y > me.Torso.position.y + 1.2 then keys.Space = true end
    end
    for _, key in ipairs {"A", "D"} do
        if keys[key] and not IsSafe(me, key) then
            if IsSafe(me, key, 3.2) then keys.Space = true else keys[key] = nil end
        end
    end
    return keys
end)

--- Holds the punch button and runs at people.
kinds.hammer = Slowly(8, 14, function(me, nearest)
    return {C = true, [Towards(me, nearest)] = true}
end)

--- Jumps at people and kicks.
kinds.kicker = Slowly(6, 12, function(me, nearest)
    local keys = {[Towards(me, nearest)] = true}
    if me.info.isGrounded then keys.Space = Distance(me, nearest) < 4 end
    if not me.info.isGrounded and Distance(me, nearest) < 2.2 then keys.C = true end
    return keys
end)

--- Only grabs, carries for a moment, throws.
function kinds.grabber()
    local held = 0
    return function(me, nearest)
        local keys = {[Towards(me, nearest)] = true}
        if me.grabHandler.isHoldingSomething then held = held + 1 end
        keys.F = Distance(me, nearest) < 1.4 and held < 30 or held > 0 and held < 30
        if held >= 30 then
            held = held + 1
            if held > 45 then held = 0 end
        end
        return keys
    end
end

--- Runs away, stands where nobody gets at him, and grabs whoever comes.
kinds.troll = Slowly(10, 30, function(me, nearest)
    local keys, distance = {}, Distance(me, nearest)
    if distance < 1.3 then
        keys.F = true
    elseif distance < 5 then
        local away = Away(me, nearest)
        if IsSafe(me, away, 0.8) then keys[away] = true elseif IsSafe(me, away, 3) then keys[away], keys.Space = true, true end
    end
    if Chance(0.1) then keys.Space = true end
    return keys
end)

--- Has gone to fetch a drink.
function kinds.idle() return function() return {} end end

return kinds
