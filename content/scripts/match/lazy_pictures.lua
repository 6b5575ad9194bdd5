-- Loads the pictures of long lists only when they become visible, and one per frame. Hundreds of pictures would take
-- too much time and memory.

local lazyPictures = {}
local waiting = {}

--- Returns whether any part of a picture is visible. Its position is the center.
local function IsVisible(entry)
    local position = entry.image.object.position
    local halfHeight = entry.image:GetComponent(engine.Rectangle).height / 2 * entry.image.object.lossyScale.y
    return entry.view:Contains(engine.Vector2(position.x, position.y - halfHeight))
        or entry.view:Contains(engine.Vector2(position.x, position.y + halfHeight))
end

--- Calls `callback` when this image becomes visible in its list.
function lazyPictures.CallWhenVisible(image, callback)
    local view = image.object:GetComponentInParent(engine.ScrollView):GetComponent(engine.Rectangle)
    waiting[#waiting + 1] = {image = image, view = view, callback = callback}
end

--- Called in every frame. Handles one picture at most.
function lazyPictures:Update()
    for i, entry in ipairs(waiting) do
        local isGone = engine.Object.IsNull(entry.image)
        if isGone or entry.image.object.activeInHierarchy and IsVisible(entry) then
            table.remove(waiting, i)
            if not isGone then return entry.callback() end
        end
    end
end
ModuleManager.Add(lazyPictures)

return lazyPictures
