-- Measures how a fighter stands, runs, jumps and gets up on flat ground.

local fighters = require "match/fighters"
local test = require "test"
local Vector3 = engine.Vector3

local arena = test.Arena()
local ground = arena.ground

--- A fighter that has come to rest.
local function Standing(z)
    local one = test.Fighter(0, z or 0)
    wait(1.5)
    return one
end

local function HeadHeight(one) return one.info.headTransform.position.y - ground end

local function Hold(one, seconds, x, y, command)
    for _ = 1, seconds * 50 do
        one.PlayerActions.Movement.Value = engine.Vector2(x, y)
        if x < 0 then one:Left() elseif x > 0 then one:Right() end
        if command then command() end
        waitFrame()
    end
end

test.Case("stands upright and still", function()
    local one = Standing()
    local before = one.Torso.position
    wait(1)
    test.Near(HeadHeight(one), 1.65, 0.1, "head height")
    test.Near((one.Torso.position - before).magnitude, 0, 0.02, "drift in a second")
end)

test.Case("stands still while blocking", function()
    local one, low, high = Standing(), math.huge, 0
    one:StartBlock()
    wait(1)
    for _ = 1, 100 do
        waitFrame()
        low, high = math.min(low, HeadHeight(one)), math.max(high, HeadHeight(one))
    end
    test.Near(high - low, 0, 0.01, "how far the head bobs")
    one:EndBlock()
    wait(0.5)
    test.Near(HeadHeight(one), 1.65, 0.1, "head height afterwards")
end)

test.Case("can start to block in its first frame", function() test.Fighter(0, 0):StartBlock() end)

test.Case("runs both ways at the same speed", function()
    for _, stick in ipairs {-1, 1} do
        local one = Standing()
        Hold(one, 1, stick, 0)
        local from = one.Torso.position.z
        Hold(one, 1, stick, 0)
        test.Near((from - one.Torso.position.z) * stick, 6.7, 0.7, "way in one second")
        wait(0.6)
        local rest = one.Torso.position.z
        wait(0.5)
        test.Near(one.Torso.position.z, rest, 0.2, "stops")
        test.Remove(one)
    end
end)

test.Case("makes steps when the stick is pushed half way, and when fully", function()
    for _, stick in ipairs {0.5, 1} do
        local one, steps = Standing(), 0
        local isLeftForward = one.info.leftSideForward
        Hold(one, 2, stick, 0, function()
            if one.info.leftSideForward ~= isLeftForward then steps, isLeftForward = steps + 1, not isLeftForward end
        end)
        test.True(steps >= 4, ("only %d steps with the stick at %g"):format(steps, stick))
        test.Remove(one)
    end
end)

test.Case("runs at normal speed after an AI has controlled it", function()
    local one = Standing()
    local actions = one.PlayerActions
    local function Way()
        Hold(one, 1, 1, 0)
        local from = one.Torso.position.z
        Hold(one, 0.5, 1, 0)
        return from - one.Torso.position.z
    end
    local before = Way()
    fighters.AssignInput(one)
    one:GetComponent(game.AI).enabled = true
    wait(0.1)
    fighters.AssignInput(one, actions)
    test.Near(Way(), before, 0.1, "way in half a second")
end)

test.Case("keeps its weapon in hand when moved to another place", function()
    local one = Standing()
    one.fighting:PickUpWeapon(0)
    Hold(one, 1, 1, 0)
    fighters.PlaceOnGround(one, Vector3(0, -3.4, 3))
    local apart = (one.fighting.weapon.object.position - one.Torso.position).magnitude
    test.True(apart < 1.5, "it is elsewhere by " .. apart)
end)

test.Case("jumps twice, but not three times", function()
    local one = Standing()
    local function Highest(seconds)
        local top = 0
        Hold(one, seconds, 0, 0, function() top = math.max(top, HeadHeight(one)) end)
        return top
    end
    one:Jump()
    test.Near(Highest(0.42), 3.75, 0.4, "first jump")
    one:Jump()
    test.True(Highest(0.42) > 4.2, "second jump goes higher")
    local jumps = one.info.jumpedTimes
    one:Jump()
    test.Equal(one.info.jumpedTimes, jumps, "jumps counted")
end)

test.Case("jumps upwards beside a wall, and away from the wall in the air", function()
    local wall = engine.Scene.New("wall")
    wall.position = Vector3(0, 2, -1.5)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 14, 1)
    local one = Standing()
    Hold(one, 0.8, 1, 0)
    one:Jump()
    wait(0.2)
    test.Near(one.Torso.position.z, -0.6, 0.4, "stays at the wall")
    Hold(one, 0.2, 1, 0)
    one:Jump()
    wait(0.2)
    test.True(one.Torso.position.z > 0.2, "leaves the wall: " .. one.Torso.position.z)
    engine.Scene.Destroy(wall)
end)

test.Case("ducks while the stick is down", function()
    local one = Standing()
    Hold(one, 0.8, 0, -1)
    test.True(HeadHeight(one) < 1.25, "head is low: " .. HeadHeight(one))
    wait(1)
    test.Near(HeadHeight(one), 1.65, 0.12, "stands again")
end)

test.Case("holds on to fixed things and carries loose ones", function()
    local one = Standing()
    local other = engine.Scene.New("other"):AddComponent(engine.Rigidbody)
    for what, anchored in pairs {loose = false, ["tied to another"] = false, ["tied to the ground"] = true} do
        local thing = engine.Scene.New(what)
        local body = thing:AddComponent(engine.Rigidbody)
        if what ~= "loose" then thing:AddComponent(engine.HingeJoint).connectedBody = not anchored and other or nil end
        one.grabHandler:StartGrab(body)
        test.Equal(one.grabHandler.isHoldingSomethingAnchored, anchored, what)
        one.grabHandler:EndGrab()
        engine.Scene.Destroy(thing)
    end
    engine.Scene.Destroy(other.object)
end)

test.Case("releases both hands, even while the button stays pressed", function()
    local wall = engine.Scene.New("wall")
    wall.position = Vector3(0, 2, -1.2)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 14, 1)
    local one, grab = Standing(), nil
    grab = one.grabHandler
    one:SetLookDirection(true)
    one:UserAimForLua(1, 0, true)
    grab:StartNewGrab()
    for _ = 1, 100 do
        if grab.isHoldingSomething then break end
        waitFrame()
    end
    test.True(grab.isHoldingSomething, "holds on to the wall")
    grab:EndGrab()
    grab:StartNewGrab()
    waitFrame()
    local grips = one.object:GetComponentsInChildren(engine.FixedJoint)
    test.True(#grips == 0 or grab.isHoldingSomething, "a hand stays at the wall")
    wait(0.5)
    test.True(grab.isHoldingSomething, "holds on to the wall again")
    engine.Scene.Destroy(wall)
    waitFrame() waitFrame()
    test.True(not grab.isHoldingSomething, "hangs on to nothing")
end)

test.Case("two fighters with a loose thing between them stay on the ground", function()
    local ball = engine.Scene.New("ball")
    ball.position = Vector3(0, ground + 0.85, 0)
    ball:AddComponent(engine.CircleCollider).radius = 0.85
    ball:AddComponent(engine.Rigidbody).mass = 300
    local left, right = test.Fighter(1, 1.4), Standing(-1.4)
    local top = 0
    for _ = 1, 200 do
        left.PlayerActions.Movement.Value, right.PlayerActions.Movement.Value = engine.Vector2(1, 0), engine.Vector2(-1, 0)
        left:Right() right:Left()
        waitFrame()
        top = math.max(top, ball.position.y - ground)
    end
    engine.Scene.Destroy(ball)
    test.True(top < 1.5, "the ball rose to " .. top)
end)

test.Case("a fighter doesn't rise by touching its own weapon", function()
    local one = Standing()
    one.canPickUp = false
    local weapon = engine.Assets.Load("weapons/rocket_launcher").root
    local drop = engine.Scene.Copy(weapon:GetComponentInChildren(game.WeaponPickUp, true).object)
    drop:SetActive(true)
    for _ = 1, 250 do
        drop.position = one.Torso.position - Vector3(0, 0.1, 0) -- arms and legs keep it there now and then
        waitFrame()
    end
    engine.Scene.Destroy(drop)
    test.True(HeadHeight(one) < 4, "the head is at " .. HeadHeight(one))
end)

test.Case("gets up after a blow", function()
    local one = Standing()
    one.Torso:GetComponent(engine.Rigidbody):AddForce(Vector3(0, 0, 2000), "Impulse")
    wait(1.5)
    test.Near(HeadHeight(one), 1.65, 0.12, "head height")
end)

for name, held in pairs {["hammers on the jump button"] = {jumps = true}, ["holds the grab button"] = {Throw = true},
        ["holds the block button"] = {Block = true}, ["pulls the stick down"] = {stick = -1}} do
    test.Case("who " .. name .. " gets up as fast as others", function()
        local fighters = require "match/fighters"
        local buttons = {PunchOrFire = {}, Block = {isHeld = held.Block}, Throw = {isHeld = held.Throw}}
        for spin = 6000, 12000, 2000 do -- he comes down on his head
            local one, seconds = Standing(), 0
            require("match/hit_reactions").KnockDown(one, Vector3(0, 6, 3))
            for _ = 1, 18 do
                one.Torso:GetComponent(engine.Rigidbody):AddTorque(Vector3(-spin, 0, 0), "Acceleration")
                waitFrame()
            end
            while (one.Torso.up.y < 0.6 or not (one.info.isGrounded or held.jumps)) and seconds < 3 do
                buttons.JumpWasPressed = held.jumps and math.floor(seconds * 50) % 8 == 0
                one.PlayerActions.Movement.Value = engine.Vector2(0, held.stick or 0)
                fighters.HandleButtons(one, buttons)
                waitFrame()
                seconds = seconds + 0.02
            end
            test.True(seconds < 2, "lay for " .. seconds .. " seconds")
            test.Remove(one)
        end
    end)
end

test.Case("stands in slow motion", function()
    local one = Standing()
    game.TimeHandler.managerTime = 0.22
    wait(1)
    local height = HeadHeight(one)
    game.TimeHandler.managerTime = 1
    test.Near(height, 1.65, 0.1, "head height")
end)

test.Case("a dead fighter stays down", function()
    local one = Standing()
    one.HeaderHandler:Die(0)
    wait(2)
    test.True(HeadHeight(one) < 0.7, "lies: " .. HeadHeight(one))
end)

quit(test.Result())
