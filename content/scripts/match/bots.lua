-- Controls the bots, which are the computer-controlled fighters. The class `AI` chooses their target, aims and punches.
-- This module makes them find a path, jump, kick and block. It also makes them weaker until the players are far ahead.
-- Fighters move along the z axis, which points to the left of the screen. A direction is therefore 1 (left) or -1
-- (right). The position of a bot is the position of its head.

local Random, Time = engine.Random, engine.Time
local fighters = require "match/fighters"
local ground = require "match/ground"
local weapons = require "match/weapons"

local bots = {
    -- How much the bots hold back against players, from 0 (they fight as well as they can) to 2 (beginners can win).
    -- The handicap is calculated again for each round.
    handicap = 1,
}

local FindGround = ground.FindHeight
local states = setmetatable({}, {__mode = "k"}) -- what each bot is doing, and its components, by fighter
local startTime -- when the first bots became active; later, when the first fight began
local roundHandicap = bots.handicap -- the handicap in this round, while at least one person plays
local hasFought = false
local decisionInterval = 0.1 -- seconds between two decisions of a bot

local function RandomBool(probability) return Random.Range(0, 1) < probability end

--- Returns the current skill of the bots, from 0 to 1.
local function GetBotSkill() return 1 - math.min(bots.handicap, 1) end

-- --- Finding a path

local hazards, lastHazardSearch = {}, -math.huge

--- Returns the colliders of all dangerous objects, such as falling lava and hanging saws, but not the edges of the map.
-- The objects are found by their tags, because raycasts miss some of them. The list is updated every 0.3 seconds.
local function FindHazards()
    if Time.time > lastHazardSearch + 0.3 then
        hazards, lastHazardSearch = {}, Time.time
        for tag in pairs(ground.hazardTags) do
            for _, object in ipairs(engine.Scene.FindByTag(tag)) do
                local collider = object.name ~= "Death" and object:GetComponent(engine.Collider)
                if collider then hazards[#hazards + 1] = collider end
            end
        end
    end
    return hazards
end

--- Returns the center of a dangerous object that a fighter would touch when running or jumping from one z position to
-- another. Returns nil if there is none.
local function FindHazardBetween(botPosition, fromZ, toZ)
    local low, high = math.min(fromZ, toZ) - 0.5, math.max(fromZ, toZ) + 0.5
    for _, collider in ipairs(FindHazards()) do
        if not engine.Object.IsNull(collider) then
            local bounds = collider.bounds
            local center, extents = bounds.center, bounds.size * 0.5
            local isNear = center.z + extents.z > low and center.z - extents.z < high
            if isNear and center.y + extents.y > botPosition.y - 1.4 and center.y - extents.y < botPosition.y + 2.5 then
                return center
            end
        end
    end
end

--- Returns the direction (1 or -1) of the nearest edge from which the bot can jump down to its target, or nil.
local function GetDirectionToNearestEdge(position, target)
    local floor = FindGround(position.z, position.y)
    for step = 0.6, 14, 0.6 do
        for _, side in ipairs {1, -1} do
            local below = FindGround(position.z + side * step, position.y)
            if below and floor and below < floor - 1.2 and below > target.y - 3 then return side end
        end
    end
end

--- Returns whether the target is below the floor on which the bot stands, so that the bot has to go to an edge first.
local function IsTargetBelowFloor(position, target)
    if target.y >= position.y - 2 then return false end
    local here, there = FindGround(position.z, position.y), FindGround(target.z, position.y)
    local isRoofed = there and there > target.y or math.abs(target.z - position.z) < 2
    return here and here > target.y and isRoofed
end

--- Returns the direction in which the bot should walk: 1, -1, or 0 if there is no safe path. If the bot has to jump
-- over a gap, the second result is the z position where it will land. `speed` is the bot's velocity along the z axis.
-- Fast bots look further ahead, because they need longer to stop.
local function ChooseWalkingDirection(position, target, speed)
    local hazard = FindHazardBetween(position, position.z, position.z)
    if hazard then return hazard.z > position.z and -1 or 1 end
    local direction = target.z > position.z and 1 or -1
    if IsTargetBelowFloor(position, target) then direction = GetDirectionToNearestEdge(position, target) or 0 end
    local step = 0.8 + math.max(0, speed * direction) * 0.12
    if direction == 0 or FindHazardBetween(position, position.z, position.z + direction * (step + 0.6)) then return 0 end
    if FindGround(position.z + direction * step, position.y) then return direction end
    for reach = step + 0.6, 4.8, 0.6 do
        local isWide = FindGround(position.z + direction * reach, position.y + 1.5)
            and FindGround(position.z + direction * (reach + 0.5), position.y + 1.5)
        if isWide and not FindHazardBetween(position, position.z, position.z + direction * reach) then
            return direction, position.z + direction * (reach + 0.3)
        end
    end
    return 0
end

--- Returns the z position of the nearest ground for a bot in the air, or nil if all ground is too far away. Ground in
-- the direction of its flight is preferred.
local function FindLandingPlace(position, speed)
    local ahead = speed > 0 and 1 or -1
    for step = 0.4, 6, 0.4 do
        for _, side in ipairs {ahead, -ahead} do
            local reach = side == ahead and step or step - 1
            local place = position.z + side * (reach + 0.3)
            if reach > 0 and FindGround(place, position.y + 1) then return place end
        end
    end
end

--- Makes a bot jump if it hasn't moved for 0.9 seconds. Sometimes it also walks back for a moment.
local function JumpIfBlocked(state, position)
    state.lastMoveTime = state.lastMoveTime or Time.time
    if not state.lastPosition or (position - state.lastPosition).magnitude > 0.5 then
        state.lastPosition, state.lastMoveTime = position, Time.time
    end
    if Time.time - state.lastMoveTime < 0.9 then return end
    state.lastPosition, state.lastMoveTime, state.jumpsUntil = nil, nil, Time.time + 0.6
    if RandomBool(0.4) then state.detourUntil = Time.time + Random.Range(0.3, 0.8) end
end

--- Returns whether the bot should jump although it knows no safe path. Bots take this risk after waiting in the same
-- place for six seconds, so that the fight goes on. By then, most dangers such as pouring lava have ended.
local function ShouldRiskJump(state, position, direction)
    if not state.areaZ or math.abs(position.z - state.areaZ) > 2 then
        state.areaZ, state.inAreaSince = position.z, Time.time
    end
    if direction == 0 and Time.time - state.inAreaSince > 6 then state.areaZ, state.takesRiskUntil = nil, Time.time + 1 end
    return Time.time < (state.takesRiskUntil or 0)
end

--- Returns whether the target stands on higher ground than the bot. Returns false if the target is only jumping.
local function IsTargetOnHigherGround(position, target)
    local floor = target.y > position.y + 0.3 and FindGround(target.z, target.y + 0.3)
    return floor and floor > position.y - 1 and target.y - floor < 2
end

--- Returns the direction in which the bot should move to reach its target, and whether it should jump.
local function ChooseMovementToTarget(state, position, target, speed, mayJump)
    local direction, landing = ChooseWalkingDirection(position, target, speed)
    if landing and not mayJump then return 0 end
    state.landing = landing
    local shouldJump = landing ~= nil
    if ShouldRiskJump(state, position, direction) then direction, shouldJump = target.z > position.z and 1 or -1, true end
    if direction == 0 then return 0 end
    JumpIfBlocked(state, position)
    local isOnDetour = Time.time < (state.detourUntil or 0) and FindGround(position.z - direction * 0.8, position.y)
    shouldJump = shouldJump or Time.time < (state.jumpsUntil or 0) or IsTargetOnHigherGround(position, target)
    return isOnDetour and -direction or direction, shouldJump
end

--- Returns the direction in which the bot should step back if its target is too close for a punch. Otherwise returns
-- nil or false.
local function GetStepBackDirection(position, target)
    local back = position.z > target.z and 1 or -1
    local isClose = math.abs(position.z - target.z) < 0.4 and math.abs(position.y - target.y) < 1.3
    return isClose and FindGround(position.z + back * 0.8, position.y) and back
end

--- Steers a bot that is in the air. Above an abyss, the bot flies towards the nearest ground. During a jump over a gap,
-- it continues towards its landing place, because it would fall into the gap if it turned round. Returns false if the
-- bot isn't steered, for example because it was just hit.
local function SteerInAir(fighter, state, position, velocity)
    local isFlying = fighter.info.sinceGrounded > 0.03 and fighter.HeaderHandler.sinceDamage > 1
    if not isFlying then state.landing = nil return false end
    local isAboveAbyss = not FindGround(position.z, position.y)
    local height = state.landing and FindGround(state.landing, position.y + 1.5)
    if isAboveAbyss and not height then state.landing = FindLandingPlace(position, velocity.z) end
    if not isAboveAbyss and not height then return false end
    local distance = state.landing and state.landing - position.z or 0
    local hasArrived = distance == 0 or not isAboveAbyss and math.abs(distance) < 1.5
    local isTooLow = isAboveAbyss or not hasArrived and height > position.y - 1.5
    state.direction = hasArrived and 0 or distance > 0 and 1 or -1
    state.shouldJump = isTooLow and velocity.y < 0.5 -- this also frees a bot that clings to a wall
    return true
end

--- Returns the z position of a bomb or black hole that this fighter has shot, or nil if there is none. `class` is
-- `game.BombSpawn` or `game.BlackHole`.
local function FindOwnShot(fighter, class)
    for _, shot in ipairs(engine.Scene.FindAll(class)) do
        local source = shot.object.root:GetComponent(game.DamageSource)
        if source and source.damager == fighter then return shot.object.position.z end
    end
end

--- Returns the place nearest to the target where the bot is safe from its own bomb and black hole. Returns nil if the
-- bot is safe at the target. A bomb kills all fighters in its half of the arena, and a black hole attracts them.
local function FindRefuge(fighter, position, target)
    local bombZ, holeZ = FindOwnShot(fighter, game.BombSpawn), FindOwnShot(fighter, game.BlackHole)
    local safeZ = target.z
    if bombZ then safeZ = bombZ > 0 and math.min(safeZ, -5) or math.max(safeZ, 5) end
    if holeZ then safeZ = holeZ > position.z and math.min(safeZ, holeZ - 10) or math.max(safeZ, holeZ + 10) end
    return safeZ ~= target.z and engine.Vector3(0, position.y, safeZ) or nil
end

--- Decides in which direction a bot moves, and whether it jumps. Called about ten times per second.
local function DecideMovement(fighter, ai, state, position, target, opponent)
    local velocity = fighter.Torso:GetComponent(engine.Rigidbody).velocity
    local takesRisk = Time.time < (state.takesRiskUntil or 0)
    if not takesRisk and SteerInAir(fighter, state, position, velocity) then return end
    local stopDistance = opponent and (weapons.GetBotApproachDistance(fighter) or 1.1) or 0
    local refuge = FindRefuge(fighter, position, target)
    if refuge then target, opponent, stopDistance = refuge, nil, 1 end
    state.direction, state.shouldJump, state.isWaiting = 0, false, false
    if target.y > -6 and (target - position).magnitude > stopDistance then
        local mayJump = fighter.info.sinceGrounded < 0.1 or fighter.info.canMultiJump
        state.direction, state.shouldJump = ChooseMovementToTarget(state, position, target, velocity.z, mayJump)
        state.isWaiting = state.direction == 0
    else
        state.areaZ = nil
    end
    local isArmed = fighter.fighting.HasWeapon
    if opponent and not isArmed then state.direction = GetStepBackDirection(position, target) or state.direction end
    if fighter.Torso.up.y < 0.5 then state.direction = 0 end -- a fighter that lies on the ground has to get up first
    ai.range = 1.7 + 0.6 * GetBotSkill()
    ai.targetingSmoothing = isArmed and 0.4 + 1.2 * bots.handicap or 0 -- a slow aim misses moving targets
end

-- --- Fighting

--- Makes a bot block when its opponent starts a punch. Skilled bots block more often.
local function BlockPunches(fighter, state)
    if Time.time < (state.blocksUntil or 0) then return end
    fighter:EndBlock()
    local secondsSincePunch = state.opponentFighting.counter
    local hasBegun = secondsSincePunch < 0.1 and secondsSincePunch > 0.03
    if hasBegun and not state.hasSeenPunch and RandomBool(0.15 + 0.45 * GetBotSkill()) then
        fighter:StartBlock()
        state.blocksUntil = Time.time + 0.35
    end
    state.hasSeenPunch = hasBegun
end

local function JumpIfPossible(fighter)
    if fighters.CanJump(fighter) then fighter:Jump() end
end

local function PunchIfAllowed(fighter)
    if fighter:GetComponent(game.AI).mayAttack then fighter:Attack() end
end

--- Makes a bot jump and kick in the air from time to time, if its opponent is near.
local function JumpAndKick(fighter, state, distance)
    local isInAir = state.info.sinceGrounded > 0.3
    if isInAir and distance < 2 and state.wantsToKick then
        PunchIfAllowed(fighter)
        state.wantsToKick = false
    elseif not isInAir and distance > 1.6 and distance < 3.5 and RandomBool((0.2 + GetBotSkill()) * Time.deltaTime) then
        JumpIfPossible(fighter)
        state.wantsToKick = true
    end
end

--- Makes a waiting bot jump or punch from time to time, so that it doesn't stand still.
local function JumpOrPunchWhileWaiting(fighter)
    if fighter.info.sinceGrounded > 0.1 or not RandomBool(1.5 * Time.deltaTime) then return end
    if RandomBool(0.6) then JumpIfPossible(fighter) else PunchIfAllowed(fighter) end
end

--- Returns the fighter that the bot attacks, or nil if there is none, for example because the bot wants to pick up a
-- weapon.
local function GetOpponent(ai) return ai.target and ai.target.object.root:GetComponent(game.Controller) end

--- Returns whether a person controls this fighter. The AI component of such a fighter is disabled. Snakes have no AI
-- component at all.
local function IsPlayedByPerson(fighter)
    local ai = fighter:GetComponent(game.AI)
    return ai ~= nil and not ai.enabled
end

--- Returns whether the game has just begun, so that players may still be learning the controls.
local function HasGameJustBegun() return startTime and Time.time - startTime < 7.5 end

--- Returns two lists of living fighters: the fighters of people, and the bots. `fighter` itself is left out.
local function FindOtherFighters(fighter)
    local people, otherBots = {}, {}
    for _, other in ipairs(game.ControllerHandler.players) do
        if other and other ~= fighter and not other.info.isDead then
            table.insert(IsPlayedByPerson(other) and people or otherBots, other)
        end
    end
    return people, otherBots
end

--- Returns whether a player may still be learning the controls. This is true in the first seconds of the game. In the
-- home scene, it stays true until the player presses a key.
local function IsLearningControls(person)
    return HasGameJustBegun() or game.GameManager.stillInMenu and not fighters.HasReceivedInput(person)
end

--- Makes a bot attack another bot instead of a player who is still learning the controls. Sometimes the bot also spares
-- other players. Returns true if the bot has to wait, because there is no other bot to attack.
local function AvoidAttackingBeginners(fighter, ai, opponent)
    local isAtHome, sparesPlayers = game.GameManager.stillInMenu, RandomBool(bots.handicap * 0.3 * decisionInterval)
    if not sparesPlayers and not isAtHome and not HasGameJustBegun() then return false end
    local people, otherBots = FindOtherFighters(fighter)
    if #otherBots == 0 and not isAtHome then return false end
    for _, person in ipairs(people) do -- a punch may hit a beginner who stands closer than the target
        local isClose = (person.Torso.position - fighter.Torso.position).magnitude < 3
        if isClose and IsLearningControls(person) then ai.startAttackDelay = 0.3 end
    end
    if not IsPlayedByPerson(opponent) or not sparesPlayers and not IsLearningControls(opponent) then return false end
    weapons.DelayNextBotAttack(fighter, 2 * decisionInterval)
    if #otherBots == 0 then return true end
    ai.target = otherBots[1].Torso:GetComponent(engine.Rigidbody)
    return false
end

--- Moves a bot and makes it fight. Called by the class `AI` in every frame in which the bot has a target. Always
-- returns false, because otherwise `AI` would also move the bot. Reads as few members of C++ objects as possible, because
-- the bots take more time than all other scripts.
local function UpdateBot(fighter, ai, position, target)
    local state, aiTarget, now = states[fighter], ai.target, Time.time
    if now > state.nextDecision or aiTarget ~= state.aiTarget then
        local opponent = GetOpponent(ai)
        state.nextDecision, state.aiTarget = now + decisionInterval, aiTarget
        state.opponentFighting = opponent and opponent.fighting
        state.isIdle = opponent and AvoidAttackingBeginners(fighter, ai, opponent)
        if not state.isIdle then DecideMovement(fighter, ai, state, position, target, opponent) end
    end
    if state.isIdle then return false end
    if state.direction ~= 0 then fighter:Move(state.direction) end
    if state.shouldJump then JumpIfPossible(fighter) end
    local distance = (target - position).magnitude
    local hasFists = state.opponentFighting and not state.fighting.HasWeapon
    if hasFists and distance < 2.5 then BlockPunches(fighter, state) else fighter:EndBlock() end
    if hasFists then JumpAndKick(fighter, state, distance) end
    if hasFists and state.isWaiting then JumpOrPunchWhileWaiting(fighter) end
    return false
end

--- Makes the computer control a fighter from now on.
function bots.Activate(fighter)
    startTime = startTime or Time.time
    states[fighter] = {nextDecision = 0, info = fighter.info, fighting = fighter.fighting}
    local ai = fighter:GetComponent(game.AI)
    ai.rangeHandler = function(head, target) return UpdateBot(fighter, ai, head, target) end
    -- Some bots don't pick up weapons, so that the players get more of them.
    ai.goForGuns = fighter.playerID % 2 == 1 or not RandomBool(bots.handicap * 0.5)
    ai.enabled = not fighter.info.isDead
end

--- Called when a round begins. Calculates the handicap of the bots for this round. `roundLeadOverBots` is how many more
-- rounds the best player has won than the best bot.
function bots.UpdateBotHandicap(roundLeadOverBots)
    if not hasFought then hasFought, startTime = true, Time.time end
    roundHandicap = math.max(0, math.min(1.8 - roundLeadOverBots / 2.3, 2))
    bots.handicap = roundHandicap
end

--- Switches the handicap of the bots on or off. During a fight, it is only on while somebody is playing. Otherwise, a
-- player who doesn't touch the controls could win against the weakened bots.
function bots.SetBotHandicapEnabled(isEnabled) bots.handicap = isEnabled and roundHandicap or 0 end

local function IsAttackingPerson(fighter)
    local opponent = GetOpponent(fighter:GetComponent(game.AI))
    return opponent and IsPlayedByPerson(opponent)
end

--- Returns the strength factors of a fighter's punch. If a bot attacks a player, the knockback is reduced.
function bots.ReduceKnockbackAgainstPlayers(attacker, punchStrength)
    if IsPlayedByPerson(attacker) or not IsAttackingPerson(attacker) then return punchStrength end
    return {damage = punchStrength.damage,
            impact_force = punchStrength.impact_force * (1 - 0.42 * math.min(bots.handicap, 2))}
end

--- Returns whether a fighter is a boss. `bossHealthZ` is the toughness in percent, which is 100 for all other fighters.
local function IsBoss(fighter) return fighter.HeaderHandler.bossHealthZ ~= 100 end

--- Returns the damage of a hit, which is reduced if a bot hits a player. Bosses always do full damage. So does a bot
-- that is being held, because it has to free itself.
function bots.ReduceDamageToPlayers(attackerId, targetId, damage)
    local manager = game.MultiplayerManager.Instance
    local attacker, target = manager:GetPlayerController(attackerId), manager:GetPlayerController(targetId)
    if not attacker or not target or IsPlayedByPerson(attacker) or not IsPlayedByPerson(target) then return damage end
    if attacker.info.isBeingGrabbed or IsBoss(attacker) then return damage end
    -- Players who are still learning the controls take no damage, not even from stray shots.
    return IsLearningControls(target) and 0 or damage * (1 - 0.4 * math.min(bots.handicap, 2))
end

--- Delays the next punch of a bot, so that players have time to hit back. The delay is shorter when the bot fights
-- another bot. Without any delay, two bots would block each other's punches for ever.
function bots.DelayNextPunch(fighter)
    if IsPlayedByPerson(fighter) then return end
    local isPatient = IsAttackingPerson(fighter) and not fighter.info.isBeingGrabbed
    local pause = isPatient and Random.Range(0.2, 1.1) * bots.handicap or 0
    fighter:GetComponent(game.AI).startAttackDelay = pause + Random.Range(0, 0.35)
end

return bots
