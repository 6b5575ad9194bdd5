-- Plays random fights in an empty arena. Two to four fighters run, jump, duck, punch, block and grab at random. In
-- every other fight, each of them gets another weapon every three seconds. The test fails if joints break, if a fighter
-- leaves the arena, or if too many fighters stay on the ground for too long. tests/fighter/random_fights plays a
-- thousand fights.

local fighters = require "match/fighters"
local weapons = require "match/weapons"
local Scene, Random, Vector2, Vector3 = engine.Scene, engine.Random, engine.Vector2, engine.Vector3

local fightCount, secondsPerFight = 6, 20
local limits = {
    jointGap = 0.1, -- distance in units between two connected body parts
    gapFrames = 3, -- number of frames for which the gap may be wider
    secondsOnGround = 2, -- time after which a fallen fighter should stand again
    -- The minimum share of falls after which the fighter stands again within this time. It is low, because chance has a
    -- large influence on a few fights. tests/fighter/random_fights plays more fights, and requires 98 %.
    minShareOnTime = 0.9,
}

-- `openJoints` counts gaps that were too wide for too long, and `lostBodies` counts frames in which a fighter was
-- outside the arena or had an invalid position.
local results = {fights = 0, openJoints = 0, widestGap = 0, lostBodies = 0, falls = 0, longFalls = 0}

--- Returns random input for a player. The field `frames` contains for how many frames the player keeps this input.
local function CreateRandomInput()
    return {
        stick = Vector2(Random.RangeInt(-1, 2), Random.Range(0, 1) < 0.15 and -1 or 0),
        jump = Random.Range(0, 1) < 0.3, punch = Random.Range(0, 1) < 0.5, block = Random.Range(0, 1) < 0.15,
        grab = Random.Range(0, 1) < 0.2,
        frames = Random.RangeInt(10, 60), aim = Random.Range(-90, 90),
    }
end

--- Controls a player's fighter with the player's current random input, and chooses new input when its time is over.
local function ApplyRandomInput(player)
    local fighter, input = player.fighter, player.input
    player.actions.Movement.Value = input.stick
    if input.stick.x ~= 0 and fighter.Torso.up.y > 0.5 then
        if input.stick.x < 0 then fighter:Left() else fighter:Right() end
    end
    if input.jump then fighter:Jump() end
    if input.punch then
        local wasPressed = input.frames % 5 == 0
        weapons.HandleAttackButton(fighter, {wasPressed = wasPressed, isHeld = wasPressed or fighter.fighting.HasWeapon})
    end
    if input.block then fighter:StartBlock() else fighter:EndBlock() end
    if input.grab then fighter.grabHandler:StartNewGrab() else fighter.grabHandler:StopGrabbing() end
    input.frames = input.frames - 1
    if input.frames <= 0 then player.input = CreateRandomInput() end
end

--- Aims in a random direction, and gives the fighter another weapon every 150 frames.
local function AimAndChangeWeapon(player)
    local fighter, angle = player.fighter, math.rad(player.input.aim)
    local lookDirection = fighter:GetLookDirection() and 1 or -1
    fighter:UserAimForLua(math.cos(angle) * lookDirection, math.sin(angle), true)
    player.framesUntilWeapon = player.framesUntilWeapon - 1
    if player.framesUntilWeapon > 0 then return end
    player.framesUntilWeapon = 150
    fighter.fighting:PickUpWeapon(Random.RangeInt(0, #weapons.all))
end

--- Checks the body of a player's fighter. Counts joints that are open for too long, and invalid positions and positions
-- outside the arena.
local function CheckJointsAndPosition(player)
    if player.framesUntilWeapon then -- include the joints of the current weapon
        player.joints = player.fighter.object:GetComponentsInChildren(engine.HingeJoint)
    end
    for _, joint in ipairs(player.joints) do
        local gap = joint.anchorDistance
        if gap ~= gap then results.lostBodies = results.lostBodies + 1 return end
        results.widestGap = math.max(results.widestGap, gap)
        local openFrames = gap > limits.jointGap and (player.openFrames[joint] or 0) + 1 or 0
        player.openFrames[joint] = openFrames
        if openFrames == limits.gapFrames + 1 then results.openJoints = results.openJoints + 1 end
    end
    local position = player.fighter.Torso.position
    if not (math.abs(position.z) < 40 and math.abs(position.y) < 40) then results.lostBodies = results.lostBodies + 1 end
end

--- Measures how long a fallen fighter stays on the ground. `player.secondsDown` is nil while the fighter isn't down.
local function MeasureTimeOnGround(player)
    local fighter = player.fighter
    if fighter.info.isBeingGrabbed or fighter.grabHandler.isHoldingSomething then
        player.secondsDown = nil -- a fighter that is held can't get up
        return
    end
    local isLying = fighter.Torso.up.y < 0.34 and fighter.info.sinceGrounded < 0.1
    local isStanding = fighter.Torso.up.y > 0.8
    if isLying and not player.secondsDown then
        player.secondsDown, results.falls = 0, results.falls + 1
    elseif player.secondsDown then
        local wasJustHit = fighter.HeaderHandler.sinceDamage < 0.03
        player.secondsDown = wasJustHit and 0 or player.secondsDown + 0.02
        if isStanding or fighter.info.isDead then
            if player.secondsDown > limits.secondsOnGround then results.longFalls = results.longFalls + 1 end
            player.secondsDown = nil
        end
    end
end

local function PlayRandomFight(playerCount, hasWeapons)
    local allPlayers = {}
    for i = 1, playerCount do
        local actions = game.CharacterActions.CreateWithKeyBoardMouseBindings()
        local fighter = fighters.Create(i - 1, Vector3(0, -3.4, 4.5 - 3 * i), actions)
        allPlayers[i] = {
            fighter = fighter, actions = actions, input = CreateRandomInput(), openFrames = {},
            framesUntilWeapon = hasWeapons and 1 or nil,
            joints = fighter.object:GetComponentsInChildren(engine.HingeJoint),
        }
    end
    waitFrame() -- new fighters can't be controlled before their second frame
    for _ = 1, secondsPerFight * 50 do
        for _, player in ipairs(allPlayers) do
            if player.fighter.info.isDead then
                game.GameManager.Instance:ReviveAllPlayers(true)
            else
                if player.framesUntilWeapon then AimAndChangeWeapon(player) end
                ApplyRandomInput(player)
            end
        end
        waitFrame()
        for _, player in ipairs(allPlayers) do
            CheckJointsAndPosition(player)
            MeasureTimeOnGround(player)
        end
    end
    for _, player in ipairs(allPlayers) do
        game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
        Scene.Destroy(player.fighter.object)
    end
    waitFrame()
    results.fights = results.fights + 1
end

local function CreateWall(z)
    local wall = Scene.New("wall")
    wall.position = Vector3(0, 2, z)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 40, 2)
    return wall
end

local function CreateFloor()
    local floor = Scene.New("floor")
    floor.position = Vector3(0, -4.4, 0)
    floor:AddComponent(engine.BoxCollider).size = Vector3(2, 2, 40)
end

require("match/rounds").StopMatch()
waitFrame()
CreateFloor() CreateWall(14) CreateWall(-14)
game.GameManager.inFight = true
for i = 1, fightCount do PlayRandomFight(2 + i % 3, i % 2 == 0) end

local shareOnTime = results.falls == 0 and 1 or 1 - results.longFalls / results.falls
-- The script tests/fighter/random_fights reads this line.
print(("fights %d  widest gap %.3f  joints open too long %d  lost %d  falls %d  up again within %g s %.1f%%"):format(
    results.fights, results.widestGap, results.openJoints, results.lostBodies, results.falls, limits.secondsOnGround,
    shareOnTime * 100))
quit(results.openJoints == 0 and results.lostBodies == 0 and shareOnTime >= limits.minShareOnTime and 0 or 1)
