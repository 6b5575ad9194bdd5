-- Measures how a fighter stands, runs, jumps and gets up on flat ground.

local fighters = require "match/fighters"
local test = require "test"
local Vector3 = engine.Vector3

local arena = test.CreateEmptyArena()
local ground = arena.ground

--- Creates a fighter, and waits until it stands still.
local function CreateStandingFighter(z)
    local fighter = test.CreateFighter(0, z or 0)
    wait(1.5)
    return fighter
end

local function GetHeadHeight(fighter) return fighter.info.headTransform.position.y - ground end

--- Holds the player's stick in the direction (stickX, stickY) for the given time. `onFrame` is optional and called in
-- every frame.
local function HoldStick(fighter, seconds, stickX, stickY, onFrame)
    for _ = 1, seconds * 50 do
        fighter.PlayerActions.Movement.Value = engine.Vector2(stickX, stickY)
        if stickX < 0 then fighter:Left() elseif stickX > 0 then fighter:Right() end
        if onFrame then onFrame() end
        waitFrame()
    end
end

test.RunCase("a fighter without input stands upright and still", function()
    local fighter = CreateStandingFighter()
    local before = fighter.Torso.position
    wait(1)
    test.Near(GetHeadHeight(fighter), 1.65, 0.1, "head height")
    test.Near((fighter.Torso.position - before).magnitude, 0, 0.02, "distance moved in a second")
end)

test.RunCase("a fighter stands still while blocking", function()
    local fighter, low, high = CreateStandingFighter(), math.huge, 0
    fighter:StartBlock()
    wait(1)
    for _ = 1, 100 do
        waitFrame()
        low, high = math.min(low, GetHeadHeight(fighter)), math.max(high, GetHeadHeight(fighter))
    end
    test.Near(high - low, 0, 0.01, "movement of the head")
    fighter:EndBlock()
    wait(0.5)
    test.Near(GetHeadHeight(fighter), 1.65, 0.1, "head height after blocking")
end)

test.RunCase("a fighter can start to block in its first frame", function() test.CreateFighter(0, 0):StartBlock() end)

test.RunCase("a fighter runs in both directions at the same speed", function()
    for _, stickX in ipairs {-1, 1} do
        local fighter = CreateStandingFighter()
        HoldStick(fighter, 1, stickX, 0)
        local startZ = fighter.Torso.position.z
        HoldStick(fighter, 1, stickX, 0)
        test.Near((startZ - fighter.Torso.position.z) * stickX, 6.7, 0.7, "distance in one second")
        wait(0.6)
        local stopZ = fighter.Torso.position.z
        wait(0.5)
        test.Near(fighter.Torso.position.z, stopZ, 0.2, "position half a second after stopping")
        test.RemoveFighter(fighter)
    end
end)

test.RunCase("a fighter makes steps if the stick is pushed half way or all the way", function()
    for _, stickX in ipairs {0.5, 1} do
        local fighter, stepCount = CreateStandingFighter(), 0
        local isLeftForward = fighter.info.leftSideForward
        HoldStick(fighter, 2, stickX, 0, function()
            if fighter.info.leftSideForward == isLeftForward then return end
            stepCount, isLeftForward = stepCount + 1, not isLeftForward
        end)
        test.True(stepCount >= 4, ("at least 4 steps with the stick at %g, not %d"):format(stickX, stepCount))
        test.RemoveFighter(fighter)
    end
end)

test.RunCase("a fighter runs at normal speed after the AI has controlled it", function()
    local fighter = CreateStandingFighter()
    local actions = fighter.PlayerActions
    local function MeasureRunDistance()
        HoldStick(fighter, 1, 1, 0)
        local startZ = fighter.Torso.position.z
        HoldStick(fighter, 0.5, 1, 0)
        return startZ - fighter.Torso.position.z
    end
    local usualDistance = MeasureRunDistance()
    fighters.AssignInput(fighter)
    fighter:GetComponent(game.AI).enabled = true
    wait(0.1)
    fighters.AssignInput(fighter, actions)
    test.Near(MeasureRunDistance(), usualDistance, 0.1, "distance in half a second")
end)

test.RunCase("a fighter keeps its weapon in the hand when a script moves it", function()
    local fighter = CreateStandingFighter()
    fighter.fighting:PickUpWeapon(0)
    HoldStick(fighter, 1, 1, 0)
    fighters.PlaceOnGround(fighter, Vector3(0, -3.4, 3))
    local distance = (fighter.fighting.weapon.object.position - fighter.Torso.position).magnitude
    test.True(distance < 1.5, "the weapon is near the body, not at a distance of " .. distance)
end)

test.RunCase("a fighter can jump a second time in the air, but not a third time", function()
    local fighter = CreateStandingFighter()
    local function MeasureMaxHeadHeight(seconds)
        local maxHeight = 0
        HoldStick(fighter, seconds, 0, 0, function() maxHeight = math.max(maxHeight, GetHeadHeight(fighter)) end)
        return maxHeight
    end
    fighter:Jump()
    test.Near(MeasureMaxHeadHeight(0.42), 3.75, 0.4, "head height of the first jump")
    fighter:Jump()
    test.True(MeasureMaxHeadHeight(0.42) > 4.2, "the second jump goes higher")
    local jumps = fighter.info.jumpedTimes
    fighter:Jump()
    test.Equal(fighter.info.jumpedTimes, jumps, "number of jumps after a third attempt")
end)

test.RunCase("a jump beside a wall goes upwards, and a second jump goes away from the wall", function()
    local wall = engine.Scene.New("wall")
    wall.position = Vector3(0, 2, -1.5)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 14, 1)
    local fighter = CreateStandingFighter()
    HoldStick(fighter, 0.8, 1, 0)
    fighter:Jump()
    wait(0.2)
    test.Near(fighter.Torso.position.z, -0.6, 0.4, "position after the first jump, at the wall")
    HoldStick(fighter, 0.2, 1, 0)
    fighter:Jump()
    wait(0.2)
    test.True(fighter.Torso.position.z > 0.2, "the second jump leads away from the wall, not to " .. fighter.Torso.position.z)
    engine.Scene.Destroy(wall)
end)

test.RunCase("a fighter can jump off the side of a crate on the ground, but not of a falling crate", function()
    for _, isFalling in ipairs {false, true} do
        local fighter, crate, height = CreateStandingFighter(), engine.Scene.New("crate"), isFalling and 40 or 0
        fighters.SetTorsoPosition(fighter, fighter.Torso.position + Vector3(0, height, 0))
        crate.position = Vector3(0, ground + 2 + height, -1.1)
        crate:AddComponent(engine.BoxCollider).size = Vector3(2, 4, 1)
        crate:AddComponent(engine.Rigidbody).mass = 5000
        local hasTouchedWall = false
        HoldStick(fighter, 0.6, 1, 0, function() hasTouchedWall = hasTouchedWall or fighter.info.sinceWall == 0 end)
        engine.Scene.Destroy(crate)
        test.RemoveFighter(fighter)
        test.Equal(hasTouchedWall, not isFalling, "whether the crate counts as a wall while it " .. (isFalling and "falls" or "stands"))
    end
end)

test.RunCase("a fighter ducks while the stick is pushed down", function()
    local fighter = CreateStandingFighter()
    HoldStick(fighter, 0.8, 0, -1)
    test.True(GetHeadHeight(fighter) < 1.25, "the head is below 1.25 units, not at " .. GetHeadHeight(fighter))
    wait(1)
    test.Near(GetHeadHeight(fighter), 1.65, 0.12, "head height after releasing the stick")
end)

test.RunCase("a ducking fighter keeps its head still", function()
    for runFrames = 4, 20, 4 do -- the feet are in different positions after each run
        for _, stickX in ipairs {-1, 1} do
            local fighter, lowest, highest = CreateStandingFighter(), math.huge, -math.huge
            HoldStick(fighter, runFrames * 0.02, stickX, 0)
            HoldStick(fighter, 1, 0, 0)
            HoldStick(fighter, 1.5, 0, -1)
            HoldStick(fighter, 1, 0, -1, function()
                lowest, highest = math.min(lowest, GetHeadHeight(fighter)), math.max(highest, GetHeadHeight(fighter))
            end)
            local isLying = fighter.info.isLying
            test.RemoveFighter(fighter)
            test.True(not isLying, "the fighter doesn't count as lying after running for " .. runFrames .. " frames")
            test.True(lowest > 0.5 and highest < 1.25, ("the head is between 0.5 and 1.25 units, got %g to %g"):format(lowest, highest))
            test.Near(highest, lowest, 0.1, "highest position of the head after " .. runFrames .. " frames")
        end
    end
end)

test.RunCase("a held object counts as anchored only if it is connected to the ground", function()
    local fighter = CreateStandingFighter()
    local other = engine.Scene.New("other"):AddComponent(engine.Rigidbody)
    local isAnchoredByKind = {loose = false, ["connected to another object"] = false, ["connected to the ground"] = true}
    for kind, isAnchored in pairs(isAnchoredByKind) do
        local object = engine.Scene.New(kind)
        local body = object:AddComponent(engine.Rigidbody)
        if kind ~= "loose" then object:AddComponent(engine.HingeJoint).connectedBody = not isAnchored and other or nil end
        fighter.grabHandler:StartGrab(body)
        test.Equal(fighter.grabHandler.isHoldingSomethingAnchored, isAnchored,
                   "whether an object counts as anchored that is " .. kind)
        fighter.grabHandler:EndGrab()
        engine.Scene.Destroy(object)
    end
    engine.Scene.Destroy(other.object)
end)

test.RunCase("both hands release a wall when the grab ends, even while the button stays pressed", function()
    local wall = engine.Scene.New("wall")
    wall.position = Vector3(0, 2, -1.2)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 14, 1)
    local fighter, grab = CreateStandingFighter(), nil
    grab = fighter.grabHandler
    fighter:SetLookDirection(true)
    fighter:UserAimForLua(1, 0, true)
    grab:StartNewGrab()
    for _ = 1, 100 do
        if grab.isHoldingSomething then break end
        waitFrame()
    end
    test.True(grab.isHoldingSomething, "the fighter holds the wall")
    grab:EndGrab()
    grab:StartNewGrab()
    waitFrame()
    local joints = fighter.object:GetComponentsInChildren(engine.FixedJoint)
    test.True(#joints == 0 or grab.isHoldingSomething, "no hand is connected to the wall after the end of the grab")
    wait(0.5)
    test.True(grab.isHoldingSomething, "the fighter holds the wall again")
    engine.Scene.Destroy(wall)
    waitFrame() waitFrame()
    test.True(not grab.isHoldingSomething, "the fighter holds nothing after the wall was destroyed")
end)

test.RunCase("a ball between two fighters who run towards each other stays on the ground", function()
    local ball = engine.Scene.New("ball")
    ball.position = Vector3(0, ground + 0.85, 0)
    ball:AddComponent(engine.CircleCollider).radius = 0.85
    ball:AddComponent(engine.Rigidbody).mass = 300
    local left, right = test.CreateFighter(1, 1.4), CreateStandingFighter(-1.4)
    local maxHeight = 0
    for _ = 1, 200 do
        left.PlayerActions.Movement.Value, right.PlayerActions.Movement.Value = engine.Vector2(1, 0), engine.Vector2(-1, 0)
        left:Right() right:Left()
        waitFrame()
        maxHeight = math.max(maxHeight, ball.position.y - ground)
    end
    engine.Scene.Destroy(ball)
    test.True(maxHeight < 1.5, "the ball stays below 1.5 units, and doesn't rise to " .. maxHeight)
end)

test.RunCase("a fighter doesn't rise by touching its own weapon", function()
    local fighter = CreateStandingFighter()
    fighter.canPickUp = false
    local weapon = engine.Assets.Load("weapons/rocket_launcher").root
    local drop = engine.Scene.Copy(weapon:GetComponentInChildren(game.WeaponPickUp, true).object)
    drop:SetActive(true)
    for _ = 1, 250 do
        drop.position = fighter.Torso.position - Vector3(0, 0.1, 0) -- between the limbs, where the weapon can get stuck
        waitFrame()
    end
    engine.Scene.Destroy(drop)
    test.True(GetHeadHeight(fighter) < 4, "the head stays below 4 units, and doesn't rise to " .. GetHeadHeight(fighter))
end)

test.RunCase("a fighter gets up after a hard hit", function()
    local fighter = CreateStandingFighter()
    fighter.Torso:GetComponent(engine.Rigidbody):AddForce(Vector3(0, 0, 2000), "Impulse")
    wait(1.5)
    test.Near(GetHeadHeight(fighter), 1.65, 0.12, "head height")
end)

test.RunCase("a fighter whose weapon was destroyed can be knocked down", function()
    local fighter = CreateStandingFighter()
    fighter.fighting:PickUpWeapon(require("match/weapons").FindNumber "sword")
    wait(0.7)
    test.Equal(#fighter.Rigidbodies, 15, "number of bodies, including the weapon")
    engine.Scene.DestroyNow(fighter.fighting.weapon.object)
    require("match/hit_reactions").KnockDown(fighter, Vector3(0, 6, 3))
    test.Equal(#fighter.Rigidbodies, 14, "number of bodies without the weapon")
end)

for input, held in pairs {
    ["pressing the jump button repeatedly"] = {jumps = true}, ["holding the grab button"] = {Throw = true},
    ["holding the block button"] = {Block = true}, ["pushing the stick down"] = {stickY = -1},
} do
    test.RunCase(input .. " doesn't prevent a fighter from getting up", function()
        local buttons = {PunchOrFire = {}, Block = {isHeld = held.Block}, Throw = {isHeld = held.Throw}}
        for spin = 6000, 12000, 2000 do -- makes the fighter land on its head
            local fighter, seconds = CreateStandingFighter(), 0
            require("match/hit_reactions").KnockDown(fighter, Vector3(0, 6, 3))
            for _ = 1, 18 do
                fighter.Torso:GetComponent(engine.Rigidbody):AddTorque(Vector3(-spin, 0, 0), "Acceleration")
                waitFrame()
            end
            while (fighter.Torso.up.y < 0.6 or not (fighter.info.isGrounded or held.jumps)) and seconds < 3 do
                buttons.JumpWasPressed = held.jumps and math.floor(seconds * 50) % 8 == 0
                fighter.PlayerActions.Movement.Value = engine.Vector2(0, held.stickY or 0)
                fighters.HandleButtons(fighter, buttons)
                waitFrame()
                seconds = seconds + 0.02
            end
            test.True(seconds < 2, "the fighter gets up within 2 seconds, not " .. seconds)
            test.RemoveFighter(fighter)
        end
    end)
end

test.RunCase("a fighter stands upright in slow motion", function()
    local fighter = CreateStandingFighter()
    game.TimeHandler.managerTime = 0.22
    wait(1)
    local height = GetHeadHeight(fighter)
    game.TimeHandler.managerTime = 1
    test.Near(height, 1.65, 0.1, "head height")
end)

test.RunCase("a dead fighter stays down", function()
    local fighter = CreateStandingFighter()
    fighter.HeaderHandler:Die(0)
    wait(2)
    test.True(GetHeadHeight(fighter) < 0.7, "the head is below 0.7 units, not at " .. GetHeadHeight(fighter))
end)

quit(test.GetExitCode())
