-- Tests what hurts fighters in an arena, or throws them through the air.

local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3, Assets = engine.Scene, engine.Vector3, engine.Assets

local ground = test.CreateEmptyArena().ground

local function CreateObjectFromTemplate(templateName, z, y)
    return Scene.CopyAt(Assets.Load(templateName).root, Vector3(0, y, z))
end

test.RunCase("an explosion pushes fighters away", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    CreateObjectFromTemplate("weapons/base/blast", 1.2, fighter.Torso.position.y - 0.5)
    wait(0.4)
    test.True(fighter.Torso.position.z < -0.3, "the fighter is at z < -0.3, got " .. fighter.Torso.position.z)
end)

test.RunCase("a fighter who is killed flies away from the attacker", function()
    for _, side in ipairs {1, -1} do
        local attacker, victim = test.CreateFighter(0, 0), test.CreateFighter(1, 2 * side)
        wait(1)
        local startZ = victim.Torso.position.z
        victim.HeaderHandler:TakeDamage(1000, attacker, "Other", false)
        wait(0.3)
        local distance = (victim.Torso.position.z - startZ) * side
        test.True(distance > 0.3, "the dead fighter moves at least 0.3 units, got " .. distance)
        test.RemoveFighter(attacker) test.RemoveFighter(victim)
    end
end)

test.RunCase("a snake's bite hurts a fighter", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    local snake = CreateObjectFromTemplate("props/snake", 1, ground + 1)
    wait(8)
    Scene.Destroy(snake)
    test.True(fighter.HeaderHandler.health < 100, "the snake has bitten the fighter")
end)

test.RunCase("flowing lava hurts the fighter below it", function()
    local lamp = CreateObjectFromTemplate("props/lava_lamp", 0, ground + 8)
    local fighter = test.CreateFighter(0, 0)
    local lowestHealth = 100
    for _ = 1, 60 do
        wait(0.2)
        fighters.PlaceOnGround(fighter, Vector3(0, ground, lamp.position.z - 0.85))
        lowestHealth = math.min(lowestHealth, fighter.HeaderHandler.health)
    end
    Scene.Destroy(lamp)
    test.True(lowestHealth < 100, "the fighter has lost health")
end)

test.RunCase("a boxing glove hits fighters who do nothing", function()
    local first, second = test.CreateFighter(0, 6), test.CreateFighter(1, -6)
    wait(1)
    require("match/boxing_glove").HitInactiveFighters()
    wait(9)
    test.True(first.HeaderHandler.health + second.HeaderHandler.health < 200, "at least one fighter was hit")
end)

test.RunCase("a boxing glove waits for seven seconds after a deadly hit", function()
    local first, second, victim = test.CreateFighter(0, 6), test.CreateFighter(1, -6), test.CreateFighter(2, 0)
    wait(1)
    require("match/boxing_glove").HitInactiveFighters()
    wait(6)
    victim.HeaderHandler:TakeDamage(1000, first, "Other", false)
    wait(3)
    test.Equal(first.HeaderHandler.health + second.HeaderHandler.health, 200, "health of the living fighters")
end)

quit(test.GetExitCode())
