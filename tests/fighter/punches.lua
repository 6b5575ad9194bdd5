-- Tests punches, blocks, grabs and damage.

local fighters = require "match/fighters"
local punches = require "match/punches"
local test = require "test"
local Vector3 = engine.Vector3
local ground = test.Arena().ground

--- Two fighters within reach, the first one facing the second.
local function Pair()
    local a, b = test.Fighter(0, 0.7), test.Fighter(1, -0.7)
    a:SetLookDirection(true) b:SetLookDirection(false)
    wait(1.5)
    a:UserAimForLua(1, 0, true) b:UserAimForLua(-1, 0, true)
    return a, b
end

local function Health(one) return one.HeaderHandler.health end

--- Keeps that button down for so many frames, or none.
local function Hold(one, button, frames)
    local buttons = {PunchOrFire = {}, Block = {}, Throw = {}}
    if button then buttons[button].isHeld = true end
    for _ = 1, frames do fighters.HandleButtons(one, buttons) waitFrame() end
end

test.Case("a punch does damage once and knocks the victim back", function()
    local a, b = Pair()
    local from = b.Torso.position.z
    a:Attack()
    wait(0.8)
    test.Near(Health(b), 100 - 15 * punches.jab.damage, 0.01, "health")
    test.Equal(Health(a), 100, "own health")
    test.True(b.Torso.position.z < from - 0.5, "thrown back")
    test.Equal(b.damager, a, "who did it")
end)

test.Case("a block just before a punch throws the attacker back", function()
    local a, b = Pair()
    a:Attack()
    wait(0.12)
    b:StartBlock()
    wait(0.4)
    test.Equal(Health(b), 100, "health")
    test.True(a.fighting.counter < 0, "striker is locked out")
    test.True(a.Torso.position.z > 1.2, "striker flies: " .. a.Torso.position.z)
    b:EndBlock()
end)

test.Case("a longer block reduces the damage of a punch to a quarter", function()
    local a, b = Pair()
    b:StartBlock()
    wait(0.6)
    a:Attack()
    wait(0.6)
    test.Near(Health(b), 100 - 7.5 / 2 * punches.jab.damage, 0.01, "health")
    b:EndBlock()
end)

test.Case("repeated blocking makes the block narrower until the fighter has rested", function()
    local one = test.Fighter(0, 0)
    wait(1)
    local arc = one.object:Find("aim/aimer/block/upper"):GetComponent(engine.LineRenderer)
    local function Width() return (arc:GetPosition(arc.positionCount - 1) - arc:GetPosition(0)).magnitude end
    local rested = Width()
    for _ = 1, 4 do
        one:StartBlock()
        wait(0.06)
        one:EndBlock()
        wait(0.06)
    end
    local tired = Width()
    test.True(tired < rested - 0.2, ("width %g after %g"):format(tired, rested))
    wait(3)
    test.True(Width() >= rested, "it doesn't grow back: " .. Width())
end)

test.Case("body parts have the same mass before and after a block", function()
    local a = Pair()
    local rig = a.Torso:GetComponent(engine.Rigidbody)
    local weight = rig.mass
    a:StartBlock()
    test.Near(rig.mass, weight * 10, 0.001, "blocking")
    a:EndBlock()
    test.Equal(rig.mass, weight, "afterwards")
end)

local told = {}
_G.CollectionDataMgr = {ControllerPut = function(fighter, key, value) told[key] = value end, ControllerTake = function() end}

test.Case("a fighter dies after enough hits, and the attacker gets the kill", function()
    local a, b = Pair()
    b.HeaderHandler.health = 10
    a:Attack()
    wait(0.8)
    test.True(b.info.isDead, "dead")
    test.Equal(told.RoundKills, 1, "kills")
    a.HeaderHandler:TakeDamage(200, a, game.DamageType.Other, false)
    local stats = a:GetComponent(game.CharacterStats)
    test.True(stats.kills == 1 and stats.suicides == 1, "who blows himself up has killed nobody")
end)

test.Case("a new fighter takes no damage for half a second", function()
    local a = test.Fighter(0, 0)
    waitFrame()
    test.Equal(a.HeaderHandler:TakeDamage(10, nil, "Other", false), false, "hurt at once")
    wait(0.6)
    test.Equal(a.HeaderHandler:TakeDamage(10, nil, "Other", false), true, "hurt later")
end)

test.Case("a fighter can grab and throw another one", function()
    local a, b = test.Fighter(0, 0.3), test.Fighter(1, -0.3)
    wait(1.5)
    a:UserAimForLua(1, 0.6, true)
    Hold(a, "Throw", 50)
    test.True(b.info.isBeingGrabbed, "held")
    Hold(a, nil, 4)
    game.TimeHandler.pauseTime = 0 -- in the middle of the throw
    for _ = 1, 400 do waitFrame() end
    game.TimeHandler.pauseTime = 1
    local far = 0
    for _ = 1, 60 do
        Hold(a, nil, 1)
        far = math.max(far, math.abs(b.Torso.position.z - a.Torso.position.z))
    end
    test.True(far > 2.5 and far < 12, "thrown " .. far)
    test.True(not b.info.isBeingGrabbed, "let go")
end)

test.Case("a thrown thing does damage once, and doesn't move the thrower", function()
    for _, far in ipairs {4, 5, 6} do
        local a, b = test.Fighter(0, 3), test.Fighter(1, 3 - far)
        wait(1)
        local chair = engine.Scene.CopyAt(engine.Assets.Load("props/office_chair").root, engine.Vector3(0, -2.9, 2.1))
        wait(0.4)
        local function Aim(up, button, frames)
            for _ = 1, frames do
                a:UserAimForLua(1, up, true)
                Hold(a, button, 1)
            end
        end
        Aim(0, "Throw", 25)
        Aim(5, "Throw", 35)
        test.True(a.grabHandler.heldRig, "held")
        Aim(0.05, "Throw", 12)
        local from = a.Torso.position.z
        Aim(0.05, nil, 60)
        test.Near(Health(b), 64, 0.01, "health")
        test.Near(a.Torso.position.z, from, 0.7, "the thrower's place")
        engine.Scene.Destroy(chair)
        test.Remove(a) test.Remove(b)
    end
end)

test.Case("a crate on the ground is lifted with the keyboard alone", function()
    local one = test.Fighter(0, 0)
    one:SetLookDirection(true)
    wait(1)
    local crate = engine.Scene.CopyAt(engine.Assets.Load("props/crate").root, engine.Vector3(0, -2.9, -1))
    wait(0.4)
    local keys = {PunchOrFire = {}, Block = {}, Throw = {isHeld = true}, InputType = game.InputType.Any, Movement = {Y = 0}}
    for frame = 1, 90 do
        if frame == 40 then keys.Movement.Y = 1 end -- the key that also jumps
        keys.JumpWasPressed = frame == 40
        one:UserAimForLua(1, keys.Movement.Y, true)
        fighters.HandleButtons(one, keys)
        waitFrame()
    end
    test.True(crate.position.y > one.info.headTransform.position.y, "above the head: " .. crate.position.y)
    engine.Scene.Destroy(crate)
end)

test.Case("a dead fighter releases what it holds", function()
    local a, b = test.Fighter(0, 0.3), test.Fighter(1, -0.3)
    wait(1.5)
    a:UserAimForLua(1, 0.6, true)
    a.grabHandler:StartNewGrab()
    wait(0.5)
    test.True(b.info.isBeingGrabbed, "held")
    a.HeaderHandler:Die(0)
    test.True(not b.info.isBeingGrabbed, "let go")
end)

for _, case in ipairs {
    {"block", "Block", function(one) return one.Torso:GetComponent(engine.Rigidbody).mass end},
    {"raised fist", "PunchOrFire", function(one) return one.object:Find("physics_bone/hand_right/wind_up").activeSelf end},
    {"grip", "Throw", function(_, other) return other.info.isBeingGrabbed end},
    {"ice", nil, function(one) return one.Torso:GetComponent(game.DragHandler).extraDrag end},
} do
    local what, button, Look = unpack(case, 1, 3)
    test.Case("when the round ends or the player changes, a fighter is rid of the " .. what, function()
        local a, b = test.Fighter(0, 0.3), test.Fighter(1, -0.3)
        wait(1.5)
        local before = Look(a, b)
        if not button then a.Torso:GetComponent(game.DragHandler).extraDrag = 80 end
        a:UserAimForLua(1, 0.6, true)
        Hold(a, button, 30)
        test.True(Look(a, b) ~= before, "there is none")
        fighters.CancelActionsAndEffects(a)
        test.Equal(Look(a, b), before, "it stays")
    end)
end

test.Case("a click shortly before the end of a block still starts a punch", function()
    local one, hasStruck = test.Fighter(0, 0), false
    wait(1)
    for frame = 1, 30 do
        local click = {isHeld = frame >= 15 and frame < 18}
        fighters.HandleButtons(one, {PunchOrFire = click, Block = {isHeld = frame < 20}})
        waitFrame()
        hasStruck = hasStruck or one.fighting.isSwinging
    end
    test.True(hasStruck, "the click is lost")
end)

test.Case("the rules decide how much health a fighter starts with", function()
    local usual = CSharpCallLuaManager.GetCharHP
    CSharpCallLuaManager.GetCharHP = function() return 250 end
    local one = test.Fighter(0, 0)
    CSharpCallLuaManager.GetCharHP = usual
    test.Equal(Health(one), 250, "health")
end)

test.Case("errors in the rules don't make a fighter immortal", function()
    local rules = CSharpCallLuaManager
    local function Fail() error("on purpose", 0) end
    for _, words in ipairs {"with no health", "no finite number", "on purpose"} do engine.Log.Expect(words) end
    for name, slip in pairs {GetCharHP = function() end, GetCharAttackDamage = function() return 0 / 0 end, KillChar = Fail} do
        local usual = rules[name]
        rules[name] = slip
        local one = test.Fighter(0, 0)
        wait(0.6)
        one.HeaderHandler:TakeDamage(500, nil, "Other", false)
        rules[name] = usual
        test.True(one.info.isDead, name)
        test.Remove(one)
    end
end)

test.Case("regeneration heals living fighters, but not dead ones", function()
    local one, dead = test.Fighter(0, 0), test.Fighter(1, 5)
    game.OptionsHolder.NetworkOptionsChanged({0, 0, 1, 0}) -- maps, health, regeneration, weapons
    wait(1)
    one.HeaderHandler.health = 50
    dead.HeaderHandler:TakeDamage(200, nil, game.DamageType.Other, false)
    wait(1)
    game.OptionsHolder.NetworkOptionsChanged({0, 0, 0, 0})
    test.Near(Health(one), 60, 1, "health after a second")
    test.True(dead.info.isDead and Health(dead) <= 0, "health of the dead: " .. Health(dead))
end)

test.Case("the health option doesn't change how easily a fighter falls", function()
    local one, other = test.Fighter(0, 0), test.Fighter(1, 5)
    wait(1)
    for health, harm in pairs {[0] = 20, [2] = 20, [4] = 10} do -- the usual one, three times as much, a quarter
        game.OptionsHolder.NetworkOptionsChanged({0, health, 0, 0})
        one.HeaderHandler.health, one.info.sinceFallen = 100, 1
        CSharpCallLuaManager:RecordAttack(-1, "none", false, "")
        one.HeaderHandler:TakeDamage(harm, other, game.DamageType.Punch, false)
        game.OptionsHolder.NetworkOptionsChanged({0, 0, 0, 0})
        test.Equal(one.info.sinceFallen < 0, harm == 20, "falls with the option at " .. health)
    end
end)

test.Case("a bot gives up on a weapon that it can't reach", function()
    test.Fighter(0, 0)
    local ai = test.Fighter(1, 3):GetComponent(game.AI)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 0, 80), 1, nil)
    waitFrame()
    ai.enabled, ai.rangeHandler = true, function() return false end -- it stays where it is
    local function WantsWeapon()
        while not ai.target do waitFrame() end -- it looks around now and then
        return ai.target:GetComponent(game.WeaponPickUp) ~= nil
    end
    wait(2)
    test.Equal(WantsWeapon(), true, "it wants the weapon first")
    wait(6)
    test.Equal(WantsWeapon(), false, "it still does")
end)

test.Case("a bot jumps at other fighters", function()
    local one, opponent = test.Fighter(0, 0), test.Fighter(1, 5)
    wait(1)
    require("match/bots").Activate(opponent)
    local highest = 0
    for _ = 1, 500 do
        one.HeaderHandler.health = 100
        waitFrame()
        highest = math.max(highest, opponent.Torso.position.y - ground)
    end
    test.True(highest > 2.5, "it came up to " .. highest)
end)

test.Case("a fighter with wings flies", function()
    local one = test.Fighter(0, 0)
    wait(1)
    one:GetComponent(game.SetMovementAbility):SetAbility(0)
    test.Equal(one.HeaderHandler.bossHealthZ, 100, "toughness against nobody else")
    local from = one.Torso.position.y
    for _ = 1, 75 do
        one:FlyForLua(0, 1)
        waitFrame()
    end
    test.True(one.Torso.position.y > from + 2, "rises: " .. one.Torso.position.y - from)
    one:GetComponent(game.SetMovementAbility):Reset()
    wait(3)
    test.Near(one.Torso.position.y, from, 0.2, "lands again")
end)

test.Case("the hands let go when the button is released", function()
    local one = test.Fighter(0, 0)
    wait(1)
    Hold(one, "Throw", 5)
    test.True(one.grabHandler.isGrabbing, "they grab")
    Hold(one, nil, 5)
    test.True(not one.grabHandler.isGrabbing, "they still grab")
end)

test.Case("a charged punch does more damage than a quick one", function()
    local one, other = test.Fighter(0, 0.6), test.Fighter(1, -9)
    local function Hurt(act)
        fighters.PlaceOnGround(one, Vector3(0, ground, 0.6))
        one:UserAimForLua(1, 0, true)
        Hold(one, nil, 50)
        other.HeaderHandler.health = 100
        act()
        Hold(one, nil, 40)
        return 100 - other.HeaderHandler.health
    end
    local function Bring() fighters.PlaceOnGround(other, Vector3(0, ground, -0.5)) end
    wait(1)
    local jab = Hurt(function() Bring() Hold(one, nil, 10) Hold(one, "PunchOrFire", 2) end)
    fighters.PlaceOnGround(other, Vector3(0, ground, -9))
    local blow = Hurt(function() Hold(one, "PunchOrFire", 25) Bring() Hold(one, "PunchOrFire", 10) end)
    test.True(jab > 0 and blow > jab * 1.2, jab .. " and " .. blow)
end)

test.Case("a kill restores some of the attacker's health", function()
    local one, other = test.Fighter(0, 1), test.Fighter(1, -1)
    wait(1)
    one.HeaderHandler.health = 50
    other.HeaderHandler:TakeDamage(1000, one, game.DamageType.Other, false)
    wait(3)
    test.True(one.HeaderHandler.health > 60, "health " .. one.HeaderHandler.health)
end)

quit(test.Result())
