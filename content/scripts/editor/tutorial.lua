-- A tutorial for empty maps: an animated hand draws a rectangle of ground. It disappears when the map is no longer
-- empty.

local Vector2, Time = engine.Vector2, engine.Time
local tutorial = {}
local tutorialPanel, block, hand

function tutorial.SetUp(panel)
    tutorialPanel = panel
    block, hand = panel:Find("block"):GetComponent(engine.Rectangle), panel:Find("hand"):GetComponent(engine.Rectangle)
end

--- Called in every frame. Shows the animation only while ground is selected in the palette.
function tutorial.Update(isGroundSelected)
    local isNeeded = isGroundSelected and game.LevelEditor.LevelManager.Instance.NumberOfPlacedObjects == 0 and not engine.Input.IsMouseHeld(0)
    if tutorialPanel.activeSelf ~= isNeeded then tutorialPanel:SetActive(isNeeded) end
    if not isNeeded then return end
    local progress = math.min(math.max(Time.unscaledTime % 3 - 0.5, 0) / 1.4, 1)
    progress = progress * progress * (3 - 2 * progress)
    block.sizeDelta = Vector2(420 * progress, 110 * progress)
    hand.anchoredPosition = Vector2(420 * progress, -110 * progress)
end

return tutorial
