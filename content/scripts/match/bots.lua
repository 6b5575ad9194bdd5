-- What makes computer opponents clever. They aim and punch by themselves (the class `AI`); here they find their way, jump,
-- kick, block, and go easy on whoever is losing.

local Physics, Random, Time, Vector3 = engine.Physics, engine.Random, engine.Time, engine.Vector3
local fighters = require "match/fighters"
local weapons = require "match/weapons"

local bots = {
    -- How much they hold back: 0 = not at all, 1 = as at a first meeting, 2 = as with somebody who never wins.
    mercy = 1,
}

local minds = setmetatable({}, {__mode = "k"}) -- by fighter
local began                                    -- when newcomers came, at home or into their first match
local hasFought = false

local function Chance(share) return Random.Range(0, 1) < share end

--- From 0, as at a first meeting, to 1, who means it.
local function Strength() return 1 - math.min(bots.mercy, 1) end

-- --- Finding a way

local ground = 0 -- the layers to stand on: all but fighters'
for layer = 0, 31 do
    if layer < game.Layer.Player1 or layer > game.Layer.Horde then ground = bit.bor(ground, bit.lshift(1, layer)) end
end

local deadly = {Kill = true, DropKill = true, Lava = true, Spike = true}

--- How high the ground is at that place, seen from `top` on; nothing above an abyss, lava or saws.
local function Ground(z, top)
    local found, hit = Physics.Raycast(Vector3(0, top, z), Vector3(0, -1, 0), 12, ground)
    return found and not deadly[hit.collider.object.tag] and hit.point.y or nil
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

--- Which way to go, and whether by a leap. Nobody is followed into an abyss.
local function FindWay(head, target)
    local aside = target.z > head.z and 1 or -1
    if IsBelowGround(head, target) then return WayDown(head, target) or 0 end
    if Ground(head.z + aside * 0.8, head.y) then return aside end
    for reach = 1.4, 4.6, 0.8 do
        if Ground(head.z + aside * reach, head.y + 1.5) then return aside, true end
    end
    return 0
end

--- Whoever wants to get somewhere and doesn't, jumps, and now and then comes from the other side.
local function Struggle(mind, place)
    mind.since = mind.since or Time.time
    if not mind.place or (place - mind.place).magnitude > 0.5 then mind.place, mind.since = place, Time.time end
    if Time.time - mind.since < 0.9 then return end
    mind.place, mind.since, mind.leaps = nil, nil, Time.time + 0.6
    if Chance(0.4) then mind.detour = Time.time + Random.Range(0.3, 0.8) end
end

--- Better a leap into the unknown than no fight, after six seconds without any way.
local function Despair(mind, head, target)
    mind.strandedSince = mind.strandedSince or Time.time
    if Time.time - mind.strandedSince < 6 then return false end
    mind.strandedSince = nil
    mind.way, mind.leap, mind.looks = target.z > head.z and 1 or -1, true, Time.time + 1
    return true
end

local function Walk(fighter, mind, head, target)
    if Time.time > (mind.looks or 0) then
        mind.looks = Time.time + 0.1
        mind.way, mind.leap = FindWay(head, target)
    end
    if mind.way == 0 and not Despair(mind, head, target) then return end
    Struggle(mind, head)
    local isOnDetour = Time.time < (mind.detour or 0) and Ground(head.z - mind.way * 0.8, head.y)
    if fighter.Torso.up.y > 0.5 then fighter:Move(isOnDetour and -mind.way or mind.way) end
    if mind.leap or Time.time < (mind.leaps or 0) or target.y > head.y + 1 then fighter:Jump() end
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

--- Jumps at people, feet first.
local function Kick(fighter, mind, distance)
    local isInAir = fighter.info.sinceGrounded > 0.3
    if isInAir and distance < 2 and mind.kicks then
        fighter:Attack()
        mind.kicks = false
    elseif not isInAir and distance > 1.6 and distance < 3.5 and Chance((0.2 + Strength()) * Time.deltaTime) then
        fighter:Jump()
        mind.kicks = true
    end
end

local function FighterAt(place)
    for _, one in ipairs(game.ControllerHandler.players) do
        if one and one.Torso and (one.Torso.position - place).magnitude < 0.1 then return one end
    end
end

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
    local isAtHome, isKind = game.GameManager.stillInMenu, Chance(bots.mercy * 0.3 * Time.deltaTime)
    if not isKind and not isAtHome and not IsNew() then return false end
    local people, opponents = Others(fighter)
    if #opponents == 0 and not isAtHome then return false end
    for _, one in ipairs(people) do -- a fist flies at whoever is nearest
        local isClose = (one.Torso.position - fighter.Torso.position).magnitude < 3
        if isClose and LooksForKeys(one) then ai.startAttackDelay = 0.3 end
    end
    if not IsPerson(other) or not isKind and not LooksForKeys(other) then return false end
    weapons.HoldFire(fighter, 0.1)
    if #opponents == 0 then return true end
    ai.target = opponents[1].Torso:GetComponent(engine.Rigidbody)
    return false
end

--- One game frame. The answer tells the class `AI` that walking has been seen to.
local function Think(fighter, ai, head, target)
    local mind = minds[fighter]
    local other, distance = FighterAt(target), (target - head).magnitude
    if other and Spare(fighter, ai, other) then return false end
    local armed = fighter.fighting.HasWeapon
    ai.range = 1.7 + 0.6 * Strength()
    ai.targetingSmoothing = armed and 0.4 + 1.2 * bots.mercy or 0 -- shots at whoever keeps moving miss
    local near = other and (weapons.Distance(fighter) or 1.1) or 0
    if target.y > -6 and distance > near then
        Walk(fighter, mind, head, target)
    else
        mind.strandedSince = nil
    end
    if other and not armed then
        if distance < 2.5 then Guard(fighter, mind, other) end
        Kick(fighter, mind, distance)
    end
    return false
end

--- Lets the computer loose on a fighter that nobody drives.
function bots.Wake(fighter)
    began = began or Time.time
    minds[fighter] = {}
    local ai = fighter:GetComponent(game.AI)
    ai.rangeHandler = function(head, target) return Think(fighter, ai, head, target) end
    ai.goForGuns = fighter.playerID % 2 == 1 or not Chance(bots.mercy * 0.5) -- others are to have some, too
    ai.enabled = not fighter.info.isDead
end

--- Whoever wins a lot gets stronger opponents: `lead` is how many rounds the best of the people is ahead.
function bots.Adapt(lead)
    if not hasFought then hasFought, began = true, Time.time end
    bots.mercy = math.max(0, math.min(1.8 - lead / 2.3, 2))
    weapons.pause = 1 + bots.mercy
end

local function IsAfterPerson(fighter)
    local target = fighter:GetComponent(game.AI).target
    local other = target and target.object.root:GetComponent(game.Controller)
    return other and IsPerson(other)
end

--- People are pushed only as hard as it is meant. Among themselves they hold nothing back.
function bots.Temper(fighter, punch)
    if IsPerson(fighter) or not IsAfterPerson(fighter) then return punch end
    return {damage = punch.damage, impact_force = punch.impact_force * (1 - 0.35 * math.min(bots.mercy, 2))}
end

--- What they do to people hurts less, whatever they do it with.
function bots.Soften(attacker, target, damage)
    local find = game.MultiplayerManager.Instance
    local one, other = find:GetPlayerController(attacker), find:GetPlayerController(target)
    if not one or not other or IsPerson(one) or not IsPerson(other) then return damage end
    return LooksForKeys(other) and 0 or damage * (1 - 0.25 * math.min(bots.mercy, 2)) -- stray shots, too
end

--- After a punch they take a breath, so that people get a word in. Without any at all, two of them would parry each other
-- for ever.
function bots.Breathe(fighter)
    if IsPerson(fighter) then return end
    local pause = IsAfterPerson(fighter) and Random.Range(0.2, 1.1) * bots.mercy or 0
    fighter:GetComponent(game.AI).startAttackDelay = pause + Random.Range(0, 0.35)
end

return bots
