-- Whoever has left the picture, but not the fight: a head at the rim tells where.

local Vector2, Vector3, Rectangle, Image = engine.Vector2, engine.Vector3, engine.Rectangle, engine.Image
local strays = {}
local edge, upper = 40, 98 -- canvas units that a head keeps from the rim; above stand the health cards

local function Between(low, value, high) return math.max(low, math.min(value, high)) end

--- Where the fighter is on the canvas, if nothing of it can be seen.
local function OutOfSight(fighter, width, height, unit)
    local camera = engine.Camera.main
    local at = camera:WorldToScreenPoint(fighter.Torso.position)
    local x, y, reach = at.x / unit, at.y / unit, height / camera.orthographicSize / 2 -- of its limbs
    if x < -reach or x > width + reach or y < -reach or y > height + reach then return x, y end
end

local function Show(mark, fighter, width, height, unit)
    local isFighting = fighter and not fighter.info.isDead and game.GameManager.inFight
    local x, y
    if isFighting then x, y = OutOfSight(fighter, width, height, unit) end
    mark:SetActive(x ~= nil)
    if not x then return end
    local atX, atY = Between(edge, x, width - edge), Between(edge, y, height - upper)
    mark:GetComponent(Rectangle).anchoredPosition = Vector2(atX, atY)
    local angle = math.atan2(y - atY, x - atX)
    mark:Find("way").localEulerAngles = Vector3(0, 0, math.deg(angle))
    mark:Find("head/eyes"):GetComponent(Rectangle).anchoredPosition = Vector2(math.cos(angle), math.sin(angle)) * 4
    for _, part in ipairs {"way/tip", "head"} do
        mark:Find(part):GetComponent(Image).color = fighter.info:GetCharMaterial().color
    end
end

--- Every frame. `marks` is the object that holds a head for each player.
function strays.Update(marks, players)
    local unit = marks:GetComponentInParent(engine.Canvas).scaleFactor
    local width, height = engine.Window.width / unit, engine.Window.height / unit
    for i = 1, marks.childCount do
        Show(marks:GetChild(i - 1), players[i] and players[i].fighter, width, height, unit)
    end
end

return strays
