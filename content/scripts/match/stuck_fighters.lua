-- Frees fighters that are stuck, for example under a fallen roof or in another fighter's grip. A fighter that can't
-- stand up or get away for three seconds is moved to a free place nearby.

local fighters = require "match/fighters"
local ground = require "match/ground"
local Time, Vector3 = engine.Time, engine.Vector3

local stuckFighters = {
    secondsUntilFreed = 3, -- how long a fighter has to be stuck until it is freed
}

local function IsPossiblyStuck(fighter)
    local isUpright = fighter.Torso.up.y > 0.5
    if isUpright and (fighter.info.isGrounded or fighter.info.sinceGrounded < 0.3) then return false end
    return not (isUpright and fighter.grabHandler.isHoldingSomethingAnchored) and not fighter.canFly
end

--- Returns the nearest place where a fighter has room to stand, or nil. This may be on top of the object that lies on
-- the fighter.
local function FindFreePlaceNear(position)
    for _, rise in ipairs {3, 6, 9} do
        for step = 0, 6, 0.4 do
            for _, side in ipairs {1, -1} do
                local z = position.z + side * step
                local height = ground.FindHeight(z, position.y + rise)
                local place = Vector3(0, height or 0, z)
                if height and height > position.y - 3 and ground.HasRoomToStand(place) then return place end
            end
        end
    end
end

local function MoveToFreePlace(fighter)
    local place = FindFreePlaceNear(fighter.Torso.position)
    if not place then return end
    fighter.grabHandler:DetachFromEverything()
    fighters.PlaceOnGround(fighter, place)
end

--- Frees a fighter that has been stuck for too long. Returns the new `state`, which contains when and where the fighter
-- got stuck, or nil if it isn't stuck. Small movements are ignored, because an object that lies on the fighter can drag
-- it along.
local function UpdateStuckState(fighter, state)
    if not IsPossiblyStuck(fighter) then return end
    local place, seconds = fighter.Torso.position, state and Time.time - state.since
    local isNew = not state or (place - state.place).magnitude > 1.5 + seconds or fighter.HeaderHandler.sinceDamage < seconds
    if isNew then return {place = place, since = Time.time} end
    if fighter.HasControl and seconds > stuckFighters.secondsUntilFreed then return MoveToFreePlace(fighter) end
    return state
end

--- Frees the living fighters that are stuck. Called in every frame of a fight. This function stores data about the
-- fighters in the table `states`, which has to be empty at the beginning of a fight.
function stuckFighters.FreeStuckFighters(livingFighters, states)
    for _, fighter in ipairs(livingFighters) do
        if fighter then states[fighter] = UpdateStuckState(fighter, states[fighter]) end -- nil if it was destroyed
    end
end

--- Frees stuck fighters until the fight ends. Called at the beginning of each fight.
function stuckFighters.FreeUntilFightEnds()
    startRoutine(function()
        local manager, states = game.GameManager.Instance, {}
        while game.GameManager.inFight and manager:GetPlayersAlive() > 1 do
            stuckFighters.FreeStuckFighters(manager.playersAlive, states)
            waitFrame()
        end
    end)
end

return stuckFighters
