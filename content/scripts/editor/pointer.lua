-- For who builds with a controller: the right stick moves the pointer, and the right trigger presses.

local Input, Vector2, Vector3 = engine.Input, engine.Vector2, engine.Vector3
local pointer = {}
local cross, isPressed, at = nil, false, nil

function pointer.Open(to) cross, isPressed, at = to, false, nil end

--- It begins in the middle of the map.
local function Begin()
    local camera = engine.Camera.main
    local middle = camera:WorldToScreenPoint(camera:ViewportToWorldPoint(Vector3(0.5, 0.5, 0)))
    return Vector2(middle.x, middle.y)
end

--- Whoever plays has no use for it.
function pointer.Hide() cross:SetActive(false) end

--- Every frame.
function pointer.Update()
    local pad = Input.activeGamepad
    local push = pad and pad.rightStick or Vector2()
    local presses = pad ~= nil and pad:Get("RightTrigger").isHeld
    if push.magnitude > 0 then
        at = (at or Begin()) + push * (push.magnitude * 14)
        at = Vector2(math.max(0, math.min(engine.Window.width, at.x)), math.max(0, math.min(engine.Window.height, at.y)))
        Input.SendMousePosition(at)
    elseif at and (Input.mousePosition - at).magnitude > 2 then
        at = nil -- somebody took the mouse
    end
    if presses ~= isPressed and at then Input.SendMouseButton(0, presses) end
    isPressed = presses
    cross:SetActive(at ~= nil)
    if at then cross.position = Vector3(at.x, at.y, 0) end
end

return pointer
