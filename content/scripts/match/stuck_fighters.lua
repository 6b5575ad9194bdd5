-- Frees fighters that are stuck, for example under a fallen roof or in somebody's grip. If a fighter can't stand up or
-- get away for three seconds, it is moved to a free place nearby.

local fighters = require "match/fighters"
local ground = require "match/ground"
local Time, Vector3 = engine.Time, engine.Vector3

local stuckFighters = {
    secondsUntilFreed = 3, -- seconds until a fighter is freed
}

local function IsDown(fighter)
    local isUpright = fighter.Torso.up.y > 0.5
    if isUpright and fighter.info.sinceGrounded < 0.3 then return false end
    return not (isUpright and fighter.grabHandler.isHoldingSomethingAnchored) and not fighter.canFly
end

--- Returns the nearest place where a fighter has room to stand. It may be on top of the object that lies on the
-- fighter.
local function FindFreePlace(from)
    for _, rise in ipairs {3, 6, 9} do
        for step = 0, 6, 0.4 do
            for _, side in ipairs {1, -1} do
                local z = from.z + side * step
                local height = ground.FindHeight(z, from.y + rise)
                local place = Vector3(0, height or 0, z)
                if height and height > from.y - 3 and ground.HasRoomToStand(place) then return place end
            end
        end
    end
end

local function FreeFighter(fighter)
    local place = FindFreePlace(fighter.Torso.position)
    if not place then return end
    fighter.grabHandler:BreakFree()
    fighters.PlaceOnGround(fighter, place)
end

--- Returns since when a fighter has been stuck, and where. It may move a little during that time, because the object
-- that lies on it can drag it along.
local function UpdateFighter(fighter, state)
    if not IsDown(fighter) then return end
    local place, seconds = fighter.Torso.position, state and Time.time - state.since
    local isNew = not state or (place - state.place).magnitude > 1.5 + seconds or fighter.HeaderHandler.sinceDamage < seconds
    if isNew then return {place = place, since = Time.time} end
    if fighter.HasControl and seconds > stuckFighters.secondsUntilFreed then return FreeFighter(fighter) end
    return state
end

--- Called in every frame of a fight. `states` is a table in which this function stores data about the fighters. It is
-- empty at first.
function stuckFighters.Update(living, states)
    for _, fighter in ipairs(living) do states[fighter] = UpdateFighter(fighter, states[fighter]) end
end

return stuckFighters
