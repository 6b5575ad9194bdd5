-- In each phase of a match, a player goes home, players join and leave, or a script fails. The match has to continue.

local test = require "test"
local hud = require "match/hud"
local players = require "match/players"
local rounds = require "match/rounds"
local Time, GameManager = engine.Time, game.GameManager
local answers = CSharpCallLuaManager
answers.winsNeeded = 1000

local function WaitFor(what, condition)
    local ends = Time.unscaledTime + 30
    while not condition() do
        if Time.unscaledTime > ends then error("in vain: " .. what .. ", still " .. rounds.phase, 2) end
        waitFrame()
    end
end

local function Manager() return GameManager.Instance end

--- The last blow of a round.
local function EndRound()
    for i = 2, #players.all do
        if players.all[i].fighter then players.all[i].fighter.HeaderHandler:Die(0) end
    end
end

local phases = {
    {name = "the countdown", reach = function()
        test.WaitForFight()
        EndRound()
        WaitFor("countdown", function() return rounds.phase == "travel" and Time.timeScale == 1 end)
        WaitFor("countdown", function() return Time.timeScale == 0 end)
    end},
    {name = "the fight", reach = function()
        test.WaitForFight()
        wait(0.5)
    end},
    {name = "the change of maps", reach = function()
        test.WaitForFight()
        EndRound()
        WaitFor("change", function() return rounds.phase == "travel" end)
        waitReal(0.3)
    end},
    {name = "the podium", reach = function()
        test.WaitForFight()
        answers.winsNeeded = 1
        EndRound()
        WaitFor("podium", function() return rounds.phase == "podium" end)
        answers.winsNeeded = 1000
        waitReal(4)
    end},
}

--- Whatever happened, the next fight comes, with everybody alive.
local function GoesOn()
    if rounds.phase == "podium" then
        Manager():RestartGame()
        WaitFor("home", function() return rounds.phase == "home" and players.all[1].fighter end)
    elseif rounds.phase == "fight" then
        EndRound()
        WaitFor("end", function() return rounds.phase ~= "fight" end)
    end
    pcall(test.WaitForFight) -- the door may fail once
    test.WaitForFight()
    test.Equal(Time.timeScale, 1, "speed")
    for i, player in ipairs(players.all) do
        test.True(player.fighter and not player.fighter.info.isDead, "fighter " .. i)
    end
    test.Equal(#engine.Scene.FindAll(game.Controller), #players.all, "fighters")
end

for _, phase in ipairs(phases) do
    test.Case("going home during " .. phase.name, function()
        phase.reach()
        Manager():RestartGame()
        WaitFor("home", function() return rounds.phase == "home" and players.all[1].fighter end)
        test.Equal(Time.timeScale, 1, "speed")
        GoesOn()
    end)

    test.Case("joining and leaving during " .. phase.name, function()
        phase.reach()
        local pads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
        waitFrame() waitFrame()
        for _, button in ipairs {"Menu", "View", "Menu"} do
            for _, pad in ipairs(pads) do
                pad:Push(button, 1)
                waitFrame() waitFrame()
                pad:Push(button, 0)
                waitFrame() waitFrame()
            end
        end
        GoesOn()
        for _, pad in ipairs(pads) do
            pad:Push("View", 1)
            waitFrame() waitFrame()
        end
        test.Equal(players.all[2].actions, nil, "player 2 left")
    end)
    collectgarbage() collectgarbage()

    --- Fails once, wherever it is called next.
    engine.Log.Expect "on purpose"
    for _, broken in ipairs {{hud, "ShowBanner"}, {answers, "GetRandomLevel"}, {answers, "ChangeFightScene"}, {answers, "GetCharHP"}} do
        local owner, name = broken[1], broken[2]
        test.Case("an error of " .. name .. " during " .. phase.name, function()
            phase.reach()
            local works = owner[name]
            owner[name] = function()
                owner[name] = works
                error("on purpose")
            end
            GoesOn()
            owner[name] = works
            test.WaitForFight()
        end)
    end
end

test.Case("kills are counted separately on each map", function()
    local kills
    _G.CollectionDataMgr = {ControllerTake = function() end, ControllerPut = function(_, key, value)
        if key == "RoundKills" then kills = kills or value end
    end}
    for _ = 1, 2 do
        test.WaitForFight()
        kills = nil
        players.all[1].fighter:OnKilledEnemy(players.all[2].fighter)
        test.Equal(kills, 1, "the first")
        EndRound()
        WaitFor("end", function() return rounds.phase ~= "fight" end)
    end
    _G.CollectionDataMgr = nil
end)

quit(test.Result())
