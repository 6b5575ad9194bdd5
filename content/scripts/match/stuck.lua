-- Nobody stays stuck: whoever is off his feet and doesn't get away, below a roof that came down or in somebody's grip,
-- slips out after a moment.

local fighters = require "match/fighters"
local ground = require "match/ground"
local Time, Vector3 = engine.Time, engine.Vector3

local stuck = {
    patience = 3, -- seconds
}

local function IsDown(one)
    local isUpright = one.Torso.up.y > 0.5
    if isUpright and one.info.sinceGrounded < 0.3 then return false end
    return not (isUpright and one.grabHandler.isHoldingSomethingAnchored) and not one.canFly
end

--- The nearest place with room for somebody, or one on top of whatever lies on him.
local function FindRoom(from)
    for _, rise in ipairs {3, 6, 9} do
        for step = 0, 6, 0.4 do
            for _, side in ipairs {1, -1} do
                local z = from.z + side * step
                local height = ground.Height(z, from.y + rise)
                local place = Vector3(0, height or 0, z)
                if height and height > from.y - 3 and ground.HasRoom(place) then return place end
            end
        end
    end
end

local function SlipOut(one)
    local place = FindRoom(one.Torso.position)
    if not place then return end
    one.grabHandler:BreakFree()
    fighters.Move(one, place)
end

--- Since when somebody has been down, and where. What lies on him may drag him along.
local function Watch(one, down)
    if not IsDown(one) then return end
    local place, seconds = one.Torso.position, down and Time.time - down.since
    local isNew = not down or (place - down.place).magnitude > 1.5 + seconds or one.HeaderHandler.sinceDamage < seconds
    if isNew then return {place = place, since = Time.time} end
    if one.HasControl and seconds > stuck.patience then return SlipOut(one) end
    return down
end

--- Every frame of a fight. `downs` is for this to remember, by fighter.
function stuck.Watch(living, downs)
    for _, one in ipairs(living) do downs[one] = Watch(one, downs[one]) end
end

return stuck
