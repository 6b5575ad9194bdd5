-- Plays random fights in an empty arena. Two to four fighters run, jump, duck, punch, block and grab at random. In
-- every other fight, each of them gets another weapon every three seconds. The program ends with 0 if all bodies stayed
-- intact, see "limits". tests/fighter/random_fights plays a thousand fights.

local fighters = require "match/fighters"
local weapons = require "match/weapons"
local Scene, Random, Vector2, Vector3 = engine.Scene, engine.Random, engine.Vector2, engine.Vector3

local fights, seconds = 6, 20
-- So few falls say little about a share. Of a thousand fights, tests/fighter/random_fights asks for 98 %.
local limits = {gap = 0.1, gapFrames = 3, downSeconds = 2, upShare = 0.9}

local found = {fights = 0, openJoints = 0, widestGap = 0, lost = 0, falls = 0, longFalls = 0}

--- What a random player does for a while.
local function NewMood()
    return {
        stick = Vector2(Random.RangeInt(-1, 2), Random.Range(0, 1) < 0.15 and -1 or 0),
        jump = Random.Range(0, 1) < 0.3, punch = Random.Range(0, 1) < 0.5, block = Random.Range(0, 1) < 0.15,
        grab = Random.Range(0, 1) < 0.2,
        frames = Random.RangeInt(10, 60), aim = Random.Range(-90, 90),
    }
end

local function Drive(one)
    local fighter, mood = one.fighter, one.mood
    one.actions.Movement.Value = mood.stick
    if mood.stick.x ~= 0 and fighter.Torso.up.y > 0.5 then
        if mood.stick.x < 0 then fighter:Left() else fighter:Right() end
    end
    if mood.jump then fighter:Jump() end
    if mood.punch then
        local pressed = mood.frames % 5 == 0
        weapons.HandleAttackButton(fighter, {wasPressed = pressed, isHeld = pressed or fighter.fighting.HasWeapon})
    end
    if mood.block then fighter:StartBlock() else fighter:EndBlock() end
    if mood.grab then fighter.grabHandler:StartNewGrab() else fighter.grabHandler:StopGrabbing() end
    mood.frames = mood.frames - 1
    if mood.frames <= 0 then one.mood = NewMood() end
end

--- Aims anywhere, and swaps weapons.
local function Arm(one)
    local fighter, up = one.fighter, math.rad(one.mood.aim)
    local ahead = fighter:GetLookDirection() and 1 or -1
    fighter:UserAimForLua(math.cos(up) * ahead, math.sin(up), true)
    one.armed = one.armed - 1
    if one.armed > 0 then return end
    one.armed = 150
    fighter.fighting:PickUpWeapon(Random.RangeInt(0, #weapons.all))
end

local function Watch(one)
    if one.armed then one.joints = one.fighter.object:GetComponentsInChildren(engine.HingeJoint) end -- the weapon's too
    for _, joint in ipairs(one.joints) do
        local gap = joint.gap
        if gap ~= gap then found.lost = found.lost + 1 return end
        found.widestGap = math.max(found.widestGap, gap)
        local open = gap > limits.gap and (one.open[joint] or 0) + 1 or 0
        one.open[joint] = open
        if open == limits.gapFrames + 1 then found.openJoints = found.openJoints + 1 end
    end
    local place = one.fighter.Torso.position
    if not (math.abs(place.z) < 40 and math.abs(place.y) < 40) then found.lost = found.lost + 1 end

    if one.fighter.info.isBeingGrabbed or one.fighter.grabHandler.isHoldingSomething then
        one.down = nil -- whoever is held gets up when let go
        return
    end
    local lies = one.fighter.Torso.up.y < 0.34 and one.fighter.info.sinceGrounded < 0.1
    local stands = one.fighter.Torso.up.y > 0.8
    if lies and not one.down then
        one.down, found.falls = 0, found.falls + 1
    elseif one.down then
        one.down = one.fighter.HeaderHandler.sinceDamage < 0.03 and 0 or one.down + 0.02 -- a blow knocks it down anew
        if stands or one.fighter.info.isDead then
            if one.down > limits.downSeconds then found.longFalls = found.longFalls + 1 end
            one.down = nil
        end
    end
end

local function Fight(count, armed)
    local all = {}
    for i = 1, count do
        local actions = game.CharacterActions.CreateWithKeyBoardMouseBindings()
        local fighter = fighters.Create(i - 1, Vector3(0, -3.4, 4.5 - 3 * i), actions)
        all[i] = {fighter = fighter, actions = actions, mood = NewMood(), open = {}, armed = armed and 1,
                  joints = fighter.object:GetComponentsInChildren(engine.HingeJoint)}
    end
    waitFrame() -- they start with the next frame
    for _ = 1, seconds * 50 do
        for _, one in ipairs(all) do
            if one.fighter.info.isDead then
                game.GameManager.Instance:ReviveAllPlayers(true)
            else
                if one.armed then Arm(one) end
                Drive(one)
            end
        end
        waitFrame()
        for _, one in ipairs(all) do Watch(one) end
    end
    for _, one in ipairs(all) do
        game.MultiplayerManager.Instance:RemovePlayer(one.fighter)
        Scene.Destroy(one.fighter.object)
    end
    waitFrame()
    found.fights = found.fights + 1
end

local function Wall(z)
    local wall = Scene.New("wall")
    wall.position = Vector3(0, 2, z)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 40, 2)
    return wall
end

local function Floor()
    local floor = Scene.New("floor")
    floor.position = Vector3(0, -4.4, 0)
    floor:AddComponent(engine.BoxCollider).size = Vector3(2, 2, 40)
end

require("match/rounds").Stop()
waitFrame()
Floor() Wall(14) Wall(-14)
game.GameManager.inFight = true
for i = 1, fights do Fight(2 + i % 3, i % 2 == 0) end

local up = found.falls == 0 and 1 or 1 - found.longFalls / found.falls
print(("fights %d  widest gap %.3f  joints open too long %d  lost %d  falls %d  up again within %g s %.1f%%"):format(
    found.fights, found.widestGap, found.openJoints, found.lost, found.falls, limits.downSeconds, up * 100))
quit((found.openJoints == 0 and found.lost == 0 and up >= limits.upShare) and 0 or 1)
