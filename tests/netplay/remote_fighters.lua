-- Tests how remote fighters behave on this device, and how their attacks affect the local fighter.

local connection = require "online/connection"
local players = require "match/players"
local Protocol = game.Network.Protocol
local test = require "test"
local weapons = require "match/weapons"
require "online/match"
test.CreateEmptyArena()

--- Creates a remote fighter who holds the weapon, and a local fighter. Returns both.
local function CreateRemoteAndLocalFighter(remoteWeaponName)
    local manager = game.MultiplayerManager.Instance
    manager:SetNetWorkMatch(false)
    local remote, own = test.CreateFighter(0, 1.2), test.CreateFighter(1, -1.2)
    remote:SetLookDirection(true)
    wait(1)
    remote:UserAimForLua(1, 0, true)
    remote.fighting:PickUpWeapon(weapons.FindNumber(remoteWeaponName))
    wait(0.7)
    manager:SetNetWorkMatch(true)
    remote.HasControl = false
    return remote, own
end

--- Simulates a received message in which the remote fighter attacks.
local function SimulateReceivedAttack(remoteFighter)
    local position, attackingState = remoteFighter.Torso.position * 100, 1
    remoteFighter.NetworkPlayer:SyncClientState(position.y, position.z, 0, 0, 0, 0, attackingState, remoteFighter.fighting.CurrentWeaponIndex)
end

test.RunCase("swings of remote fighters are shown, but do no damage", function()
    local remote, own = CreateRemoteAndLocalFighter("sword")
    local maxTurn = 0
    SimulateReceivedAttack(remote)
    for _ = 1, 20 do
        waitFrame()
        maxTurn = math.max(maxTurn, (remote.fighting.weapon.object.forward - remote.Aimer.forward).magnitude)
    end
    test.True(maxTurn > 0.5, "the blade turns by more than 0.5, not by " .. maxTurn)
    test.Equal(own.HeaderHandler.health, 100, "health")
end)

test.RunCase("hits by remote fighters weaken the local fighter's grip", function()
    local remote, own = CreateRemoteAndLocalFighter("sword")
    own.NetworkPlayer:SyncClienthealth(remote.global_id, own.global_id, 20, 0, 0, 1, 0)
    test.Equal(own.HeaderHandler.health, 80, "health")
    test.Near(own.grabHandler.grabStrength, 0.2, 0.01, "grip")
end)

test.RunCase("heavy punches and throws by remote fighters knock down the local fighter", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local DamageType = game.DamageType
    connection.isTakingPart = true
    --- Simulates received damage. Returns whether it knocks down the local fighter.
    local function DoesReceivedDamageKnockDown(damageType, damage)
        own.info.sinceFallen, own.HeaderHandler.health = 1, 100
        Relay2Game:UnitWasDamaged(remote.global_id, remote.global_id, own.global_id, damage, 0, 0, 1, damageType, 0)
        return own.info.sinceFallen < 0
    end
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Punch, 20), false, "knocked down by a punch of an armed fighter")
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Other, 20), false, "knocked down by a shot")
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Thrown, 20), true, "knocked down by a thrown pistol")
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Thrown, 0), true, "knocked down after being thrown")
    remote.fighting:Dissarm()
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Punch, 5), false, "knocked down by a light punch")
    test.Equal(DoesReceivedDamageKnockDown(DamageType.Punch, 20), true, "knocked down by a heavy punch")
end)

local function SimulateReceivedShot(remoteFighter, target, speed)
    local from = remoteFighter.fighting.weapon.object.position
    local direction = (target.Torso.position - from).normalized * speed
    SimulateReceivedAttack(remoteFighter)
    remoteFighter.NetworkPlayer:SyncProjectilePackage(from.y * 1e4, from.z * 1e4, direction.y, direction.z, remoteFighter.fighting.CurrentWeaponIndex)
end

test.RunCase("ice shots of remote fighters slow down the local fighter", function()
    local remote, own = CreateRemoteAndLocalFighter("ice_gun")
    SimulateReceivedShot(remote, own, 1e4)
    local parts, maxDrag = own.object:GetComponentsInChildren(game.DragHandler), 0
    for _ = 1, 30 do
        waitFrame()
        for _, part in ipairs(parts) do maxDrag = math.max(maxDrag, part.extraDrag) end
    end
    test.True(maxDrag > 40, "the drag rises above 40, not only to " .. maxDrag)
    test.Equal(own.HeaderHandler.health, 100, "health")
end)

test.RunCase("all shots of remote fighters are fired, even if they arrive in quick succession", function()
    local remote, own = CreateRemoteAndLocalFighter("ice_gun")
    for _ = 1, 4 do
        SimulateReceivedShot(remote, own, 1e4)
        wait(0.26) -- the other device fires every 0.3 seconds, but messages can arrive closer together
    end
    wait(0.3)
    test.Equal(remote.object:GetComponent(game.CharacterStats).bulletsHit, 4, "number of hits")
end)

test.RunCase("arrows of remote fighters fly at the speed that was sent", function()
    local remote, own = CreateRemoteAndLocalFighter("bow")
    own.fighting:PickUpWeapon(remote.fighting.WeaponId)
    wait(0.7)
    own.fighting.weapon.currentCharge = own.fighting.weapon.maxChargeTime / 2
    own:Attack()
    local sentSpeed = own.fighting:GetProjectilePackages()[1].shootVector.magnitude
    test.Near(sentSpeed, 5000, 50, "sent speed")
    SimulateReceivedShot(remote, own, sentSpeed)
    wait(0.5)
    test.Equal(remote.object:GetComponent(game.CharacterStats).bulletsHit, 1, "number of hits")
end)

--- Calls `action`. Returns the arguments of the message `messageName` that the game has sent during this call.
local function CaptureSentMessage(messageName, localFighter, action)
    local arguments
    connection.myId, connection.Send = localFighter.global_id, function(name, _, ...)
        if name == messageName then arguments = {...} end
    end
    action()
    connection.myId = 0
    return arguments
end

--- Lets a local fighter throw a bomb, and simulates that a remote fighter has thrown the same one. Returns both fighters,
-- the remote fighter's bomb, and the arguments of the message about the movement of the other bomb. If
-- `arrivesWithMovement` is true, the remote fighter's bomb and this message arrive in the same frame.
local function ThrowBombs(arrivesWithMovement)
    local remote, own = CreateRemoteAndLocalFighter("bomb")
    own.fighting:PickUpWeapon(remote.fighting.WeaponId)
    wait(0.7)
    local movement = CaptureSentMessage("ShotMoved", own, function()
        own:Attack()
        waitFrame()
    end)
    local ownBomb, shot = engine.Scene.Find "shot(Clone)", own.fighting:GetProjectilePackages()[1]
    engine.Scene.Destroy(ownBomb)
    SimulateReceivedAttack(remote)
    local position, direction = shot.shootPosition, shot.shootVector
    remote.NetworkPlayer:SyncProjectilePackage(position.x, position.y, direction.x, direction.y, remote.fighting.CurrentWeaponIndex)
    if arrivesWithMovement then remote.NetworkPlayer:SyncShot(movement[2], movement[3], 0, 5, 0, 9) end
    waitFrame()
    return remote, own, engine.Scene.Find "shot(Clone)", movement
end

test.RunCase("a bomb rolls to the same place as on the device of the fighter who threw it", function()
    local remote, own, bomb, movement = ThrowBombs()
    test.Equal(movement[1], own.global_id, "sent id of the fighter")
    remote.NetworkPlayer:SyncShot(movement[2], movement[3], -3, 7, 0, 2)
    test.Near(bomb.position.z, 7, 1e-3, "position of the bomb")
    test.Near(bomb:GetComponent(engine.Rigidbody).velocity.z, 2, 1e-3, "speed of the bomb")
    remote.NetworkPlayer:SyncShot(movement[2] + 1, movement[3], -3, 12, 0, 2)
    test.Near(bomb.position.z, 7, 1e-3, "position after a message about another bomb")
    engine.Scene.Destroy(bomb)
end)

test.RunCase("a flying bomb doesn't jump if the messages about its movement are late", function()
    local remote, own, bomb, movement = ThrowBombs()
    local velocity = bomb:GetComponent(engine.Rigidbody).velocity
    local position, late = bomb.position, bomb.position - velocity * 0.1
    remote.NetworkPlayer:SyncShot(movement[2], movement[3], late.y, late.z, velocity.y, velocity.z)
    test.Near(bomb.position.z, position.z, 1e-3, "position of the bomb")
    engine.Scene.Destroy(bomb)
end)

test.RunCase("a bomb isn't too fast if the first message about its movement arrives together with it", function()
    local remote, own, bomb = ThrowBombs(true)
    local speed = bomb:GetComponent(engine.Rigidbody).velocity.magnitude
    test.Near(speed, 9, 0.5, "speed of the bomb")
    engine.Scene.Destroy(bomb)
end)

local waysToMoveBomb = {
    holds = function(fighter, bomb) fighter.grabHandler:StartGrab(bomb:GetComponent(engine.Rigidbody)) end,
    hits = function(fighter, bomb)
        fighter.fighting:PickUpWeapon(weapons.FindNumber "pistol")
        wait(0.7)
        bomb.position = fighter.fighting.weapon.object.position + fighter.fighting.weapon.object.forward * 2
        fighter:Attack()
    end,
}
for verb, moveBomb in pairs(waysToMoveBomb) do
    test.RunCase("a fighter who " .. verb .. " the bomb of another one determines how it moves", function()
        local remote, own, bomb, movement = ThrowBombs()
        local sent = CaptureSentMessage("ShotMoved", own, function()
            moveBomb(own, bomb)
            wait(0.1)
        end)
        test.True(sent, "the position of the bomb is sent")
        test.Equal(sent[1], remote.global_id, "sent id of the fighter who threw the bomb")
        local z = bomb.position.z
        remote.NetworkPlayer:SyncShot(movement[2], movement[3], -3, z + 7, 0, 2)
        test.Near(bomb.position.z, z, 1e-3, "position after an older message from the other device")
        engine.Scene.Destroy(bomb)
    end)
end

test.RunCase("received damage is subtracted, but doesn't kill a fighter if nobody reported a kill", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    for hit, expected in ipairs {10.25, 0.25, 1} do
        own.NetworkPlayer:SyncClienthealth(remote.global_id, own.global_id, ({89.75, 10, 5})[hit], 0, 0, 1, 0)
        test.Equal(own.HeaderHandler.health, expected, "health after hit " .. hit)
    end
end)

test.RunCase("a fall out of the world is sent as a deadly hit by the last attacker", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    own.damager = own
    own.NetworkPlayer:SyncClienthealth(remote.global_id, own.global_id, 20, 0, 0, 1, 0)
    local damage = CaptureSentMessage("UnitWasDamaged", own, function()
        own.object.position = engine.Vector3(0, -250, 0)
        waitFrame()
        waitFrame()
    end)
    test.Near(damage[3], Protocol.kKillingBlow, 0.001, "sent damage")
    test.Equal(damage[1], remote.global_id, "sent id of the attacker")
end)

test.RunCase("a player gets the kill for a fighter whom they knocked into the abyss", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local achievement, unlocked = "Wrangler", {}
    function CSCallback.OnAchievementUnlocked(name) unlocked[name] = true end
    engine.Scene.New("crocodile")
    players.GetLocalPlayer().fighter, game.GameManager.stillInMenu, connection.isTakingPart = own, false, true
    Relay2Game:UnitWasDamaged(remote.global_id, own.global_id, remote.global_id, Protocol.kKillingBlow, 0, 0, 0, 2, 0)
    Relay2Game:Die(remote.global_id, own.global_id)
    test.Equal(remote.info.isDead, true, "whether the victim is dead")
    test.Equal(remote.HeaderHandler.health, 0, "health of the victim")
    test.Equal(own:GetComponent(game.CharacterStats).kills, 1, "kills")
    test.Equal(#engine.Scene.FindAll(game.ItemPickUp), 0, "number of hearts, which are only dropped after hits")
    test.True(unlocked[achievement], "the achievement " .. achievement .. " is unlocked")
end)

test.RunCase("a heart flies to the fighter who earned it, even if another one is closer", function()
    local killer, other, dead = test.CreateFighter(0, 3), test.CreateFighter(1, 0.5), test.CreateFighter(2, -2)
    wait(1)
    killer.HeaderHandler.health, other.HeaderHandler.health = 50, 50
    require("match/hearts").SendHeartToKiller(killer.global_id, dead.global_id)
    wait(3)
    test.Equal(killer.HeaderHandler.health, 75, "health of the fighter who earned the heart")
    test.Equal(other.HeaderHandler.health, 50, "health of the other fighter")
end)

test.RunCase("grabs and throws are sent to the other devices", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local grabHandler, torso = own.grabHandler, remote.Torso:GetComponent(engine.Rigidbody)
    local function GrabRemoteFighter()
        grabHandler:StartGrab(torso)
        grabHandler.heldRig = torso
    end
    own.NetworkPlayer:SetActive(true)
    local state = CaptureSentMessage("SendPlayerFightingState", own, function()
        GrabRemoteFighter()
        waitFrame()
    end)
    test.Equal(state[6], 32, "sent movement flags")
    local damage = CaptureSentMessage("UnitWasDamaged", own, function()
        GrabRemoteFighter()
        grabHandler:Throw()
    end)
    test.Equal(damage[1], own.global_id, "sent id of the attacker")
    test.Equal(damage[7], game.DamageType.Thrown, "sent type of the damage")
    test.Equal(remote.damager, own, "last attacker of the thrown fighter")
end)

test.RunCase("an empty weapon can't be picked up after it was thrown", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    own.fighting:PickUpWeapon(remote.fighting.WeaponId)
    own.fighting.bulletsLeft = 1
    local justDrop = CaptureSentMessage("RequestingWeaponThrow", own, function() own:Throw() end)[1]
    connection.isTakingPart, players.canMove = true, true
    Relay2Game:ThrowWeapon(remote.global_id, justDrop, remote.fighting.CurrentWeaponIndex, 300, 0, 0, 100, 0, 100, 1, 1, 0)
    waitFrame()
    local thrown = engine.Scene.FindAll(game.WeaponPickUp)
    test.Equal(#thrown, 1, "number of thrown weapons")
    test.True(thrown[1].cantBePickledUpFor > 50, "the weapon can't be picked up")
end)

test.RunCase("a remote fighter lies down when the other device says so, and stays unarmed after a throw", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local position, pistol, none, liesFlag = remote.Torso.position * 100, weapons.FindNumber "pistol", Protocol.kNoWeapon, 128
    local function SimulateReceivedState(weaponNumber, movementFlags)
        remote.NetworkPlayer:SyncClientState(position.y, position.z, 0, 0, 0, movementFlags or 0, 0, weaponNumber)
    end
    SimulateReceivedState(pistol)
    Relay2Game:UnitWasDamaged(own.global_id, own.global_id, remote.global_id, 20, 0, 0, 1, game.DamageType.Thrown, 0)
    test.True(remote.info.sinceFallen > 0, "the fighter still stands after local damage")
    remote.NetworkPlayer:SyncClientWeaponThrow(0, pistol, position.y, position.z, 0, 100, 0, 100, 3, 3)
    SimulateReceivedState(pistol, liesFlag)
    test.True(remote.info.sinceFallen < 0, "the fighter lies on the ground")
    test.Equal(remote.fighting.HasWeapon, false, "armed after the throw")
    SimulateReceivedState(none)
    SimulateReceivedState(pistol)
    test.Equal(remote.fighting.HasWeapon, true, "armed after picking up another pistol")
end)

test.RunCase("a player can pick up a weapon that a member of the horde has just touched", function()
    local manager, own, number = game.MultiplayerManager, test.CreateFighter(0, 0), 20
    manager.Instance:SetNetWorkMatch(true)
    manager.IsServer = true
    manager.Instance:OnWeaponSpawned(weapons.FindNumber "pistol", 9, 30, number, number)
    local message = CaptureSentMessage("WeaponPickUp", own, function()
        for _, slot in ipairs {Protocol.kNobody, 0} do manager.Instance:RequestWeaponPickUp(number, slot, own.global_id) end
    end)
    manager.IsServer = false
    test.Equal(message[1], 0, "slot of the fighter who gets the weapon")
end)

test.RunCase("a crate breaks when another device reports the collision", function()
    local manager, crate, breakable, number = game.MultiplayerManager.Instance, 2, 2, 7
    manager:SetNetWorkMatch(true)
    manager:OnObjectSpawned(crate, 0, 4, 0, 0, 0, breakable, 0, 0, number)
    test.Equal(#engine.Scene.FindAll(game.DestructiblePiece), 1, "number of crates")
    for _ = 1, 2 do -- two devices report the same collision
        manager:OnDestructionCollision(1, number, 0, 0, 0, -80, 1, false)
        waitFrame()
    end
    test.Equal(#engine.Scene.FindAll(game.DestructiblePiece), 0, "number of crates after the collision")
end)

--- Creates an object that the host controls. The test can then call the object's methods as if messages from the host
-- had arrived.
local function CreateHostControlledObject(objectType, objectNumber)
    local manager, syncsPosition = game.MultiplayerManager.Instance, 4
    manager:SetNetWorkMatch(true)
    manager:OnObjectSpawned(objectType, 2, 0, 0, 0, 0, syncsPosition, objectNumber, 0, 0)
    return manager:GetSyncableObject(objectNumber)
end

test.RunCase("a push has no effect if it arrives before the objects of a new map are ready", function()
    local manager, crate, impulse = game.MultiplayerManager.Instance, engine.Scene.New("crate"), 1
    local body = crate:AddComponent(engine.Rigidbody)
    manager:SetNetWorkMatch(true)
    manager:AssignObjectNumbers(crate)
    local number = crate:GetComponent(game.NetworkSyncableObject).m_Index
    manager:SyncalbeOjbAddedForce(number, 0, 0, 1, impulse)
    test.Equal(body.velocity.magnitude, 0, "speed of the crate")
    engine.Scene.Destroy(crate)
end)

test.RunCase("an object continues to move for a short distance if the host's next message is late", function()
    local crate = CreateHostControlledObject(2, 8)
    for i = 1, 5 do
        crate:SyncObjectUpdate(2, i, 1, 0)
        wait(0.2)
    end
    local maxZ = 0
    for _ = 1, 50 do
        waitFrame()
        maxZ = math.max(maxZ, crate.object.position.z)
    end
    test.Near(maxZ, 5.5, 0.45, "farthest position")
    test.Near(crate.object.position.z, 5, 0.05, "final position")
end)

test.RunCase("an object that falls out of the arena doesn't stop above the lowest height", function()
    local crate = CreateHostControlledObject(2, 10)
    for _, height in ipairs {-45, -49, -50.5} do -- after the first height below -50, the host sends no more updates
        crate:SyncObjectUpdate(height, 0, 1, 0)
        wait(0.2)
    end
    test.Near(crate.object.position.y, -50.5, 0.05, "final height")
end)

test.RunCase("an object disappears if the host sends updates only for other objects", function()
    local removedCrate, otherCrate = CreateHostControlledObject(2, 11), CreateHostControlledObject(2, 12)
    local slowObject = engine.Scene.New("slow")
    slowObject:SetActive(false) -- the component reads its settings when the object becomes active
    local slowSync = slowObject:AddComponent(game.NetworkSyncableObject)
    slowSync.mSendRatePerSecond = 1
    slowObject:SetActive(true)
    slowSync:InitNetworkIndex(13, true, 0)
    for i = 1, 10 do
        if i <= 2 then removedCrate:SyncObjectUpdate(2, 3, 1, 0) end
        if i % 6 == 1 then slowSync:SyncObjectUpdate(2, 0, 1, 0) end
        otherCrate:SyncObjectUpdate(2, -3, 1, 0)
        wait(0.2)
    end
    local manager = game.MultiplayerManager.Instance
    test.Equal(manager:GetSyncableObject(11), nil, "crate that the host no longer has")
    test.Equal(manager:GetSyncableObject(12), otherCrate, "other crate")
    test.True(not engine.Object.IsNull(slowObject), "an object with fewer updates per second stays")
    engine.Scene.Destroy(slowObject)
end)

test.RunCase("a snake follows the position on the host", function()
    local snake, averageDistance = CreateHostControlledObject(3, 9), 0
    local head = snake.object:GetComponentInChildren(engine.Rigidbody).object
    for i = 1, 20 do
        snake:SyncObjectUpdate(-3, 4 + i * 0.3, 1, 0)
        wait(0.2)
        averageDistance = averageDistance + (head.position - engine.Vector3(0, -3, 4 + i * 0.3)).magnitude / 20
    end
    test.True(averageDistance < 1, "the average distance is less than 1, not " .. averageDistance)
end)

test.RunCase("fighters regenerate if the host has switched this on, but snakes don't", function()
    local _, own = CreateRemoteAndLocalFighter("pistol")
    local snake = engine.Scene.CopyAt(engine.Assets.Load("props/snake").root, engine.Vector3(0, 0, 40))
    own.HeaderHandler.health = 50
    game.OptionsHolder.NetworkOptionsChanged {0, 100, 1, 0} -- arenas, health in percent, regeneration, weapons
    wait(1)
    game.OptionsHolder.NetworkOptionsChanged {0, 100, 0, 0}
    test.Near(own.HeaderHandler.health, 60, 0.5, "health of the fighter")
    test.Equal(snake:GetComponent(game.HealthHandler).health, 60, "health of the snake")
    engine.Scene.Destroy(snake)
end)

test.RunCase("a weapon thrown by a client does damage, and the sent message contains its direction", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local from, weapon = own.Torso.position * 100, remote.fighting.CurrentWeaponIndex
    connection.isTakingPart, players.canMove = true, true
    local damage = CaptureSentMessage("UnitWasDamaged", own, function()
        Relay2Game:ThrowWeapon(own.global_id, 0, weapon, from.y, from.z, 0, 100, 0, 100, 2, 2, 0)
        wait(0.3)
    end)
    test.True(remote.HeaderHandler.health < 100, "the thrown weapon does damage")
    test.Equal(damage[4], 1, "sent flag for particles")
    test.True(damage[6] > 0, "the sent direction is that of the throw")
end)

test.RunCase("a remote fighter aims in the received direction", function()
    local manager, remote = game.MultiplayerManager.Instance, test.CreateFighter(0, 0)
    wait(1)
    manager:SetNetWorkMatch(true)
    remote.HasControl = false
    local position = remote.Torso.position * 100
    for _ = 1, 20 do
        remote.NetworkPlayer:SyncClientState(position.y, position.z, 70, 70, 0, 0, 0, 0)
        waitFrame()
    end
    local direction = remote.Aimer.forward
    manager:SetNetWorkMatch(false)
    remote.HasControl = true
    test.True(direction.y * direction.z > 0.2, ("the fighter aims diagonally, not at %g, %g"):format(direction.y, direction.z))
end)

test.RunCase("a fighter who aims exactly to the left or right also does so on the other devices", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    own.NetworkPlayer:SetActive(true)
    for _, z in ipairs {1, -1} do
        local state = CaptureSentMessage("SendPlayerFightingState", own, function()
            own:UserAimForLua(-z, 0, true)
            waitFrame()
        end)
        test.Equal(own.Aimer.forward, engine.Vector3(0, 0, z), "direction of the local fighter")
        remote.NetworkPlayer:SyncClientState(unpack(state))
        test.Near(remote.Aimer.forward.z, z, 0.01, "direction of the remote fighter")
    end
end)

test.RunCase("after a network delay, a remote fighter slides to the last received position", function()
    local remote = CreateRemoteAndLocalFighter "pistol"
    local still, left, right = 0, 1, 2
    for _, movement in ipairs {still, left, right} do
        local start = remote.Torso.position
        for _ = 1, 50 do -- the messages of one second arrive at once
            remote.NetworkPlayer:SyncClientState(start.y * 100, (start.z + 8) * 100, 0, 0, 0, movement, 0, Protocol.kNoWeapon)
        end
        wait(1)
        test.Near(remote.Torso.position.z - start.z, 8, 1.2, "distance with movement " .. movement)
    end
end)

test.RunCase("a living remote fighter jumps to the received position if a wall blocks the way, but not while being held", function()
    local remote = CreateRemoteAndLocalFighter "pistol"
    local start, wall = remote.Torso.position, engine.Scene.New("wall")
    wall.position = start + engine.Vector3(0, 0, 0.8)
    wall:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 6, 0.5)
    --- Simulates messages from a fighter behind the wall. Returns how far the remote fighter has moved.
    local function MoveBehindWall(seconds, isHeld)
        for _ = 1, seconds * 50 do
            if isHeld then remote.NetworkPlayer:DelaySyncingBy(2) end
            remote.NetworkPlayer:SyncClientState(start.y * 100, (start.z + 1.8) * 100, 0, 0, 0, 0, 0, Protocol.kNoWeapon)
            waitFrame()
        end
        return remote.Torso.position.z - start.z
    end
    test.Near(MoveBehindWall(2, true), 0, 0.7, "distance while being held")
    test.Near(MoveBehindWall(0.8), 0, 0.7, "distance after 0.8 seconds")
    wait(0.5) -- without messages, for example because the connection is interrupted
    test.Near(MoveBehindWall(0.8), 0, 0.7, "distance after a pause in the connection")
    test.Near(MoveBehindWall(0.4), 1.8, 0.3, "distance after more than a second")
    remote.info.isDead = true
    start = start - engine.Vector3(0, 0, 1.8) -- the received position is now on the other side of the wall
    test.Near(MoveBehindWall(2), 3.6, 0.7, "distance of a dead fighter")
    engine.Scene.Destroy(wall)
end)

test.RunCase("a remote fighter who hangs from a ledge doesn't sink", function()
    local remote = CreateRemoteAndLocalFighter "pistol"
    local start = remote.Torso.position
    for _ = 1, 200 do
        remote.NetworkPlayer:SyncClientState((start.y + 10) * 100, start.z * 100, 0, 0, 0, 0, 0, Protocol.kNoWeapon)
        waitFrame()
    end
    test.Near(remote.Torso.position.y - start.y, 10, 0.6, "height after four seconds")
end)

test.RunCase("only one device creates a new object for all players", function()
    local manager, remote, own = game.MultiplayerManager, CreateRemoteAndLocalFighter("black_hole_gun")
    own.fighting:PickUpWeapon(remote.fighting.WeaponId)
    wait(0.7)
    --- Returns whether this device tells the others to create an object within a second after `action`.
    local function HasSentNewObject(action)
        return CaptureSentMessage("ObjectSpawned", own, function()
            action()
            wait(1)
        end) ~= nil
    end
    test.Equal(HasSentNewObject(function() SimulateReceivedShot(remote, own, 1e4) end), false, "sent a remote fighter's black hole")
    test.Equal(HasSentNewObject(function() own:Attack() end), true, "sent the local fighter's black hole")
    for _, isHost in ipairs {false, true} do
        manager.IsServer = isHost
        local nest = engine.Scene.CopyAt(engine.Assets.Load("props/snake_nest").root, engine.Vector3(0, 0, 0))
        local function WakeSnake() nest:GetComponent(game.CollisionEvent).collisionEvent:Invoke() end
        test.Equal(HasSentNewObject(WakeSnake), isHost, "sent a snake, which belongs to no player")
        engine.Scene.Destroy(nest)
    end
    manager.IsServer = false
end)

--- This test is the last one, because the black hole stays for a while.
test.RunCase("the shooter of a black hole gets the kill for its victims", function()
    local remote, own = CreateRemoteAndLocalFighter("pistol")
    local position = own.Torso.position
    local damage = CaptureSentMessage("UnitWasDamaged", own, function()
        game.MultiplayerManager.Instance:OnObjectSpawned(4, position.y, position.z, 0, 0, 0, 0, remote.global_id, 0, 0)
        for _ = 1, 100 do
            if own.HeaderHandler.health > 0 then waitFrame() end
        end
    end)
    test.Near(damage[3], Protocol.kKillingBlow, 0.001, "sent damage")
    test.Equal(damage[1], remote.global_id, "sent id of the attacker")
end)

quit(test.GetExitCode())
