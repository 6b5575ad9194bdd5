-- Finds places where a fighter can stand.

local Physics, Vector3 = engine.Physics, engine.Vector3

local ground = {
    hazardTags = {Kill = true, DropKill = true, Lava = true, Spike = true}, -- tags of dangerous objects
}

-- `FindHeight` searches for ground at least 7.5 units downwards, and at least down to the height -9.3. Lower objects
-- don't count, because fighters can't walk on them. An example is the crocodile in the river.
local deepest, lowest = 7.5, -9.3

local layers = -1 -- all layers except those of fighters, weapons and debris
for _, name in ipairs {"Player1", "Player2", "Player3", "Player4", "Horde", "Attachment", "HeldWeapons", "LooseWeapons",
                       "OffScreen", "Debris", "Scraps"} do
    layers = bit.band(layers, bit.bnot(bit.lshift(1, game.Layer[name])))
end

--- Returns whether a fighter can stand on the object that was hit. Returns false for dangerous and falling objects.
local function CanStandOn(raycastHit)
    return not ground.hazardTags[raycastHit.collider.object.tag]
        and not (raycastHit.rigidbody and raycastHit.rigidbody.velocity.y < -1)
end

--- Returns the height of the ground at the position `z`. The search begins at `startHeight` and goes downwards. Returns
-- nil above an abyss, lava or saws. The search uses a circle instead of a ray, so that it doesn't slip through the gaps
-- of a bridge.
function ground.FindHeight(z, startHeight)
    local reach = math.max(deepest, startHeight - lowest)
    local found, hit = Physics.CircleCast(Vector3(0, startHeight, z), 0.15, Vector3(0, -1, 0), reach, layers)
    return found and CanStandOn(hit) and hit.point.y or nil
end

function ground.HasRoomToStand(position)
    return #Physics.OverlapBox(position + Vector3(0, 1, 0), Vector3(1, 0.8, 0.25), 0, layers) == 0
end

return ground
