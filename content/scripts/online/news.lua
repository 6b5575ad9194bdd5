-- What others tell of a fight, handed on to the program. Who isn't where they are, or still on the way, doesn't care.

local hud = require "match/hud"
local link = require "online/link"
local people = require "online/people"
local players = require "match/players"
local weapons = require "match/weapons"
local Manager, Time = game.MultiplayerManager, engine.Time
local rules, Harm = CSharpCallLuaManager, game.DamageType
local deadly = 666.666015625 -- between devices, this much damage means death
local nothing = -2 -- instead of a weapon's number; -1 are fists
local causes = {[Harm.Thrown] = "throwWeapon", [Harm.LocalDamage] = "blackHole"} -- as the program tells them to the rules

-- --- What happens to fighters

--- Copies of fighters slide to where they were seen. Beyond so many units they jump.
function CSCallback:GetNetPlayerForceSetPosDistance() return 20, 0.02, false end

--- Calls that operation on the network half of a fighter: the one whom the message is about, or whom it names first.
local function Tell(name, operation, isNamed)
    link.On(name, function(about, ...)
        local fighter = players.areFree and people.FighterOf(isNamed and ... or about)
        if not fighter then return end
        fighter.NetworkPlayer[operation](fighter.NetworkPlayer, select(isNamed and 2 or 1, ...))
    end)
end
Tell("SendPlayerFightingState", "SyncClientState")
Tell("SendProjectilePackage", "SyncProjectilePackage")
Tell("SendAddedForce", "SyncAddedForce", true)
Tell("SendAddedLavaForce", "SyncAddedLavaForce", true)
Tell("SendAddedForceAndPlayBlock", "SyncAddedForceAndPlayBlock", true)

--- How a weapon leaves the hand: 0 = thrown, 1 = let go when it is used up, 2 = thrown empty, which only scripts know.
local askToThrow = cly2svo.RequestingWeaponThrow
function cly2svo:RequestingWeaponThrow(id, how, ...)
    local isEmpty = how == 0 and Manager.Instance:GetPlayerController(id).fighting.bulletsLeft <= 1
    askToThrow(self, id, isEmpty and 2 or how, ...)
end
link.On("ThrowWeapon", function(id, how, ...)
    local fighter = players.areFree and people.FighterOf(id)
    if not fighter then return end
    fighter.NetworkPlayer:SyncClientWeaponThrow(how, ...)
    if how == 2 then weapons.Waste(fighter) end
end)

--- Between two maps everybody gets their strength back. Of a blow on the way out, others would hear only after that.
local tellHarm = cly2svo.UnitWasDamaged
function cly2svo:UnitWasDamaged(...)
    if not link.IsOnHold() then tellHarm(self, ...) end
end

--- What a blow does besides its harm, the rules do here as they did where it was struck. Whoever is hit falls on the device
-- that plays him, and others hear from there that he lies; by himself he would fall twice here. Of a black hole the victim's
-- device tells, and also of an abyss, which is no blow.
local function Feel(fighter, attacker, damage, kind)
    local weapon = kind == Harm.Punch and attacker.fighting.WeaponId or nothing
    rules:RecordAttack(weapon, causes[kind] or "none", false, "")
    if fighter.HasControl then rules.Feel(attacker.global_id, fighter.global_id, damage) end
    if damage == deadly then rules:KillChar(attacker.global_id, fighter.global_id) end
end

link.On("UnitWasDamaged", function(teller, from, to, damage, bleeds, y, z, kind, ...)
    local fighter, attacker = people.FighterOf(to), people.FighterOf(from)
    if not fighter then return end
    local isBlow = teller == from or kind == Harm.LocalDamage
    if attacker and attacker ~= fighter and isBlow then
        Feel(fighter, attacker, damage, kind)
    elseif damage == deadly then
        rules:RecordAttack(nothing, "kill", true, "") -- an abyss, or what waits there
    end
    fighter.NetworkPlayer:SyncClienthealth(from, to, damage, bleeds, y, z, kind, ...)
end)
link.On("WonWithRicochet", function(_, id) CSCallback.OnWonWithRicochet(id) end)
link.On("FallOut", function(id, ...)
    local fighter = people.FighterOf(id)
    if fighter then fighter.NetworkPlayer:SyncClientFallOut(id, ...) end
end)
link.On("Die", function(id, killer)
    local fighter = people.FighterOf(id)
    if not fighter then return end
    fighter.damager = killer ~= id and people.FighterOf(killer) or nil
    fighter.NetworkPlayer:DoDie()
end)

local since = 0 -- there has been nothing to hear before, in real seconds
local silent = setmetatable({}, {__mode = "k"}) -- players of whom one was told so

--- Who suddenly stands among statues reads whose line it is. Everybody speaks fifty times a second.
local function NoticeSilence()
    if not (link.isHere and game.GameManager.inFight) then since = Time.unscaledTime end
    local names = {}
    for _, player in players.Present() do
        local before, heard = silent[player], math.max(link.heard[player.id] or 0, since)
        local isSeen = people.FighterOf(player.id) -- or sits at home, if the map is missing there
        silent[player] = isSeen and player.isRemote and players.IsPerson(player) and Time.unscaledTime - heard > 3
        if silent[player] and not before then names[#names + 1] = player.name end
    end
    if #names > 0 then hud.Shout(Language.Say("Nothing is heard of %s", table.concat(names, ", ")), 3, {isLow = true}) end
end
TickSystem.Start(250, NoticeSilence, "silence")

-- --- What happens to things

local function TellManager(name, operation)
    link.On(name, function(_, ...)
        if link.isHere then Manager.Instance[operation](Manager.Instance, ...) end
    end)
end
TellManager("WeaponPickUp", "OnWeaponWasPickedUp")
TellManager("ClientRequestingWeaponPickUp", "OnPlayerRequestingWeaponPickUp")
TellManager("WeaponSpawned", "OnWeaponSpawned")
TellManager("WeaponDropped", "OnWeaponDropped")
TellManager("ObjectSpawned", "OnObjectSpawned")
TellManager("GroundWeapoinInit", "OnGroundWeaponsInit")
TellManager("ObjectUpdate", "SyncObjectUpdate")
TellManager("SnakeUpdate", "SyncSnakeUpdate")
TellManager("SyncalbeOjbAddedForce", "SyncalbeOjbAddedForce")
TellManager("MapInfoSync", "OnMapDataRecieved")
link.On("RequestingWeaponThrow", function(id, justDrop, index, y, z, turnY, turnZ, aimY, aimZ)
    Manager.Instance:OnPlayerThrowWeapon(justDrop, index, y, z, turnY, turnZ, aimY, aimZ, id)
end)
link.On("ObjectDestructionCollision", function(_, kind, y, z, forceX, forceY, forceZ, multiplier)
    if link.isHere then Manager.Instance:OnDestructionCollision(kind, y, z, forceX, forceY, forceZ, multiplier, false) end
end)
link.On("ObjectHello", function(_, number, step)
    local thing = Manager.Instance:GetSyncableObject(number)
    if thing then thing:SyncObjectHelloPakage(step) end
end)
