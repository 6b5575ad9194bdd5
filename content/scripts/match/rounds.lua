-- Round after round, until somebody closes the window.

local bots = require "match/bots"
local fighters = require "match/fighters"
local hud = require "match/hud"
local knockout = require "match/knockout"
local players = require "match/players"
local stall = require "match/stall"
local Scene, GameManager = engine.Scene, game.GameManager
local rounds = {}

--- Where rounds are fought, one after another: a scene with four "spawns", and what is said about it.
rounds.arenas = {
    {scene = "arenas/island", name = "PETAL DROP", advice = "Please don't feed the abyss"},
    {scene = "arenas/rooftops", name = "NOODLE HEIGHTS", advice = "Mind the alley"},
    {scene = "arenas/glacier", name = "SLIPPERY WHEN ICE", advice = "It is always ice"},
    {scene = "arenas/seesaw", name = "MELON BALANCE", advice = "Look up now and then"},
    {scene = "arenas/cold_storage", name = "COLD STORAGE", advice = "Don't stamp your feet"},
    {scene = "arenas/sushi_works", name = "SUSHI WORKS", advice = "You are the topping"},
    {scene = "arenas/living_room", name = "THE FLOOR IS LAVA", advice = "No, really"},
    {scene = "arenas/wobbly_bridge", name = "WOBBLY BRIDGE", advice = "One at a time, please"},
    {scene = "arenas/window_box", name = "NOT A HOSE", advice = "Keep off the grass"},
    {scene = "arenas/top_floor", name = "TOP FLOOR", advice = "The boss would like a word"},
}
local winnerLines = {"%s wins!", "%s still stands!", "All hail %s!", "%s, somehow!"}
local yourLines = {"You win!", "You did it!", "All hail you!", "You, somehow!"}
local winnerRemarks = {"Physics is impressed", "That looked almost planned", "The floor missed out", "Knees were harmed", "Mum saw it"}
local comforts = {"Up again in a moment", "It looked great from here", "Your knees send their regards", "Gravity says hello"}

local function OneOf(list) return list[engine.Random.Whole(1, #list + 1)] end

local function Music() return game.MusicHandler.Instance end

--- Whoever has just joined may have no fighter until the next round.
local function Living()
    local living = {}
    for _, player in ipairs(players.all) do
        if player.fighter and not player.fighter.info.isDead then living[#living + 1] = player end
    end
    return living
end

-- Of three, one stands alone while the others have each other: at first you, who are still looking for the keys.
local places = {0, 1, 3, 2}

--- Everybody changes places from round to round.
local function Place(arena, number)
    Scene.LoadAdditive(arena.scene)
    local spawns = Scene.Find("spawns")
    local function Spawn(i) return spawns:GetChild(places[(i - 1 + number) % #players.all + 1]).position end
    for i, player in ipairs(players.all) do
        if player.fighter and player.driver ~= player.actions then players.RemoveFighter(player) end
        if not player.fighter then
            player.fighter, player.driver = fighters.Create(i - 1, Spawn(i), player.actions), player.actions
        end
    end
    GameManager.Instance:ReviveAllPlayers(true)
    for i, player in ipairs(players.all) do
        fighters.Rest(player.fighter)
        fighters.Move(player.fighter, Spawn(i))
    end
    Scene.activeScene = arena.scene -- what the round makes goes with it
    if number > 0 then wait(1) end -- camera and fighters settle behind the curtain
end

local function Clear(arena)
    Scene.activeScene = "match"
    Scene.Unload(arena.scene)
    waitFrame()
end

--- Tells people that they are out, unless that ends the round. With none of them left, nobody holds back any more.
local function NoticeDeaths(people, living)
    for i = #people, 1, -1 do
        local player = people[i]
        if player.fighter.info.isDead then
            table.remove(people, i)
            if #people == 0 then bots.mercy = 0 end
            if living > 1 then
                local words = player.name == "You" and "You're out!" or player.name .. " is out!"
                hud.Shout("<size=64>" .. words .. "</size>", 1.2, {small = OneOf(comforts), isLow = true})
            end
        end
    end
end

local function Fight()
    if players.haveChanged then return false end -- whoever came during the countdown has no fighter yet
    GameManager.inFight = true
    GameManager.Instance.dontSpawnItems = false
    GameManager.Instance.randomWeaponCounter = engine.Random.Whole(0, 4)
    bots.Adapt(players.Lead())
    stall.Watch()
    local people = {}
    for _, player in ipairs(players.all) do
        if player.actions then people[#people + 1] = player else bots.Wake(player.fighter) end
    end
    while not players.haveChanged and #Living() > 1 do
        for _, player in ipairs(players.all) do players.Drive(player) end
        NoticeDeaths(people, #Living())
        hud.Show(players.all)
        waitFrame()
    end
    return not players.haveChanged -- or else the round begins anew
end

local function IndexOf(player)
    for i, other in ipairs(players.all) do
        if other == player then return i end
    end
end

local function Cheer(winner)
    if winner then
        winner.wins = winner.wins + 1
        local lines = winner.name == "You" and yourLines or winnerLines
        hud.Shout(OneOf(lines):format(winner.name), 2.4, {small = OneOf(winnerRemarks), winner = IndexOf(winner)})
        Music():PlayerUISoundEffect(5)
    else
        hud.Shout("Nobody wins!", 2.4, {small = "Gravity takes the point"})
    end
    local until_ = engine.Time.time + 2.6
    while engine.Time.time < until_ do -- the winner may dance
        if winner then players.Drive(winner) end
        if #Living() == 0 then GameManager.inFight = false end -- the camera shows the arena, not who lies below it
        hud.Show(players.all)
        waitFrame()
    end
end

local playing

--- Ends the current round and all that would follow.
function rounds.Stop()
    playing:Stop()
    game.TimeHandler.managerTime = 1
    GameManager.inFight = false
    hud.Uncover()
    hud.ShowTags({}, 0)
    for _, player in ipairs(players.all) do players.RemoveFighter(player) end
    Scene.activeScene = "match"
    for _, arena in ipairs(rounds.arenas) do
        if Scene.IsLoaded(arena.scene) then Scene.Unload(arena.scene) end
    end
end

local title = "<color=#ffd566>BR</color><color=#6cabff>AW</color><color=#ff8474>LW</color><color=#6fdb9f>EA</color><color=#ffd566>VE</color>"

--- Says where we are, while everybody finds their feet.
local function Open(arena, number)
    if number > 0 then hud.Shout(arena.name, 1.2, {small = arena.advice}) end
    if number == 2 then hud.ShowHint(false) end -- by now they know the keys
    local seconds = number == 0 and 2.3 or 1.4
    hud.ShowTags(players.all, seconds + 0.8)
    wait(seconds)
    hud.Shout("FIGHT!", 0.7)
    Music():PlayerUISoundEffect(4)
end

local function PlayOn()
    players.Fill()
    players.Welcome()
    hud.Shout(title, 2.2, {small = "last noodle standing"})
    hud.ShowHint(true)
    Music():StartMusic()
    GameManager.stillInMenu = false
    local number = 0
    while true do
        local arena = rounds.arenas[number % #rounds.arenas + 1]
        players.DropAbsent()
        players.haveChanged = false
        Place(arena, number)
        hud.Show(players.all)
        hud.Uncover()
        Open(arena, number)
        if Fight() then
            knockout.Show()
            Cheer(Living()[1])
            number = number + 1
        end
        GameManager.inFight = false
        hud.Cover()
        Clear(arena)
    end
end

function rounds.Play() playing = startRoutine(PlayOn) end

return rounds
