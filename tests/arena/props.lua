-- Tests what happens to a fighter who jumps on a prop, and to a prop beside an explosion.

local test = require "test"
local Scene, Vector3 = engine.Scene, engine.Vector3
local ground = test.CreateEmptyArena().ground
local prop -- the prop that is being tested

local function ReplaceTestedProp(propName)
    if not engine.Object.IsNull(prop) then Scene.Destroy(prop) end
    waitFrame()
    prop = Scene.CopyAt(engine.Assets.Load("props/" .. propName).root, Vector3(0, ground + 0.5, 0))
    wait(0.3)
end

--- Drops a fighter on the prop, and returns what happens to the fighter.
local function DropFighterOnProp()
    local fighter = test.CreateFighter(0, 12)
    wait(0.5)
    fighter.object.position = Vector3(0, ground + 1.8, 0.1)
    local maxHeight, maxDistance = 0, 0
    for frame = 1, 300 do
        waitFrame()
        local position = fighter.Torso.position
        if frame > 30 then maxHeight = math.max(maxHeight, position.y - ground) end
        maxDistance = math.max(maxDistance, math.abs(position.z))
    end
    if fighter.HeaderHandler.health < 100 then return "is hurt" end
    if maxHeight > 2.8 then return "flies up" end
    if maxDistance > 2 then return "is carried away" end
    return fighter.Torso.position.y - ground < 1.4 and "sinks" or "stands"
end

--- Creates an explosion beside the prop, and returns what happens to the prop.
local function CreateExplosionBesideProp()
    local start = prop.position
    Scene.CopyAt(engine.Assets.Load("weapons/base/blast").root, Vector3(0, ground + 0.6, 1.1))
    wait(1)
    if engine.Object.IsNull(prop) then return "breaks" end
    return (prop.position - start).magnitude > 3 and "flies away" or "stays"
end

for _, row in ipairs {
    -- Each row contains the name of a prop, what happens to a fighter who jumps on the prop (nil: not tested), and what
    -- happens to the prop beside an explosion.
    {"crate", "stands", "breaks"},
    {"glass_case", "stands", "breaks"},
    {"salmon_nigiri", "stands", "breaks"},
    {"ice_block", "stands", "stays"},
    {"ghost_platform", "sinks", "stays"},
    {"pillar", "sinks", "stays"},
    {"loose_shelf", "sinks", "stays"},
    {"belt", "is carried away", "stays"},
    {"mushroom", "flies up", "stays"},
    {"updraft", "flies up", "stays"},
    {"saw", "is hurt", "stays"},
    {"lava_pool", "is hurt", "stays"},
    {"crocodile", "is hurt", "stays"},
    {"prickly_pear", "is hurt", "flies away"},
    {"melon", nil, "flies away"},
    {"pumpkin", nil, "flies away"},
    {"office_chair", nil, "flies away"},
    {"maki", nil, "breaks"},
} do
    local propName, fighterResult, propResult = row[1], row[2], row[3]
    test.RunCase(propName .. " reacts to fighters and explosions", function()
        ReplaceTestedProp(propName)
        if fighterResult then test.Equal(DropFighterOnProp(), fighterResult, "a fighter on the prop") end
        ReplaceTestedProp(propName)
        test.Equal(CreateExplosionBesideProp(), propResult, "the prop beside an explosion")
    end)
end

quit(test.GetExitCode())
