-- Loads the pictures of long lists only when they become visible, at most one per frame. Loading hundreds of pictures
-- together would take too much time and memory.

local lazyPictures = {}
local waiting = {}

--- Returns whether the upper or lower edge of a picture is visible in its list.
local function IsVisible(picture)
    local position = picture.image.object.position
    local halfHeight = picture.image:GetComponent(engine.Rectangle).height / 2 * picture.image.object.lossyScale.y
    return picture.view:Contains(engine.Vector2(position.x, position.y - halfHeight))
        or picture.view:Contains(engine.Vector2(position.x, position.y + halfHeight))
end

--- Calls `callback` once, when this image becomes visible in its list.
function lazyPictures.CallWhenVisible(image, callback)
    local view = image.object:GetComponentInParent(engine.ScrollView):GetComponent(engine.Rectangle)
    waiting[#waiting + 1] = {image = image, view = view, callback = callback}
end

--- Called in every frame. Loads at most one picture that has become visible, by calling its callback.
function lazyPictures:Update()
    if not engine.Menu.current then return end -- all lists belong to menus, and checking them takes time during fights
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
