-- In each phase of a match, a player goes home, players join and leave, or a script fails. The match has to continue.

local test = require "test"
local hud = require "match/hud"
local players = require "match/players"
local rounds = require "match/rounds"
local Time, GameManager = engine.Time, game.GameManager
local rules = CSharpCallLuaManager
rules.winsNeeded = 1000

--- Waits until `condition` returns true. Fails after 30 seconds. `description` is used in the error message.
local function WaitForCondition(description, condition)
    local deadline = Time.unscaledTime + 30
    while not condition() do
        if Time.unscaledTime > deadline then
            error(("waited 30 seconds for %s; the phase is %s"):format(description, rounds.phase), 2)
        end
        waitFrame()
    end
end

--- Kills all fighters except the first one.
local function KillAllOpponents()
    for i = 2, #players.all do
        if players.all[i].fighter then players.all[i].fighter.HeaderHandler:Die(0) end
    end
end

--- The phases of a match. `waitForPhase` returns when the phase has begun.
local phases = {
    {name = "the countdown", waitForPhase = function()
        test.WaitForFight()
        KillAllOpponents()
        WaitForCondition("the new map", function() return rounds.phase == "travel" and Time.timeScale == 1 end)
        WaitForCondition("the countdown", function() return Time.timeScale == 0 end)
    end},
    {name = "the fight", waitForPhase = function()
        test.WaitForFight()
        wait(0.5)
    end},
    {name = "the change of maps", waitForPhase = function()
        test.WaitForFight()
        KillAllOpponents()
        WaitForCondition("the change of maps", function() return rounds.phase == "travel" end)
        waitReal(0.3)
    end},
    {name = "the podium", waitForPhase = function()
        test.WaitForFight()
        rules.winsNeeded = 1
        KillAllOpponents()
        WaitForCondition("the podium", function() return rounds.phase == "podium" end)
        rules.winsNeeded = 1000
        waitReal(4)
    end},
}

--- Returns to the home scene, as a player does with the pause menu.
local function ReturnHome()
    GameManager.Instance:RestartGame()
    WaitForCondition("the home scene", function() return rounds.phase == "home" and players.all[1].fighter end)
end

--- Checks that the next fight begins normally, with all fighters alive.
local function CheckThatMatchContinues()
    if rounds.phase == "podium" then
        ReturnHome()
    elseif rounds.phase == "fight" then
        KillAllOpponents()
        WaitForCondition("the end of the fight", function() return rounds.phase ~= "fight" end)
    end
    pcall(test.WaitForFight) -- the first attempt to start a match may fail, because a script fails on purpose
    test.WaitForFight()
    test.Equal(Time.timeScale, 1, "speed of the game")
    for i, player in ipairs(players.all) do
        test.True(player.fighter and not player.fighter.info.isDead, "the fighter of player " .. i .. " is alive")
    end
    test.Equal(#engine.Scene.FindAll(game.Controller), #players.all, "number of fighters")
end

for _, phase in ipairs(phases) do
    test.RunCase("players can return to the home scene during " .. phase.name, function()
        phase.waitForPhase()
        ReturnHome()
        test.Equal(Time.timeScale, 1, "speed of the game")
        CheckThatMatchContinues()
    end)

    test.RunCase("players can join and leave during " .. phase.name, function()
        phase.waitForPhase()
        local gamepads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
        waitFrame() waitFrame()
        for _, button in ipairs {"Menu", "View", "Menu"} do
            for _, gamepad in ipairs(gamepads) do test.PressButton(button, gamepad) end
        end
        CheckThatMatchContinues()
        for _, gamepad in ipairs(gamepads) do
            gamepad:Push("View", 1)
            waitFrame() waitFrame()
        end
        test.Equal(players.all[2].actions, nil, "input of player 2 after leaving")
    end)
    collectgarbage() collectgarbage() -- unplugs the gamepads

    engine.Log.ExpectError "on purpose"
    for _, entry in ipairs {
        {hud, "ShowBanner"}, {rules, "GetRandomLevel"}, {rules, "ChangeFightScene"}, {rules, "GetCharHP"},
    } do
        local module, name = entry[1], entry[2]
        test.RunCase("the match continues after an error in " .. name .. " during " .. phase.name, function()
            phase.waitForPhase()
            local originalFunction = module[name]
            module[name] = function() -- raises an error at the next call only
                module[name] = originalFunction
                error("on purpose")
            end
            CheckThatMatchContinues()
            module[name] = originalFunction
            test.WaitForFight()
        end)
    end
end

test.RunCase("the match continues after a mod has destroyed all opponents", function()
    test.WaitForFight()
    for i = 2, #players.all do engine.Scene.Destroy(players.all[i].fighter.object) end
    WaitForCondition("the end of the fight", function() return rounds.phase ~= "fight" end)
    CheckThatMatchContinues()
end)

test.RunCase("the map changes only once if all opponents die just before the change", function()
    test.WaitForFight()
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    KillAllOpponents()
    WaitForCondition("the end of the fight", function() return rounds.phase ~= "fight" end)
    CheckThatMatchContinues()
end)

test.RunCase("kills are counted separately on each map", function()
    local killCount
    _G.CollectionDataMgr = {ControllerTake = function() end, ControllerPut = function(_, key, value)
        if key == "RoundKills" then killCount = killCount or value end
    end}
    for _ = 1, 2 do
        test.WaitForFight()
        killCount = nil
        players.all[1].fighter:OnKilledEnemy(players.all[2].fighter)
        test.Equal(killCount, 1, "number of kills after the first one")
        KillAllOpponents()
        WaitForCondition("the end of the fight", function() return rounds.phase ~= "fight" end)
    end
    _G.CollectionDataMgr = nil
end)

quit(test.GetExitCode())
