-- Round after round, until somebody closes the window.

local fighters = require "match/fighters"
local Scene, Vector3, GameManager = engine.Scene, engine.Vector3, game.GameManager
local rounds = {}

local arenas = {"arenas/island", "arenas/rooftops"}
local players = {{actions = game.CharacterActions.CreateWithAnyBindings()}, {}, {}}

local function Living()
    local living = {}
    for _, player in ipairs(players) do
        if not player.fighter.info.isDead then living[#living + 1] = player end
    end
    return living
end

local function PlayRound(arena)
    Scene.LoadAdditive(arena)
    local spawns = Scene.Find("spawns")
    for i, player in ipairs(players) do
        player.fighter = fighters.Create(i - 1, spawns:GetChild(i - 1).position, player.actions)
    end
    GameManager.inFight = true
    GameManager.stillInMenu = false
    while #Living() > 1 do
        for _, player in ipairs(players) do
            if player.actions then fighters.Drive(player.fighter, player.actions) end
        end
        waitFrame()
    end
    wait(2.5)
    GameManager.inFight = false
    for _, player in ipairs(players) do engine.Scene.Destroy(player.fighter.object) end
    Scene.Unload(arena)
    waitFrame()
end

function rounds.Play()
    local number = 0
    while true do
        PlayRound(arenas[number % #arenas + 1])
        number = number + 1
    end
end

return rounds
