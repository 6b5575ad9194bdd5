-- What hurts people in an arena, and throws them about.

local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3, Assets = engine.Scene, engine.Vector3, engine.Assets

local ground = test.Arena().ground

local function Copy(name, z, y) return Scene.CopyAt(Assets.Load(name).root, Vector3(0, y, z)) end

test.Case("a blast throws people away from it", function()
    local one = test.Fighter(0, 0)
    wait(1)
    Copy("weapons/base/blast", 1.2, one.Torso.position.y - 0.5)
    wait(0.4)
    test.True(one.Torso.position.z < -0.3, "at " .. one.Torso.position.z)
end)

test.Case("the last blow throws people away from who struck it", function()
    for _, side in ipairs {1, -1} do
        local striker, one = test.Fighter(0, 0), test.Fighter(1, 2 * side)
        wait(1)
        local from = one.Torso.position.z
        one.HeaderHandler:TakeDamage(1000, striker, "Other", false)
        wait(0.3)
        local way = (one.Torso.position.z - from) * side
        test.True(way > 0.3, "away from him by " .. way)
        test.Remove(striker) test.Remove(one)
    end
end)

test.Case("a snake's bite hurts", function()
    local one = test.Fighter(0, 0)
    wait(1)
    local snake = Copy("props/snake", 1, ground + 1)
    wait(8)
    Scene.Destroy(snake)
    test.True(one.HeaderHandler.health < 100, "health " .. one.HeaderHandler.health)
end)

test.Case("lava that pours hurts who stands below", function()
    local lamp = Copy("props/lava_lamp", 0, ground + 8)
    local one = test.Fighter(0, 0)
    local health = 100
    for _ = 1, 60 do
        wait(0.2)
        fighters.PlaceOnGround(one, Vector3(0, ground, lamp.position.z - 0.85))
        health = math.min(health, one.HeaderHandler.health)
    end
    Scene.Destroy(lamp)
    test.True(health < 100, "health " .. health)
end)

test.Case("who does nothing is fetched by a boxing glove", function()
    local one, other = test.Fighter(0, 6), test.Fighter(1, -6)
    wait(1)
    require("match/boxing_glove").HitInactiveFighters()
    wait(9)
    test.True(one.HeaderHandler.health + other.HeaderHandler.health < 200, "nobody was hit")
end)

quit(test.Result())
