-- Checks that achievements are unlocked during fights, and that the player is told about them.

local test = require "test"
local players, weapons = require "match/players", require "match/weapons"
local GameManager, rules = game.GameManager, CSharpCallLuaManager

local told, tell = {}, CSCallback.OnAchievementUnlocked
function CSCallback.OnAchievementUnlocked(name, about)
    told[name] = true
    tell(name, about)
end

--- The last blow, by that weapon or for that cause.
local function Finish(by, whom, weapon, cause, bodyPart)
    rules:RecordAttack(weapon, cause, false, bodyPart or "")
    players.all[whom].fighter.HeaderHandler:TakeDamage(1000, players.all[by].fighter, game.DamageType.Other, false)
end

local function NextFight()
    while GameManager.inFight do waitFrame() end
    test.WaitForFight()
    wait(1.2) -- nobody can be hurt at first
end

local function GoHome()
    require("match/rounds").ReturnHome()
    while require("match/rounds").phase ~= "home" do waitFrame() end
end

for _, case in ipairs {
    {"the computer's fighter has none", by = 2, whom = 3, weapon = -1, cause = "blackHole", none = "Event Horizon"},
    {"a black hole", weapon = -2, cause = "blackHole", honour = "Event Horizon"},
    {"a shot at the head", weapon = "pistol", bodyPart = "head", honour = "Headshot"},
    {"a thrown weapon, which was no shot", weapon = "laser", cause = "throwWeapon", honour = "Bounce", none = "Bright Idea"},
    {"light", weapon = "laser", cause = "laserRay", honour = "Bright Idea"},
} do
    test.Case(case[1], function()
        test.WaitForFight()
        wait(1.2)
        told = {}
        local weapon = weapons.FindNumber(case.weapon) or case.weapon
        Finish(case.by or 1, case.whom or 2, weapon, case.cause or "none", case.bodyPart)
        if case.honour then test.True(told[case.honour], "achievement " .. case.honour) end
        if case.none then test.True(not told[case.none], "nobody achieves " .. case.none) end
        GoHome()
    end)
end

test.Case("kills and weapons in the home scene don't count for the match", function()
    wait(1)
    local stats = players.all[1].fighter:GetComponent(game.CharacterStats)
    Finish(1, 2, -1, "none")
    stats.weaponsPickedUp = 1
    test.Equal(stats.kills, 1, "knocked out at home")
    NextFight()
    test.Equal(stats.kills + stats.weaponsPickedUp, 0, "knocked out and picked up, as the match begins")
    GoHome()
end)

test.Case("achievements for killing all others in a round", function()
    NextFight()
    told = {}
    Finish(1, 2, -1, "none")
    Finish(1, 3, -1, "none")
    while GameManager.inFight do waitFrame() end
    for _, honour in ipairs {"Double Kill", "Ace", "Royal Ace", "Walkover"} do test.True(told[honour], "achievement " .. honour) end
    local award = engine.Scene.Find("Hud"):Find("award(Clone)")
    test.True(award and award:Find("title"):GetComponent(engine.Text).text ~= "", "it is shown")
end)

quit(test.Result())
