-- What makes computer opponents clever. They aim and punch by themselves (the class `AI`); here they find their way, jump,
-- kick, block, and go easy on whoever is losing.

local Random, Time = engine.Random, engine.Time
local fighters = require "match/fighters"
local ground = require "match/ground"
local weapons = require "match/weapons"

local bots = {
    -- How much they hold back: 0 = not at all, 1 = as at a first meeting, 2 = as with somebody who never wins.
    -- `Adapt` finds it out anew for each round.
    mercy = 1,
}

local Ground = ground.Height
local minds = setmetatable({}, {__mode = "k"}) -- by fighter
local began                                    -- when newcomers came, at home or into their first match
local kindness = bots.mercy                    -- towards who plays
local hasFought = false
local pace = 0.1 -- seconds from one look around to the next

local function Chance(share) return Random.Range(0, 1) < share end

--- From 0, as at a first meeting, to 1, who means it.
local function Strength() return 1 - math.min(bots.mercy, 1) end

-- --- Finding a way

local perils, looked = {}, -math.huge

--- Lava that falls and saws that hang. Rays pass through some of it.
local function Perils()
    if Time.time > looked + 0.3 or Time.time < looked then
        perils, looked = {}, Time.time
        for tag in pairs(ground.deadly) do
            for _, object in ipairs(engine.Scene.FindByTag(tag)) do
                local one = object.name ~= "Death" and object:GetComponent(engine.Collider)
                if one then perils[#perils + 1] = one end
            end
        end
    end
    return perils
end

--- Something deadly that somebody would touch who stands between those places, or jumps there.
local function FindPeril(head, from, to)
    local low, high = math.min(from, to) - 0.5, math.max(from, to) + 0.5
    for _, one in ipairs(Perils()) do
        if not engine.Object.IsNull(one) then
            local bounds = one.bounds
            local middle, half = bounds.center, bounds.size * 0.5
            local isNear = middle.z + half.z > low and middle.z - half.z < high
            if isNear and middle.y + half.y > head.y - 1.4 and middle.y - half.y < head.y + 2.5 then return middle end
        end
    end
end

--- The nearest edge from which one gets down to somebody below.
local function WayDown(head, target)
    local floor = Ground(head.z, head.y)
    for step = 0.6, 14, 0.6 do
        for _, side in ipairs {1, -1} do
            local below = Ground(head.z + side * step, head.y)
            if below and floor and below < floor - 1.2 and below > target.y - 3 then return side end
        end
    end
end

--- Is somebody below the ground that one stands on, or that goes on from here to over there?
local function IsBelowGround(head, target)
    local here, there = Ground(head.z, head.y), Ground(target.z, head.y)
    local isRoofed = there and there > target.y or math.abs(target.z - head.z) < 2
    return target.y < head.y - 2 and here and here > target.y and isRoofed
end

--- Which way to go, and if that takes a leap, where it ends. Nobody is followed into an abyss, or through lava. `speed` is
-- how fast one goes to the left: who runs needs longer to stop.
local function FindWay(head, target, speed)
    local peril = FindPeril(head, head.z, head.z)
    if peril then return peril.z > head.z and -1 or 1 end
    local aside = target.z > head.z and 1 or -1
    if IsBelowGround(head, target) then aside = WayDown(head, target) or 0 end
    local step = 0.8 + math.max(0, speed * aside) * 0.12
    if aside == 0 or FindPeril(head, head.z, head.z + aside * (step + 0.6)) then return 0 end
    if Ground(head.z + aside * step, head.y) then return aside end
    for reach = step + 0.6, 4.8, 0.6 do
        local isWide = Ground(head.z + aside * reach, head.y + 1.5) and Ground(head.z + aside * (reach + 0.5), head.y + 1.5)
        if isWide and not FindPeril(head, head.z, head.z + aside * reach) then
            return aside, head.z + aside * (reach + 0.3)
        end
    end
    return 0
end

--- The nearest ground, rather where one is flying anyway.
local function FindLanding(head, speed)
    local ahead = speed > 0 and 1 or -1
    for step = 0.4, 6, 0.4 do
        for _, side in ipairs {ahead, -ahead} do
            local reach = side == ahead and step or step - 1
            local place = head.z + side * (reach + 0.3)
            if reach > 0 and Ground(place, head.y + 1) then return place end
        end
    end
end

--- Whoever wants to get somewhere and doesn't, jumps, and now and then comes from the other side.
local function Struggle(mind, place)
    mind.since = mind.since or Time.time
    if not mind.place or (place - mind.place).magnitude > 0.5 then mind.place, mind.since = place, Time.time end
    if Time.time - mind.since < 0.9 then return end
    mind.place, mind.since, mind.leaps = nil, nil, Time.time + 0.6
    if Chance(0.4) then mind.detour = Time.time + Random.Range(0.3, 0.8) end
end

--- Better a leap into the unknown than no fight, after some seconds in one place without any way. Lava that pours out of a
-- lamp has run dry by then.
local function Despairs(mind, head, way)
    if not mind.home or math.abs(head.z - mind.home) > 2 then mind.home, mind.homeSince = head.z, Time.time end
    if way == 0 and Time.time - mind.homeSince > 6 then mind.home, mind.dares = nil, Time.time + 1 end
    return Time.time < (mind.dares or 0)
end

--- Does the target stand on higher ground? Who only flies comes down again.
local function IsHigher(head, target)
    local floor = target.y > head.y + 0.3 and Ground(target.z, target.y + 0.3)
    return floor and floor > head.y - 1 and target.y - floor < 2
end

--- Which way to go towards the target, and whether by leaps.
local function Approach(mind, head, target, speed, mayLeap)
    local way, landing = FindWay(head, target, speed)
    if landing and not mayLeap then return 0 end
    mind.landing = landing
    local leap = landing ~= nil
    if Despairs(mind, head, way) then way, leap = target.z > head.z and 1 or -1, true end
    if way == 0 then return 0 end
    Struggle(mind, head)
    local isOnDetour = Time.time < (mind.detour or 0) and Ground(head.z - way * 0.8, head.y)
    return isOnDetour and -way or way, leap or Time.time < (mind.leaps or 0) or IsHigher(head, target)
end

--- Chest to chest no fist gets anywhere, and nobody can tell who is who. Which way is out of there?
local function KeepLength(head, target)
    local back = head.z > target.z and 1 or -1
    local isClose = math.abs(head.z - target.z) < 0.4 and math.abs(head.y - target.y) < 1.3
    return isClose and Ground(head.z + back * 0.8, head.y) and back
end

--- Over an abyss nothing counts but to get out of it, and who has leapt keeps to where he wanted to land: who thinks again
-- half-way ends in between. Whoever was thrown there has other worries.
local function Land(fighter, mind, head, velocity)
    local isFlying = fighter.info.sinceGrounded > 0.03 and fighter.HeaderHandler.sinceDamage > 1
    if not isFlying then mind.landing = nil return false end
    local isLost = not Ground(head.z, head.y)
    local height = mind.landing and Ground(mind.landing, head.y + 1.5)
    if isLost and not height then mind.landing = FindLanding(head, velocity.z) end
    if not isLost and not height then return false end
    local off = mind.landing and mind.landing - head.z or 0
    local hasArrived = off == 0 or not isLost and math.abs(off) < 1.5
    local isTooLow = isLost or not hasArrived and height > head.y - 1.5
    mind.way = hasArrived and 0 or off > 0 and 1 or -1
    mind.leap = isTooLow and velocity.y < 0.5 -- also from a wall, where one would cling
    return true
end

--- Decides where to go, and whether by leaps, until the next look.
local function Look(fighter, ai, mind, head, target, other)
    local velocity = fighter.Torso:GetComponent(engine.Rigidbody).velocity
    local dares = Time.time < (mind.dares or 0)
    if not dares and Land(fighter, mind, head, velocity) then return end
    local near = other and (weapons.Distance(fighter) or 1.1) or 0
    mind.way, mind.leap, mind.waits = 0, false, false
    if target.y > -6 and (target - head).magnitude > near then
        local mayLeap = fighter.info.sinceGrounded < 0.1 or fighter.info.canMultiJump
        mind.way, mind.leap = Approach(mind, head, target, velocity.z, mayLeap)
        mind.waits = mind.way == 0
    else
        mind.home = nil
    end
    local armed = fighter.fighting.HasWeapon
    if other and not armed then mind.way = KeepLength(head, target) or mind.way end
    if fighter.Torso.up.y < 0.5 then mind.way = 0 end -- who lies gets up first
    ai.range = 1.7 + 0.6 * Strength()
    ai.targetingSmoothing = armed and 0.4 + 1.2 * bots.mercy or 0 -- shots at whoever keeps moving miss
end

-- --- Fighting

--- Sees a blow coming, more often the stronger it is.
local function Guard(fighter, mind, other)
    if Time.time < (mind.guards or 0) then return end
    fighter:EndBlock()
    local hasBegun = other.fighting.counter < 0.1 and other.fighting.counter > 0.03
    if hasBegun and not mind.hasSeen and Chance(0.15 + 0.45 * Strength()) then
        fighter:StartBlock()
        mind.guards = Time.time + 0.35
    end
    mind.hasSeen = hasBegun
end

local function Jump(fighter)
    if fighters.MayJump(fighter) then fighter:Jump() end
end

--- Jumps at people, feet first.
local function Kick(fighter, mind, distance)
    local isInAir = fighter.info.sinceGrounded > 0.3
    if isInAir and distance < 2 and mind.kicks then
        fighter:Attack()
        mind.kicks = false
    elseif not isInAir and distance > 1.6 and distance < 3.5 and Chance((0.2 + Strength()) * Time.deltaTime) then
        Jump(fighter)
        mind.kicks = true
    end
end

--- Nobody waits like a statue until lava has run dry: he hops, or shows his fist.
local function Fidget(fighter)
    if fighter.info.sinceGrounded > 0.1 or not Chance(1.5 * Time.deltaTime) then return end
    if Chance(0.6) then Jump(fighter) else fighter:Attack() end
end

--- Whom it goes for, unless that is a weapon.
local function Opponent(ai) return ai.target and ai.target.object.root:GetComponent(game.Controller) end

--- Snakes have another mind.
local function IsPerson(fighter)
    local ai = fighter:GetComponent(game.AI)
    return ai ~= nil and not ai.enabled
end

--- The first seconds of all, when people look for the keys.
local function IsNew() return began and Time.time - began < 7.5 end

local function Others(fighter)
    local people, opponents = {}, {}
    for _, one in ipairs(game.ControllerHandler.players) do
        if one and one ~= fighter and not one.info.isDead then
            table.insert(IsPerson(one) and people or opponents, one)
        end
    end
    return people, opponents
end

--- At home that lasts for as long as he likes.
local function LooksForKeys(person)
    return IsNew() or game.GameManager.stillInMenu and not fighters.HasBegun(person)
end

--- Who is still looking for the keys is left alone, in a fight as long as there is somebody else. Later it happens now
-- and then. Returns whether nobody is left to go for.
local function Spare(fighter, ai, other)
    local isAtHome, isKind = game.GameManager.stillInMenu, Chance(bots.mercy * 0.3 * pace)
    if not isKind and not isAtHome and not IsNew() then return false end
    local people, opponents = Others(fighter)
    if #opponents == 0 and not isAtHome then return false end
    for _, one in ipairs(people) do -- a fist flies at whoever is nearest
        local isClose = (one.Torso.position - fighter.Torso.position).magnitude < 3
        if isClose and LooksForKeys(one) then ai.startAttackDelay = 0.3 end
    end
    if not IsPerson(other) or not isKind and not LooksForKeys(other) then return false end
    weapons.HoldFire(fighter, 2 * pace)
    if #opponents == 0 then return true end
    ai.target = opponents[1].Torso:GetComponent(engine.Rigidbody)
    return false
end

--- One game frame. The answer tells the class `AI` that walking has been seen to.
local function Think(fighter, ai, head, target)
    local mind, other = minds[fighter], Opponent(ai)
    if Time.time > mind.looks or other ~= mind.other then
        mind.looks, mind.other = Time.time + pace, other
        mind.isIdle = other and Spare(fighter, ai, other)
        if not mind.isIdle then Look(fighter, ai, mind, head, target, other) end
    end
    if mind.isIdle then return false end
    if mind.way ~= 0 then fighter:Move(mind.way) end
    if mind.leap then Jump(fighter) end
    local distance = (target - head).magnitude
    local hasFists = other and not fighter.fighting.HasWeapon
    if hasFists and distance < 2.5 then Guard(fighter, mind, other) else fighter:EndBlock() end
    if hasFists then Kick(fighter, mind, distance) end
    if hasFists and mind.waits then Fidget(fighter) end
    return false
end

--- Lets the computer loose on a fighter that nobody drives.
function bots.Wake(fighter)
    began = began or Time.time
    minds[fighter] = {looks = 0}
    local ai = fighter:GetComponent(game.AI)
    ai.rangeHandler = function(head, target) return Think(fighter, ai, head, target) end
    ai.goForGuns = fighter.playerID % 2 == 1 or not Chance(bots.mercy * 0.5) -- others are to have some, too
    ai.enabled = not fighter.info.isDead
end

--- Whoever wins a lot gets stronger opponents: `lead` is how many rounds the best of the people is ahead.
function bots.Adapt(lead)
    if not hasFought then hasFought, began = true, Time.time end
    kindness = math.max(0, math.min(1.8 - lead / 2.3, 2))
    bots.mercy, weapons.pause = kindness, 1 + kindness
end

--- While nobody plays, they hold nothing back: who went for a drink would win.
function bots.BeKind(isSomebodyPlaying) bots.mercy = isSomebodyPlaying and kindness or 0 end

local function IsAfterPerson(fighter)
    local other = Opponent(fighter:GetComponent(game.AI))
    return other and IsPerson(other)
end

--- People are pushed only as hard as it is meant. Among themselves they hold nothing back.
function bots.Temper(fighter, punch)
    if IsPerson(fighter) or not IsAfterPerson(fighter) then return punch end
    return {damage = punch.damage, impact_force = punch.impact_force * (1 - 0.42 * math.min(bots.mercy, 2))}
end

local function IsBoss(fighter) return fighter.HeaderHandler.bossHealthZ ~= 100 end

--- What they do to people hurts less, whatever they do it with. Who is held, though, wants to get free, and bosses mean it.
function bots.Soften(attacker, target, damage)
    local find = game.MultiplayerManager.Instance
    local one, other = find:GetPlayerController(attacker), find:GetPlayerController(target)
    if not one or not other or IsPerson(one) or not IsPerson(other) then return damage end
    if one.info.isBeingGrabbed or IsBoss(one) then return damage end
    return LooksForKeys(other) and 0 or damage * (1 - 0.4 * math.min(bots.mercy, 2)) -- stray shots, too
end

--- After a punch they take a breath, so that people get a word in. Without any at all, two of them would parry each other
-- for ever.
function bots.Breathe(fighter)
    if IsPerson(fighter) then return end
    local isPatient = IsAfterPerson(fighter) and not fighter.info.isBeingGrabbed
    local pause = isPatient and Random.Range(0.2, 1.1) * bots.mercy or 0
    fighter:GetComponent(game.AI).startAttackDelay = pause + Random.Range(0, 0.35)
end

return bots
