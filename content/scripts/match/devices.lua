-- What people play with on this device: keyboard, mouse, fingers, and controllers that come and go. The first player has
-- the keyboard and every controller that nobody else took.

local blows = require "match/blows"
local fighters = require "match/fighters"
local hud = require "match/hud"
local panels = require "match/panels"
local players = require "match/players"
local touch = require "match/touch"
local PauseManager, Input, Time = game.PauseManager, engine.Input, engine.Time
local devices = {}
local first = players.Me()

local function UsesKeyboard() return first.actions.InputType == game.InputType.Keyboard end

--- The controller in hand, if any.
local function PadOf(player) return player.pad or player == first and not UsesKeyboard() and first.actions.lastGamepad end

-- --- Who joins, and who leaves

local lastKey = -math.huge -- real seconds: when somebody last drove the first fighter by keys
local firstsPad -- whose menu button was pressed before anything else

--- Whoever plays alone with a controller isn't split in two by its menu button. Only if somebody is at the keys at the same
-- time, or has another controller in hand, it belongs to a friend.
local function IsFirstPlayersOnly(pad)
    local own = first.actions.lastGamepad or firstsPad
    if own == pad then return Time.unscaledTime - lastKey > 3 end
    return lastKey == -math.huge and not (own and own.isAttached)
end

--- The menu button pauses for those who play. The press that lets somebody join is no other one.
local function MayPause(pad)
    local owner = players.OwnerOf(pad)
    if players.isOnline then return not owner end
    return owner and owner.joined ~= Time.unscaledTime or not owner and IsFirstPlayersOnly(pad)
end

local function LetJoin()
    if first.actions.isUsed and first.actions.lastInput == engine.InputKind.Keyboard then lastKey = Time.unscaledTime end
    for _, pad in ipairs(Input.gamepads) do
        local owner = players.OwnerOf(pad)
        if not owner and pad:Get("Menu").wasPressed then
            if not IsFirstPlayersOnly(pad) then return players.Join(pad) end
            firstsPad = pad
        end
        if owner and pad:Get("View").wasPressed then
            hud.Shout(Language.Say("%s leaves", hud.NameOf(owner)), 1.5)
            players.Leave(owner)
            return
        end
    end
end

local manager -- of pauses, in the match scene that is loaded

--- Tells when a controller is pulled out or plugged in again. Its player's fighter stands and waits, and so does a match
-- in which nobody else plays.
local function WatchController(player)
    local pad = PadOf(player)
    if not player.actions or not pad or pad.isAttached ~= player.isUnplugged then return end
    player.isUnplugged = not pad.isAttached
    if players.IsAway(player) then players.TellGone(player) end
    if player.isUnplugged and player.isYou and not players.isOnline and not game.GameManager.stillInMenu then
        if not PauseManager.isPaused then manager:PauseGame() end
    elseif player.isUnplugged then
        local advice = player == first and "Keyboard and mouse work, too" or Language.Say("%s, plug it in again", hud.NameOf(player))
        hud.Shout("Controller unplugged", 3, {small = advice})
    elseif not PauseManager.isPaused then
        hud.Shout("Controller is back", 1.5, {small = not player.isYou and Language.Say("On you go, %s", hud.NameOf(player)) or nil})
    end
end

-- --- Playing

--- From the first punch by mouse on, the pointer stays in the window, where it can aim. Escape lets it out. Who clicks
-- a button, or the debugger's, doesn't punch.
local function HoldPointer()
    if PauseManager.isPaused or Input.WasPressed("Escape") then
        Input.pointerConfined = false
    elseif Input.WasMousePressed(0) and first.actions.PunchOrFire.wasPressed then
        Input.pointerConfined = true
    end
end

local felt = {} -- by the fighter's id: when, and how much. An explosion hurts each limb a little.

--- Whoever is hit hard feels it in the hands, unless the options say otherwise.
function devices.Feel(fighterId, damage)
    local before = felt[fighterId]
    damage = blows.Force(damage) + (before and before.at == Time.time and before.damage or 0)
    felt[fighterId] = {at = Time.time, damage = damage}
    if damage < 10 or engine.Settings.GetInt("Rumble") == 1 then return end
    local _, player = players.Find(game.MultiplayerManager.Instance:GetPlayerController(fighterId))
    local pad = player and PadOf(player)
    if pad then pad:Rumble(math.min(0.3 + damage / 50, 1), 0.3, 0.18) end
end

--- One game frame of a player's commands. Nobody ducks before the fight, either: the program reads that from the stick, and
-- whoever came down on a bridge like that tore it.
local function Drive(player)
    if not players.areFree then
        if player.actions then player.actions.Movement.Value = engine.Vector2(0, 0) end
        return
    end
    if player == first then HoldPointer() end
    if player == first and touch.IsInUse() then
        touch.Drive(player.fighter)
    elseif player.actions then
        fighters.Drive(player.fighter, player.actions)
    end
end

-- --- The pause menu

--- Of the controllers that nobody took, the one in hand.
local function FreePad()
    local free
    for _, pad in ipairs(Input.gamepads) do
        if not players.OwnerOf(pad) and (not free or pad.anyButton) then free = pad end
    end
    return free
end

local function HasRoom()
    for i = 1, 4 do
        if not players.all[i] or not players.all[i].actions then return true end
    end
end

local pause, heading -- the panel, and what it says there

--- Says why the game waits. Whoever has paused with the only controller may have wanted to join somebody at the keyboard:
-- the panel offers it.
local function UpdatePause()
    if not PauseManager.isPaused then return end
    local why = first.isYou and first.isUnplugged and not UsesKeyboard() and "Controller unplugged" or "Pause"
    if heading ~= why then pause:Find("content/title"):GetComponent(engine.Text).text = why end
    heading = why
    pause:Find("content/buttons/HandOver"):SetActive(not players.isOnline and HasRoom() and FreePad() ~= nil)
    local social = game.UmboUIManager.Instance
    local isCovered = social ~= nil and social.IsMainPanelEnabled
    local isAside = pause:GetComponent(game.CodeStateAnimation).state1
    if isCovered and not isAside then panels.Slide(pause, false) end -- makes room, until nothing else is open
    if isAside and not isCovered and not engine.Menu.current then panels.Slide(pause, true) end
    local events = engine.EventSystem.current
    local isBeside = events and not events.isPointerOverInterface and touch.IsInUse()
    if isBeside and Input.WasMousePressed(0) then manager:StepBack() end -- as beside the friends' panels
end

--- In the match scene that was just loaded.
function devices.Open()
    manager = engine.Scene.FindAll(PauseManager)[1]
    manager.mayPause, pause, heading = MayPause, manager.pauseMenu, nil
    pause:Find("content/buttons/HandOver"):GetComponent(engine.Button).onClick:AddListener(function()
        players.Join(FreePad())
        manager:Resume()
    end)
end

--- Every frame, by the framework. People may come and go at any time.
function devices:Update()
    hud.ShowKeysOf(touch.IsInUse() and "fingers" or UsesKeyboard() and "keyboard" or "controller", players.isOnline)
    for _, player in ipairs(players.all) do
        WatchController(player)
        if player.fighter then Drive(player) end
    end
    UpdatePause()
    if not players.isOnline then LetJoin() end -- a new fighter can't be driven before its first frame
end

return devices
