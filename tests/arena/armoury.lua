-- What makes each weapon another one than the rest: whom it reaches, how soon, and what becomes of them.

local test = require "test"
local weapons = require "match/weapons"
test.Arena()

local function Lost(one) return 100 - one.HeaderHandler.health end

--- Somebody who has that weapon and aims, and others so many units in front.
local function Meet(name, ...)
    for _, thing in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do engine.Scene.Destroy(thing.object) end
    waitFrame()
    local me, others = test.Fighter(0, 5), {}
    for i, apart in ipairs {...} do others[i] = test.Fighter(i, 5 - apart) end
    wait(0.5)
    me.fighting:PickUpWeapon(weapons.FindNumber(name))
    for _ = 1, 110 do -- longer than any weapon needs before its first shot
        me:UserAimForLua(1, 0, true)
        waitFrame()
    end
    return me, unpack(others)
end

--- Presses the trigger, and lets it go after half a second.
local function Use(me, seconds)
    for frame = 1, seconds * 50 do
        me:UserAimForLua(1, 0, true)
        weapons.HandleAttackButton(me, {wasPressed = frame == 1, isHeld = frame < 25})
        waitFrame()
    end
end

local function Clear(...)
    for _, one in ipairs {...} do test.Remove(one) end
end

local function Fate(soon, lost)
    if lost < 1.5 then return "well" end
    return (lost >= 100 and "dies" or "hurt") .. (soon < 1.5 and " later" or "")
end

for _, line in ipairs {
    -- who is close, further away and far away; who uses it on somebody close; and whether that one is thrown back
    {"pistol", "hurt", "hurt", "hurt", "well", false},
    {"shotgun", "hurt", "hurt", "hurt", "well", true},
    {"sniper", "hurt", "hurt", "hurt", "well", true},
    {"sword", "hurt", "well", "well", "well", true},
    {"spear", "hurt", "well", "well", "well", true},
    {"grenade", "hurt later", "hurt later", "hurt later", "hurt later"},
    {"rocket_launcher", "hurt", "hurt", "hurt", "hurt", true},
    {"laser", "hurt later", "hurt later", "hurt later", "well", false},
    {"ice_gun", "hurt", "hurt", "hurt", "well", false},
    {"glue_gun", "hurt", "hurt", "well", "well", false},
    {"flame_thrower", "hurt", "well", "well", "well", false},
    {"black_hole_gun", "dies", "dies", "dies later", "dies"},
    {"bow", "hurt", "hurt", "hurt", "well", true},
    {"blink_dagger", "hurt", "well", "well", "well", false},
    {"firework", "hurt", "hurt", "hurt", "well", true},
    {"bomb", "dies later", "well", "dies later", "dies later"}, -- all on its own side
    {"heat_ray", "hurt", "hurt", "hurt", "well", false},
    {"snowball", "hurt", "hurt", "well", "well", false},
} do
    test.Case(line[1], function()
        for i, apart in ipairs {1.6, 6, 13} do
            local me, other = Meet(line[1], apart)
            local from = other.Torso.position.z
            Use(me, 0.8)
            local soon, mine, back = Lost(other), Lost(me), from - other.Torso.position.z
            for _ = 1, 210 do
                waitFrame()
                back = math.max(back, from - other.Torso.position.z)
            end
            test.Equal(Fate(soon, Lost(other)), line[i + 1], "who is " .. apart .. " away")
            if i == 1 then
                test.Equal(Fate(mine, Lost(me)), line[5], "who uses it")
                if line[6] ~= nil then test.Equal(back > 1.1, line[6], "thrown back, by " .. back) end
            end
            Clear(me, other)
        end
        local me, other = Meet(line[1], 3.5)
        local from = other.Torso.position.z
        me:Throw()
        wait(1)
        test.True(Lost(other) > 20 and from - other.Torso.position.z > 1, "thrown, it knocks people over")
        Clear(me, other)
    end)
end

--- How far somebody runs in a second who was just hit by it.
local function WayAfter(name)
    local me, other = Meet(name, 5)
    Use(me, 0.8)
    local from = other.Torso.position.z
    for _ = 1, 50 do
        other.PlayerActions.Movement.Value = engine.Vector2(1, 0)
        other:Right()
        waitFrame()
    end
    local way = from - other.Torso.position.z
    Clear(me, other)
    return way
end

test.Case("ice, snow and glue hold people up", function()
    local usual = WayAfter "pistol"
    for _, name in ipairs {"ice_gun", "snowball", "glue_gun"} do
        local way = WayAfter(name)
        test.True(way < 0.87 * usual, ("%s: %g instead of %g"):format(name, way, usual))
    end
end)

test.Case("an arrow that sticks in somebody goes on hurting", function()
    local me, other = Meet("bow", 6)
    Use(me, 1)
    local soon = Lost(other)
    wait(2.5)
    test.True(soon > 0 and Lost(other) > soon, ("%g, then %g"):format(soon, Lost(other)))
end)

test.Case("light and fire go through people, bullets don't", function()
    for name, goesThrough in pairs {laser = true, flame_thrower = true, sniper = false} do
        local me, other, third = Meet(name, 1.3, 2.4)
        Use(me, 1.6)
        test.Equal(Lost(third) > 0, goesThrough, name)
        Clear(me, other, third)
    end
end)

quit(test.Result())
