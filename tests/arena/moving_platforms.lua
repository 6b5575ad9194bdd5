-- Tests that moving platforms carry along the fighters and objects that stand on them.

local test = require "test"
test.CreateEmptyArena()

local function CreatePlatform(z, width)
    local object = engine.Scene.New("platform")
    object.position = engine.Vector3(0, -1.5, z)
    object:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.4, width or 5)
    return game.Mover.GetOrAdd(object)
end

local function CreateCrate(z)
    local object = engine.Scene.New("crate")
    object.position = engine.Vector3(0, -1, z)
    object:AddComponent(engine.BoxCollider).size = engine.Vector3(1, 0.6, 0.6)
    local body = object:AddComponent(engine.Rigidbody)
    body.mass, body.drag = 20, 1
    return body.object
end

--- Creates a platform with a fighter and a crate on it, and waits until they are at rest. Returns the platform, the
-- fighter and the crate.
local function CreatePlatformWithFighterAndCrate()
    local platform, crate = CreatePlatform(0), CreateCrate(1.5)
    local fighter = test.CreateFighter(0, -1)
    fighter.object.position = engine.Vector3(0, -1.3, -1)
    wait(1.5)
    return platform, fighter, crate
end

local function DestroyPlatformAndCrate(platform, crate)
    engine.Scene.Destroy(platform.object)
    engine.Scene.Destroy(crate)
end

for _, movement in ipairs {
    {name = "sideways", step = engine.Vector3(0, 0, 0.06)},
    {name = "up", step = engine.Vector3(0, 0.04, 0)},
    {name = "down", step = engine.Vector3(0, -0.015, 0)},
} do
    test.RunCase("a platform that moves " .. movement.name .. " carries a fighter and a crate", function()
        local platform, fighter, crate = CreatePlatformWithFighterAndCrate()
        local fighterStart, crateStart, platformStart = fighter.Torso.position, crate.position, platform.position
        for _ = 1, 100 do
            platform:Move(movement.step)
            waitFrame()
        end
        waitFrame()
        local moved = platform.object.position - platformStart
        test.Near((moved - movement.step * 100).magnitude, 0, 0.01, "distance of the platform from its target")
        wait(0.5)
        test.Near((fighter.Torso.position - fighterStart - moved).magnitude, 0, 0.25, "distance that the fighter slipped")
        test.Near((crate.position - crateStart - moved).magnitude, 0, 0.1, "distance that the crate slipped")
        DestroyPlatformAndCrate(platform, crate)
    end)
end

test.RunCase("a platform carries a weapon that hovers above it", function()
    local platform = CreatePlatform(0)
    test.CreateFighter(0, 20) -- loads the weapons
    local pistol = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(0)
    local weapon = engine.Scene.CopyAt(pistol, engine.Vector3(0, 0, 0))
    weapon:SetActive(true)
    wait(1)
    for _ = 1, 200 do
        platform:Move(engine.Vector3(0, 0, 0.06))
        waitFrame()
    end
    test.Near(weapon.position.z, platform.object.position.z, 0.2, "horizontal position of the weapon")
    engine.Scene.Destroy(weapon)
    engine.Scene.Destroy(platform.object)
end)

test.RunCase("a platform that is teleported leaves the objects on it behind", function()
    local platform, _, crate = CreatePlatformWithFighterAndCrate()
    local start = crate.position
    platform:Move(engine.Vector3(0, 0, 30))
    wait(0.1)
    test.Near(crate.position.z, start.z, 0.1, "z coordinate of the crate")
    DestroyPlatformAndCrate(platform, crate)
end)

test.RunCase("a turning wheel moves the crate on top of it", function()
    local platform, crate = CreatePlatform(0, 1), CreateCrate(0)
    platform.object:AddComponent(engine.CircleCollider).radius = 1
    crate.position = engine.Vector3(0, -0.1, 0)
    wait(0.5)
    for _ = 1, 25 do
        platform:Turn(engine.Vector3(1.5, 0, 0))
        waitFrame()
    end
    test.True(crate.position.z > 0.2, "the crate is at z > 0.2, got " .. crate.position.z)
    DestroyPlatformAndCrate(platform, crate)
end)

test.RunCase("a script or an animation can move an object that rotates", function()
    local platform = CreatePlatform(0)
    for _ = 1, 30 do
        platform:Turn(engine.Vector3(1, 0, 0))
        platform.object.position = platform.object.position + engine.Vector3(0, 0, 0.05)
        waitFrame()
    end
    test.Near(platform.object.position.z, 1.5, 0.01, "horizontal position")
    engine.Scene.Destroy(platform.object)
end)

--- Puts a glass case on a platform, and checks that the case stays in its place on the platform. `moveOneStep` is called
-- in each frame, and moves the platform.
local function CheckGlassCaseStaysOnPlatform(platform, moveOneStep)
    local start = engine.Vector3(0, 1, 1)
    local case = engine.Scene.Copy(engine.Assets.Load("props/glass_case").root, platform.object)
    case.localPosition = start
    for _ = 1, 30 do
        moveOneStep()
        waitFrame()
    end
    waitFrame()
    test.Near((case.localPosition - start).magnitude, 0, 0.01, "distance that the glass case slipped")
end

test.RunCase("a platform moves the bodies of its child objects", function()
    local platform = CreatePlatform(0)
    CheckGlassCaseStaysOnPlatform(platform, function()
        platform:Move(engine.Vector3(0, 0, 0.05))
        platform:Turn(engine.Vector3(1, 0, 0))
    end)
    engine.Scene.Destroy(platform.object)
end)

test.RunCase("a glass case on a lift stays there if the lift is a child of a moving platform", function()
    local lift, platform = CreatePlatform(0), CreatePlatform(0)
    lift.object.parent = platform.object
    CheckGlassCaseStaysOnPlatform(lift, function()
        platform:Move(engine.Vector3(0, 0, 0.05))
        lift:Move(engine.Vector3(0, 0.05, 0))
    end)
    engine.Scene.Destroy(platform.object)
end)

test.RunCase("a ghost platform becomes solid again when no fighter is inside", function()
    local fighter = test.CreateFighter(0, 8)
    local position = engine.Vector3(0, -2.4, 0)
    local platform = engine.Scene.CopyAt(engine.Assets.Load("props/ghost_platform").root, position)
    local function IsPlatformSolid()
        return engine.Physics.Raycast(position + engine.Vector3(0, 1, 1.2), engine.Vector3(0, -1, 0), 1.2)
    end
    local function IsPlatformTransparent() return platform:GetComponent(engine.MeshRenderer).sharedMaterial end
    test.True(IsPlatformSolid(), "the platform is solid at first")
    wait(7)
    test.True(not IsPlatformSolid(), "the platform has disappeared")
    test.True(IsPlatformTransparent(), "the platform is transparent")
    fighter.object.position = engine.Vector3(0, -3.4, 0)
    wait(4)
    test.Near(fighter.info.headTransform.position.y, -3.5 + 1.65, 0.1, "height of the head of the fighter inside the platform")
    fighter.object.position = engine.Vector3(0, -3.4, 8)
    wait(0.1)
    test.True(IsPlatformSolid(), "the platform is solid again")
    test.True(not IsPlatformTransparent(), "the platform is opaque again")
    engine.Scene.Destroy(platform)
end)

test.RunCase("a vanishing block that reappears around a fighter becomes solid when the fighter has left it", function()
    local block = engine.Scene.CopyAt(engine.Assets.Load("game/artist/level_editor/objects/BLINK").root, engine.Vector3(0, -2.5, 0))
    local behaviours, collider = block:GetComponent(game.LevelEditor.EditObjectManager), block:GetComponent(engine.Collider)
    behaviours:SetInfo({hideClampTime = 1})
    behaviours:Play()
    wait(1.2)
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    test.True(block:GetComponent(engine.Visual).enabled, "the block is visible again")
    test.True(not collider.enabled, "the block isn't solid while the fighter is inside")
    fighter.object.position = engine.Vector3(0, -3.4, 8)
    wait(0.1)
    test.True(collider.enabled, "the block is solid after the fighter has left it")
    engine.Scene.Destroy(block)
end)

quit(test.GetExitCode())
