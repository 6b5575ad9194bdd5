-- From an empty place to a brawl with crates flying about.

local bots = require "match/bots"
local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3, Random = engine.Scene, engine.Vector3, engine.Random

local function Measure(what, seconds, eachFrame)
    wait(1) -- things settle, caches fill
    local watch = Scene.New("stopwatch"):AddComponent(game.bench.Stopwatch)
    for _ = 1, seconds * 50 do
        if eachFrame then eachFrame() end
        waitFrame()
    end
    watch:Report(what)
    Scene.Destroy(watch.object)
end

local all = {}

--- Nobody ever goes down for good.
local function Heal()
    for _, fighter in ipairs(all) do fighter.HeaderHandler.health = 100 end
end

local function Wall(z)
    local wall = Scene.New("wall")
    wall.position = Vector3(0, 10, z)
    wall:AddComponent(engine.BoxCollider).size = Vector3(2, 60, 2)
end

local function Crate(i)
    local crate = Scene.New("crate")
    crate.position = Vector3(0, i / 20, i % 20 * 0.9 - 8.5)
    crate:AddComponent(engine.BoxCollider).size = Vector3(1, 0.6, 0.6)
    local body = crate:AddComponent(engine.Rigidbody)
    body.mass = 50
    return body
end

test.Arena()
Measure("an idle scene", 10)
Wall(11) Wall(-11)
for slot = 0, 3 do all[slot + 1] = fighters.Create(slot, Vector3(0, -3.4, 4.5 - 3 * slot)) end
Measure("4 fighters, standing", 10)
for _, fighter in ipairs(all) do bots.Activate(fighter) end
Measure("4 fighters, fighting", 60, Heal)

local crates = {}
for i = 0, 99 do crates[i + 1] = Crate(i) end
local function Shove()
    Heal()
    local crate = crates[Random.RangeInt(1, 101)]
    crate:AddForce(Vector3(0, Random.Range(0, 8), Random.Range(-8, 8)), engine.ForceMode.VelocityChange)
end
Measure("4 fighters and 100 loose crates", 20, Shove)

-- As if everybody had a machine gun. These shots fly through fighters, and on and on.
local shot = engine.Assets.Load("bench/shot").root
for i = 1, 30 do Scene.CopyAt(shot, Vector3(0, i / 3, 0)) end
Measure("4 fighters, 100 crates, 30 shots", 20, Shove)
quit(0)
