-- Pictures in long lists come one in a frame, and only once they are in sight: hundreds take time and memory.

local pictures = {}
local waiting = {}

--- Any part of it. Pictures have their pivot in the middle.
local function IsInSight(one)
    local at = one.image.object.position
    local half = one.image:GetComponent(engine.Rectangle).height / 2 * one.image.object.lossyScale.y
    return one.view:Contains(engine.Vector2(at.x, at.y - half)) or one.view:Contains(engine.Vector2(at.x, at.y + half))
end

--- Calls `Show` when somebody can see that image in the list.
function pictures.WhenInSight(image, Show)
    local view = image.object:GetComponentInParent(engine.ScrollView):GetComponent(engine.Rectangle)
    waiting[#waiting + 1] = {image = image, view = view, Show = Show}
end

function pictures:Update()
    for i, one in ipairs(waiting) do
        local isGone = engine.Object.IsNull(one.image)
        if isGone or one.image.object.activeInHierarchy and IsInSight(one) then
            table.remove(waiting, i)
            if not isGone then return one.Show() end
        end
    end
end
ModuleManager.Add(pictures)

return pictures
