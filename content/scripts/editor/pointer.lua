-- Moves the pointer with a gamepad in the level editor. The right stick moves it, and the right trigger clicks.

local Input, Vector2, Vector3 = engine.Input, engine.Vector2, engine.Vector3
local pointer = {}
local cross, isPressed, at = nil, false, nil

function pointer.Open(to) cross, isPressed, at = to, false, nil end

--- Returns the center of the map on the screen, where the pointer begins.
local function Begin()
    local camera = engine.Camera.main
    local middle = camera:WorldToScreenPoint(camera:ViewportToWorldPoint(Vector3(0.5, 0.5, 0)))
    return Vector2(middle.x, middle.y)
end

--- Hides the pointer. Called during play tests.
function pointer.Hide() cross:SetActive(false) end

--- Called in every frame. Moves the pointer, and converts the trigger to mouse clicks.
function pointer.Update()
    local pad = Input.activeGamepad
    local push = pad and pad.rightStick or Vector2()
    local presses = pad ~= nil and pad:Get("RightTrigger").isHeld
    if push.magnitude > 0 then
        at = (at or Begin()) + push * (push.magnitude * 14)
        at = Vector2(math.max(0, math.min(engine.Window.width, at.x)), math.max(0, math.min(engine.Window.height, at.y)))
        Input.SendMousePosition(at)
    elseif at and (Input.mousePosition - at).magnitude > 2 then
        at = nil -- the player has moved the mouse
    end
    if presses ~= isPressed and at then Input.SendMouseButton(0, presses) end
    isPressed = presses
    cross:SetActive(at ~= nil)
    if at then cross.position = Vector3(at.x, at.y, 0) end
end

return pointer
