-- Where one can stand.

local Physics, Vector3 = engine.Physics, engine.Vector3

local ground = {
    deadly = {Kill = true, DropKill = true, Lava = true, Spike = true}, -- tags
}

-- Whatever lies deeper, below head and picture, is no way on, but a crocodile in a river.
local deepest, lowest = 7.5, -9.3

local layers = -1 -- all but fighters', weapons' and scraps'
for _, name in ipairs {"Player1", "Player2", "Player3", "Player4", "Horde", "Attachment", "HeldWeapons", "LooseWeapons",
                       "OffScreen", "Debris", "Scraps"} do
    layers = bit.band(layers, bit.bnot(bit.lshift(1, game.Layer[name])))
end

--- What falls carries nobody.
local function Holds(hit)
    return not ground.deadly[hit.collider.object.tag] and not (hit.rigidbody and hit.rigidbody.velocity.y < -1)
end

--- How high the ground is at that place, seen from `top` on; nothing above an abyss, lava or saws. Feet don't fall through
-- the cracks of a bridge.
function ground.Height(z, top)
    local reach = math.max(deepest, top - lowest)
    local found, hit = Physics.CircleCast(Vector3(0, top, z), 0.15, Vector3(0, -1, 0), reach, layers)
    return found and Holds(hit) and hit.point.y or nil
end

--- Is there room for somebody who stands there?
function ground.HasRoom(place)
    return #Physics.OverlapBox(place + Vector3(0, 1, 0), Vector3(1, 0.8, 0.25), 0, layers) == 0
end

return ground
