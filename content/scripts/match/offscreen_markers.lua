-- Markers at the edge of the screen. Each one shows where a fighter is who has left the visible part of the map.

local Vector2, Vector3, Rectangle, Image = engine.Vector2, engine.Vector3, engine.Rectangle, engine.Image
local offscreenMarkers = {}
-- Distance between a marker and the edge of the screen; at the top there is more space, because of the players' cards.
local edge, topEdge = 40, 98

local function Clamp(low, value, high) return math.max(low, math.min(value, high)) end

--- Returns the position of a fighter on the canvas if no part of it is visible, and nothing otherwise.
local function FindOffscreenPosition(fighter, width, height, unit)
    local camera = engine.Camera.main
    local position = camera:WorldToScreenPoint(fighter.Torso.position)
    local x, y = position.x / unit, position.y / unit
    local reach = height / camera.orthographicSize / 2 -- the length of its limbs
    if x < -reach or x > width + reach or y < -reach or y > height + reach then return x, y end
end

local function UpdateMarker(marker, fighter, width, height, unit)
    local isFighting = fighter and not fighter.info.isDead and game.GameManager.inFight
    local x, y
    if isFighting then x, y = FindOffscreenPosition(fighter, width, height, unit) end
    marker:SetActive(x ~= nil)
    if not x then return end
    local markerX, markerY = Clamp(edge, x, width - edge), Clamp(edge, y, height - topEdge)
    marker:GetComponent(Rectangle).anchoredPosition = Vector2(markerX, markerY)
    local angle = math.atan2(y - markerY, x - markerX)
    marker:Find("way").localEulerAngles = Vector3(0, 0, math.deg(angle))
    marker:Find("head/eyes"):GetComponent(Rectangle).anchoredPosition = Vector2(math.cos(angle), math.sin(angle)) * 4
    for _, part in ipairs {"way/tip", "head"} do
        marker:Find(part):GetComponent(Image).color = fighter.info:GetCharMaterial().color
    end
end

--- Called in every frame. `marks` contains a marker for each player.
function offscreenMarkers.Update(marks, players)
    local unit = marks:GetComponentInParent(engine.Canvas).scaleFactor
    local width, height = engine.Window.width / unit, engine.Window.height / unit
    for i = 1, marks.childCount do
        UpdateMarker(marks:GetChild(i - 1), players[i] and players[i].fighter, width, height, unit)
    end
end

return offscreenMarkers
