-- Loads the pictures of long lists only when they become visible, at most one per frame. Loading hundreds of pictures
-- together would take too much time and memory.

local lazyPictures = {}
local lists = {} -- for each scrollable list: its visible area, and the pictures that aren't loaded yet

--- Returns whether the upper or lower edge of a picture is in the visible area of its list.
local function IsVisible(picture, view)
    local position = picture.image.object.position
    local halfHeight = picture.image:GetComponent(engine.Rectangle).height / 2 * picture.image.object.lossyScale.y
    return view:Contains(engine.Vector2(position.x, position.y - halfHeight))
        or view:Contains(engine.Vector2(position.x, position.y + halfHeight))
end

--- Calls `callback` once, when this image becomes visible in its list.
function lazyPictures.CallWhenVisible(image, callback)
    local view, list = image.object:GetComponentInParent(engine.ScrollView):GetComponent(engine.Rectangle), nil
    for _, other in ipairs(lists) do
        if other.view == view then list = other end
    end
    if not list then
        list = {view = view, pictures = {}}
        lists[#lists + 1] = list
    end
    list.pictures[#list.pictures + 1] = {image = image, callback = callback}
end

--- Loads the first visible picture of a list, by calling its callback. Returns whether there was one.
local function LoadVisiblePicture(list)
    for i, picture in ipairs(list.pictures) do
        local isGone = engine.Object.IsNull(picture.image)
        if isGone or picture.image.object.activeInHierarchy and IsVisible(picture, list.view) then
            table.remove(list.pictures, i)
            if not isGone then
                picture.callback()
                return true
            end
        end
    end
end

--- Called in every frame. Loads at most one picture that has become visible. Skips hidden lists as a whole, because
-- checking each of their pictures would take time during fights.
function lazyPictures:Update()
    for i, list in ipairs(lists) do
        if engine.Object.IsNull(list.view) then return table.remove(lists, i) end
        if list.view.object.activeInHierarchy and LoadVisiblePicture(list) then return end
    end
end
ModuleManager.Add(lazyPictures)

return lazyPictures
