-- Round after round, until somebody closes the window.

local fighters = require "match/fighters"
local hud = require "match/hud"
local Scene, GameManager, Input = engine.Scene, game.GameManager, engine.Input
local rounds = {}

local arenas = {"arenas/island", "arenas/rooftops"}
local botNames = {"Noodle", "Wobbles", "Sir Flop", "Jelly", "Bonk", "Twiglet"}
local winnerLines = {"%s wins!", "%s stands!", "%s, unbelievable!", "%s did it!", "All hail %s!"}

local CharacterActions = game.CharacterActions
local players = {{name = "You", wins = 0, actions = CharacterActions.CreateWithAnyBindings()}}

local function Music() return game.MusicHandler.Instance end

local function AddBots()
    while #players < 3 do
        players[#players + 1] = {name = table.remove(botNames, engine.Random.Whole(1, #botNames + 1)), wins = 0}
    end
end

--- Whoever presses the menu button of a controller that nobody else has, plays along.
local function LetJoin()
    for _, pad in ipairs(Input.gamepads) do
        if pad:Get("Menu").wasPressed then
            for _, player in ipairs(players) do
                if player.pad == pad then return end
            end
            for _, player in ipairs(players) do
                if not player.actions then
                    player.pad, player.name = pad, "Player 2"
                    player.actions = CharacterActions.CreateWithControllerBindings()
                    player.actions.device = pad
                    players[1].actions = CharacterActions.CreateWithKeyBoardMouseBindings()
                    hud.Shout("Player 2 joins!", 1.5)
                    return true
                end
            end
        end
    end
end

local function Living()
    local living = {}
    for _, player in ipairs(players) do
        if not player.fighter.info.isDead then living[#living + 1] = player end
    end
    return living
end

local function Place(arena)
    Scene.LoadAdditive(arena)
    local spawns = Scene.Find("spawns")
    for i, player in ipairs(players) do
        player.fighter = fighters.Create(i - 1, spawns:GetChild(i - 1).position, player.actions)
    end
end

local function Clear(arena)
    for _, player in ipairs(players) do
        game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
        Scene.Destroy(player.fighter.object)
        player.fighter = nil
    end
    Scene.Unload(arena)
    waitFrame()
end

local function Fight()
    local joined
    GameManager.inFight = true
    for _, player in ipairs(players) do
        if not player.actions then fighters.Wake(player.fighter) end
    end
    while not joined and #Living() > 1 do
        for _, player in ipairs(players) do
            if player.actions then fighters.Drive(player.fighter, player.actions) end
        end
        joined = LetJoin()
        hud.Show(players)
        waitFrame()
    end
    return not joined
end

local function Cheer(winner)
    if winner then
        winner.wins = winner.wins + 1
        hud.Shout(winnerLines[engine.Random.Whole(1, #winnerLines + 1)]:format(winner.name), 2.4)
        Music():PlayerUISoundEffect(5)
    else
        hud.Shout("Nobody wins!", 2.4)
    end
    local until_ = engine.Time.time + 2.6
    while engine.Time.time < until_ do -- the winner may dance
        if winner and winner.actions then fighters.Drive(winner.fighter, winner.actions) end
        hud.Show(players)
        waitFrame()
    end
end

local playing

--- Ends the current round and all that would follow.
function rounds.Stop()
    playing:Stop()
    GameManager.inFight = false
    for _, player in ipairs(players) do
        if player.fighter then Scene.Destroy(player.fighter.object) end
    end
    for _, arena in ipairs(arenas) do
        if Scene.IsLoaded(arena) then Scene.Unload(arena) end
    end
end

local function PlayOn()
    AddBots()
    hud.Shout("BRAWLWEAVE", 1.6)
    hud.Hint("A D run   W jump   S duck   mouse aim, left punch, right block   ·   second player: menu button on a controller")
    Music():StartMusic()
    GameManager.stillInMenu = false
    local number = 0
    while true do
        local arena = arenas[number % #arenas + 1]
        Place(arena)
        hud.Show(players)
        wait(number == 0 and 1.6 or 0.3)
        hud.Shout("FIGHT!", 0.8)
        Music():PlayerUISoundEffect(4)
        if Fight() then
            Cheer(Living()[1])
            number = number + 1
        end
        GameManager.inFight = false
        Clear(arena)
    end
end

function rounds.Play() playing = startRoutine(PlayOn) end

return rounds
