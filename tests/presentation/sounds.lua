-- What one does in a fight is heard.

local test = require "test"
local players, rounds = require "match/players", require "match/rounds"
local uiSounds, weapons = require "match/ui_sounds", require "match/weapons"
local Settings = engine.Settings

--- What has sounded since the last time, as "ears" writes it down.
local function Heard()
    local heard = Settings.GetString "heard"
    Settings.SetString("heard", "")
    return heard
end

local function ExpectAll(names)
    local heard = Heard()
    for sound in names:gmatch "%a+" do test.True(heard:find(sound, 1, true), ("no %s, only%s"):format(sound, heard)) end
end

test.Case("the countdown, and the last blow", function()
    test.WaitForFight()
    players.DeactivateBots() -- who might have the last word
    local three, go = ("interface" .. uiSounds.countdown .. " "):rep(3), "interface" .. uiSounds.go
    local heard = Heard()
    test.True(heard:find(three .. go, 1, true), "before the fight, only" .. heard)
    wait(1.2) -- nobody can be hurt at first
    for i = 2, 3 do players.all[i].fighter.HeaderHandler:TakeDamage(1000, nil, "Other", false) end
    while rounds.phase ~= "travel" do waitFrame() end
    ExpectAll "death ooh interface"
end)

test.Arena()

--- Two who stand face to face, the first with that weapon.
local function Meet(apart, weapon)
    local one, other = test.Fighter(0, apart / 2), test.Fighter(1, -apart / 2)
    wait(1)
    if weapon then one.fighting:PickUpWeapon(weapon) end
    for _ = 1, 110 do -- longer than any weapon needs before its first shot
        one:UserAimForLua(1, 0, true)
        other:UserAimForLua(-1, 0, true)
        waitFrame()
    end
    return one, other
end

for _, deed in ipairs {
    {"jump land", function(one) one:Jump() end},
    {"step", function(one)
        for _ = 1, 30 do
            one.PlayerActions.Movement.Value = engine.Vector2(-1, 0)
            one:Left()
            waitFrame()
        end
    end},
    {"swing punch", function(one) one:Attack() end},
    {"block", function(one) one:StartBlock() end},
    {"hurt", function(one, other) one.HeaderHandler:TakeDamage(40, other, "Other", false) end}, -- less is sometimes borne in silence
    {"death", function(one, other) one.HeaderHandler:TakeDamage(1000, other, "Other", false) end},
    {"pickup throw clonk", function(one)
        one.fighting:PickUpWeapon(weapons.FindNumber "pistol")
        wait(0.5)
        one:Throw()
    end},
} do
    test.Case(deed[1], function()
        local one, other = Meet(1.4)
        Heard()
        deed[2](one, other)
        wait(1)
        ExpectAll(deed[1])
    end)
end

test.Case("every shot and every swing", function()
    for _, weapon in ipairs(weapons.all) do
        local one, other = Meet(20, weapon.number)
        Heard()
        if not one.fighting.weapon.isEnergyBased then -- which hums
            for frame = 1, 30 do
                weapons.HandleAttackButton(one, {wasPressed = frame == 1, isHeld = frame < 25})
                waitFrame()
            end
            test.True(Heard() ~= "", weapon[1] .. " is silent")
        end
        test.Remove(one) test.Remove(other)
    end
end)

quit(test.Result())
