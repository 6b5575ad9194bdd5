-- Applies the effects of a hit besides its damage. Hard hits knock a fighter down, and the hit that kills a fighter
-- throws it through the air.

local punches = require "match/punches"
local Vector3 = engine.Vector3
local fists = game.CommonDefinition.HandAttackWeaponId
local hitReactions = {
    --- The last hit, as `RecordAttack` in rules.lua has received it. `weapon` is the weapon's number.
    lastHit = {weapon = game.CommonDefinition.NoneWeaponId, cause = "none", bodyPart = ""},
    knockdownDamage = 14,      -- a punch with at least this damage knocks the target down
    knockdownHealth = 45,      -- below this health, every punch knocks the target down
    knockdownSeconds = 0.35,   -- how long a fighter stays down at least
    thrownWeaponSeconds = 0.5, -- how long a fighter stays down after a hit by a thrown weapon
    knockdownSpeed = 3.2,      -- upward speed of a fighter that is knocked down, in units per second
    killSpeed = 11,            -- sideways speed of a fighter that is killed; its upward speed is 70 % of this
}

--- Returns the fighter with this global id. Returns nil for snakes, which have no `info` and can't be knocked down.
local function FindFighter(fighterId)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(fighterId)
    return fighter and fighter.info and fighter
end

--- Stores the cause of the next hit.
function hitReactions.SetNextHitCause(weapon, cause, bodyPart)
    hitReactions.lastHit = {weapon = weapon, cause = cause, bodyPart = bodyPart}
end

--- Makes the fighter limp and adds `velocity` to the velocity of its whole body.
function hitReactions.KnockDown(fighter, velocity)
    fighter.info.sinceFallen = -hitReactions.knockdownSeconds
    for _, part in ipairs(fighter.Rigidbodies) do part:AddForce(velocity, engine.ForceMode.VelocityChange) end
end

--- Freezes the game for a fraction of a second, so that the hit feels harder.
local function FreezeGameAfterHit(attacker, seconds)
    local fist = attacker.object:GetComponentInChildren(game.PunchForce)
    if fist then fist:StartRoutine(fist:HitStop(seconds)) end
end

--- Returns the damage that a hit would do if the option for health were 100 %. With more health, each hit does less
-- damage, but fighters should still be knocked down just as easily.
function hitReactions.GetDamageWithoutHealthOption(damage) return damage * game.OptionsHolder.HP / 100 end

--- Knocks a fighter down if a hit is hard enough. Called before the damage is subtracted from the fighter's health.
function hitReactions.OnHit(attackerId, targetId, damage)
    local attacker, target = FindFighter(attackerId), FindFighter(targetId)
    if not attacker or not target then return end
    local lastHit = hitReactions.lastHit
    if lastHit.cause == "throwWeapon" then target.info.sinceFallen = -hitReactions.thrownWeaponSeconds end
    if lastHit.weapon ~= fists or lastHit.cause ~= "none" then return end
    local remainingHealth = target.HeaderHandler.health - damage
    local isHard = hitReactions.GetDamageWithoutHealthOption(damage) >= hitReactions.knockdownDamage
    if remainingHealth <= 0 or not isHard and remainingHealth > hitReactions.knockdownHealth then return end
    hitReactions.KnockDown(target, Vector3(0, hitReactions.knockdownSpeed, 0))
    FreezeGameAfterHit(attacker, 0.05)
end

--- Called when a hit kills a fighter. Throws the dead fighter through the air.
function hitReactions.OnKill(attackerId, targetId)
    local attacker, target = FindFighter(attackerId), FindFighter(targetId)
    if target then punches.Cancel(target) end -- otherwise a charged punch would follow when the fighter gets up again
    if not attacker or not target then return end
    local side = target.Torso.position.z > attacker.Torso.position.z and 1 or -1
    hitReactions.KnockDown(target, Vector3(0, hitReactions.killSpeed * 0.7, side * hitReactions.killSpeed))
    FreezeGameAfterHit(attacker, 0.1)
end

return hitReactions
