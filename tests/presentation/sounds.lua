-- Tests that the actions in a fight and the buttons of the level editor play their sounds.

local test = require "test"
local players, rounds = require "match/players", require "match/rounds"
local uiSounds, weapons = require "match/ui_sounds", require "match/weapons"
local Settings = engine.Settings

--- Returns the names of all sounds since the last call. The patch "sound_log" writes them into the settings.
local function GetAndClearPlayedSounds()
    local sounds = Settings.GetString "playedSounds"
    Settings.SetString("playedSounds", "")
    return sounds
end

--- Fails if one of these sounds wasn't played. `expectedSounds` contains their names, separated by blanks.
local function CheckSoundsWerePlayed(expectedSounds)
    local sounds = GetAndClearPlayedSounds()
    for name in expectedSounds:gmatch "%a+" do
        test.True(sounds:find(name, 1, true), ("the sound %q, got only%s"):format(name, sounds))
    end
end

test.RunCase("the countdown and the end of a round play their sounds", function()
    test.WaitForFight()
    players.DeactivateBots() -- otherwise a bot could win the round
    local countdown = ("interface" .. uiSounds.countdown .. " "):rep(3) .. "interface" .. uiSounds.go
    local sounds = GetAndClearPlayedSounds()
    test.True(sounds:find(countdown, 1, true), ("the sounds %q before the fight, got only%s"):format(countdown, sounds))
    wait(1.2) -- new fighters can't be hurt for half a second
    for i = 2, 3 do players.all[i].fighter.HeaderHandler:TakeDamage(1000, nil, "Other", false) end
    while rounds.phase ~= "travel" do waitFrame() end
    CheckSoundsWerePlayed "death ooh interface"
end)

test.RunCase("the menu button of a gamepad plays a sound when it opens and when it closes the pause menu", function()
    local gamepad = engine.VirtualGamepad()
    waitFrame() -- a new gamepad can be used from the next frame on
    GetAndClearPlayedSounds()
    for _, sound in ipairs {uiSounds.click, uiSounds.back} do
        test.PressButton("Menu", gamepad)
        waitReal(0.5)
        local sounds = GetAndClearPlayedSounds()
        test.True(sounds:find("interface" .. sound, 1, true), ("the interface sound %d, got only%s"):format(sound, sounds))
    end
end)

test.CreateEmptyArena()

--- Creates two fighters who face each other. The first one gets the weapon.
local function CreateOpponents(distance, attackerWeaponId)
    local fighter, opponent = test.CreateFighter(0, distance / 2), test.CreateFighter(1, -distance / 2)
    wait(1)
    if attackerWeaponId then fighter.fighting:PickUpWeapon(attackerWeaponId) end
    for _ = 1, 110 do -- after 110 frames, every weapon is ready to shoot
        fighter:UserAimForLua(1, 0, true)
        opponent:UserAimForLua(-1, 0, true)
        waitFrame()
    end
    return fighter, opponent
end

for _, action in ipairs {
    {name = "a jump", sounds = "jump land", run = function(fighter) fighter:Jump() end},
    {name = "running", sounds = "step", run = function(fighter)
        for _ = 1, 30 do
            fighter.PlayerActions.Movement.Value = engine.Vector2(-1, 0)
            fighter:Left()
            waitFrame()
        end
    end},
    {name = "a punch", sounds = "swing punch", run = function(fighter) fighter:Attack() end},
    {name = "a block", sounds = "block", run = function(fighter) fighter:StartBlock() end},
    {name = "a painful hit", sounds = "hurt", run = function(fighter, opponent)
        fighter.HeaderHandler:TakeDamage(40, opponent, "Other", false) -- less damage doesn't always play a sound
    end},
    {name = "a death", sounds = "death", run = function(fighter, opponent)
        fighter.HeaderHandler:TakeDamage(1000, opponent, "Other", false)
    end},
    {name = "a fall of a remote fighter", sounds = "fall", run = function(fighter)
        fighter.NetworkPlayer:SyncClientFallOut(fighter.global_id, 0, 0, 0, 1, 0, 0, 0)
    end},
    {name = "picking up and throwing a weapon", sounds = "pickup throw clonk", run = function(fighter)
        fighter.fighting:PickUpWeapon(weapons.FindNumber "pistol")
        wait(0.5)
        fighter:Throw()
    end},
} do
    test.RunCase(action.name .. " plays: " .. action.sounds, function()
        local fighter, opponent = CreateOpponents(1.4)
        GetAndClearPlayedSounds()
        action.run(fighter, opponent)
        wait(1)
        CheckSoundsWerePlayed(action.sounds)
    end)
end

test.RunCase("every weapon plays a sound when it is used", function()
    for _, weapon in ipairs(weapons.all) do
        local fighter, opponent = CreateOpponents(20, weapon.number)
        GetAndClearPlayedSounds()
        if not fighter.fighting.weapon.isEnergyBased then -- these weapons play a continuous sound, which isn't logged
            for frame = 1, 30 do
                weapons.HandleAttackButton(fighter, {wasPressed = frame == 1, isHeld = frame < 25})
                waitFrame()
            end
            test.True(GetAndClearPlayedSounds() ~= "", weapon[1] .. " plays a sound")
        end
        test.RemoveFighter(fighter) test.RemoveFighter(opponent)
    end
end)

test.RunCase("the buttons of the level editor click", function()
    engine.Scene.Load "LevelEditor"
    wait(0.2)
    test.PressButton(engine.Key.DownArrow) -- selects a button
    GetAndClearPlayedSounds()
    test.PressButton(engine.Key.Return)
    CheckSoundsWerePlayed "interface"
end)

quit(test.GetExitCode())
