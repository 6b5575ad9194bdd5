-- Shows controls for touchscreens. They appear when somebody touches the screen, and disappear when another device is
-- used.

local fighters = require "match/fighters"
local players = require "match/players"
local Scene, Input, Vector2, TouchPhase = engine.Scene, engine.Input, engine.Vector2, engine.TouchPhase
local touch = {}

local controls, stick, ring, knob, direction, punchKnob
local buttons = {}
local fullPush = 12 -- the value that the fighter expects for a stick that is pushed all the way

--- Sets up the pause button, which replaces the Escape key on touchscreens. The button is hidden in scenes that can't
-- be paused, such as the level editor.
local function SetUpPauseButton()
    local pauseManager, button = Scene.FindAll(game.PauseManager)[1], controls:Find("pause")
    button:SetActive(pauseManager ~= nil)
    button:GetComponent(engine.Button).onClick:AddListener(function()
        if game.PauseManager.isPaused then
            pauseManager:CloseCurrentPanel()
        elseif not engine.Menu.current then
            pauseManager:PauseGame()
        end
    end)
end

local function LoadControls()
    Scene.LoadAdditionalScene("touch")
    controls = Scene.Find("TouchControls")
    local place = controls:Find("stick")
    stick, ring = place:GetComponent(game.ScrollCircle), place:GetComponent(engine.Rectangle)
    knob = place:Find("touch"):GetComponent(engine.Rectangle)
    direction = place:Find("direction"):GetComponent(game.operation_direction)
    punchKnob = controls:Find("punch/knob"):GetComponent(engine.Rectangle)
    for _, name in ipairs {"jump", "punch", "block", "grab"} do
        buttons[name] = {place = controls:Find(name):GetComponent(engine.Rectangle), isHeld = false}
    end
    SetUpPauseButton()
end

--- Returns whether the first player uses another device than the touchscreen. Gamepads of other players don't count.
local function IsOtherInputDeviceUsed()
    for _, gamepad in ipairs(Input.gamepads) do
        local isUsed = gamepad.anyButton or gamepad.leftStick.magnitude > 0.5
        if isUsed and not players.FindOwner(gamepad) then return true end
    end
    return Input.anyKeyPressed or #Input.touches == 0 and Input.IsMouseHeld(0)
end

--- Returns whether the first player uses the touchscreen. Also shows the controls after a touch, and hides them when
-- another device is used.
function touch.IsInUse()
    if controls and engine.Object.IsNull(controls) then controls = nil end -- they were destroyed together with their scene
    if #Input.touches > 0 then
        if not controls then LoadControls() end
        controls:SetActive(true)
    elseif controls and IsOtherInputDeviceUsed() then
        controls:SetActive(false)
    end
    return controls ~= nil and controls.activeSelf
end

function touch.HideControls()
    if controls and not engine.Object.IsNull(controls) then controls:SetActive(false) end
end

--- Returns the position of the stick on the screen. (0, 0) is the center, and the edge has a distance of 1. If the
-- player has released the stick, it moves back to the center.
local function GetStickPosition()
    if not stick.isDragged then knob.anchoredPosition = Vector2(0, 0) end
    return knob.anchoredPosition / (ring.width / 2)
end

local punchFinger -- the finger that pressed the punch button; it may move away from the button

--- Updates whether a button is held. A button that isn't usable counts as released.
local function UpdateButton(button, isUsable)
    local wasHeld, isPunch = button.isHeld, button == buttons.punch
    button.isHeld = false
    for _, finger in ipairs(Input.touches) do
        local isOn = button.place:Contains(finger.position)
        if isPunch and isOn and finger.phase == TouchPhase.Began then punchFinger = finger.id end
        local isPunchFinger = finger.id == punchFinger
        if finger.phase >= TouchPhase.Ended then
            if isPunchFinger then punchFinger = nil end
        elseif isPunchFinger and isPunch or isOn and not isPunchFinger then
            button.isHeld = true
        end
    end
    button.isHeld = button.isHeld and isUsable
    button.wasPressed = button.isHeld and not wasHeld
    return button
end

--- Returns the direction in which the player drags the punch button, or nil if it isn't dragged. The fighter punches in
-- this direction.
local function GetPunchDirection()
    local direction = punchKnob.anchoredPosition / (buttons.punch.place.width / 2)
    return direction.magnitude > 0.35 and direction or nil
end

function touch.IsJumpButtonHeld() return touch.IsInUse() and buttons.jump.isHeld end

--- Returns whether the first player, who has the mouse and the touchscreen, can use the open menu. Returns false if the
-- menu belongs to another player, for example the wardrobe.
function touch.IsUsingMenu()
    local menu = engine.Menu.current
    return menu ~= nil and menu.usesKeyboard
end

--- Applies the input from the touchscreen to a fighter. Called in every frame.
function touch.HandleInput(fighter)
    direction.fighter = fighter
    if fighter.info.isDead then return end
    -- A menu may cover the controls. A tap on a button of the wardrobe must not make the fighter jump.
    local isUsable = not touch.IsUsingMenu()
    local movement, punchDirection = GetStickPosition(), GetPunchDirection()
    if not isUsable then movement, punchDirection = Vector2(0, 0), nil end
    local aim = punchDirection or movement -- without a dragged button, the fighter aims where it runs
    if aim.magnitude > 0.2 then fighter:UserAimForLua(aim.x, aim.y, true) end
    fighters.RunOrTurn(fighter, movement.x, aim.x,
        function() fighter:LeftForLua(movement.x * fullPush, movement.y * fullPush) end,
        function() fighter:RightForLua(movement.x * fullPush, movement.y * fullPush) end)
    fighter.PlayerActions.Movement.Value = movement -- `LeftForLua` sets the vertical part to 0, but ducking needs it
    fighters.HandleButtons(fighter, {
        JumpWasPressed = UpdateButton(buttons.jump, isUsable).wasPressed,
        PunchOrFire = UpdateButton(buttons.punch, isUsable),
        Block = UpdateButton(buttons.block, isUsable),
        Throw = UpdateButton(buttons.grab, isUsable),
    })
end

return touch
