-- What the things that arenas are made of do to who comes down on them, and what a blast beside them does.

local test = require "test"
local Scene, Vector3 = engine.Scene, engine.Vector3
local ground = test.Arena().ground
local thing -- that is tried

local function Put(name)
    if not engine.Object.IsNull(thing) then Scene.Destroy(thing) end
    waitFrame()
    thing = Scene.CopyAt(engine.Assets.Load("props/" .. name).root, Vector3(0, ground + 0.5, 0))
    wait(0.3)
end

local function Tread()
    local one = test.Fighter(0, 12)
    wait(0.5)
    one.object.position = Vector3(0, ground + 1.8, 0.1)
    local top, aside = 0, 0
    for frame = 1, 300 do
        waitFrame()
        local at = one.Torso.position
        if frame > 30 then top = math.max(top, at.y - ground) end
        aside = math.max(aside, math.abs(at.z))
    end
    local height = one.Torso.position.y - ground
    return one.HeaderHandler.health < 100 and "is hurt" or top > 2.8 and "flies up" or aside > 2 and "is carried off" or
        height < 1.4 and "sinks" or "stands"
end

local function Blast()
    local from = thing.position
    Scene.CopyAt(engine.Assets.Load("weapons/base/blast").root, Vector3(0, ground + 0.6, 1.1))
    wait(1)
    return engine.Object.IsNull(thing) and "breaks" or (thing.position - from).magnitude > 3 and "flies off" or "stays"
end

for _, line in ipairs {
    {"crate", "stands", "breaks"},
    {"glass_case", "stands", "breaks"},
    {"salmon_nigiri", "stands", "breaks"},
    {"ice_block", "stands", "stays"},
    {"ghost_platform", "sinks", "stays"},
    {"pillar", "sinks", "stays"},
    {"loose_shelf", "sinks", "stays"},
    {"belt", "is carried off", "stays"},
    {"mushroom", "flies up", "stays"},
    {"draught", "flies up", "stays"},
    {"saw", "is hurt", "stays"},
    {"lava_pool", "is hurt", "stays"},
    {"crocodile", "is hurt", "stays"},
    {"prickly_pear", "is hurt", "flies off"},
    {"melon", nil, "flies off"},
    {"pumpkin", nil, "flies off"},
    {"office_chair", nil, "flies off"},
    {"maki", nil, "breaks"},
} do
    test.Case(line[1], function()
        Put(line[1])
        if line[2] then test.Equal(Tread(), line[2], "who comes down on it") end
        Put(line[1])
        test.Equal(Blast(), line[3], "beside a blast it")
    end)
end

quit(test.Result())
