-- Runs a match from the home scene through all rounds to the podium. The game requests each change of scene, as
-- GameManager.h explains, and this module carries it out.

local liveReload = require "framework/live_reload"
local achievements = require "match/achievements"
local bots = require "match/bots"
local clock = require "match/clock"
local fighters = require "match/fighters"
local home = require "match/home"
local hud = require "match/hud"
local inputDevices = require "match/input_devices"
local knockout = require "match/knockout"
local mapChange = require "match/map_change"
local maps = require "match/maps"
local panels = require "match/panels"
local players = require "match/players"
local podium = require "match/podium"
local selectionMenus = require "match/selection_menus"
local stuckFighters = require "match/stuck_fighters"
local uiSounds = require "match/ui_sounds"
local wardrobeMenu = require "match/wardrobe_menu"
local Scene, Time, GameManager, TimeHandler = engine.Scene, engine.Time, game.GameManager, game.TimeHandler

CSharpCallLuaManager = CSharpCallLuaManager or {}
local rules = CSharpCallLuaManager

local rounds = {
    phase = "none", -- "none", "home", "travel" (to the next map), "fight", "won" or "podium"
}

--- Begins a phase of the match, and sets all values that depend on it.
local function BeginPhase(phase)
    rounds.phase = phase
    GameManager.stillInMenu = phase == "none" or phase == "home"
    GameManager.inFight = phase == "fight" or phase == "won"
    players.canMove = GameManager.stillInMenu or GameManager.inFight
    TimeHandler.managerTime = players.canMove and 1 or 0 -- on the way to a new map, the time stands still
end

local winnerLines = {
    "%s wins!", "%s is still standing!", "All hail %s!", "%s wins, somehow!", "Gravity lets %s win!", "%s, still on both feet!",
}
local yourLines = {
    "You win!", "You did it!", "All hail you!", "You win, somehow!", "Gravity lets you win!", "You, still on both feet!",
}
-- Lines for players who have died while the round continues.
local comforts = {"Back on your feet next round", "It looked great from here", "Your knees send their regards", "Gravity says hello"}

local lastLines = {} -- for each list: index of the line that was used last

--- Returns a random line from a list, but never the same line twice in a row.
local function ChooseRandomLine(lines)
    local index = engine.Random.RangeInt(1, #lines)
    if index >= (lastLines[lines] or #lines) then index = index + 1 end
    lastLines[lines] = index
    return lines[index]
end

--- Returns a line for a player who has died. The first one tells new players that they aren't out of the whole match.
local function ChooseComfort()
    if lastLines[comforts] then return ChooseRandomLine(comforts) end
    lastLines[comforts] = 1
    return comforts[1]
end

-- --- Changing the scene

local function PlayCountdown()
    local manager, music = GameManager.Instance, game.MusicHandler.Instance
    manager:SetFightCountDownCallback(function() music:PlayerUISoundEffect(uiSounds.go) end)
    waitFrame() -- messages that arrived during loading may stop this routine, which isn't possible in its first frame
    if players.isOnline then require("online/match").ReportMapLoaded() else manager:StartCountDown(1, "FIGHT!") end
    for _ = 1, 3 do
        music:PlayerUISoundEffect(uiSounds.countdown)
        clock.WaitRealSeconds(0.3)
    end
    while not GameManager.inFight do waitFrame() end
end

local fightStart -- when the fight began

local function StartFight()
    BeginPhase "fight"
    mapChange.round, fightStart = mapChange.round + 1, Time.time
    bots.UpdateBotHandicap(players.GetRoundLeadOverBots())
    achievements.OnFightStart()
    players.ActivateBots()
    for _, platform in ipairs(Scene.FindAll(game.LevelEditor.EditObjectManager)) do platform:Play() end
    stuckFighters.FreeUntilFightEnds()
end

local mapChangeSteps = {
    mapChange.LeaveCurrentMap, players.ReplaceUnpluggedPlayersWithBots, mapChange.ReviveFighters, mapChange.LoadMap,
    mapChange.FlyFightersToMap, mapChange.PlaceFightersOnMap, PlayCountdown, StartFight,
}
local sceneChangeRoutine, stepRoutine

--- Runs the given functions one after another. If one fails, the error is logged and the next one starts.
local function RunInSequence(functions, ...)
    for _, step in ipairs(functions) do
        stepRoutine = startRoutine(step, ...)
        wait(stepRoutine)
    end
end

local function StopSceneChange()
    for _, routine in pairs {sceneChangeRoutine, stepRoutine} do routine:Stop() end
end

--- Ends the home scene when a match begins. Closes all menus, in online matches also the pause menu, because the other
-- players don't wait.
local function LeaveHomeScene()
    wardrobeMenu.Close()
    panels.CloseAll()
    local social = game.UmboUIManager.Instance
    -- Keep these two panels open, because they ask the player a question.
    if social then social:CloseOtherPanel {"NoticePanel", "GameNoticePanel"} end
    if players.isOnline then Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu() end
    mapChange.ResetStatistics()
    mapChange.AttachLooseObjectsToHomeMap()
end

--- Called by the game when it needs the next map, or the podium at the end of a match. The game has already stopped the
-- time.
function rules:ChangeFightScene(map, movePlayers, isEnd, battle, owner)
    if rounds.phase == "none" then return end -- the player is leaving the match
    if rounds.phase == "home" then startRoutine(LeaveHomeScene) end -- an error in a routine doesn't prevent the match
    BeginPhase(isEnd and "podium" or "travel")
    if players.isOnline and not isEnd then require("online/participants").AddNewPlayers() end
    StopSceneChange()
    sceneChangeRoutine = startRoutine(RunInSequence, isEnd and podium.steps or mapChangeSteps, map)
end

-- --- The fight

--- Returns whether a person with a living fighter has pressed a button within the last seconds of the fight.
local function IsSomebodyPlaying()
    for _, player in players.EachPlayerWithFighter() do
        local isAlive = players.IsPerson(player) and not player.fighter.info.isDead
        if isAlive and fighters.IsPlayerActive(player.fighter, fightStart) then return true end
    end
    return false
end

--- Announces the death of people, but not of bots, unless the round is over.
local function AnnounceDeaths(livingCount)
    for _, player in ipairs(players.all) do
        local isOut = player.fighter and player.fighter.info.isDead
        if players.IsPerson(player) and isOut and not player.isOut and livingCount > 1 then
            local words = player.isYou and "You're out!" or Language.Translate("%s is out!", hud.GetDisplayName(player))
            hud.ShowBanner("<size=64>" .. words .. "</size>", 1.8, {small = ChooseComfort()})
        end
        player.isOut = isOut
    end
end

--- Returns whether a fighter stands so low on the screen that the winner's banner would cover its legs.
local function IsLowOnScreen(fighter)
    local feet = engine.Camera.main:WorldToScreenPoint(fighter.Torso.position - engine.Vector3(0, 1, 0))
    -- The upper edge of the banner rises to the right, from 32 % to 38 % of the screen's height.
    return feet.y / engine.Window.height < 0.32 + 0.06 * feet.x / engine.Window.width
end

local function AnnounceWinner(winnerSlot)
    local player = players.all[winnerSlot]
    if not player then return hud.ShowBanner("Nobody wins!", 2, {small = "Gravity takes the point"}) end
    local line = ChooseRandomLine(player.isYou and yourLines or winnerLines)
    hud.ShowBanner(Language.Translate(line, hud.GetDisplayName(player)), 2.2,
        {winner = winnerSlot, isHigh = player.fighter and IsLowOnScreen(player.fighter)})
    game.MusicHandler.Instance:PlayerUISoundEffect(uiSounds.points[mapChange.round % #uiSounds.points + 1])
end

local endOfRoundRoutine, slowMotionRoutine

--- Returns whether the winner of the current round has also won the match. `GetWonRounds` doesn't include this round
-- yet.
local function HasWonMatch(winner) return winner and players.GetWonRounds(winner) + 1 >= rules.winsNeeded or false end

--- Starts the next round, or the podium scene if somebody has won the match.
local function StartNextRound()
    local manager = GameManager.Instance
    local winner = manager.LastWinner
    if players.isOnline then
        require("online/match").EndRound(winner, HasWonMatch(winner))
    elseif not winner then
        manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    elseif HasWonMatch(winner) then
        manager:StartMatch(manager.lastMapNumber, true, true, 0)
    else
        manager:AllButOnePlayersDied()
    end
end

--- Called when this device becomes the host of an online match. If a round has ended, this function starts the next
-- one, because only the host can do so. Does nothing if the old host has already announced the next map.
function rounds.OnBecameHost()
    if rounds.phase == "won" and endOfRoundRoutine.done and GameManager.inFight then StartNextRound() end
end

--- Ends a round: plays the slow motion, announces the winner and starts the next round.
local function EndRound()
    local manager = GameManager.Instance
    local winner = manager.playersAlive[1]
    slowMotionRoutine = startRoutine(knockout.PlaySlowMotion)
    clock.WaitRealSeconds(0.5)
    -- If the last two fighters of an online match die together, the two messages about it may arrive one after the
    -- other. Only now is the winner the same on all devices.
    if players.isOnline then winner = manager.playersAlive[1] end
    local slot = players.FindByFighter(winner)
    startRoutine(AnnounceWinner, slot)
    wait(slowMotionRoutine)
    clock.WaitRealSeconds(0.3) -- the winner has time to dance
    winner = players.all[slot] and players.all[slot].fighter -- another player may have joined in this slot
    manager.playersAlive = {winner} -- even if the winner has died in the meantime
    manager.LastWinner = winner
    if winner then achievements.OnRoundWon(players.all[slot], HasWonMatch(winner)) end
    if GameManager.inFight then StartNextRound() end -- otherwise the change to the next map has already begun
end

local stuckSeconds = 0 -- how long a change of scene has made no progress

--- Call this when a change of scene has made progress. Otherwise, another map is started after 12 seconds.
function rounds.ResetStuckTime() stuckSeconds = 0 end

--- Starts another map if a change of scene makes no progress for 12 seconds, for example because of an error in a script.
local function RetryStuckSceneChange()
    local isChanging = rounds.phase == "won" or rounds.phase == "travel" or
        rounds.phase == "home" and TimeHandler.managerTime < 0.1
    stuckSeconds = isChanging and stuckSeconds + TimeHandler.playedDeltaTime or 0
    if stuckSeconds < 12 then return end
    stuckSeconds = 0
    if players.isOnline then
        require("online/connection").ResumeMessageDelivery "map" -- otherwise the messages of the others would stay on hold
        -- Announce the same winner again. Otherwise the won round wouldn't count if the map server was just slow.
        if rounds.phase == "won" then return StartNextRound() end
        return require("online/match").EndRound(nil, false)
    end
    rules:ChangeFightScene(mapChange.GetReplacementArena(), true, false, 0, 0)
end

--- Called in every frame. Ends the round when at most one fighter is alive.
function rounds:Update()
    RetryStuckSceneChange()
    bots.SetBotHandicapEnabled(rounds.phase ~= "fight" or IsSomebodyPlaying())
    if rounds.phase ~= "fight" then return end
    local living = GameManager.Instance:GetPlayersAlive()
    if living <= 1 and GameManager.inFight then -- "inFight" is false if the map is already changing
        BeginPhase "won"
        endOfRoundRoutine = startRoutine(EndRound)
    end
    AnnounceDeaths(living)
end

-- --- Starting and stopping

local modules = {inputDevices, rounds, hud}

--- Starts a match in the home scene. Called when the match scene has been loaded.
function rounds.StartHomeScene()
    mapChange.round = 0
    game.PauseManager.isPaused, TimeHandler.pauseTime = false, 1 -- the old scene may have been paused
    BeginPhase "home"
    for _, module in ipairs(modules) do ModuleManager.Remove(module) ModuleManager.Add(module) end
    hud.SetUp(players.all)
    inputDevices.SetUpPauseMenu()
    selectionMenus.SetUp()
    home.Open()
end

--- Called by the game when a match is over, or when a player leaves it. Returns to the home scene. The connection of an
-- online match is closed unless the match is over.
function rules:OnResetGame()
    if liveReload.isOutdated and not players.isOnline then return engine.Application.Restart() end
    local match = require "online/match"
    if players.isOnline and rounds.phase == "podium" then match.ReportReturnFromPodium() else match.Leave() end
    rounds.ReturnHome()
end

--- Reloads the match scene and returns to the home scene with the same players. The optional function `onArrival` is
-- called half a second later, unless a match has begun by then.
function rounds.ReturnHome(onArrival)
    rounds.StopMatch()
    local connection = players.isOnline and require "online/connection"
    if connection then connection.PauseMessageDelivery("scene") end
    Scene.Load("match")
    sceneChangeRoutine = startRoutine(function()
        waitFrame()
        rounds.StartHomeScene()
        if connection then connection.ResumeMessageDelivery("scene") end
        if not onArrival then return end
        waitReal(0.5) -- until the screen shows the scene
        onArrival()
    end)
end

--- Stops the current match, and removes the fighters and the map.
function rounds.StopMatch()
    BeginPhase "none"
    engine.Renderer.Flash(engine.Color(0.14, 0.1, 0.18), 0.6) -- fades in the next scene
    for _, module in ipairs(modules) do ModuleManager.Remove(module) end
    StopSceneChange()
    for _, routine in pairs {endOfRoundRoutine, slowMotionRoutine} do routine:Stop() end
    hud.HideAllTexts()
    players.RemoveAllFighters()
    engine.Input.pointerConfined = false -- menus and the editor need a free pointer
    Scene.activeScene = "match"
    maps.UnloadAllExcept(nil)
end

return rounds
