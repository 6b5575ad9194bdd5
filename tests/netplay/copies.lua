-- Tests how remote fighters behave on this device, and how their attacks affect the local fighter.

local connection = require "online/connection"
local players = require "match/players"
local test = require "test"
local weapons = require "match/weapons"
require "online/match"
test.Arena()

--- Returns a remote fighter, who holds the weapon, and a local one.
local function Pair(weapon)
    local manager = game.MultiplayerManager.Instance
    manager:SetNetWorkMatch(false)
    local copy, own = test.Fighter(0, 1.2), test.Fighter(1, -1.2)
    copy:SetLookDirection(true)
    wait(1)
    copy:UserAimForLua(1, 0, true)
    copy.fighting:PickUpWeapon(weapons.FindNumber(weapon))
    wait(0.7)
    manager:SetNetWorkMatch(true)
    copy.HasControl = false
    return copy, own
end

--- Simulates a received message in which the remote fighter attacks.
local function Attack(copy)
    local place, attacks = copy.Torso.position * 100, 1
    copy.NetworkPlayer:SyncClientState(place.y, place.z, 0, 0, 0, 0, attacks, copy.fighting.CurrentWeaponIndex)
end

test.Case("one sees others swing their blades, which hurts nobody here", function()
    local copy, own = Pair("sword")
    local most = 0
    Attack(copy)
    for _ = 1, 20 do
        waitFrame()
        most = math.max(most, (copy.fighting.weapon.object.forward - copy.Aimer.forward).magnitude)
    end
    test.True(most > 0.5, "the blade turned by " .. most)
    test.Equal(own.HeaderHandler.health, 100, "health")
end)

test.Case("others' blows loosen one's grip", function()
    local copy, own = Pair("sword")
    own.NetworkPlayer:SyncClienthealth(copy.global_id, own.global_id, 20, 0, 0, 1, 0)
    test.Equal(own.HeaderHandler.health, 80, "health")
    test.Near(own.grabHandler.grabStrength, 0.2, 0.01, "grip")
end)

test.Case("others' heavy fists take one off one's feet, and so do they who throw something, or oneself", function()
    local copy, own = Pair("pistol")
    local Harm = game.DamageType
    connection.isWithOthers = true
    local function Fells(kind, damage)
        own.info.sinceFallen, own.HeaderHandler.health = 1, 100
        Relay2Game:UnitWasDamaged(copy.global_id, copy.global_id, own.global_id, damage, 0, 0, 1, kind, 0)
        return own.info.sinceFallen < 0
    end
    test.Equal(Fells(Harm.Punch, 20), false, "by a pistol in the hand")
    test.Equal(Fells(Harm.Other, 20), false, "by a shot")
    test.Equal(Fells(Harm.Thrown, 20), true, "by a thrown pistol")
    test.Equal(Fells(Harm.Thrown, 0), true, "thrown oneself")
    copy.fighting:Dissarm()
    test.Equal(Fells(Harm.Punch, 5), false, "by a light fist")
    test.Equal(Fells(Harm.Punch, 20), true, "by a heavy fist")
end)

local function Shoot(copy, at, strength)
    local from = copy.fighting.weapon.object.position
    local way = (at.Torso.position - from).normalized * strength
    Attack(copy)
    copy.NetworkPlayer:SyncProjectilePackage(from.y * 1e4, from.z * 1e4, way.y, way.z, copy.fighting.CurrentWeaponIndex)
end

test.Case("others' ice slows one down", function()
    local copy, own = Pair("ice_gun")
    Shoot(copy, own, 1e4)
    local parts, most = own.object:GetComponentsInChildren(game.DragHandler), 0
    for _ = 1, 30 do
        waitFrame()
        for _, part in ipairs(parts) do most = math.max(most, part.extraDrag) end
    end
    test.True(most > 40, "drag " .. most)
    test.Equal(own.HeaderHandler.health, 100, "health")
end)

test.Case("others' shots are all seen, also when they arrive closer together", function()
    local copy, own = Pair("ice_gun")
    for _ = 1, 4 do
        Shoot(copy, own, 1e4)
        wait(0.26) -- the other device fires every 0.3 seconds, but messages can arrive closer together
    end
    wait(0.3)
    test.Equal(copy.object:GetComponent(game.CharacterStats).bulletsHit, 4, "hits")
end)

test.Case("others' arrows fly as fast as they were shot", function()
    local copy, own = Pair("bow")
    own.fighting:PickUpWeapon(copy.fighting.WeaponId)
    wait(0.7)
    own.fighting.weapon.currentCharge = own.fighting.weapon.maxChargeTime / 2
    own:Attack()
    local told = own.fighting:GetProjectilePackages()[1].shootVector.magnitude
    test.Near(told, 5000, 50, "what others hear")
    Shoot(copy, own, told)
    wait(0.5)
    test.Equal(copy.object:GetComponent(game.CharacterStats).bulletsHit, 1, "hits")
end)

--- Calls "act", and returns the arguments of the message with this name that was sent meanwhile.
local function Hear(message, own, act)
    local heard
    connection.myId, connection.Send = own.global_id, function(name, _, ...)
        if name == message then heard = {...} end
    end
    act()
    connection.myId = 0
    return heard
end

test.Case("a blow takes the same everywhere, as long as something is left", function()
    local copy, own = Pair("pistol")
    for blow, left in ipairs {10.25, 0.25, 1} do
        own.NetworkPlayer:SyncClienthealth(copy.global_id, own.global_id, ({89.75, 10, 5})[blow], 0, 0, 1, 0)
        test.Equal(own.HeaderHandler.health, left, "health after blow " .. blow)
    end
end)

test.Case("whoever falls out of the world dies for all, at the hands of the last one who hurt them", function()
    local copy, own = Pair("pistol")
    own.damager = own
    own.NetworkPlayer:SyncClienthealth(copy.global_id, own.global_id, 20, 0, 0, 1, 0)
    local harm = Hear("UnitWasDamaged", own, function()
        own.object.position = engine.Vector3(0, -250, 0)
        waitFrame()
        waitFrame()
    end)
    test.Near(harm[3], 666.666, 0.001, "harm")
    test.Equal(harm[1], copy.global_id, "who did it")
end)

test.Case("whom one has knocked into the abyss is one's own kill, and feeds the crocodiles there", function()
    local copy, own = Pair("pistol")
    local honour, told = "Wrangler", {}
    function CSCallback.OnAchievementUnlocked(name) told[name] = true end
    engine.Scene.New("crocodile")
    players.GetLocalPlayer().fighter, game.GameManager.stillInMenu, connection.isWithOthers = own, false, true
    Relay2Game:UnitWasDamaged(copy.global_id, own.global_id, copy.global_id, 666.666015625, 0, 0, 0, 2, 0)
    Relay2Game:Die(copy.global_id, own.global_id)
    test.Equal(copy.info.isDead, true, "out")
    test.Equal(copy.HeaderHandler.health, 0, "health")
    test.Equal(own:GetComponent(game.CharacterStats).kills, 1, "kills")
    test.Equal(#engine.Scene.FindAll(game.ItemPickUp), 0, "hearts, which are for blows")
    test.True(told[honour], "achievement " .. honour)
end)

test.Case("a heart flies to whom it is for, whoever stands between", function()
    local killer, other, dead = test.Fighter(0, 3), test.Fighter(1, 0.5), test.Fighter(2, -2)
    wait(1)
    killer.HeaderHandler.health, other.HeaderHandler.health = 50, 50
    require("match/hearts").Drop(killer.global_id, dead.global_id)
    wait(3)
    test.Equal(killer.HeaderHandler.health, 75, "health of who earned it")
    test.Equal(other.HeaderHandler.health, 50, "of another")
end)

test.Case("all hear when one grips somebody, and who threw him", function()
    local copy, own = Pair("pistol")
    local hands, torso = own.grabHandler, copy.Torso:GetComponent(engine.Rigidbody)
    local function Grip()
        hands:StartGrab(torso)
        hands.heldRig = torso
    end
    own.NetworkPlayer:SetActive(true)
    local state = Hear("SendPlayerFightingState", own, function()
        Grip()
        waitFrame()
    end)
    test.Equal(state[6], 32, "a grip")
    local harm = Hear("UnitWasDamaged", own, function()
        Grip()
        hands:Throw()
    end)
    test.Equal(harm[1], own.global_id, "who did it")
    test.Equal(harm[7], game.DamageType.Thrown, "what he did")
    test.Equal(copy.damager, own, "whose kill it is if an abyss follows")
end)

test.Case("nobody finds a weapon full that was thrown empty", function()
    local copy, own = Pair("pistol")
    own.fighting:PickUpWeapon(copy.fighting.WeaponId)
    own.fighting.bulletsLeft = 1
    local how = Hear("RequestingWeaponThrow", own, function() own:Throw() end)[1]
    connection.isWithOthers, players.canMove = true, true
    Relay2Game:ThrowWeapon(copy.global_id, how, copy.fighting.CurrentWeaponIndex, 300, 0, 0, 100, 0, 100, 1, 1, 0)
    waitFrame()
    local thrown = engine.Scene.FindAll(game.WeaponPickUp)
    test.Equal(#thrown, 1, "thrown weapons")
    test.True(thrown[1].cantBePickledUpFor > 50, "it can be taken")
end)

test.Case("whoever lies on his own device lies here, and holds nothing that he has thrown", function()
    local copy, own = Pair("pistol")
    local place, pistol, none, lies = copy.Torso.position * 100, weapons.FindNumber "pistol", 255, 128
    local function Tell(weapon, movement)
        copy.NetworkPlayer:SyncClientState(place.y, place.z, 0, 0, 0, movement or 0, 0, weapon)
    end
    Tell(pistol)
    Relay2Game:UnitWasDamaged(own.global_id, own.global_id, copy.global_id, 20, 0, 0, 1, game.DamageType.Thrown, 0)
    test.True(copy.info.sinceFallen > 0, "lies")
    copy.NetworkPlayer:SyncClientWeaponThrow(0, pistol, place.y, place.z, 0, 100, 0, 100, 3, 3)
    Tell(pistol, lies)
    test.True(copy.info.sinceFallen < 0, "stands")
    test.Equal(copy.fighting.HasWeapon, false, "still armed")
    Tell(none)
    Tell(pistol)
    test.Equal(copy.fighting.HasWeapon, true, "armed with the next one")
end)

test.Case("a crate that breaks for others breaks here, too", function()
    local manager, crate, breakable, number = game.MultiplayerManager.Instance, 2, 2, 7
    manager:SetNetWorkMatch(true)
    manager:OnObjectSpawned(crate, 0, 4, 0, 0, 0, breakable, 0, 0, number)
    test.Equal(#engine.Scene.FindAll(game.DestructiblePiece), 1, "crates")
    for _ = 1, 2 do -- two devices report the same collision
        manager:OnDestructionCollision(1, number, 0, 0, 0, -80, 1, false)
        waitFrame()
    end
    test.Equal(#engine.Scene.FindAll(game.DestructiblePiece), 0, "crates afterwards")
end)

--- Creates an object as if the host had announced it. The test then sends the host's updates for it.
local function Follow(kind, number)
    local manager, follows = game.MultiplayerManager.Instance, 4
    manager:SetNetWorkMatch(true)
    manager:OnObjectSpawned(kind, 2, 0, 0, 0, 0, follows, number, 0, 0)
    return manager:GetSyncableObject(number)
end

test.Case("a thing goes on when the host's next message is late, but not far", function()
    local crate = Follow(2, 8)
    for i = 1, 5 do
        crate:SyncObjectUpdate(2, i, 1, 0)
        wait(0.2)
    end
    local farthest = 0
    for _ = 1, 50 do
        waitFrame()
        farthest = math.max(farthest, crate.object.position.z)
    end
    test.Near(farthest, 5.5, 0.45, "farthest")
    test.Near(crate.object.position.z, 5, 0.05, "in the end")
end)

test.Case("a snake is where the host's is", function()
    local snake, off = Follow(3, 9), 0
    local head = snake.object:GetComponentInChildren(engine.Rigidbody).object
    for i = 1, 20 do
        snake:SyncObjectUpdate(-3, 4 + i * 0.3, 1, 0)
        wait(0.2)
        off = off + (head.position - engine.Vector3(0, -3, 4 + i * 0.3)).magnitude / 20
    end
    test.True(off < 1, "it was off by " .. off)
end)

test.Case("what a guest throws hurts, and all see it splash", function()
    local copy, own = Pair("pistol")
    local from, weapon = own.Torso.position * 100, copy.fighting.CurrentWeaponIndex
    connection.isWithOthers, players.canMove = true, true
    local harm = Hear("UnitWasDamaged", own, function()
        Relay2Game:ThrowWeapon(own.global_id, 0, weapon, from.y, from.z, 0, 100, 0, 100, 2, 2, 0)
        wait(0.3)
    end)
    test.True(copy.HeaderHandler.health < 100, "it hurt nobody")
    test.Equal(harm[4], 1, "splashes")
    test.True(harm[6] > 0, "the way it flew")
end)

test.Case("online, the copy of somebody aims where he aims", function()
    local manager, copy = game.MultiplayerManager.Instance, test.Fighter(0, 0)
    wait(1)
    manager:SetNetWorkMatch(true)
    copy.HasControl = false
    local at = copy.Torso.position * 100
    for _ = 1, 20 do
        copy.NetworkPlayer:SyncClientState(at.y, at.z, 70, 70, 0, 0, 0, 0)
        waitFrame()
    end
    local way = copy.Aimer.forward
    manager:SetNetWorkMatch(false)
    copy.HasControl = true
    test.True(way.y * way.z > 0.2, ("up %g, left %g"):format(way.y, way.z))
end)

--- This test is the last one, because the black hole stays for a while.
test.Case("whom a black hole swallows is the kill of whoever shot it", function()
    local copy, own = Pair("pistol")
    local at = own.Torso.position
    local harm = Hear("UnitWasDamaged", own, function()
        game.MultiplayerManager.Instance:OnObjectSpawned(4, at.y, at.z, 0, 0, 0, 0, copy.global_id, 0, 0)
        for _ = 1, 100 do
            if own.HeaderHandler.health > 0 then waitFrame() end
        end
    end)
    test.Near(harm[3], 666.666, 0.001, "harm")
    test.Equal(harm[1], copy.global_id, "who did it")
end)

quit(test.Result())
