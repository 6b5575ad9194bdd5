-- Measures the time for a frame in several scenes, from an empty arena to a fight with 100 crates and 30 shots.

local bots = require "match/bots"
local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3, Random = engine.Scene, engine.Vector3, engine.Random

--- Measures all frames during the given number of seconds of game time, and prints the result. `onFrame` is optional and
-- called in each frame.
local function MeasureFrameTimes(sceneDescription, seconds, onFrame)
    wait(1) -- until new objects have come to rest and caches are filled
    local timer = Scene.New("timer"):AddComponent(game.bench.FrameTimer)
    for _ = 1, seconds * 50 do
        if onFrame then onFrame() end
        waitFrame()
    end
    timer:PrintResult(sceneDescription)
    Scene.Destroy(timer.object)
end

local allFighters = {}

--- Restores the health of all fighters, so that the fight never ends.
local function HealFighters()
    for _, fighter in ipairs(allFighters) do fighter.HeaderHandler.health = 100 end
end

local function CreateWall(z)
    local wall = Scene.New("wall")
    wall.position = Vector3(0, 10, z)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 60, 2)
end

local function CreateCrate(crateNumber)
    local crate = Scene.New("crate")
    crate.position = Vector3(0, crateNumber / 20, crateNumber % 20 * 0.9 - 8.5)
    crate:AddComponent(engine.BoxCollider).size = Vector3(1, 0.6, 0.6)
    local body = crate:AddComponent(engine.Rigidbody)
    body.mass = 50
    return body
end

test.CreateEmptyArena()
MeasureFrameTimes("an empty arena", 10)
CreateWall(11) CreateWall(-11)
for slot = 0, 3 do allFighters[slot + 1] = fighters.Create(slot, Vector3(0, -3.4, 4.5 - 3 * slot)) end
MeasureFrameTimes("4 fighters, standing", 10)
for _, fighter in ipairs(allFighters) do bots.Activate(fighter) end
MeasureFrameTimes("4 fighters, fighting", 60, HealFighters)

local crates = {}
for i = 0, 99 do crates[i + 1] = CreateCrate(i) end
local function HealFightersAndPushOneCrate()
    HealFighters()
    local crate = crates[Random.RangeInt(1, 101)]
    crate:AddForce(Vector3(0, Random.Range(0, 8), Random.Range(-8, 8)), engine.ForceMode.VelocityChange)
end
MeasureFrameTimes("4 fighters and 100 loose crates", 20, HealFightersAndPushOneCrate)

-- Add as many shots as if all fighters fired machine guns. These shots pass through fighters and never disappear.
local shot = engine.Assets.Load("bench/shot").root
for i = 1, 30 do Scene.CopyAt(shot, Vector3(0, i / 3, 0)) end
MeasureFrameTimes("4 fighters, 100 crates, 30 shots", 20, HealFightersAndPushOneCrate)
quit(0)
