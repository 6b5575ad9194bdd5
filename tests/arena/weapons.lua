-- What hands do with weapons, and weapons with heads.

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
local function Press(fighter) weapons.Use(fighter, {wasPressed = true, isHeld = true}) end

test.Case("what falls from the sky is picked up by touch", function()
    local a = Pair()
    local drop = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(pistol)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 4, 3), pistol, drop)
    wait(3)
    test.Equal(a.fighting.WeaponId, pistol, "weapon in hand")
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 0, "weapons on the ground")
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

test.Case("an empty pistol is thrown at somebody's head", function()
    local a, b = Pair(pistol)
    a.fighting.bulletsLeft = 1
    Press(a)
    wait(0.6)
    test.Equal(a.fighting.HasWeapon, false, "still holds it")
    test.Equal(Health(b), 45, "health")
    wait(4)
    test.Equal(#engine.Scene.FindAll(game.WeaponPickUp), 0, "empty weapons on the ground")
end)

quit(test.Result())
