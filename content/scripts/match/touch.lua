-- Playing with the fingers. The controls appear when somebody touches the screen, and go when another device is used.

local fighters = require "match/fighters"
local Scene, Input, Vector2, TouchPhase = engine.Scene, engine.Input, engine.Vector2, engine.TouchPhase
local touch = {
    othersPads = {}, -- controllers of other players, who leave the controls on the screen alone
}

local controls, stick, ring, knob, direction, fist
local buttons = {}
local fullPush = 12 -- the displacement that the fighter takes for a stick at its end

--- Fingers have no Escape. Where nobody can pause, as in the editor, there is no button for it.
local function OfferPause()
    local manager, button = Scene.FindAll(game.PauseManager)[1], controls:Find("pause")
    button:SetActive(manager ~= nil)
    button:GetComponent(engine.Button).onClick:AddListener(function()
        if game.PauseManager.isPaused then manager:StepBack() elseif not engine.Menu.current then manager:PauseGame() end
    end)
end

local function Load()
    Scene.LoadAdditive("touch")
    controls = Scene.Find("TouchControls")
    local place = controls:Find("stick")
    stick, ring = place:GetComponent(game.ScrollCircle), place:GetComponent(engine.Rectangle)
    knob = place:Find("touch"):GetComponent(engine.Rectangle)
    direction = place:Find("direction"):GetComponent(game.operation_direction)
    fist = controls:Find("punch/knob"):GetComponent(engine.Rectangle)
    for _, name in ipairs {"jump", "punch", "block", "grab"} do
        buttons[name] = {place = controls:Find(name):GetComponent(engine.Rectangle), isHeld = false}
    end
    OfferPause()
end

local function IsOthers(pad)
    for _, other in ipairs(touch.othersPads) do
        if other == pad then return true end
    end
end

local function OtherDeviceIsUsed()
    for _, pad in ipairs(Input.gamepads) do
        if pad.anyButton and not IsOthers(pad) then return true end
    end
    return Input.anyKeyPressed or #Input.touches == 0 and Input.IsMouseHeld(0)
end

function touch.IsInUse()
    if controls and engine.Object.IsNull(controls) then controls = nil end -- they went with their scene
    if #Input.touches > 0 then
        if not controls then Load() end
        controls:SetActive(true)
    elseif controls and OtherDeviceIsUsed() then
        controls:SetActive(false)
    end
    return controls ~= nil and controls.activeSelf
end

--- Nobody fights any more.
function touch.Hide()
    if controls and not engine.Object.IsNull(controls) then controls:SetActive(false) end
end

--- How far the knob is pushed, 1 at the ring. Let go, it returns to the middle.
local function Push()
    if not stick.isDragged then knob.anchoredPosition = Vector2(0, 0) end
    return knob.anchoredPosition / (ring.width / 2)
end

local pulling -- the finger that went down on the punch button, and may leave it

local function Look(button)
    local before, isFist = button.isHeld, button == buttons.punch
    button.isHeld = false
    for _, finger in ipairs(Input.touches) do
        local isOn = button.place:Contains(finger.position)
        if isFist and isOn and finger.phase == TouchPhase.Began then pulling = finger.id end
        local isItsOwn = finger.id == pulling
        if finger.phase >= TouchPhase.Ended then
            if isItsOwn then pulling = nil end
        elseif isItsOwn and isFist or isOn and not isItsOwn then
            button.isHeld = true
        end
    end
    button.wasPressed = button.isHeld and not before
    return button
end

--- Where to strike or shoot, if the punch button is pulled that way.
local function Pull()
    local pull = fist.anchoredPosition / (buttons.punch.place.width / 2)
    return pull.magnitude > 0.35 and pull or nil
end

function touch.HoldsJump() return touch.IsInUse() and buttons.jump.isHeld end

--- One game frame of the commands that the fingers give.
function touch.Drive(fighter)
    direction.fighter = fighter
    if fighter.info.isDead then return end
    local push, pull = Push(), Pull()
    local aim = pull or push -- where one runs
    if aim.magnitude > 0.2 then fighter:UserAimForLua(aim.x, aim.y, true) end
    fighters.Run(fighter, push.x, aim.x,
        function() fighter:LeftForLua(push.x * fullPush, push.y * fullPush) end,
        function() fighter:RightForLua(push.x * fullPush, push.y * fullPush) end)
    fighter.PlayerActions.Movement.Value = push -- running forgets the height, which ducks
    fighters.Act(fighter, {
        JumpWasPressed = Look(buttons.jump).wasPressed,
        PunchOrFire = Look(buttons.punch),
        Block = Look(buttons.block),
        Throw = Look(buttons.grab),
    })
end

return touch
