-- Tests the effect of each weapon: at which distances it hurts, how fast, and whether it also hurts the attacker.

local fighters = require "match/fighters"
local test = require "test"
local weapons = require "match/weapons"
test.CreateEmptyArena()

local function GetLostHealth(fighter) return 100 - fighter.HeaderHandler.health end

--- Creates an attacker with this weapon, and a victim at each of the given distances in front of the attacker. Returns
-- the attacker and the victims.
local function CreateAttackerAndVictims(weaponName, ...)
    for _, pickUp in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do engine.Scene.Destroy(pickUp.object) end
    waitFrame()
    local attacker, victims = test.CreateFighter(0, 5), {}
    for i, distance in ipairs {...} do victims[i] = test.CreateFighter(i, 5 - distance) end
    wait(0.5)
    attacker.fighting:PickUpWeapon(weapons.FindNumber(weaponName))
    for _ = 1, 110 do -- after 110 frames, every weapon is ready to shoot
        attacker:UserAimForLua(1, 0, true)
        waitFrame()
    end
    return attacker, unpack(victims)
end

--- Lets a fighter attack and aim for the given time. The attack button is released after half a second.
local function AimAndAttack(attacker, seconds)
    for frame = 1, seconds * 50 do
        attacker:UserAimForLua(1, 0, true)
        weapons.HandleAttackButton(attacker, {wasPressed = frame == 1, isHeld = frame < 25})
        waitFrame()
    end
end

local function RemoveFighters(...)
    for _, fighter in ipairs {...} do test.RemoveFighter(fighter) end
end

--- Returns a description of the damage to a fighter, for example "killed later".
--   immediateDamage  the damage immediately after the attack
--   totalDamage  the damage four seconds later
local function DescribeDamage(immediateDamage, totalDamage)
    if totalDamage < 1.5 then return "unhurt" end
    return (totalDamage >= 100 and "killed" or "hurt") .. (immediateDamage < 1.5 and " later" or "")
end

for _, row in ipairs {
    -- Each row contains:
    --   1: the name of the weapon
    --   2 to 4: the effect on a victim at a distance of 1.6, 6 and 13 units
    --   5: the effect on the attacker, if the victim is 1.6 units away
    --   6: whether the victim at 1.6 units is thrown back (nil: not tested)
    {"pistol", "hurt", "hurt", "hurt", "unhurt", false},
    {"shotgun", "hurt", "hurt", "hurt", "unhurt", true},
    {"sniper", "hurt", "hurt", "hurt", "unhurt", true},
    {"sword", "hurt", "unhurt", "unhurt", "unhurt", true},
    {"spear", "hurt", "unhurt", "unhurt", "unhurt", true},
    {"grenade", "hurt later", "hurt later", "hurt later", "hurt later"},
    {"rocket_launcher", "hurt", "hurt", "hurt", "hurt", true},
    {"laser", "hurt later", "hurt later", "hurt later", "unhurt", false},
    {"ice_gun", "hurt", "hurt", "hurt", "unhurt", false},
    {"glue_gun", "hurt", "hurt", "unhurt", "unhurt", false},
    {"flame_thrower", "hurt", "unhurt", "unhurt", "unhurt", false},
    {"black_hole_gun", "killed", "killed", "killed later", "killed"},
    {"bow", "hurt", "hurt", "hurt", "unhurt", true},
    {"blink_dagger", "hurt", "unhurt", "unhurt", "unhurt", false},
    {"firework", "hurt", "hurt", "hurt", "unhurt", true},
    -- The bomb hits all fighters in its half of the arena.
    {"bomb", "killed later", "unhurt", "killed later", "killed later"},
    {"heat_ray", "hurt", "hurt", "hurt", "unhurt", false},
    {"snowball", "hurt", "hurt", "unhurt", "unhurt", false},
} do
    local weaponName = row[1]
    test.RunCase(weaponName .. " has the right range and effect", function()
        for i, distance in ipairs {1.6, 6, 13} do
            local attacker, victim = CreateAttackerAndVictims(weaponName, distance)
            local startZ = victim.Torso.position.z
            AimAndAttack(attacker, 0.8)
            local immediateVictimDamage, immediateAttackerDamage = GetLostHealth(victim), GetLostHealth(attacker)
            local thrownBack = startZ - victim.Torso.position.z
            for _ = 1, 210 do
                waitFrame()
                thrownBack = math.max(thrownBack, startZ - victim.Torso.position.z)
            end
            test.Equal(DescribeDamage(immediateVictimDamage, GetLostHealth(victim)), row[i + 1],
                "effect on a fighter " .. distance .. " units away")
            if i == 1 then
                test.Equal(DescribeDamage(immediateAttackerDamage, GetLostHealth(attacker)), row[5], "effect on the attacker")
                if row[6] ~= nil then
                    test.Equal(thrownBack > 1.1, row[6], ("thrown back (by %g units)"):format(thrownBack))
                end
            end
            RemoveFighters(attacker, victim)
        end
        local attacker, victim = CreateAttackerAndVictims(weaponName, 3.5)
        local startZ = victim.Torso.position.z
        attacker:Throw()
        wait(1)
        test.True(GetLostHealth(victim) > 20 and startZ - victim.Torso.position.z > 1,
            "the thrown weapon hurts the fighter and knocks them back")
        RemoveFighters(attacker, victim)
    end)
end

--- Returns how far a fighter runs in one second after a hit by this weapon.
local function MeasureRunDistanceAfterHit(weaponName)
    local attacker, victim = CreateAttackerAndVictims(weaponName, 5)
    AimAndAttack(attacker, 0.8)
    local startZ = victim.Torso.position.z
    for _ = 1, 50 do
        victim.PlayerActions.Movement.Value = engine.Vector2(1, 0)
        victim:Right()
        waitFrame()
    end
    local distance = startZ - victim.Torso.position.z
    RemoveFighters(attacker, victim)
    return distance
end

test.RunCase("ice, snow and glue slow down the fighter who is hit", function()
    local usualDistance = MeasureRunDistanceAfterHit "pistol"
    for _, weaponName in ipairs {"ice_gun", "snowball", "glue_gun"} do
        local distance = MeasureRunDistanceAfterHit(weaponName)
        test.True(distance < 0.87 * usualDistance,
            ("a fighter runs less than 87 %% as far after a hit by %s, got %g instead of %g units"):format(weaponName, distance, usualDistance))
    end
end)

test.RunCase("a fighter who is hit by glue in the air falls to the ground", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    local startHeight = fighter.Torso.position.y
    fighters.PlaceOnGround(fighter, engine.Vector3(0, 0, 0)) -- 3.5 units above the ground
    wait(0.2)
    engine.Scene.CopyAt(engine.Assets.Load("weapons/base/glue").root, fighter.Torso.position)
    wait(1.5)
    test.Near(fighter.Torso.position.y, startHeight, 0.3, "height of the fighter")
end)

test.RunCase("an arrow that sticks in a fighter causes damage repeatedly", function()
    local attacker, victim = CreateAttackerAndVictims("bow", 6)
    AimAndAttack(attacker, 1)
    local immediateDamage = GetLostHealth(victim)
    wait(2.5)
    test.True(immediateDamage > 0 and GetLostHealth(victim) > immediateDamage,
        ("the damage increases after the hit, got %g and then %g"):format(immediateDamage, GetLostHealth(victim)))
end)

test.RunCase("lasers and flames hit a second fighter behind the first one, but bullets don't", function()
    for weaponName, passesThrough in pairs {laser = true, flame_thrower = true, sniper = false} do
        local attacker, first, second = CreateAttackerAndVictims(weaponName, 1.3, 2.4)
        AimAndAttack(attacker, 1.6)
        test.Equal(GetLostHealth(second) > 0, passesThrough, weaponName .. " hits the second fighter")
        RemoveFighters(attacker, first, second)
    end
end)

quit(test.GetExitCode())
