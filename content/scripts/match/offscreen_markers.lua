-- Shows markers at the edge of the screen. Each marker points to a fighter that has left the visible part of the map.

local Vector2, Vector3, Rectangle, Image = engine.Vector2, engine.Vector3, engine.Rectangle, engine.Image
local offscreenMarkers = {}
-- Distance between a marker and the edge of the screen. It is larger at the top, because the players' cards are there.
local edge, topEdge = 40, 98

local function Clamp(low, value, high) return math.max(low, math.min(value, high)) end

--- Returns the position of a fighter on the canvas if the fighter is completely outside the screen. Otherwise returns
-- nothing.
local function FindOffscreenPosition(fighter, canvasWidth, canvasHeight, canvasScale)
    local camera = engine.Camera.main
    local position = camera:WorldToScreenPoint(fighter.Torso.position)
    local x, y = position.x / canvasScale, position.y / canvasScale
    local reach = canvasHeight / camera.orthographicSize / 2 -- length of the fighter's limbs on the canvas
    if x < -reach or x > canvasWidth + reach or y < -reach or y > canvasHeight + reach then return x, y end
end

local function UpdateMarker(marker, fighter, canvasWidth, canvasHeight, canvasScale)
    local isFighting = fighter and not fighter.info.isDead and game.GameManager.inFight
    local x, y
    if isFighting then x, y = FindOffscreenPosition(fighter, canvasWidth, canvasHeight, canvasScale) end
    marker:SetActive(x ~= nil)
    if not x then return end
    local markerX, markerY = Clamp(edge, x, canvasWidth - edge), Clamp(edge, y, canvasHeight - topEdge)
    marker:GetComponent(Rectangle).anchoredPosition = Vector2(markerX, markerY)
    local angle = math.atan2(y - markerY, x - markerX)
    marker:Find("direction").localEulerAngles = Vector3(0, 0, math.deg(angle))
    marker:Find("head/eyes"):GetComponent(Rectangle).anchoredPosition = Vector2(math.cos(angle), math.sin(angle)) * 4
    for _, part in ipairs {"direction/tip", "head"} do
        marker:Find(part):GetComponent(Image).color = fighter.info:GetCharMaterial().color
    end
end

--- Updates the markers that point to fighters outside the screen. Called in every frame. `markers` is an object that
-- contains a marker for each player.
function offscreenMarkers.Update(markers, players)
    local unit = markers:GetComponentInParent(engine.Canvas).scaleFactor
    local width, height = engine.Window.width / unit, engine.Window.height / unit
    for i = 1, markers.childCount do
        UpdateMarker(markers:GetChild(i - 1), players[i] and players[i].fighter, width, height, unit)
    end
end

return offscreenMarkers
