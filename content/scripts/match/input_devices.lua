-- Manages the input devices of the players on this computer: keyboard, mouse, touchscreen, and gamepads, which can be
-- plugged in at any time. The first player uses the keyboard and every gamepad that no other player has taken.

local fighters = require "match/fighters"
local hitReactions = require "match/hit_reactions"
local hud = require "match/hud"
local players = require "match/players"
local touch = require "match/touch"
local PauseManager, Input, Time = game.PauseManager, engine.Input, engine.Time
local inputDevices = {}
local firstPlayer = players.GetLocalPlayer()

--- Returns the gamepad that a player uses, or nil for the keyboard. If another player has taken the gamepad of the first
-- player, the first player continues with the keyboard.
local function GetGamepad(player)
    if player.gamepad or player ~= firstPlayer then return player.gamepad end
    local lastGamepad = firstPlayer.actions.lastGamepad
    local isInUse = firstPlayer.actions.InputType ~= game.InputType.Keyboard and not players.FindOwner(lastGamepad)
    return isInUse and lastGamepad or nil
end

--- Returns a gamepad with which a friend can join, if any.
local function FindFriendsGamepad()
    for _, gamepad in ipairs(Input.gamepads) do
        if gamepad ~= GetGamepad(firstPlayer) and not players.FindOwner(gamepad) then return gamepad end
    end
end

-- --- Joining and leaving

local lastKeyTime = -math.huge -- real time at which the first player last used the keyboard for the fighter
local hasPressedEscape = false -- if so, the first player uses the keyboard, even if only for menus so far
local firstPlayersGamepad -- the gamepad that was used before any other device; it belongs to the first player

--- Returns whether a gamepad belongs to the first player. If it doesn't, its menu button adds another player. Only call
-- this for gamepads that no other player has taken. The result is true in two cases:
--   - The first player has used this gamepad before, and hasn't touched the keyboard for three seconds.
--   - The first player has used neither the keyboard nor another gamepad that is still plugged in. Clicks and keys such
--     as F11 don't count, because people who play with a gamepad use them, too.
local function BelongsToFirstPlayer(gamepad)
    local own = firstPlayer.actions.lastGamepad or firstPlayersGamepad
    if own == gamepad then return Time.unscaledTime - lastKeyTime > 3 end
    return lastKeyTime == -math.huge and not hasPressedEscape and not (own and own.isAttached)
end

--- Returns the actions of the player who may pause the game with this gamepad, or nil if nobody may. If `gamepad` is
-- nil, returns those of the first player, who uses the keyboard.
local function FindPausingPlayer(gamepad)
    local owner = gamepad and players.FindOwner(gamepad)
    if owner then
        local hasJustJoined = owner.joined == Time.unscaledTime -- with the same press of the menu button
        return not players.isOnline and not hasJustJoined and owner.actions or nil
    end
    local mayPause = not gamepad or players.isOnline or BelongsToFirstPlayer(gamepad)
    return mayPause and firstPlayer.actions or nil
end

local function AddAndRemovePlayers()
    local actions = firstPlayer.actions
    if actions.isUsed and actions.lastInput == engine.InputKind.Keyboard then lastKeyTime = Time.unscaledTime end
    hasPressedEscape = hasPressedEscape or Input.WasPressed "Escape"
    for _, gamepad in ipairs(Input.gamepads) do
        local owner = players.FindOwner(gamepad)
        local formerOwner = not owner and players.FindFormerOwner(gamepad)
        if formerOwner and formerOwner.isUnplugged then return players.AddPlayer(gamepad) end
        if not owner and gamepad:Get("Menu").wasPressed then
            if not BelongsToFirstPlayer(gamepad) then return players.AddPlayer(gamepad) end
            firstPlayersGamepad = gamepad
        end
        if owner and gamepad:Get("View").wasPressed then
            hud.ShowBanner(Language.Translate("%s leaves", hud.GetDisplayName(owner)), 1.5)
            players.ReplaceWithBot(owner)
            return
        end
    end
end

local pauseManager -- the pause manager of the current match scene

--- Shows a message when a player's gamepad is unplugged or plugged in again. If a player who is alone on this device
-- unplugs the gamepad, the match pauses instead.
local function ReportUnpluggedGamepad(player)
    local gamepad = GetGamepad(player)
    if not player.actions or not gamepad or gamepad.isAttached ~= player.isUnplugged then return end
    player.isUnplugged = not gamepad.isAttached
    if players.IsGamepadUnplugged(player) then players.CallLeaveListeners(player) end
    if player.isUnplugged and player.isYou and not players.isOnline and not game.GameManager.stillInMenu then
        if not PauseManager.isPaused then pauseManager:PauseGame() end
    elseif player.isUnplugged then
        local advice = player == firstPlayer and "Keyboard and mouse work, too"
            or Language.Translate("%s, reconnect it", hud.GetDisplayName(player))
        hud.ShowBanner("Controller disconnected", 3, {small = advice})
    else
        local advice = not player.isYou and Language.Translate("You can continue, %s", hud.GetDisplayName(player)) or nil
        hud.ShowBanner("Controller connected", 1.5, {small = advice})
    end
end

-- --- Controlling the fighters

--- Keeps the mouse pointer inside the window, because players aim with it. This begins with the first punch by mouse,
-- and ends when the player presses Escape or opens a menu. Clicks on buttons of the interface don't count as punches.
local function ConfineMouseToWindow()
    if touch.IsUsingMenu() or Input.WasPressed("Escape") then
        Input.pointerConfined = false
    elseif Input.WasMousePressed(0) and firstPlayer.actions.PunchOrFire.wasPressed then
        Input.pointerConfined = true
    end
end

local lastHits = {} -- for each fighter id: time and total damage of the last hit; explosions hit each limb separately

--- Makes a player's gamepad vibrate after a hard hit, unless this is switched off in the options.
function inputDevices.VibrateOnHit(fighterId, damage)
    local lastHit = lastHits[fighterId]
    damage = hitReactions.GetDamageWithoutHealthOption(damage) + (lastHit and lastHit.at == Time.time and lastHit.damage or 0)
    lastHits[fighterId] = {at = Time.time, damage = damage}
    -- In the settings, 0 stands for "On" and 1 for "Off".
    if damage < 10 or engine.Settings.GetInt("Rumble") == 1 then return end
    local _, player = players.FindByFighter(game.MultiplayerManager.Instance:GetPlayerController(fighterId))
    local gamepad = player and GetGamepad(player)
    if gamepad then gamepad:Rumble(math.min(0.3 + damage / 50, 1), 0.3, 0.18) end
end

--- Applies the input of a player to their fighter. Called in every frame. Before a fight, the stick is treated as
-- released. Otherwise fighters could duck while they land on a bridge, which would break it.
local function HandleInput(player)
    if not players.canMove then
        if player.actions then player.actions.Movement.Value = engine.Vector2(0, 0) end
        return
    end
    if player == firstPlayer and touch.IsInUse() then
        touch.HandleInput(player.fighter)
    elseif player.actions then
        fighters.HandleInput(player.fighter, player.actions)
    end
end

-- --- The pause menu

--- Returns a gamepad that a new player can take, preferably the one that is being used. If another player uses the menu,
-- the first player keeps their gamepad.
local function FindFreeGamepad()
    local free
    local kept = players.FindOwner(Input.activeGamepad) and GetGamepad(firstPlayer)
    for _, gamepad in ipairs(Input.gamepads) do
        local isTaken = players.FindOwner(gamepad) or gamepad == kept
        if not isTaken and (not free or gamepad.anyButton) then free = gamepad end
    end
    return free
end

local function HasFreePlayerSlot()
    for i = 1, 4 do
        if not players.all[i] or not players.all[i].actions then return true end
    end
end

local pauseMenu, currentTitle

--- Updates the title and the buttons of the pause menu. The button "AddPlayer" adds a player who uses a free gamepad.
-- A second player who presses the menu button may pause the game instead of joining, and can then use this button.
local function UpdatePauseMenu()
    if not PauseManager.isPaused then return end
    local title = firstPlayer.isYou and firstPlayer.isUnplugged and GetGamepad(firstPlayer) and "Controller disconnected" or "Pause"
    if currentTitle ~= title then
        -- Don't set the text of the label directly, because in its first frame, the label wouldn't translate it.
        pauseMenu:Find("content/title"):GetComponent(game.LanguageTextComponent):SetLanguageChangeFormat(title, nil)
    end
    currentTitle = title
    pauseMenu:Find("content/buttons/AddPlayer"):SetActive(
        not players.isOnline and HasFreePlayerSlot() and FindFreeGamepad() ~= nil)
    local social = game.UmboUIManager.Instance
    local isLobbyOpen = social ~= nil and social.IsMainPanelEnabled
    -- Hide the pause menu while the lobby is open. Show it again when no other menu is open.
    if isLobbyOpen or not engine.Menu.current then pauseMenu:GetComponent(game.SlidingPanel):Show(not isLobbyOpen) end
    local events = engine.EventSystem.current
    local isBesideMenu = events and not events.isPointerOverInterface and touch.IsInUse()
    local isTapped = Input.WasMousePressed(0) and not engine.Menu.IsIgnoring(nil)
    if isBesideMenu and isTapped then pauseManager:CloseCurrentPanel() end -- a tap beside the menu closes it
end

--- Sets up the pause menu of a match scene that was just loaded.
function inputDevices.SetUpPauseMenu()
    pauseManager = engine.Scene.FindAll(PauseManager)[1]
    pauseManager.findPausingPlayer, pauseMenu, currentTitle = FindPausingPlayer, pauseManager.pauseMenu, nil
    pauseMenu:Find("content/buttons/AddPlayer"):GetComponent(engine.Button).onClick:AddListener(function()
        local gamepad = FindFreeGamepad() -- nil if a player who already has a gamepad presses the button
        if gamepad then players.AddPlayer(gamepad) end
        pauseManager:Resume()
    end)
end

--- Called in every frame. Applies the input of all players, updates the pause menu, and lets players join and leave.
function inputDevices:Update()
    local needsKeyboard = not GetGamepad(firstPlayer) or firstPlayer.isUnplugged
    hud.SelectControlHints(touch.IsInUse() and "fingers" or needsKeyboard and "keyboard" or "controller", players.isOnline,
                           GetGamepad(firstPlayer), FindFriendsGamepad())
    ConfineMouseToWindow()
    for _, player in ipairs(players.all) do
        if player.fighter and engine.Object.IsNull(player.fighter) then -- a mod has destroyed it
            game.GameManager.Instance:RemovePlayer(player.fighter)
            player.fighter = nil -- the player gets a new one on the next map
        end
        ReportUnpluggedGamepad(player)
        if player.fighter then HandleInput(player) end
    end
    UpdatePauseMenu()
    -- Players join after the other steps, because a new fighter can't be controlled before its first frame.
    if not players.isOnline then AddAndRemovePlayers() end
end

return inputDevices
