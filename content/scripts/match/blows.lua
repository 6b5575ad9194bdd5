-- What a blow is felt as, besides its damage: some take people off their feet, and the last one sends them flying.

local punches = require "match/punches"
local Vector3 = engine.Vector3
local blows = {
    heavy = 14,    -- damage from which a fist knocks somebody down
    weak = 45,     -- health below which any fist does
    down = 0.35,   -- seconds that he lies then, at least
    stun = 0.5,    -- the same when something thrown hits him
    lift = 3.2,    -- units a second
    last = 11,     -- what the last blow adds, sideways and upwards
}

--- Only who has legs; a snake takes blows lying down.
local function Find(fighter)
    local one = game.MultiplayerManager.Instance:GetPlayerController(fighter)
    return one and one.info and one
end

--- Limp, and on the way up.
function blows.Launch(one, speed)
    one.info.sinceFallen = -blows.down
    for _, part in ipairs(one.Rigidbodies) do part:AddForce(speed, engine.ForceMode.VelocityChange) end
end

--- Everything stands still for a moment.
local function Stop(attacker, seconds)
    local fist = attacker.object:GetComponentInChildren(game.PunchForce)
    if fist then fist:StartRoutine(fist:HitStop(seconds)) end
end

local byFist, isThrown = false, false

--- Told before each blow: with what.
function blows.Announce(weapon, cause)
    byFist, isThrown = weapon == -1 and cause == "none", cause == "throwWeapon"
end

--- How hard a blow is felt: who has more health by the options endures more, but falls as easily.
function blows.Force(damage) return damage * game.OptionsHolder.HP / 100 end

--- Told when a blow lands, before it is taken off the health.
function blows.Land(attacker, target, damage)
    local striker, one = Find(attacker), Find(target)
    if not striker or not one then return end
    if isThrown then one.info.sinceFallen = -blows.stun end
    if not byFist then return end
    local left = one.HeaderHandler.health - damage
    if left <= 0 or blows.Force(damage) < blows.heavy and left > blows.weak then return end
    blows.Launch(one, Vector3(0, blows.lift, 0))
    Stop(striker, 0.05)
end

--- Told when somebody has got the last blow.
function blows.Finish(attacker, target)
    local striker, one = Find(attacker), Find(target)
    if one then punches.Stop(one) end -- or he would strike when he is up again
    if not striker or not one then return end
    local aside = one.Torso.position.z > striker.Torso.position.z and 1 or -1
    blows.Launch(one, Vector3(0, blows.last * 0.7, aside * blows.last))
    Stop(striker, 0.1)
end

return blows
