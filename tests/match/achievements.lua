-- Checks that achievements are unlocked during fights, and that the player is told about them.

local test = require "test"
local players, weapons = require "match/players", require "match/weapons"
local GameManager, rules = game.GameManager, CSharpCallLuaManager

local shownAchievements = {} -- names of the achievements that the player was told about
local onAchievementUnlocked = CSCallback.OnAchievementUnlocked
function CSCallback.OnAchievementUnlocked(name, description)
    shownAchievements[name] = true
    onAchievementUnlocked(name, description)
end

--- Lets one player kill another. `weaponNumber` and `cause` are the values that the game would record for the hit.
local function KillPlayer(attackerNumber, targetNumber, weaponNumber, cause, bodyPart)
    rules:RecordAttack(weaponNumber, cause, false, bodyPart or "")
    local attacker, target = players.all[attackerNumber].fighter, players.all[targetNumber].fighter
    target.HeaderHandler:TakeDamage(1000, attacker, game.DamageType.Other, false)
end

local function WaitForNextFight()
    while GameManager.inFight do waitFrame() end
    test.WaitForFight()
    wait(1.2) -- new fighters can't be hurt for half a second
end

local function ReturnHome()
    require("match/rounds").ReturnHome()
    while require("match/rounds").phase ~= "home" do waitFrame() end
end

for _, case in ipairs {
    {"bots unlock no achievements", attacker = 2, target = 3, weapon = -1, cause = "blackHole", locked = "Event Horizon"},
    {"a kill with a black hole unlocks an achievement", weapon = -2, cause = "blackHole", unlocked = "Event Horizon"},
    {"a shot at the head unlocks an achievement", weapon = "pistol", bodyPart = "head", unlocked = "Headshot"},
    {"a kill with a thrown laser doesn't count as a shot", weapon = "laser", cause = "throwWeapon",
     unlocked = "Bounce", locked = "Bright Idea"},
    {"a kill with the laser unlocks an achievement", weapon = "laser", cause = "laserRay", unlocked = "Bright Idea"},
} do
    test.RunCase(case[1], function()
        test.WaitForFight()
        wait(1.2)
        shownAchievements = {}
        local weaponNumber = weapons.FindNumber(case.weapon) or case.weapon
        KillPlayer(case.attacker or 1, case.target or 2, weaponNumber, case.cause or "none", case.bodyPart)
        if case.unlocked then test.True(shownAchievements[case.unlocked], case.unlocked .. " is unlocked") end
        if case.locked then test.True(not shownAchievements[case.locked], case.locked .. " stays locked") end
        ReturnHome()
    end)
end

test.RunCase("kills and weapons in the home scene don't count for the match", function()
    wait(1)
    local stats = players.all[1].fighter:GetComponent(game.CharacterStats)
    KillPlayer(1, 2, -1, "none")
    stats.weaponsPickedUp = 1
    test.Equal(stats.kills, 1, "kills in the home scene")
    WaitForNextFight()
    test.Equal(stats.kills + stats.weaponsPickedUp, 0, "kills and weapons at the beginning of the match")
    ReturnHome()
end)

test.RunCase("killing all others in a round unlocks achievements, which are shown", function()
    WaitForNextFight()
    shownAchievements = {}
    KillPlayer(1, 2, -1, "none")
    KillPlayer(1, 3, -1, "none")
    while GameManager.inFight do waitFrame() end
    for _, name in ipairs {"Double Kill", "Ace", "Royal Ace", "Walkover"} do
        test.True(shownAchievements[name], name .. " is unlocked")
    end
    local panel = engine.Scene.Find("Hud"):Find("award(Clone)")
    test.True(panel and panel:Find("title"):GetComponent(engine.Text).text ~= "", "the screen shows an achievement")
end)

quit(test.GetExitCode())
