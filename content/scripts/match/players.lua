-- Who plays, and with what in hand. The first player has the keyboard and every controller that nobody else took.

local fighters = require "match/fighters"
local hud = require "match/hud"
local touch = require "match/touch"
local CharacterActions, PauseManager, Input, Time = game.CharacterActions, game.PauseManager, engine.Input, engine.Time

local botNames = {"Noodle", "Wobbles", "Sir Flop", "Jelly", "Bonk", "Twiglet"}
local first = {name = "You", wins = 0, actions = CharacterActions.CreateWithAnyBindings(), isUnplugged = false}
local players = {all = {first}}

local function UsesKeyboard() return first.actions.InputType == game.InputType.Keyboard end

local function TakeBotName() return table.remove(botNames, engine.Random.Whole(1, #botNames + 1)) end

--- Computer opponents take the empty places.
function players.Fill()
    while #players.all < 3 do players.all[#players.all + 1] = {name = TakeBotName(), wins = 0} end
end

local function ShareControllers()
    local taken = {}
    for _, player in ipairs(players.all) do taken[#taken + 1] = player.pad end
    first.actions.ignored = taken
    touch.othersPads = taken
    first.name = #taken > 0 and "Player 1" or "You"
end

local function IsAway(player) return player.pad and not player.pad.isAttached end

--- Takes the place of somebody whose controller is gone, of a computer opponent, or one that is still free.
local function Join(pad)
    for i = 1, 4 do
        local player = players.all[i] or {}
        if not player.actions or IsAway(player) then
            if not player.pad then
                botNames[#botNames + 1] = player.name
                player.name, player.wins = "Player " .. i, 0
            end
            player.pad, player.isUnplugged, player.joined = pad, false, Time.unscaledTime
            player.actions = CharacterActions.CreateWithControllerBindings()
            player.actions.device = pad
            players.all[i] = player
            ShareControllers()
            hud.Shout(player.name .. " joins!", 1.5, {small = "A jump, X punch, left trigger block"})
            return true
        end
    end
end

function players.RemoveFighter(player)
    if not player.fighter then return end
    game.MultiplayerManager.Instance:RemovePlayer(player.fighter)
    engine.Scene.Destroy(player.fighter.object)
    player.fighter = nil
end

local function Leave(player)
    player.name, player.pad, player.actions, player.wins = TakeBotName(), nil, nil, 0
    ShareControllers()
end

--- Whoever pulled out the controller and stays away gives the place to the computer.
function players.DropAbsent()
    for _, player in ipairs(players.all) do
        if IsAway(player) then Leave(player) end
    end
end

local function OwnerOf(pad)
    for _, player in ipairs(players.all) do
        if player.pad == pad then return player end
    end
end

--- By how many rounds the best of the people is ahead of the best computer opponent.
function players.Lead()
    local people, bots = 0, 0
    for _, player in ipairs(players.all) do
        if player.actions then people = math.max(people, player.wins) else bots = math.max(bots, player.wins) end
    end
    return people - bots
end

local keyboardUsed = 0

--- Whoever plays alone with a controller isn't split in two by its menu button.
local function IsFirstPlayersOnly(pad)
    return first.actions.lastGamepad == pad and Time.unscaledTime - keyboardUsed > 10
end

--- The menu button pauses for those who play. The press that lets somebody join is no other one.
local function MayPause(pad)
    local owner = OwnerOf(pad)
    return owner and owner.joined ~= Time.unscaledTime or not owner and IsFirstPlayersOnly(pad)
end

--- True when somebody joined or left.
local function LetJoin()
    if Input.anyKeyPressed or UsesKeyboard() then keyboardUsed = Time.unscaledTime end
    for _, pad in ipairs(Input.gamepads) do
        local owner = OwnerOf(pad)
        if not owner and pad:Get("Menu").wasPressed and not IsFirstPlayersOnly(pad) then return Join(pad) end
        if owner and pad:Get("View").wasPressed then
            hud.Shout(owner.name .. " leaves", 1.5)
            Leave(owner)
            return true
        end
    end
end

--- Tells when a controller is pulled out or plugged in again. Its player's fighter stands and waits.
local function WatchController(player)
    local pad = player.pad or not UsesKeyboard() and first.actions.lastGamepad
    if not player.actions or not pad or pad.isAttached ~= player.isUnplugged then return end
    player.isUnplugged = not pad.isAttached
    if player.isUnplugged then
        local advice = player == first and "Keyboard and mouse work, too" or player.name .. ", plug it in again"
        hud.Shout("Controller unplugged", 1.5, {small = advice})
    else
        hud.Shout("Controller is back", 1, {small = "On you go, " .. player.name})
    end
end

local welcoming

--- From now on people may come and go at any time; `haveChanged` tells that somebody did.
function players.Welcome()
    if welcoming then welcoming:Stop() end
    local pause = engine.Scene.FindAll(PauseManager)[1]
    if pause then pause.mayPause = MayPause end
    welcoming = startRoutine(function()
        while true do
            players.haveChanged = LetJoin() or players.haveChanged
            for _, player in ipairs(players.all) do WatchController(player) end
            hud.ShowKeysOf(touch.IsInUse() and "fingers" or UsesKeyboard() and "keyboard" or "controller")
            waitFrame()
        end
    end)
end

--- From the first click on, the pointer stays in the window, where it can aim. Escape lets it out.
local function HoldPointer()
    if PauseManager.isPaused then Input.pointerConfined = false return end
    if Input.WasMousePressed(0) then Input.pointerConfined = true end
    if Input.WasPressed("Escape") then Input.pointerConfined = false end
end

--- One game frame of a player's commands.
function players.Drive(player)
    if player == first then HoldPointer() end
    if player == first and touch.IsInUse() then
        touch.Drive(player.fighter)
    elseif player.actions then
        fighters.Drive(player.fighter, player.actions)
    end
end

return players
