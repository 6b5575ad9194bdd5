-- Handles messages about what happens to fighters and objects on other devices, and passes them to the game. Messages
-- are ignored while this player is in another location, or on the way to the next map.

local hud = require "match/hud"
local players = require "match/players"
local weapons = require "match/weapons"
local connection = require "online/connection"
local participants = require "online/participants"
local Manager, Time = game.MultiplayerManager, engine.Time
local rules, DamageType = CSharpCallLuaManager, game.DamageType
local deadlyDamage = 666.666015625 -- in messages, this damage means that the fighter is dead
local noWeapon = -2 -- stands for no weapon; -1 stands for fists
-- Causes of damage, as the rules expect them.
local causes = {[DamageType.Thrown] = "throwWeapon", [DamageType.LocalDamage] = "blackHole"}

-- --- Fighters

--- Called by the game. Remote fighters slide to the position that their device reports. If it is more than 20 units
-- away, they jump there.
function CSCallback:GetNetPlayerForceSetPosDistance() return 20, 0.02, false end

--- Calls a method of the fighter's `NetworkPlayer` when this message is received. The fighter is the one that the
-- message is about or, if `isNamed` is true, the one given by the next argument.
local function ForwardToFighter(name, operation, isNamed)
    connection.On(name, function(about, ...)
        local fighter = players.canMove and participants.FindFighter(isNamed and ... or about)
        if not fighter then return end
        fighter.NetworkPlayer[operation](fighter.NetworkPlayer, select(isNamed and 2 or 1, ...))
    end)
end
ForwardToFighter("SendPlayerFightingState", "SyncClientState")
ForwardToFighter("SendProjectilePackage", "SyncProjectilePackage")
ForwardToFighter("SendAddedForce", "SyncAddedForce", true)
ForwardToFighter("SendAddedLavaForce", "SyncAddedLavaForce", true)
ForwardToFighter("SendAddedForceAndPlayBlock", "SyncAddedForceAndPlayBlock", true)

--- Marks thrown weapons that are empty. The argument `how` is 0 for a thrown weapon, 1 for one that was dropped, and 2
-- for one that was thrown empty. The game itself only knows 0 and 1.
local requestThrow = cly2svo.RequestingWeaponThrow
function cly2svo:RequestingWeaponThrow(id, how, ...)
    local isEmpty = how == 0 and Manager.Instance:GetPlayerController(id).fighting.bulletsLeft <= 1
    requestThrow(self, id, isEmpty and 2 or how, ...)
end
connection.On("ThrowWeapon", function(id, how, ...)
    local fighter = players.canMove and participants.FindFighter(id)
    if not fighter then return end
    fighter.NetworkPlayer:SyncClientWeaponThrow(how, ...)
    if how == 2 then weapons.PreventPickUp(fighter) end
end)

--- Doesn't report damage while the map changes. The others would receive the message after all fighters have got their
-- full health back.
local reportDamage = cly2svo.UnitWasDamaged
function cly2svo:UnitWasDamaged(...)
    if not connection.AreMessagesOnHold() then reportDamage(self, ...) end
end

--- Applies the effects of a hit that happened on another device. Only the device that controls the target knocks it
-- down, and then reports that to the others. Otherwise it would fall twice.
local function ApplyHit(fighter, attacker, damage, kind)
    local weapon = kind == DamageType.Punch and attacker.fighting.WeaponId or noWeapon
    rules:RecordAttack(weapon, causes[kind] or "none", false, "")
    if fighter.HasControl then rules.ApplyHitReactions(attacker.global_id, fighter.global_id, damage) end
    if damage == deadlyDamage then rules:KillChar(attacker.global_id, fighter.global_id) end
end

connection.On("UnitWasDamaged", function(sender, from, to, damage, bleeds, y, z, kind, ...)
    local fighter, attacker = participants.FindFighter(to), participants.FindFighter(from)
    if not fighter then return end
    local isHit = sender == from or kind == DamageType.LocalDamage
    if attacker and attacker ~= fighter and isHit then
        ApplyHit(fighter, attacker, damage, kind)
    elseif damage == deadlyDamage then
        rules:RecordAttack(noWeapon, "kill", true, "") -- an abyss, or something deadly in it
    end
    fighter.NetworkPlayer:SyncClienthealth(from, to, damage, bleeds, y, z, kind, ...)
end)
connection.On("WonWithRicochet", function(_, id) CSCallback.OnWonWithRicochet(id) end)
connection.On("FallOut", function(id, ...)
    local fighter = participants.FindFighter(id)
    if fighter then fighter.NetworkPlayer:SyncClientFallOut(id, ...) end
end)
connection.On("Die", function(id, killer)
    local fighter = participants.FindFighter(id)
    if not fighter then return end
    fighter.damager = killer ~= id and participants.FindFighter(killer) or nil
    fighter.NetworkPlayer:DoDie()
end)

local expectedSince = 0 -- real time since when we can expect messages
local isSilent = setmetatable({}, {__mode = "k"}) -- for each player: whether we have told that the messages stopped

--- Tells players that nothing is received from somebody, whose fighter stands still for that reason. Normally there are
-- fifty messages per second.
local function ReportSilentPlayers()
    if not (connection.isWithOthers and game.GameManager.inFight) then expectedSince = Time.unscaledTime end
    local names = {}
    for _, player in players.WithFighters() do
        local wasSilent = isSilent[player]
        local lastReceived = math.max(connection.lastReceived[player.id] or 0, expectedSince)
        -- The player may also be in the home scene, because the map can't be loaded there.
        local isSeen = participants.FindFighter(player.id)
        isSilent[player] = isSeen and player.isRemote and players.IsPerson(player) and Time.unscaledTime - lastReceived > 3
        if isSilent[player] and not wasSilent then names[#names + 1] = player.name end
    end
    if #names == 0 then return end
    hud.ShowBanner(Language.Translate("Nothing is heard of %s", table.concat(names, ", ")), 3, {isLow = true})
end
TickSystem.Start(250, ReportSilentPlayers, "silence")

-- --- Objects

--- Calls a method of the `MultiplayerManager` when this message is received.
local function ForwardToManager(name, operation)
    connection.On(name, function(_, ...)
        if connection.isWithOthers then Manager.Instance[operation](Manager.Instance, ...) end
    end)
end
ForwardToManager("WeaponPickUp", "OnWeaponWasPickedUp")
ForwardToManager("ClientRequestingWeaponPickUp", "OnPlayerRequestingWeaponPickUp")
ForwardToManager("WeaponSpawned", "OnWeaponSpawned")
ForwardToManager("WeaponDropped", "OnWeaponDropped")
ForwardToManager("ObjectSpawned", "OnObjectSpawned")
ForwardToManager("GroundWeapoinInit", "OnGroundWeaponsInit")
ForwardToManager("ObjectUpdate", "SyncObjectUpdate")
ForwardToManager("SnakeUpdate", "SyncSnakeUpdate")
ForwardToManager("SyncalbeOjbAddedForce", "SyncalbeOjbAddedForce")
ForwardToManager("MapInfoSync", "OnMapDataRecieved")
connection.On("RequestingWeaponThrow", function(id, justDrop, index, y, z, turnY, turnZ, aimY, aimZ)
    Manager.Instance:OnPlayerThrowWeapon(justDrop, index, y, z, turnY, turnZ, aimY, aimZ, id)
end)
connection.On("ObjectDestructionCollision", function(_, kind, y, z, forceX, forceY, forceZ, multiplier)
    if not connection.isWithOthers then return end
    Manager.Instance:OnDestructionCollision(kind, y, z, forceX, forceY, forceZ, multiplier, false)
end)
connection.On("ObjectHello", function(_, number, step)
    local thing = Manager.Instance:GetSyncableObject(number)
    if thing then thing:SyncObjectHelloPakage(step) end
end)
