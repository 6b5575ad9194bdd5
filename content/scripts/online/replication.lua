-- Receives messages about fighters and objects on other devices, and passes them to the game. Messages are ignored
-- while this player is in another location. While the next map loads, connection.lua puts them on hold. Movements and
-- attacks are also ignored while the fighters may not move, for example before a fight.

local hud = require "match/hud"
local players = require "match/players"
local weapons = require "match/weapons"
local connection = require "online/connection"
local participants = require "online/participants"
local Manager, Time = game.MultiplayerManager, engine.Time
local rules, DamageType = CSharpCallLuaManager, game.DamageType
local killingBlow = game.Network.Protocol.kKillingBlow -- in messages, this damage means that the fighter is dead
local noWeapon = game.CommonDefinition.NoneWeaponId
-- Names of the causes of damage, as match/rules.lua expects them.
local causes = {[DamageType.Thrown] = "throwWeapon", [DamageType.LocalDamage] = "blackHole"}

-- --- Fighters

--- Called by the game. Makes remote fighters slide to the position that their device reports. If the distance is more
-- than 20 units, or something blocks the way, they jump there instead. The other results are the duration of the slide
-- in seconds, and whether a script moves the fighters. The slide must be long enough to reach the position even if no
-- further message arrives.
function CSCallback:GetNetPlayerForceSetPosDistance() return 20, 0.3, false end

--- Calls a method of a fighter's `NetworkPlayer` when a message with this name is received. Normally, the fighter is
-- the sender of the message. If `isForOtherFighter` is true, the next argument of the message is the id of the fighter
-- whose method is called.
local function ForwardMessageToFighter(messageName, methodName, isForOtherFighter)
    connection.On(messageName, function(about, ...)
        local fighter = players.canMove and participants.FindVisibleFighter(isForOtherFighter and ... or about)
        if not fighter then return end
        fighter.NetworkPlayer[methodName](fighter.NetworkPlayer, select(isForOtherFighter and 2 or 1, ...))
    end)
end
ForwardMessageToFighter("SendPlayerFightingState", "SyncClientState")
ForwardMessageToFighter("SendProjectilePackage", "SyncProjectilePackage")
ForwardMessageToFighter("ShotMoved", "SyncShot", true)
ForwardMessageToFighter("SendAddedForce", "SyncAddedForce", true)
ForwardMessageToFighter("SendAddedLavaForce", "SyncAddedLavaForce", true)
ForwardMessageToFighter("SendAddedForceAndPlayBlock", "SyncAddedForceAndPlayBlock", true)

--- Changes exactly horizontal and vertical aim by half a degree before it is sent, because `SyncClientState` ignores
-- directions that contain a 0. Players who don't use a mouse usually aim horizontally.
local sendState = cly2svo.SendPlayerFightingState
function cly2svo:SendPlayerFightingState(id, y, z, aimY, aimZ, ...)
    if aimY == 0 and aimZ ~= 0 then aimY = 1 end
    if aimZ == 0 and aimY ~= 0 then aimZ = 1 end
    sendState(self, id, y, z, aimY, aimZ, ...)
end

--- Extends the message about a thrown weapon, so that it also tells whether the weapon is empty. `how` is 0 for a
-- thrown weapon, 1 for a dropped weapon, and 2 for a weapon that was thrown empty. The game itself only uses 0 and 1.
local requestThrow = cly2svo.RequestingWeaponThrow
function cly2svo:RequestingWeaponThrow(id, how, ...)
    -- The last use of every weapon is to throw it, so a weapon with one use left is empty.
    local isEmpty = how == 0 and Manager.Instance:GetPlayerController(id).fighting.bulletsLeft <= 1
    requestThrow(self, id, isEmpty and 2 or how, ...)
end
connection.On("ThrowWeapon", function(id, how, ...)
    local fighter = players.canMove and participants.FindVisibleFighter(id)
    if not fighter then return end
    fighter.NetworkPlayer:SyncClientWeaponThrow(how, ...)
    if how == 2 then weapons.PreventPickUpOfThrownWeapon(fighter) end
end)

--- Applies the effects of a hit that happened on another device. Among the devices that receive the hit, only the
-- one that controls the target knocks it down, and notifies the others. Otherwise, the target would be knocked down
-- twice.
local function ApplyHit(target, attacker, damage, damageType)
    local weapon = damageType == DamageType.Punch and attacker.fighting.WeaponId or noWeapon
    rules:RecordAttack(weapon, causes[damageType] or "none", false, "")
    if target.HasControl then CSCallback.OnFighterHit(attacker.global_id, target.global_id, damage) end
    if damage == killingBlow then rules:KillChar(attacker.global_id, target.global_id) end
end

connection.On("UnitWasDamaged", function(sender, from, to, damage, bleeds, y, z, kind, ...)
    local fighter, attacker = participants.FindVisibleFighter(to), participants.FindVisibleFighter(from)
    if not fighter then return end
    local isHit = sender == from or kind == DamageType.LocalDamage
    if attacker and attacker ~= fighter and isHit then
        ApplyHit(fighter, attacker, damage, kind)
    elseif damage == killingBlow then
        rules:RecordAttack(noWeapon, "kill", true, "") -- probably an abyss; the message doesn't contain the cause
    end
    fighter.NetworkPlayer:SyncClienthealth(from, to, damage, bleeds, y, z, kind, ...)
end)
connection.On("HealthShown", function(id, healthFraction)
    waitFrame() -- the fighter may be new, and can't handle messages in its first frame
    local fighter = participants.FindVisibleFighter(id)
    if not fighter or fighter.HasControl or healthFraction <= 0 or healthFraction > 1 then return end
    fighter.HeaderHandler.health = fighter.HeaderHandler.maxHealth * healthFraction
end)
connection.On("WonWithRicochet", function(_, id) CSCallback.OnWonWithRicochet(id) end)
connection.On("FallOut", function(id, ...)
    local fighter = participants.FindVisibleFighter(id)
    if fighter then fighter.NetworkPlayer:SyncClientFallOut(id, ...) end
end)
connection.On("Die", function(id, killer)
    local fighter = participants.FindVisibleFighter(id)
    if not fighter then return end
    fighter.damager = killer ~= id and participants.FindVisibleFighter(killer) or nil
    fighter.NetworkPlayer:DoDie()
end)

--- Sends any message once per second while this game loads or downloads a map, because movements aren't sent during that
-- time. Without it, the others and the relay would think that the connection is lost.
TickSystem.Start(1000, function()
    if connection.IsMessageDeliveryPaused() then participants.SendAppearance() end
end, "sign of life")

local expectedSince = 0 -- real time from which on messages should arrive
local isSilent = setmetatable({}, {__mode = "k"}) -- for each player: whether their messages have stopped

--- Shows a message if nothing has been received from a player for three seconds, because their fighter stands still
-- during that time. Normally, fifty messages arrive per second.
local function ReportUnreachablePlayers()
    if not (connection.isTakingPart and game.GameManager.inFight) then expectedSince = Time.unscaledTime end
    local names = {}
    for _, player in players.EachPlayerWithFighter() do
        local wasSilent = isSilent[player]
        local lastReceived = math.max(connection.lastReceived[player.id] or 0, expectedSince)
        -- Ignore players in another location. For example, their device may not be able to load the map.
        local isSeen = participants.FindVisibleFighter(player.id)
        isSilent[player] = isSeen and player.isRemote and players.IsPerson(player) and Time.unscaledTime - lastReceived > 3
        if isSilent[player] and not wasSilent then names[#names + 1] = player.name end
    end
    if #names == 0 then return end
    hud.ShowBanner(Language.Translate("No connection to %s", table.concat(names, ", ")), 3)
end
TickSystem.Start(250, ReportUnreachablePlayers, "silence")

-- --- Objects

--- Calls a method of the `MultiplayerManager` when a message with this name is received.
local function ForwardMessageToMultiplayerManager(messageName, methodName)
    connection.On(messageName, function(_, ...)
        if connection.isTakingPart then Manager.Instance[methodName](Manager.Instance, ...) end
    end)
end
ForwardMessageToMultiplayerManager("WeaponPickUp", "OnWeaponWasPickedUp")
ForwardMessageToMultiplayerManager("ClientRequestingWeaponPickUp", "OnPlayerRequestingWeaponPickUp")
ForwardMessageToMultiplayerManager("WeaponSpawned", "OnWeaponSpawned")
ForwardMessageToMultiplayerManager("WeaponDropped", "OnWeaponDropped")
ForwardMessageToMultiplayerManager("ObjectSpawned", "OnObjectSpawned")
ForwardMessageToMultiplayerManager("GroundWeapoinInit", "OnGroundWeaponsInit")
ForwardMessageToMultiplayerManager("ObjectUpdate", "SyncObjectUpdate")
ForwardMessageToMultiplayerManager("SnakeUpdate", "SyncSnakeUpdate")
ForwardMessageToMultiplayerManager("SyncalbeOjbAddedForce", "SyncalbeOjbAddedForce")
ForwardMessageToMultiplayerManager("MapInfoSync", "OnMapDataRecieved")

local hasReportedMissingWeapon = false

--- Tells the player, once per match, that the host's mod adds weapons that don't exist on this device.
connection.On("WeaponSpawned", function(_, number)
    local existsHere = CSCallback.GetWeaponPathById(number) ~= ""
    if hasReportedMissingWeapon or existsHere or not connection.isTakingPart then return end
    hasReportedMissingWeapon = true
    hud.ShowBanner("Weapon not available", 4, {small = "Only the host has this mod"})
end)
connection.On("Lost", function() hasReportedMissingWeapon = false end)

connection.On("RequestingWeaponThrow", function(id, justDrop, index, y, z, turnY, turnZ, aimY, aimZ)
    Manager.Instance:OnPlayerThrowWeapon(justDrop, index, y, z, turnY, turnZ, aimY, aimZ, id)
end)
connection.On("ObjectDestructionCollision", function(_, kind, y, z, forceX, forceY, forceZ, multiplier)
    if not connection.isTakingPart then return end
    Manager.Instance:OnDestructionCollision(kind, y, z, forceX, forceY, forceZ, multiplier, false)
end)
connection.On("ObjectHello", function(senderId, number, step)
    local thing = Manager.Instance:GetSyncableObject(number)
    -- Only use the state of the host. A device that has loaded the map later sends the beginning of the object's path.
    if thing and senderId == connection.hostId then thing:SyncObjectHelloPakage(step) end
end)
