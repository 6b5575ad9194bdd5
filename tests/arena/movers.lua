-- What travels, rises or turns on a fixed way takes along who stands on it.

local test = require "test"
test.Arena()

local function Platform(z, width)
    local object = engine.Scene.New("platform")
    object.position = engine.Vector3(0, -1.5, z)
    object:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.4, width or 5)
    return game.Mover.Of(object)
end

local function Crate(z)
    local object = engine.Scene.New("crate")
    object.position = engine.Vector3(0, -1, z)
    object:AddComponent(engine.BoxCollider).size = engine.Vector3(1, 0.6, 0.6)
    local body = object:AddComponent(engine.Rigidbody)
    body.mass, body.drag = 20, 1
    return body.object
end

--- The platform with a fighter and a crate, both at rest.
local function Laden()
    local platform, crate = Platform(0), Crate(1.5)
    local one = test.Fighter(0, -1)
    one.object.position = engine.Vector3(0, -1.3, -1)
    wait(1.5)
    return platform, one, crate
end

local function Clear(platform, crate)
    engine.Scene.Destroy(platform.object)
    engine.Scene.Destroy(crate)
end

for _, way in ipairs {
    {name = "sideways", step = engine.Vector3(0, 0, 0.06)},
    {name = "upwards", step = engine.Vector3(0, 0.04, 0)},
    {name = "down", step = engine.Vector3(0, -0.015, 0)},
} do
    test.Case("who stands on a platform goes along " .. way.name, function()
        local platform, one, crate = Laden()
        local fighter, box, from = one.Torso.position, crate.position, platform.position
        for _ = 1, 100 do
            platform:Move(way.step)
            waitFrame()
        end
        waitFrame()
        local gone = platform.object.position - from
        test.Near((gone - way.step * 100).magnitude, 0, 0.01, "the platform's way")
        wait(0.5)
        test.Near((one.Torso.position - fighter - gone).magnitude, 0, 0.25, "the fighter's way")
        test.Near((crate.position - box - gone).magnitude, 0, 0.1, "the crate's way")
        Clear(platform, crate)
    end)
end

test.Case("a platform that is put elsewhere throws nobody", function()
    local platform, one, crate = Laden()
    local from = crate.position
    platform:Move(engine.Vector3(0, 0, 30))
    wait(0.1)
    test.Near(crate.position.z, from.z, 0.1, "the crate's place")
    Clear(platform, crate)
end)

test.Case("a turning wheel hands on what lies on it", function()
    local platform, crate = Platform(0, 1), Crate(0)
    platform.object:AddComponent(engine.CircleCollider).radius = 1
    crate.position = engine.Vector3(0, -0.1, 0)
    wait(0.5)
    for _ = 1, 25 do
        platform:Turn(engine.Vector3(1.5, 0, 0))
        waitFrame()
    end
    test.True(crate.position.z > 0.2, "moved to the left: " .. crate.position.z)
    Clear(platform, crate)
end)

test.Case("a ghostly platform comes back once nobody is inside", function()
    local one = test.Fighter(0, 8)
    local place = engine.Vector3(0, -2.4, 0)
    local ghost = engine.Scene.CopyAt(engine.Assets.Load("props/ghost_platform").root, place)
    local function IsSolid() return engine.Physics.Raycast(place + engine.Vector3(0, 1, 1.2), engine.Vector3(0, -1, 0), 1.2) end
    test.True(IsSolid(), "solid at first")
    wait(7)
    test.True(not IsSolid(), "gone")
    test.True(ghost:GetComponent(engine.MeshRenderer).sharedMaterial, "pale")
    one.object.position = engine.Vector3(0, -3.4, 0)
    wait(4)
    test.Near(one.info.headTransform.position.y, -3.5 + 1.65, 0.1, "the head of who stands inside")
    one.object.position = engine.Vector3(0, -3.4, 8)
    wait(0.1)
    test.True(IsSolid(), "back again")
    test.True(not ghost:GetComponent(engine.MeshRenderer).sharedMaterial, "still pale")
    engine.Scene.Destroy(ghost)
end)

quit(test.Result())
