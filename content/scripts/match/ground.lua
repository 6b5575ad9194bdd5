-- Finds places where a fighter can stand.

local Physics, Vector3 = engine.Physics, engine.Vector3

local ground = {
    deadlyTags = {Kill = true, DropKill = true, Lava = true, Spike = true}, -- tags of objects that kill
}

-- The ground is searched at least 7.5 units downwards, and at least to the height -9.3. Nobody can walk on anything
-- deeper, for example on the crocodile in the river.
local deepest, lowest = 7.5, -9.3

local layers = -1 -- all layers except those of fighters, weapons and debris
for _, name in ipairs {"Player1", "Player2", "Player3", "Player4", "Horde", "Attachment", "HeldWeapons", "LooseWeapons",
                       "OffScreen", "Debris", "Scraps"} do
    layers = bit.band(layers, bit.bnot(bit.lshift(1, game.Layer[name])))
end

--- Returns whether a fighter can stand on the object that was hit. Deadly and falling objects don't count.
local function CanStandOn(hit)
    return not ground.deadlyTags[hit.collider.object.tag] and not (hit.rigidbody and hit.rigidbody.velocity.y < -1)
end

--- Returns the height of the ground at the position `z`, searching downwards from the height `top`. Returns nil above
-- an abyss, lava or saws. The search uses a circle instead of a ray, so that it doesn't slip through the gaps of a
-- bridge.
function ground.FindHeight(z, top)
    local reach = math.max(deepest, top - lowest)
    local found, hit = Physics.CircleCast(Vector3(0, top, z), 0.15, Vector3(0, -1, 0), reach, layers)
    return found and CanStandOn(hit) and hit.point.y or nil
end

--- Returns whether there is enough room for a standing fighter.
function ground.HasRoomToStand(place)
    return #Physics.OverlapBox(place + Vector3(0, 1, 0), Vector3(1, 0.8, 0.25), 0, layers) == 0
end

return ground
