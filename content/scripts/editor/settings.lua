-- The panel with the settings of the selected object, such as its size, rotation and speed.

local catalogue = require "editor/catalogue"
local Scene, Vector3, Editor = engine.Scene, engine.Vector3, game.LevelEditor

local settings = {}
local panel, shown, sliders = nil, nil, {}

--- Sliders for the behaviours of objects. Each slider has a label, the name of the saved field, the maximum value and
-- its unit. A slider with `turnedBy` has its zero point in the middle, so that the object can move to both sides. The
-- field `turnedBy` contains the speed, which is negative for movements to the right.
local ways = {
    {Editor.EditObjectMoveH, {"Way", "moveHDistance", 12, "m", turnedBy = "moveHSpeed"}, {"Speed", "moveHSpeed", 8, "m/s"}, {"Rest", "moveHWaitEnd", 4, "s"}},
    {Editor.EditObjectMoveV, {"Way up", "moveVDistance", 10, "m"}, {"Speed up", "moveVSpeed", 8, "m/s"}},
    {Editor.EditObjectRotateSelf, {"Spin", "autoRotateSpeed", 720, "°/s"}},
    {Editor.EditObjectHideClampTime, {"Vanishes every", "hideClampTime", 8, "s"}},
}

local function AddSlider(way, now)
    local label, field, most, unit = unpack(way)
    local row = Scene.Copy(engine.Assets.Load("menus/slider").root, panel:Find("rows"))
    row:Find("name"):GetComponent(engine.Text).text = label
    local slider = {
        bar = row:Find("track"):GetComponent(engine.Scrollbar),
        text = row:Find("value"):GetComponent(engine.Text),
        field = field, most = most, unit = unit, turnedBy = way.turnedBy,
    }
    slider.bar.size = 0.12
    local share = math.abs(now[field]) / most
    slider.bar.value = not way.turnedBy and share or 0.5 + (now[way.turnedBy] < 0 and share or -share) / 2
    slider.last = slider.bar.value
    sliders[#sliders + 1] = slider
end

local function AddButtons(label, ...)
    local row = Scene.Copy(engine.Assets.Load("menus/steps").root, panel:Find("rows"))
    row:Find("name"):GetComponent(engine.Text).text = label
    for i, name in ipairs {"less", "more"} do
        local work = select(i, ...)
        row:Find(name):GetComponent(engine.Button).onClick:AddListener(work)
    end
end

--- Shows the settings of an object. Hides the panel if `object` is nil or has no settings.
function settings.Show(object)
    if not panel then return end
    for i = panel:Find("rows").childCount - 1, 0, -1 do Scene.DestroyNow(panel:Find("rows"):GetChild(i)) end
    shown, sliders = nil, {}
    local placed = object and Editor.LevelManager.Instance:GetLevelObjectByHashCode(object.instanceId)
    local weapon = object and not placed and Editor.LevelManager.Instance:GetWeaponObjectByHashCode(object.instanceId)
    panel:SetActive(placed ~= nil or weapon ~= nil and weapon ~= false)
    if not panel.activeSelf then return end
    shown = object
    panel:Find("title"):GetComponent(engine.Text).text = catalogue.LabelOf(placed and placed.Id or weapon.WeaponName)
    local handle = object:GetComponent(Editor.LevelTransformController)
    if handle then
        AddButtons("Turn", function() handle:AddAngle(15) end, function() handle:AddAngle(-15) end)
        AddButtons("Size", function() handle:AddScaleMultiple(-0.25, 0, 0.5, 3) end, function() handle:AddScaleMultiple(0.25, 0, 0.5, 3) end)
    end
    local behaviours = object:GetComponent(Editor.EditObjectManager)
    for _, way in ipairs(behaviours and ways or {}) do
        if object:GetComponent(way[1]) then
            for i = 2, #way do AddSlider(way[i], behaviours:GetInfo()) end
        end
    end
end

--- Draws the path of a moving object, and its outline at the end of the path.
local function DrawWay(way)
    local touched = shown:GetComponentInChildren(engine.Collider)
    if way.magnitude < 0.1 or not touched then return end
    local color = engine.Color(1, 0.98, 0.94, 1)
    local function Line(from, to)
        for _, aside in ipairs {Vector3(), Vector3(0, 0.03, 0), Vector3(0, 0, 0.03)} do
            engine.Renderer.DrawLine(from + aside, to + aside, color)
        end
    end
    local from, size = touched.bounds.center - Vector3(6, 0, 0), touched.bounds.size / 2
    local to = from + way
    Line(from, to)
    local corners = {Vector3(0, size.y, size.z), Vector3(0, size.y, -size.z), Vector3(0, -size.y, -size.z), Vector3(0, -size.y, size.z)}
    for i, corner in ipairs(corners) do Line(to + corner, to + corners[i % 4 + 1]) end
end

--- Returns the values of all sliders for the saved record, and the movement as a vector.
local function Read()
    local values = {}
    for _, slider in ipairs(sliders) do
        local share = slider.turnedBy and 1 - 2 * slider.bar.value or slider.bar.value
        values[slider.field] = math.floor(share * slider.most * 4 + 0.5) / 4
    end
    local way = Vector3(0, values.moveVDistance or 0, values.moveHDistance or 0)
    for _, slider in ipairs(sliders) do
        if slider.turnedBy and values[slider.field] < 0 then
            values[slider.field], values[slider.turnedBy] = -values[slider.field], -values[slider.turnedBy]
        end
    end
    return values, way
end

--- Called in every frame. Applies a changed slider when the player releases it, so that each change can be undone in
-- one step.
function settings.Update()
    if not shown then return end
    local values, way = Read()
    DrawWay(way)
    local behaviours = shown:GetComponent(Editor.EditObjectManager)
    for _, slider in ipairs(sliders) do
        slider.text.text = ("%g %s"):format(math.abs(values[slider.field]), slider.unit)
        if slider.bar.value ~= slider.last and not engine.Input.IsMouseHeld(0) then
            slider.last = slider.bar.value
            local now = behaviours:GetInfo()
            now[slider.field] = values[slider.field]
            if slider.turnedBy then now[slider.turnedBy] = values[slider.turnedBy] end
            behaviours:SetInfo(now)
            Editor.LevelManager.Instance:ChangeExtendInfoCommand(shown)
        end
    end
end

function settings.Open(to)
    panel, shown, sliders = to, nil, {}
    panel:Find("delete"):GetComponent(engine.Button).onClick:AddListener(function()
        Editor.LevelCreator.Instance:RemoveCurrentSelectedObject()
    end)
end

return settings
