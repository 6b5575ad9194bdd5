-- A tutorial for empty maps: an animated hand draws a rectangle of ground. It disappears when the map is no longer
-- empty.

local Vector2, Time = engine.Vector2, engine.Time
local lesson = {}
local shown, block, hand

function lesson.Open(to)
    shown = to
    block, hand = to:Find("block"):GetComponent(engine.Rectangle), to:Find("hand"):GetComponent(engine.Rectangle)
end

--- Called in every frame. `isGround` says whether ground is selected in the palette. Shows the animation only then.
function lesson.Update(isGround)
    local isNeeded = isGround and game.LevelEditor.LevelManager.Instance.NumberOfPlacedObjects == 0 and not engine.Input.IsMouseHeld(0)
    if shown.activeSelf ~= isNeeded then shown:SetActive(isNeeded) end
    if not isNeeded then return end
    local way = math.min(math.max(Time.unscaledTime % 3 - 0.5, 0) / 1.4, 1)
    way = way * way * (3 - 2 * way)
    block.sizeDelta = Vector2(420 * way, 110 * way)
    hand.anchoredPosition = Vector2(420 * way, -110 * way)
end

return lesson
