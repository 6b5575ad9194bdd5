-- Effects of a hit besides its damage. Hard hits knock a fighter down, and the hit that kills throws it through the
-- air.

local punches = require "match/punches"
local Vector3 = engine.Vector3
local hitReactions = {
    knockdownDamage = 14,      -- a punch with at least this damage knocks the target down
    knockdownHealth = 45,      -- below this health, every punch knocks the target down
    knockdownSeconds = 0.35,   -- how long a fighter stays down at least
    thrownWeaponSeconds = 0.5, -- the same after a hit by a thrown weapon
    knockdownSpeed = 3.2,      -- upward speed of a fighter that is knocked down, in units per second
    killSpeed = 11,            -- sideways and upward speed of a fighter that is killed
}

--- Returns the fighter with this global id, or nil for a snake. Snakes have no `info` and can't fall.
local function FindFighter(id)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(id)
    return fighter and fighter.info and fighter
end

--- Makes the fighter limp and adds `velocity` to the velocity of its whole body.
function hitReactions.KnockDown(fighter, velocity)
    fighter.info.sinceFallen = -hitReactions.knockdownSeconds
    for _, part in ipairs(fighter.Rigidbodies) do part:AddForce(velocity, engine.ForceMode.VelocityChange) end
end

--- Freezes the game for a fraction of a second, so that the hit feels harder.
local function FreezeGame(attacker, seconds)
    local fist = attacker.object:GetComponentInChildren(game.PunchForce)
    if fist then fist:StartRoutine(fist:HitStop(seconds)) end
end

local isPunch, isThrownWeapon = false, false

--- Called before each hit. Stores whether it is a punch or a thrown weapon.
function hitReactions.SetHitCause(weapon, cause)
    isPunch, isThrownWeapon = weapon == -1 and cause == "none", cause == "throwWeapon"
end

--- Returns the damage as it is with the normal health setting. A higher setting makes the damage smaller, but fighters
-- should be knocked down just as easily.
function hitReactions.GetUnscaledDamage(damage) return damage * game.OptionsHolder.HP / 100 end

--- Called for each hit, before the damage is subtracted from the target's health.
function hitReactions.OnHit(attackerId, targetId, damage)
    local attacker, target = FindFighter(attackerId), FindFighter(targetId)
    if not attacker or not target then return end
    if isThrownWeapon then target.info.sinceFallen = -hitReactions.thrownWeaponSeconds end
    if not isPunch then return end
    local remainingHealth = target.HeaderHandler.health - damage
    local isHard = hitReactions.GetUnscaledDamage(damage) >= hitReactions.knockdownDamage
    if remainingHealth <= 0 or not isHard and remainingHealth > hitReactions.knockdownHealth then return end
    hitReactions.KnockDown(target, Vector3(0, hitReactions.knockdownSpeed, 0))
    FreezeGame(attacker, 0.05)
end

--- Called when a hit kills a fighter.
function hitReactions.OnKill(attackerId, targetId)
    local attacker, target = FindFighter(attackerId), FindFighter(targetId)
    if target then punches.Cancel(target) end -- otherwise a charged punch would follow when the fighter gets up again
    if not attacker or not target then return end
    local side = target.Torso.position.z > attacker.Torso.position.z and 1 or -1
    hitReactions.KnockDown(target, Vector3(0, hitReactions.killSpeed * 0.7, side * hitReactions.killSpeed))
    FreezeGame(attacker, 0.1)
end

return hitReactions
