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

test.RunCase("a snake has the same color before and after a hit", function()
    local snake = CreateObjectFromTemplate("props/snake", 0, ground + 1)
    local body = snake:Find("snakeRenderer"):GetComponent(engine.LineRenderer)
    wait(1)
    local material = body.sharedMaterial
    snake:GetComponent(game.HealthHandler):TakeDamage(10, nil, "Other", false)
    wait(0.3)
    test.Equal(body.sharedMaterial, material, "material of the snake's body")
    Scene.Destroy(snake)
end)

test.RunCase("a fighter who stands on a dead snake stays on the ground", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    local startY = fighter.Torso.position.y
    local snake = CreateObjectFromTemplate("props/snake", 0, ground + 1)
    wait(0.6)
    snake:GetComponent(game.HealthHandler):TakeDamage(100, nil, "Other", false)
    wait(3)
    test.True(fighter.Torso.position.y < startY + 1, "height of the torso above the start: " ..
        fighter.Torso.position.y - startY)
    Scene.Destroy(snake) test.RemoveFighter(fighter)
end)

test.RunCase("a fighter whose legs are stuck between two planks stays on the ground", function()
    local fighter, planks = test.CreateFighter(0, 0), {}
    for i = 1, 2 do planks[i] = CreateObjectFromTemplate("game/artist/level_editor/objects/PLANK", 0, ground + 0.4 * i) end
    wait(3)
    test.True(fighter.Torso.position.y < ground + 3, "height of the torso: " .. fighter.Torso.position.y - ground)
    for _, plank in ipairs(planks) do Scene.Destroy(plank) end
    test.RemoveFighter(fighter)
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

test.RunCase("the visible lava is as large as the area that hurts", function()
    local lamp, camera = CreateObjectFromTemplate("props/lava_lamp", 0, ground + 8), engine.Camera.main
    local flow, top, lowestVisible = lamp:Find("flow"), lamp.position.y - 0.5, -4
    lamp:Find("mouth/drops"):SetActive(false) -- these drops only warn of the lava, and don't hurt
    for _ = 1, 40 do
        wait(0.25)
        local picture = camera:Render(960, 540)
        --- Returns how much of the line between two points is covered by lava, in units.
        local function MeasureLava(from, to)
            local covered = 0
            for i = 0, 99 do
                local point = camera:WorldToViewportPoint(from + (to - from) * (i / 99))
                local color = picture:GetPixel(point.x * picture.width, point.y * picture.height)
                if color.r > 0.85 and color.b < 0.45 then covered = covered + 0.01 end
            end
            return covered * (to - from).magnitude
        end
        local center, length = flow.position, flow.activeSelf and flow.localScale.z or 0
        local upperEnd = math.min(center.y + length / 2, top)
        local lowerEnd = math.min(math.max(center.y - length / 2, lowestVisible), upperEnd)
        local visibleLength = MeasureLava(Vector3(0, lowestVisible, center.z), Vector3(0, top, center.z))
        test.Near(visibleLength, upperEnd - lowerEnd, 0.7, "length of the visible lava")
        if upperEnd - lowerEnd > 4 then
            local middle = Vector3(0, (upperEnd + lowerEnd) / 2, center.z)
            local visibleWidth = MeasureLava(middle - Vector3(0, 0, 2), middle + Vector3(0, 0, 2))
            test.Near(visibleWidth, 0.9, 0.25, "width of the visible lava")
        end
    end
    Scene.Destroy(lamp)
end)

test.RunCase("if an object can't be drawn, the error is logged, and the game continues", function()
    engine.Log.ExpectError "in Paint of LavaStream"
    local lamp = CreateObjectFromTemplate("props/lava_lamp", 0, ground + 8)
    wait(6) -- until the lava begins to flow
    Scene.Destroy(lamp:Find "mouth")
    waitFrame()
    engine.Renderer.TakeScreenshot()
    Scene.Destroy(lamp)
end)

quit(test.GetExitCode())
