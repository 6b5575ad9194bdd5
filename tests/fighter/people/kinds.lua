-- Simulates several kinds of players, from beginners to trolls. They press the same keys as people. Each function in
-- `kinds` creates a player of this kind, which is a function that is called in every frame of the game. It returns the
-- keys that the player holds in this frame, as a table like {A = true}. Its arguments are the player's own fighter `me`,
-- the `nearest` opponent, and all living opponents.

local Physics, Random, Vector3 = engine.Physics, engine.Random, engine.Vector3
local kinds = {}

local function GetRandomBool(probability) return Random.Range(0, 1) < probability end

-- The key A runs to the left, which is the direction of the z axis. The key D runs to the right.
local function GetRunKeyTowards(me, opponent) return opponent.Torso.position.z > me.Torso.position.z and "A" or "D" end
local function GetRunKeyAwayFrom(me, opponent) return GetRunKeyTowards(me, opponent) == "A" and "D" or "A" end
local function GetDistance(me, opponent) return (me.Torso.position - opponent.Torso.position).magnitude end

--- Returns whether there is ground beside the fighter, on the side to which `runKey` leads. `distance` is 1 unit by
-- default.
local function HasGroundAhead(me, runKey, distance)
    local position = me.Torso.position
    local z = position.z + (runKey == "A" and 1 or -1) * (distance or 1)
    return Physics.Raycast(Vector3(0, position.y, z), Vector3(0, -1, 0), 6)
end

--- Returns the key that leads to a nearby weapon. Returns nil if there is no such weapon, or if the fighter already has
-- a weapon.
local function GetRunKeyToNearbyWeapon(me)
    if me.fighting.HasWeapon then return end
    for _, weapon in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do
        local offset = weapon.object.position - me.Torso.position
        if math.abs(offset.z) < 5 and math.abs(offset.y) < 2 then return offset.z > 0 and "A" or "D" end
    end
end

--- Creates a kind of player that only calls `chooseKeys` from time to time, because people need time to react.
-- `minReactionFrames` and `maxReactionFrames` limit the time between two decisions.
local function CreatePlayerKind(minReactionFrames, maxReactionFrames, chooseKeys)
    return function()
        local keys, frames = {}, 0
        return function(me, nearest, others)
            frames = frames - 1
            if frames <= 0 then
                frames = Random.RangeInt(minReactionFrames, maxReactionFrames)
                keys = chooseKeys(me, nearest, others)
            end
            return keys
        end
    end
end

--- A beginner reacts slowly, punches when an opponent is near, and sometimes jumps, blocks or runs over an edge for no
-- reason.
kinds.beginner = CreatePlayerKind(14, 26, function(me, nearest)
    local isAboveAbyss = not HasGroundAhead(me, "A", 0)
    if isAboveAbyss then return {Space = true, [me.Torso.position.z > 0 and "D" or "A"] = true} end
    local keys, towards = {}, GetRunKeyToNearbyWeapon(me) or GetRunKeyTowards(me, nearest)
    if GetDistance(me, nearest) > 1.1 or GetRandomBool(0.2) then
        keys[towards] = HasGroundAhead(me, towards, 3.2) or GetRandomBool(0.25)
    end
    local reach = me.fighting.HasWeapon and 8 or 2
    if GetDistance(me, nearest) < reach and GetRandomBool(0.7) then keys.C = true end
    if GetRandomBool(0.15) then keys.Space = true end
    if GetRandomBool(0.08) then keys.V = true end
    return keys
end)

--- A good player punches from the largest possible distance, steps back afterwards, blocks punches, and jumps over gaps.
kinds.good = CreatePlayerKind(5, 9, function(me, nearest)
    local keys, distance = {}, GetDistance(me, nearest)
    local towards, away = GetRunKeyTowards(me, nearest), GetRunKeyAwayFrom(me, nearest)
    if distance < 1.7 and nearest.fighting.counter < 0.25 and GetRandomBool(0.5) then
        keys.V, keys[towards] = true, true
    elseif distance < (me.fighting.HasWeapon and 9 or 2.2) then
        keys.C = GetRandomBool(0.7)
        keys[distance > 1.6 and towards or away] = true
    else
        keys[GetRunKeyToNearbyWeapon(me) or towards] = true
        if nearest.Torso.position.y > me.Torso.position.y + 1.2 then keys.Space = true end
    end
    for _, key in ipairs {"A", "D"} do
        if keys[key] and not HasGroundAhead(me, key) then
            if HasGroundAhead(me, key, 3.2) then keys.Space = true else keys[key] = nil end
        end
    end
    return keys
end)

--- This kind of player runs towards opponents and holds the punch button.
kinds.hammer = CreatePlayerKind(8, 14, function(me, nearest)
    return {C = true, [GetRunKeyTowards(me, nearest)] = true}
end)

--- This kind of player jumps towards opponents and kicks them.
kinds.kicker = CreatePlayerKind(6, 12, function(me, nearest)
    local keys = {[GetRunKeyTowards(me, nearest)] = true}
    if me.info.isGrounded then keys.Space = GetDistance(me, nearest) < 4 end
    if not me.info.isGrounded and GetDistance(me, nearest) < 2.2 then keys.C = true end
    return keys
end)

--- This kind of player only grabs opponents, carries them for a moment and throws them.
local function CreateGrabbingPlayer()
    local holdFrames = 0 -- from 30 on, the opponent was thrown, and the player waits
    return function(me, nearest)
        local keys = {[GetRunKeyTowards(me, nearest)] = true}
        if me.grabHandler.isHoldingSomething then holdFrames = holdFrames + 1 end
        keys.F = GetDistance(me, nearest) < 1.4 and holdFrames < 30 or holdFrames > 0 and holdFrames < 30
        if holdFrames >= 30 then
            holdFrames = holdFrames + 1
            if holdFrames > 45 then holdFrames = 0 end
        end
        return keys
    end
end
kinds.grabber = CreateGrabbingPlayer

--- A troll runs away from opponents, and grabs those who come near.
kinds.troll = CreatePlayerKind(10, 30, function(me, nearest)
    local keys, distance = {}, GetDistance(me, nearest)
    if distance < 1.3 then
        keys.F = true
    elseif distance < 5 then
        local away = GetRunKeyAwayFrom(me, nearest)
        if HasGroundAhead(me, away, 0.8) then
            keys[away] = true
        elseif HasGroundAhead(me, away, 3) then
            keys[away], keys.Space = true, true
        end
    end
    if GetRandomBool(0.1) then keys.Space = true end
    return keys
end)

--- This kind of player presses no keys.
local function CreateIdlePlayer() return function() return {} end end
kinds.idle = CreateIdlePlayer

return kinds
