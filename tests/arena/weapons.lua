-- What hands do with weapons, and weapons with heads.

local fighters = require "match/fighters"
local test = require "test"
local weapons = require "match/weapons"
test.Arena()

local pistol = 0
local function Health(one) return one.HeaderHandler.health end

--- Two fighters who face each other; the first has a weapon.
local function Pair(number, apart)
    local a, b = test.Fighter(0, (apart or 6) / 2), test.Fighter(1, -(apart or 6) / 2)
    a:SetLookDirection(true) b:SetLookDirection(false)
    wait(1)
    a:UserAimForLua(1, 0, true) b:UserAimForLua(-1, 0, true)
    if number then a.fighting:PickUpWeapon(number) end
    wait(0.7)
    return a, b
end

--- Presses a button once, as a player would.
local function Press(fighter) weapons.HandleAttackButton(fighter, {wasPressed = true, isHeld = true}) end

test.Case("what falls from the sky is picked up by touch", function()
    local a = Pair()
    local drop = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(pistol)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 4, 3), pistol, drop)
    wait(3)
    test.Equal(a.fighting.WeaponId, pistol, "weapon in hand")
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 0, "weapons on the ground")
end)

test.Case("a weapon points where its holder aims, however quickly that changes", function()
    for _, weapon in ipairs {pistol, 3, 4} do -- sword, spear
        local a, b = Pair(weapon)
        for _, aim in ipairs {{1, 0.7}, {1, -0.7}, {-1, 0}} do
            for _ = 1, 30 do
                a:UserAimForLua(aim[1], aim[2], true)
                waitFrame()
            end
            local off = (a.fighting.weapon.object.forward - a.Aimer.forward).magnitude -- 0.1 is 6 degrees
            test.Near(off, 0, 0.1, ("weapon %d, aim %g, %g"):format(weapon, aim[1], aim[2]))
        end
        test.Remove(a) test.Remove(b)
    end
end)

test.Case("a sword that had slipped off an edge hits again as soon as its holder stands", function()
    local a = Pair(3)
    local sword = a.fighting.weapon.object
    sword.layer = game.Layer.Untouchable
    wait(0.2)
    test.Equal(sword.layer, game.Layer.HeldWeapons, "layer")
end)

local sniper = 2

test.Case("a heavy rifle can be turned round to any side", function()
    local a = Pair(sniper)
    for _, degrees in ipairs {170, 20, -150, 60, -100, 100} do
        local up, ahead = math.sin(math.rad(degrees)), math.cos(math.rad(degrees))
        for _ = 1, 60 do
            a:UserAimForLua(ahead, up, true)
            waitFrame()
        end
        test.Near((a.Aimer.forward - engine.Vector3(0, up, -ahead)).magnitude, 0, 0.02, "aim at " .. degrees)
    end
end)

test.Case("a heavy rifle follows the stick, and then lies still", function()
    local actions = game.CharacterActions.CreateWithControllerBindings()
    local a, last = test.Fighter(0, 0, actions), nil
    wait(1)
    a.fighting:PickUpWeapon(sniper)
    for frame = 1, 120 do
        actions.Aiming.Value = engine.Vector2(1, 0.3)
        a:UserAim()
        if frame > 110 then test.Near(a.Aimer.forward.y, last, 0.001, "aim from frame to frame") end
        last = a.Aimer.forward.y
        waitFrame()
    end
    test.Near(last, 0.287, 0.01, "aim")
end)

test.Case("a shot hurts, and kicks who shoots", function()
    local a, b = Pair(pistol)
    local from = a.Torso.position.z
    Press(a)
    wait(0.3)
    test.Equal(Health(b), 82, "health")
    test.Equal(b.damager, a, "who did it")
    test.True(a.Torso.position.z > from + 0.02, "recoil: " .. a.Torso.position.z - from)
end)

test.Case("a weapon can be fired half a second after it was picked up, even right after a punch", function()
    local a = Pair()
    a:Attack()
    wait(0.3)
    a.fighting:PickUpWeapon(sniper)
    wait(0.5)
    local left = a.fighting.bulletsLeft
    Press(a)
    wait(0.1)
    test.Equal(a.fighting.bulletsLeft, left - 1, "shots left")
end)

test.Case("nobody whole dies of one shot", function()
    for _, weapon in ipairs {"sniper", "rocket_launcher", "laser"} do
        local a, b = Pair(weapons.FindNumber(weapon))
        Press(a)
        for _ = 1, 75 do -- a laser takes its time
            local way = b.Torso.position - a.Aimer.position
            a:UserAimForLua(-way.z, way.y, true)
            waitFrame()
        end
        test.True(Health(b) > 0 and Health(b) < 50, ("health after a %s: %g"):format(weapon, Health(b)))
        test.Remove(a) test.Remove(b)
    end
end)

test.Case("a gun also hits whom it touches", function()
    local shotgun = 1
    local a, b = Pair(shotgun, 0.8)
    Press(a)
    wait(0.3)
    test.True(Health(b) < 50, "health: " .. Health(b))
end)

test.Case("a shot that is blocked in time comes back", function()
    local a, b = Pair(pistol)
    b:StartBlock()
    wait(0.1)
    Press(a)
    wait(0.4)
    test.Equal(Health(b), 100, "health of who blocks")
    test.Equal(Health(a), 82, "health of who shot")
    b:EndBlock()
end)

test.Case("who holds on to somebody's weapon lets go when it is put away", function()
    local rocketLauncher = 6
    local a, b = Pair(rocketLauncher, 1.4)
    for _ = 1, 60 do
        b.grabHandler:StartNewGrab()
        waitFrame()
    end
    test.True(b.grabHandler.isHoldingSomething, "holds nothing")
    a.fighting:Dissarm()
    waitFrame()
    fighters.PlaceOnGround(a, engine.Vector3(0, -3.4, 8))
    a.fighting:PickUpWeapon(rocketLauncher)
    local from = b.Torso.position
    wait(0.5)
    test.Near((b.Torso.position - from).magnitude, 0, 0.1, "dragged along")
end)

test.Case("hands stop grabbing when they take a weapon, or its button would throw that and never let go", function()
    local a = Pair()
    local function Hold(button)
        local off = {}
        for _ = 1, 30 do
            fighters.HandleButtons(a, {PunchOrFire = off, Block = off, Throw = button})
            waitFrame()
        end
    end
    Hold {isHeld = true}
    a.fighting:PickUpWeapon(pistol)
    Hold {}
    test.Equal(a.grabHandler.isGrabbing, false, "grabs")
end)

test.Case("an empty pistol is thrown at somebody's head", function()
    local a, b = Pair(pistol)
    a.fighting.bulletsLeft = 1
    Press(a)
    wait(0.6)
    test.Equal(a.fighting.HasWeapon, false, "still holds it")
    test.Equal(Health(b), 70, "health")
    wait(4)
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 0, "empty weapons on the ground")
end)

test.Case("a thrown pistol that meets the ground first hurts nobody any more", function()
    local a, b = Pair(pistol, 3.5)
    for _ = 1, 10 do
        a:UserAimForLua(1, -0.75, true)
        waitFrame()
    end
    a:Throw()
    wait(1)
    test.Equal(Health(b), 100, "health")
    engine.Scene.Destroy(engine.Scene.FindAll(game.WeaponPickUp)[1].object)
end)

test.Case("a used-up blade leaves the hand after its last swing", function()
    local sword = 3
    local a = Pair(sword)
    a.fighting.bulletsLeft = 1
    a:Attack()
    wait(2)
    test.Equal(a.fighting.HasWeapon, false, "still holds it")
end)

test.Case("a bow shoots when it is let go, harder the longer it was drawn", function()
    local bow = 12
    local lost = {}
    for i, seconds in ipairs {0.2, 1} do
        local a, b = Pair(bow)
        for _ = 1, seconds * 50 do
            weapons.HandleAttackButton(a, {isHeld = true})
            waitFrame()
        end
        test.Equal(Health(b), 100, "health while it is drawn")
        weapons.HandleAttackButton(a, {isHeld = false})
        wait(0.5)
        lost[i] = 100 - Health(b)
        test.Remove(a) test.Remove(b)
    end
    test.True(lost[1] > 0 and lost[2] > 2 * lost[1], ("%g and %g"):format(lost[1], lost[2]))
end)

test.Case("who comes late in a round, and has no slot, draws the bow, too", function()
    local late, slots = Pair(), game.MultiplayerManager.Instance
    slots:RemovePlayer(late)
    late.isAI, late:GetComponent(game.AI).enabled = true, true
    late.fighting:PickUpWeapon(weapons.FindNumber "bow")
    local drawn = 0
    for _ = 1, 100 do
        waitFrame()
        drawn = math.max(drawn, late.fighting.weapon.currentCharge)
    end
    slots:AddPlayer(late)
    test.True(drawn > 0.1, "drawn for " .. drawn)
end)

test.Case("a thrown spear sticks in the ground, and can be pulled out", function()
    local spear = 4
    local a, b = Pair(spear)
    for _ = 1, 10 do
        a:UserAimForLua(1, -0.3, true)
        waitFrame()
    end
    a:Throw()
    wait(1.5)
    local stuck = engine.Scene.FindAll(game.WeaponPickUp)[1]
    test.Equal(stuck:GetComponent(engine.Rigidbody).isKinematic, true, "sticks")
    test.Equal(a.fighting.HasWeapon, false, "the hand")
    fighters.PlaceOnGround(a, engine.Vector3(0, -3.4, stuck.object.position.z))
    wait(1)
    test.Equal(a.fighting.WeaponId, spear, "in hand again")
end)

test.Case("a thrown spear is caught by who blocks in time, and hurts anybody else", function()
    local spear = 4
    for _, isBlocking in ipairs {true, false} do
        local a, b = Pair(spear)
        if isBlocking then b:StartBlock() end
        wait(0.1)
        a:Throw()
        wait(0.5)
        test.Equal(b.fighting.WeaponId == spear, isBlocking, "caught")
        test.Equal(Health(b) == 100, isBlocking, "unhurt")
        local stuck = engine.Scene.FindAll("ThrownWeapon")[1]
        fighters.PlaceOnGround(b, engine.Vector3(0, -3.4, -9))
        wait(0.1)
        test.True(not stuck or (stuck.object.position - b.Torso.position).magnitude < 3, "it stays where he was")
        test.Remove(a) test.Remove(b)
    end
end)

test.Case("a spear goes with the ghostly platform that it sticks in", function()
    local spear = 4
    local a = Pair(spear)
    local platform = engine.Scene.New("platform")
    platform.position = engine.Vector3(0, a.Torso.position.y, 0)
    local ground = platform:AddComponent(engine.BoxCollider)
    ground.size = engine.Vector3(2, 3, 0.5)
    a:Throw()
    wait(0.6)
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 1, "sticks")
    ground.enabled = false
    waitFrame() waitFrame()
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 0, "stays in the air")
    engine.Scene.Destroy(platform)
end)

test.Case("who throws a blink dagger arrives with it", function()
    local dagger = 13
    local a, b = Pair(dagger, 7)
    a:Throw()
    wait(0.3)
    test.True((a.Torso.position - b.Torso.position).magnitude < 3, "apart: " .. (a.Torso.position - b.Torso.position).magnitude)
    test.True(#engine.Scene.FindAll("FadeSprite") > 0, "no trail")
end)

test.Case("nobody leaves an arm behind when he blinks away", function()
    local dagger = 13
    local a = Pair(dagger, 14)
    local beam = engine.Scene.New("beam")
    beam.position = a.Torso.position + engine.Vector3(0, 1, -0.1)
    beam:AddComponent(engine.BoxCollider).size = engine.Vector3(1, 0.4, 2)
    a:Throw()
    local held = false
    for _ = 1, 60 do
        a:UserAimForLua(0.1, 1, true) -- hangs on to the beam while the dagger flies
        a.grabHandler:StartNewGrab()
        held = held or a.grabHandler.isHoldingSomethingAnchored
        waitFrame()
        for _, joint in ipairs(a.object:GetComponentsInChildren(engine.HingeJoint)) do
            test.Near(joint.gap, 0, 0.1, "gap at " .. joint.object.name)
        end
    end
    engine.Scene.Destroy(beam)
    test.True(held and a.Torso.position.z < 0, "held on, and went")
end)

test.Case("a boss goes from weapon to weapon, and its timer shows how long", function()
    local boss = engine.Scene.CopyAt(engine.Assets.Load("fighter/boss").root, engine.Vector3(0, -3, 0))
    local fighting = boss:GetComponent(game.Fighting)
    local timer = boss:Find("Effects/BossTimer"):GetComponent(game.BossTimer)
    wait(3)
    test.Equal(fighting.WeaponId, 30, "first weapon")
    test.Equal(timer.text.text, "MEMOS", "its name")
    local shown = timer.phaseRing.fillAmount
    test.True(shown > 0.2 and shown < 0.32, "ring after 3 of 5 s: " .. shown)
    wait(3)
    test.Equal(fighting.WeaponId, 31, "second weapon")
    test.Equal(timer.text.text, "WAIT...", "between two weapons")
    local function Shoots()
        boss:GetComponent(game.Controller):Attack()
        wait(0.1)
        return fighting.counter > 0
    end
    test.True(not Shoots(), "it shoots while one waits")
    wait(1.5)
    test.True(Shoots(), "it never shoots again")
    engine.Scene.Destroy(boss)
end)

test.Case("a weapon that was switched off stays so, also when there are others", function()
    local function Choices() return engine.Scene.FindAll(game.WeaponSelectionHandler)[1] end
    Choices():ToggleWeaponActive("bomb", false)
    engine.Settings.SetString("SavedWeapons", '{"Actives":[true]}') -- of fewer weapons
    require("match/rounds").ReturnHome()
    wait(1)
    for _, weapon in ipairs(Choices().m_Weapons) do
        test.Equal(weapon.IsLocallyActive, weapon.WeaponName ~= "bomb", weapon.WeaponName)
    end
end)

quit(test.Result())
