-- Behaviour of the fighters that the computer controls, called bots. The class `AI` chooses their target, aims and
-- punches. This module lets them find a path, jump, kick and block, and makes them weaker while the players are
-- losing.

local Random, Time = engine.Random, engine.Time
local fighters = require "match/fighters"
local ground = require "match/ground"
local weapons = require "match/weapons"

local bots = {
    -- How much the bots hold back against players, from 0 (they fight as well as they can) to 2 (beginners can win).
    -- It is calculated anew for each round.
    handicap = 1,
}

local FindGround = ground.FindHeight
local states = setmetatable({}, {__mode = "k"}) -- what each bot is doing, by fighter
local startTime -- when the first bots became active; later, when the first fight began
local roundHandicap = bots.handicap -- the handicap of this round while somebody plays
local hasFought = false
local decisionInterval = 0.1 -- seconds between two decisions of a bot

local function RandomBool(probability) return Random.Range(0, 1) < probability end

--- Returns how skilled the bots are at the moment, from 0 to 1.
local function GetSkill() return 1 - math.min(bots.handicap, 1) end

-- --- Finding a path

local hazards, lastHazardSearch = {}, -math.huge

--- Returns the colliders of all deadly objects, such as falling lava and hanging saws. They are found by their tags,
-- because raycasts miss some of them. The list is renewed every 0.3 seconds.
local function FindHazards()
    if Time.time > lastHazardSearch + 0.3 or Time.time < lastHazardSearch then
        hazards, lastHazardSearch = {}, Time.time
        for tag in pairs(ground.deadlyTags) do
            for _, object in ipairs(engine.Scene.FindByTag(tag)) do
                local collider = object.name ~= "Death" and object:GetComponent(engine.Collider)
                if collider then hazards[#hazards + 1] = collider end
            end
        end
    end
    return hazards
end

--- Returns the center of a deadly object that a fighter would touch when it stands or jumps between the z positions
-- `from` and `to`. Returns nil if there is none.
local function FindHazardBetween(head, from, to)
    local low, high = math.min(from, to) - 0.5, math.max(from, to) + 0.5
    for _, collider in ipairs(FindHazards()) do
        if not engine.Object.IsNull(collider) then
            local bounds = collider.bounds
            local center, extents = bounds.center, bounds.size * 0.5
            local isNear = center.z + extents.z > low and center.z - extents.z < high
            if isNear and center.y + extents.y > head.y - 1.4 and center.y - extents.y < head.y + 2.5 then return center end
        end
    end
end

--- Returns the direction (1 or -1) of the nearest edge from which the bot can jump down to its target.
local function FindWayDown(head, target)
    local floor = FindGround(head.z, head.y)
    for step = 0.6, 14, 0.6 do
        for _, side in ipairs {1, -1} do
            local below = FindGround(head.z + side * step, head.y)
            if below and floor and below < floor - 1.2 and below > target.y - 3 then return side end
        end
    end
end

--- Returns whether the target is below the floor on which the bot stands, so that the bot has to go to an edge first.
local function IsBelowFloor(head, target)
    local here, there = FindGround(head.z, head.y), FindGround(target.z, head.y)
    local isRoofed = there and there > target.y or math.abs(target.z - head.z) < 2
    return target.y < head.y - 2 and here and here > target.y and isRoofed
end

--- Returns the direction in which the bot should walk: 1, -1, or 0 if there is no safe path. If it has to jump over a
-- gap, the second result is the z position where it lands. `speed` is its velocity along the z axis. A fast bot looks
-- further ahead, because it needs longer to stop.
local function ChooseDirection(head, target, speed)
    local hazard = FindHazardBetween(head, head.z, head.z)
    if hazard then return hazard.z > head.z and -1 or 1 end
    local direction = target.z > head.z and 1 or -1
    if IsBelowFloor(head, target) then direction = FindWayDown(head, target) or 0 end
    local step = 0.8 + math.max(0, speed * direction) * 0.12
    if direction == 0 or FindHazardBetween(head, head.z, head.z + direction * (step + 0.6)) then return 0 end
    if FindGround(head.z + direction * step, head.y) then return direction end
    for reach = step + 0.6, 4.8, 0.6 do
        local isWide = FindGround(head.z + direction * reach, head.y + 1.5)
            and FindGround(head.z + direction * (reach + 0.5), head.y + 1.5)
        if isWide and not FindHazardBetween(head, head.z, head.z + direction * reach) then
            return direction, head.z + direction * (reach + 0.3)
        end
    end
    return 0
end

--- Returns the z position of the nearest ground for a bot in the air, preferably in the direction of its flight.
local function FindLandingPlace(head, speed)
    local ahead = speed > 0 and 1 or -1
    for step = 0.4, 6, 0.4 do
        for _, side in ipairs {ahead, -ahead} do
            local reach = side == ahead and step or step - 1
            local place = head.z + side * (reach + 0.3)
            if reach > 0 and FindGround(place, head.y + 1) then return place end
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

--- Returns whether the bot should jump although it knows no safe path. That happens after it has been waiting in the
-- same place for six seconds, so that the fight goes on. Most dangers, such as pouring lava, have ended by then.
local function ShouldRiskJump(state, head, direction)
    if not state.areaZ or math.abs(head.z - state.areaZ) > 2 then state.areaZ, state.inAreaSince = head.z, Time.time end
    if direction == 0 and Time.time - state.inAreaSince > 6 then state.areaZ, state.takesRiskUntil = nil, Time.time + 1 end
    return Time.time < (state.takesRiskUntil or 0)
end

--- Returns whether the target stands on higher ground. A target that is only jumping doesn't count.
local function IsOnHigherGround(head, target)
    local floor = target.y > head.y + 0.3 and FindGround(target.z, target.y + 0.3)
    return floor and floor > head.y - 1 and target.y - floor < 2
end

--- Returns the direction towards the target, and whether to jump.
local function ApproachTarget(state, head, target, speed, mayJump)
    local direction, landing = ChooseDirection(head, target, speed)
    if landing and not mayJump then return 0 end
    state.landing = landing
    local shouldJump = landing ~= nil
    if ShouldRiskJump(state, head, direction) then direction, shouldJump = target.z > head.z and 1 or -1, true end
    if direction == 0 then return 0 end
    JumpIfBlocked(state, head)
    local isOnDetour = Time.time < (state.detourUntil or 0) and FindGround(head.z - direction * 0.8, head.y)
    shouldJump = shouldJump or Time.time < (state.jumpsUntil or 0) or IsOnHigherGround(head, target)
    return isOnDetour and -direction or direction, shouldJump
end

--- Returns the direction for a step back if the target is too close to be punched, otherwise a false value.
local function FindStepBack(head, target)
    local back = head.z > target.z and 1 or -1
    local isClose = math.abs(head.z - target.z) < 0.4 and math.abs(head.y - target.y) < 1.3
    return isClose and FindGround(head.z + back * 0.8, head.y) and back
end

--- Steers a bot that is in the air, and returns whether it did so. Above an abyss, the bot heads for the nearest
-- ground. After a jump over a gap, it keeps heading for the place where it wanted to land, because it would fall into
-- the gap if it changed its mind. Bots that were just hit aren't steered.
local function SteerInAir(fighter, state, head, velocity)
    local isFlying = fighter.info.sinceGrounded > 0.03 and fighter.HeaderHandler.sinceDamage > 1
    if not isFlying then state.landing = nil return false end
    local isLost = not FindGround(head.z, head.y)
    local height = state.landing and FindGround(state.landing, head.y + 1.5)
    if isLost and not height then state.landing = FindLandingPlace(head, velocity.z) end
    if not isLost and not height then return false end
    local distance = state.landing and state.landing - head.z or 0
    local hasArrived = distance == 0 or not isLost and math.abs(distance) < 1.5
    local isTooLow = isLost or not hasArrived and height > head.y - 1.5
    state.direction = hasArrived and 0 or distance > 0 and 1 or -1
    state.shouldJump = isTooLow and velocity.y < 0.5 -- also jumps off a wall, because the bot would cling to it
    return true
end

--- Decides in which direction the bot moves and whether it jumps, until the next decision.
local function DecideMovement(fighter, ai, state, head, target, opponent)
    local velocity = fighter.Torso:GetComponent(engine.Rigidbody).velocity
    local takesRisk = Time.time < (state.takesRiskUntil or 0)
    if not takesRisk and SteerInAir(fighter, state, head, velocity) then return end
    local closest = opponent and (weapons.GetBotDistance(fighter) or 1.1) or 0
    state.direction, state.shouldJump, state.isWaiting = 0, false, false
    if target.y > -6 and (target - head).magnitude > closest then
        local mayJump = fighter.info.sinceGrounded < 0.1 or fighter.info.canMultiJump
        state.direction, state.shouldJump = ApproachTarget(state, head, target, velocity.z, mayJump)
        state.isWaiting = state.direction == 0
    else
        state.areaZ = nil
    end
    local isArmed = fighter.fighting.HasWeapon
    if opponent and not isArmed then state.direction = FindStepBack(head, target) or state.direction end
    if fighter.Torso.up.y < 0.5 then state.direction = 0 end -- a fighter that lies on the ground has to get up first
    ai.range = 1.7 + 0.6 * GetSkill()
    ai.targetingSmoothing = isArmed and 0.4 + 1.2 * bots.handicap or 0 -- a slow aim misses moving targets
end

-- --- Fighting

--- Blocks when the opponent starts a punch. Skilled bots do so more often.
local function BlockPunches(fighter, state, opponent)
    if Time.time < (state.blocksUntil or 0) then return end
    fighter:EndBlock()
    local hasBegun = opponent.fighting.counter < 0.1 and opponent.fighting.counter > 0.03
    if hasBegun and not state.hasSeenPunch and RandomBool(0.15 + 0.45 * GetSkill()) then
        fighter:StartBlock()
        state.blocksUntil = Time.time + 0.35
    end
    state.hasSeenPunch = hasBegun
end

local function JumpIfPossible(fighter)
    if fighters.CanJump(fighter) then fighter:Jump() end
end

--- Jumps towards the opponent and kicks in the air.
local function JumpAndKick(fighter, state, distance)
    local isInAir = fighter.info.sinceGrounded > 0.3
    if isInAir and distance < 2 and state.wantsToKick then
        fighter:Attack()
        state.wantsToKick = false
    elseif not isInAir and distance > 1.6 and distance < 3.5 and RandomBool((0.2 + GetSkill()) * Time.deltaTime) then
        JumpIfPossible(fighter)
        state.wantsToKick = true
    end
end

--- Makes a waiting bot jump or punch now and then, so that it doesn't stand still.
local function MoveWhileWaiting(fighter)
    if fighter.info.sinceGrounded > 0.1 or not RandomBool(1.5 * Time.deltaTime) then return end
    if RandomBool(0.6) then JumpIfPossible(fighter) else fighter:Attack() end
end

--- Returns the fighter that the bot attacks, or nil if the bot is going for a weapon.
local function GetOpponent(ai) return ai.target and ai.target.object.root:GetComponent(game.Controller) end

--- Returns whether a player controls this fighter. Its AI is disabled then. Snakes have no AI component at all.
local function IsPlayedByPerson(fighter)
    local ai = fighter:GetComponent(game.AI)
    return ai ~= nil and not ai.enabled
end

--- Returns whether the game has just begun. In the first seconds, players are still learning the controls.
local function HasJustBegun() return startTime and Time.time - startTime < 7.5 end

--- Returns the living players and the living bots, without this fighter.
local function FindOthers(fighter)
    local people, otherBots = {}, {}
    for _, other in ipairs(game.ControllerHandler.players) do
        if other and other ~= fighter and not other.info.isDead then
            table.insert(IsPlayedByPerson(other) and people or otherBots, other)
        end
    end
    return people, otherBots
end

--- Returns whether a player is still learning the controls. In the home scene, that lasts until the first key press.
local function IsLearningControls(person)
    return HasJustBegun() or game.GameManager.stillInMenu and not fighters.HasPressedKey(person)
end

--- Makes a bot attack another bot instead of a player who is still learning the controls. Now and then it does the same
-- for other players. Returns true if there is no other bot, so that this one has nothing to do.
local function SpareBeginners(fighter, ai, opponent)
    local isAtHome, isKind = game.GameManager.stillInMenu, RandomBool(bots.handicap * 0.3 * decisionInterval)
    if not isKind and not isAtHome and not HasJustBegun() then return false end
    local people, otherBots = FindOthers(fighter)
    if #otherBots == 0 and not isAtHome then return false end
    for _, person in ipairs(people) do -- a punch hits the nearest fighter, whoever the target is
        local isClose = (person.Torso.position - fighter.Torso.position).magnitude < 3
        if isClose and IsLearningControls(person) then ai.startAttackDelay = 0.3 end
    end
    if not IsPlayedByPerson(opponent) or not isKind and not IsLearningControls(opponent) then return false end
    weapons.HoldFire(fighter, 2 * decisionInterval)
    if #otherBots == 0 then return true end
    ai.target = otherBots[1].Torso:GetComponent(engine.Rigidbody)
    return false
end

--- Updates a bot. Called by the class `AI` in every frame. The result false tells that class not to walk by itself.
local function UpdateBot(fighter, ai, head, target)
    local state, opponent = states[fighter], GetOpponent(ai)
    if Time.time > state.nextDecision or opponent ~= state.opponent then
        state.nextDecision, state.opponent = Time.time + decisionInterval, opponent
        state.isIdle = opponent and SpareBeginners(fighter, ai, opponent)
        if not state.isIdle then DecideMovement(fighter, ai, state, head, target, opponent) end
    end
    if state.isIdle then return false end
    if state.direction ~= 0 then fighter:Move(state.direction) end
    if state.shouldJump then JumpIfPossible(fighter) end
    local distance = (target - head).magnitude
    local hasFists = opponent and not fighter.fighting.HasWeapon
    if hasFists and distance < 2.5 then BlockPunches(fighter, state, opponent) else fighter:EndBlock() end
    if hasFists then JumpAndKick(fighter, state, distance) end
    if hasFists and state.isWaiting then MoveWhileWaiting(fighter) end
    return false
end

--- Lets the computer control a fighter from now on.
function bots.Activate(fighter)
    startTime = startTime or Time.time
    states[fighter] = {nextDecision = 0}
    local ai = fighter:GetComponent(game.AI)
    ai.rangeHandler = function(head, target) return UpdateBot(fighter, ai, head, target) end
    -- Some bots leave the weapons to others.
    ai.goForGuns = fighter.playerID % 2 == 1 or not RandomBool(bots.handicap * 0.5)
    ai.enabled = not fighter.info.isDead
end

--- Adapts the bots to the players' success. `lead` is how many more rounds the best player has won than the best bot.
function bots.AdaptToPlayers(lead)
    if not hasFought then hasFought, startTime = true, Time.time end
    roundHandicap = math.max(0, math.min(1.8 - lead / 2.3, 2))
    bots.handicap, weapons.botPauseFactor = roundHandicap, 1 + roundHandicap
end

--- Switches the handicap of the bots on or off. It is off while nobody plays, because a player who does nothing
-- shouldn't win.
function bots.EnableHandicap(isSomebodyPlaying) bots.handicap = isSomebodyPlaying and roundHandicap or 0 end

local function IsAttackingPerson(fighter)
    local opponent = GetOpponent(fighter:GetComponent(game.AI))
    return opponent and IsPlayedByPerson(opponent)
end

--- Reduces the knock-back of a bot's punch if it is aimed at a player.
function bots.ReduceKnockback(fighter, punch)
    if IsPlayedByPerson(fighter) or not IsAttackingPerson(fighter) then return punch end
    return {damage = punch.damage, impact_force = punch.impact_force * (1 - 0.42 * math.min(bots.handicap, 2))}
end

local function IsBoss(fighter) return fighter.HeaderHandler.bossHealthZ ~= 100 end

--- Returns the damage of a hit, which is reduced if a bot hits a player. Bosses do full damage, and so do bots that are
-- being held, because they have to free themselves.
function bots.ReduceDamage(attackerId, targetId, damage)
    local manager = game.MultiplayerManager.Instance
    local attacker, target = manager:GetPlayerController(attackerId), manager:GetPlayerController(targetId)
    if not attacker or not target or IsPlayedByPerson(attacker) or not IsPlayedByPerson(target) then return damage end
    if attacker.info.isBeingGrabbed or IsBoss(attacker) then return damage end
    -- Protects beginners from stray shots, too.
    return IsLearningControls(target) and 0 or damage * (1 - 0.4 * math.min(bots.handicap, 2))
end

--- Delays the next punch of a bot, so that players have time to hit back. A short delay is also necessary between two
-- bots. Without it, they would block each other's punches for ever.
function bots.DelayNextPunch(fighter)
    if IsPlayedByPerson(fighter) then return end
    local isPatient = IsAttackingPerson(fighter) and not fighter.info.isBeingGrabbed
    local pause = isPatient and Random.Range(0.2, 1.1) * bots.handicap or 0
    fighter:GetComponent(game.AI).startAttackDelay = pause + Random.Range(0, 0.35)
end

return bots
