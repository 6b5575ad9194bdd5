-- The evening: home, round after round, and the podium. The program asks for each change of scene ("GameManager.h" tells
-- when); what happens in between stands here.

local bots = require "match/bots"
local choices = require "match/choices"
local clock = require "match/clock"
local closet = require "match/closet"
local deeds = require "match/deeds"
local devices = require "match/devices"
local fighters = require "match/fighters"
local home = require "match/home"
local hud = require "match/hud"
local knockout = require "match/knockout"
local live = require "framework/live"
local maps = require "match/maps"
local panels = require "match/panels"
local players = require "match/players"
local podium = require "match/podium"
local sounds = require "match/sounds"
local stall = require "match/stall"
local travel = require "match/travel"
local Scene, Time, GameManager, TimeHandler = engine.Scene, engine.Time, game.GameManager, game.TimeHandler

CSharpCallLuaManager = CSharpCallLuaManager or {}
local answers = CSharpCallLuaManager

local rounds = {
    phase = "none", -- "home", "travel", "fight", "won", "podium"
}
local winnerLines = {"%s wins!", "%s still stands!", "All hail %s!", "%s, somehow!", "Gravity likes %s!", "%s, on both feet!"}
local yourLines = {"You win!", "You did it!", "All hail you!", "You, somehow!", "Gravity likes you!", "You, on both feet!"}
local comforts = {"Up again in a moment", "It looked great from here", "Your knees send their regards", "Gravity says hello"}

local said = {} -- the last place in each list

--- Never the same twice in a row.
local function OneOf(list)
    local place = engine.Random.Whole(1, #list)
    if place >= (said[list] or #list) then place = place + 1 end
    said[list] = place
    return list[place]
end

-- --- From scene to scene

local function CountDown()
    local manager, music = GameManager.Instance, game.MusicHandler.Instance
    manager:SetFightCountDownCallback(function() music:PlayerUISoundEffect(sounds.go) end)
    waitFrame() -- what the others said meanwhile may end this step, which it can't in its first moment
    if players.isOnline then require("online/match").Arrive() else manager:StartCountDown(1, "FIGHT!") end
    for _ = 1, 3 do
        music:PlayerUISoundEffect(sounds.countdown)
        clock.Wait(0.3)
    end
    while not GameManager.inFight do waitFrame() end
end

local began -- the fight

local function Begin()
    travel.round, began = travel.round + 1, Time.time
    TimeHandler.managerTime, GameManager.inFight, answers.isPeaceful = 1, true, false
    bots.Adapt(players.Lead())
    deeds.Begin()
    stall.Watch()
    players.areFree = true
    players.WakeBots()
    rounds.phase = "fight"
    for _, platform in ipairs(Scene.FindAll(game.LevelEditor.EditObjectManager)) do platform:Play() end
end

local toNextMap = {travel.Leave, travel.Revive, travel.Bring, travel.Fly, travel.Settle, CountDown, Begin}
local changing, step

--- One after another. A step that fails is told in the log, and the next one begins.
local function InTurn(steps, ...)
    for _, work in ipairs(steps) do
        step = startRoutine(work, ...)
        wait(step)
    end
end

local function StopChanging()
    for _, routine in pairs {changing, step} do routine:Stop() end
end

--- Whoever still dresses comes along. Online nobody waits for who looks through the options; here the pause goes on.
local function CloseAllPanels()
    closet.Close()
    panels.CloseAll()
    local social = game.UmboUIManager.Instance
    if social then social:CloseOtherPanel {"NoticePanel", "GameNoticePanel"} end -- these ask something
    if players.isOnline then Scene.FindAll(game.PauseManager)[1]:LeavePause() end
end

--- The game stands still and wants the next map, or at the end of the match the podium.
function answers:ChangeFightScene(map, movePlayers, isEnd, battle, owner)
    if rounds.phase == "none" then return end -- the last word of a match that is being left
    if rounds.phase == "home" then CloseAllPanels() end
    rounds.phase = isEnd and "podium" or "travel"
    if players.isOnline and not isEnd then require("online/people").TakeIn() end
    StopChanging()
    changing = startRoutine(InTurn, isEnd and podium.steps or toNextMap, map)
end

-- --- The fight

--- Tells people that they are out, unless that ends the round. Only who plays is spared.
local function NoticeDeaths(living)
    local isSomebodyPlaying = false
    for _, player in ipairs(players.all) do
        local isPerson, isOut = players.IsPerson(player), player.fighter and player.fighter.info.isDead
        local isPlaying = isPerson and player.fighter and not isOut and fighters.IsPlayed(player.fighter, began)
        isSomebodyPlaying = isSomebodyPlaying or isPlaying
        if isPerson and isOut and not player.isOut and living > 1 then
            local words = player.isYou and "You're out!" or Language.Say("%s is out!", hud.NameOf(player))
            hud.Shout("<size=64>" .. words .. "</size>", 1.8, {small = OneOf(comforts), isLow = true})
        end
        player.isOut = isOut
    end
    bots.BeKind(isSomebodyPlaying)
end

local function Cheer(i)
    local player = players.all[i]
    if not player then return hud.Shout("Nobody wins!", 2, {small = "Gravity takes the point"}) end
    hud.Shout(Language.Say(OneOf(player.isYou and yourLines or winnerLines), hud.NameOf(player)), 2.2, {winner = i})
    game.MusicHandler.Instance:PlayerUISoundEffect(sounds.points[travel.round % #sounds.points + 1])
end

local ending, slowMotion

local function HasWonMatch(winner) return winner and players.WinsOf(winner) + 1 >= answers.winsNeeded or false end

--- From a round that is over to the next one, or with enough wins to the podium.
local function GoOn()
    local manager = GameManager.Instance
    local winner = manager.LastWinner
    if players.isOnline then
        require("online/match").End(winner, HasWonMatch(winner))
    elseif not winner then
        manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    elseif HasWonMatch(winner) then
        manager:StartMatch(manager.lastMapNumber, true, true, 0)
    else
        manager:AllButOnePlayersDied()
    end
end

--- Online only the host leads on. Who becomes it after the last blow does so now: the former one can't any more.
function rounds.BecomeHost()
    if rounds.phase == "won" and ending.done then GoOn() end
end

--- Ends the round, and with enough wins the match.
local function End(winner)
    local manager, place = GameManager.Instance, players.Find(winner)
    slowMotion = startRoutine(knockout.Show)
    clock.Wait(0.5)
    startRoutine(Cheer, place)
    wait(slowMotion)
    clock.Wait(0.3) -- the winner may dance
    winner = players.all[place] and players.all[place].fighter -- somebody may have taken over meanwhile
    manager.playersAlive = {winner} -- also when the dance led over the edge
    manager.LastWinner = winner
    deeds.Win(players.all[place], HasWonMatch(winner))
    GoOn()
end

local stuck = 0 -- seconds that a change of scene has taken

--- After an error in the scripts nobody may be left to go on.
local function GoOnIfStuck()
    local isChanging = rounds.phase == "won" or rounds.phase == "travel" or
        rounds.phase == "home" and TimeHandler.managerTime < 0.1
    stuck = isChanging and stuck + TimeHandler.playedDeltaTime or 0
    if stuck < 12 then return end
    stuck = 0
    if players.isOnline then
        require("online/link").GoOn "map" -- otherwise messages of the other players would stay on hold
        if rounds.phase == "won" then return GoOn() end -- the map store may be slow, and the win counts
        return require("online/match").End(nil, false)
    end
    answers:ChangeFightScene(maps.Find("island"), true, false, 0, 0)
end

--- Every frame, by the framework.
function rounds:Update()
    GoOnIfStuck()
    if rounds.phase ~= "fight" then return end
    local manager = GameManager.Instance
    local living = manager:GetPlayersAlive()
    if living <= 1 then
        rounds.phase, answers.isPeaceful = "won", true -- whoever stands has won, whatever still flies
        ending = startRoutine(End, manager.playersAlive[1])
    end
    NoticeDeaths(living)
end

-- --- From the beginning, and again

local modules = {devices, rounds, hud}

function rounds.Play()
    rounds.phase, travel.round = "home", 0
    -- Whatever the old scene did to its last moment, in a pause perhaps:
    GameManager.stillInMenu, game.PauseManager.isPaused = true, false
    TimeHandler.managerTime, TimeHandler.pauseTime = 1, 1
    for _, module in ipairs(modules) do ModuleManager.Remove(module) ModuleManager.Add(module) end
    hud.Open(players.all)
    devices.Open()
    choices.Open()
    home.Open()
end

--- The match is over, or somebody had enough of it, also of waiting to be let into one. Online, the others stay together
-- only in the first case.
function answers:OnResetGame()
    if live.isOutdated and not players.isOnline then return engine.Application.StartAgain() end
    local match = require "online/match"
    if players.isOnline and rounds.phase == "podium" then match.GoHome() else match.Leave() end
    rounds.Restart()
end

--- Home, with everything new but the people. What `greet` says there ends when somebody goes on.
function rounds.Restart(greet)
    rounds.Stop()
    local link = players.isOnline and require "online/link"
    if link then link.Hold("scene") end
    Scene.Load("match")
    changing = startRoutine(function()
        waitFrame()
        rounds.Play()
        if link then link.GoOn("scene") end
        if not greet then return end
        waitReal(0.5) -- until there is a place to read it
        greet()
    end)
end

--- Ends whatever runs, and leaves an empty place.
function rounds.Stop()
    rounds.phase, home.isOpen = "none", false
    engine.Renderer.Flash(engine.Color(0.14, 0.1, 0.18), 0.6) -- the next place comes out of the dark
    for _, module in ipairs(modules) do ModuleManager.Remove(module) end
    StopChanging()
    for _, routine in pairs {ending, slowMotion} do routine:Stop() end
    hud.Clear()
    players.RemoveFighters()
    engine.Input.pointerConfined = false -- menus and the editor have no use for that
    GameManager.inFight, TimeHandler.managerTime, game.MapInfo.canSpawnBots = false, 1, false
    answers.isPeaceful = false -- whoever tries a map out on which something hurts
    Scene.activeScene = "match"
    maps.RemoveAllBut(nil)
end

return rounds
