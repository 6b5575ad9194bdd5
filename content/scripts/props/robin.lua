-- The script of the robins in the arenas. A robin hops on the ground, flies away when a fighter comes near, and returns
-- after a few seconds without fighters.

lua_logic_scripts = lua_logic_scripts or {}
local robin = {}
lua_logic_scripts["props/robin"] = robin

local minDistance = 2.6 -- the robin flies away if a fighter is closer than this, in units
local returnDelay = 5 -- seconds without fighters until the robin returns
local robinStates = {} -- by scene object

function robin.Start()
    local object = robin.transform__
    for oldObject in pairs(robinStates) do
        if game.game_runtime.IsNull(oldObject) then robinStates[oldObject] = nil end
    end
    robinStates[object] = {
        bird = object:Find("bird"),
        home = object.position,
        flightProgress = 0, -- 0 = on the ground, 1 = outside of the screen
        secondsUntilHop = 1 + 3 * math.random(), -- negative during a hop
        direction = 1, -- 1 or -1
        secondsUntilCheck = 0,
        secondsUntilReturn = 0,
    }
end

local function IsFighterNear(position)
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        local torso = fighter.Torso
        if torso and not fighter.info.isDead then
            local offset = torso.position - position
            if offset.y * offset.y + offset.z * offset.z < minDistance * minDistance then return true end
        end
    end
end

--- Moves the bird and its wing to their current positions. `hopHeight` is the height above the ground during a hop.
local function UpdateBird(state, hopHeight)
    local progress = state.flightProgress
    state.bird.localPosition = engine.Vector3(0, hopHeight + 14 * progress * progress, -9 * progress * state.direction)
    state.bird.localScale = engine.Vector3(1, 1, state.direction)
    local wingAngle = progress > 0 and math.sin(engine.Time.time * 45) * 60 or 0
    state.bird:Find("wing").localRotation = engine.Quaternion.Euler(engine.Vector3(wingAngle, 0, 0))
end

function robin.Update()
    local state = robinStates[robin.transform__]
    local deltaTime = engine.Time.deltaTime
    state.secondsUntilCheck = state.secondsUntilCheck - deltaTime
    if state.secondsUntilCheck <= 0 then
        state.secondsUntilCheck = 0.1
        state.isFighterNear = IsFighterNear(state.home)
    end
    if state.isFighterNear then
        state.secondsUntilReturn = returnDelay
        if state.flightProgress == 0 then state.direction = math.random() < 0.5 and 1 or -1 end
    end
    state.secondsUntilReturn = math.max(state.secondsUntilReturn - deltaTime, 0)
    if state.secondsUntilReturn > 0 then
        state.flightProgress = math.min(state.flightProgress + deltaTime * 0.9, 1)
    else
        state.flightProgress = math.max(state.flightProgress - deltaTime * 0.6, 0)
    end

    local hopDuration, hopHeight = 0.25, 0
    state.secondsUntilHop = state.secondsUntilHop - deltaTime
    if state.secondsUntilHop < -hopDuration then state.secondsUntilHop = 0.6 + 3 * math.random() end
    if state.secondsUntilHop < 0 and state.flightProgress == 0 then
        hopHeight = math.sin(-state.secondsUntilHop / hopDuration * math.pi) * 0.22
    end
    UpdateBird(state, hopHeight)
end
