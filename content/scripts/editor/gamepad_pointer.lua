-- Moves the pointer with a gamepad in the level editor. The right stick moves it, and the right trigger clicks.

local Input, Vector2, Vector3 = engine.Input, engine.Vector2, engine.Vector3
local gamepadPointer = {}
-- `isPressed` is true while the trigger holds the mouse button. `position` is nil while the player uses the mouse.
local cursor, isPressed, position = nil, false, nil

function gamepadPointer.SetUp(panel) cursor, isPressed, position = panel, false, nil end

--- Returns the screen position of the center of the map view, where the pointer begins.
local function GetStartPosition()
    local camera = engine.Camera.main
    local middle = camera:WorldToScreenPoint(camera:ViewportToWorldPoint(Vector3(0.5, 0.5, 0)))
    return Vector2(middle.x, middle.y)
end

--- Hides the pointer, and releases the mouse button if the trigger holds it. Called during play tests and when the editor
-- closes.
function gamepadPointer.Hide()
    if isPressed then Input.SendMouseButton(0, false) end
    isPressed = false
    cursor:SetActive(false)
end

--- Called in every frame. Moves the pointer, and converts the trigger to mouse clicks.
function gamepadPointer.Update()
    local pad = Input.activeGamepad
    local push = pad and pad.rightStick or Vector2()
    local trigger = pad and pad:Get("RightTrigger")
    if position and (Input.mousePosition - position).magnitude > 5 then position = nil end -- the player has moved the mouse
    -- Worn sticks don't return to their center exactly, and must not take the pointer away from the mouse.
    if push.magnitude > (position and 0 or 0.3) then
        local maxSpeed = 14 * engine.Window.height / 720 -- pixels per frame
        position = (position or GetStartPosition()) + push * (push.magnitude * maxSpeed)
        position = Vector2(math.max(0, math.min(engine.Window.width, position.x)), math.max(0, math.min(engine.Window.height, position.y)))
        Input.SendMousePosition(position)
    end
    local wasPressed = isPressed
    isPressed = trigger ~= nil and trigger.isHeld and (isPressed or trigger.wasPressed and position ~= nil)
    if isPressed ~= wasPressed then Input.SendMouseButton(0, isPressed) end
    cursor:SetActive(position ~= nil)
    if position then cursor.position = Vector3(position.x, position.y, 0) end
end

return gamepadPointer
