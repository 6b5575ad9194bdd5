-- What can be changed about the thing that is selected.

local Scene, Editor = engine.Scene, game.LevelEditor

local settings = {}
local panel, shown, sliders = nil, nil, {}

--- Of all things that move by themselves: a label, the record's field, the largest value and its unit.
local ways = {
    {Editor.EditObjectMoveH, {"Way", "moveHDistance", 12, "m"}, {"Speed", "moveHSpeed", 8, "m/s"}, {"Rest", "moveHWaitEnd", 4, "s"}},
    {Editor.EditObjectMoveV, {"Way up", "moveVDistance", 10, "m"}, {"Speed up", "moveVSpeed", 8, "m/s"}},
    {Editor.EditObjectRotateSelf, {"Turns", "autoRotateSpeed", 720, "°/s"}},
    {Editor.EditObjectHideClampTime, {"Vanishes every", "hideClampTime", 8, "s"}},
}

local function AddSlider(way, now)
    local label, field, most, unit = unpack(way)
    local row = Scene.Copy(engine.Assets.Load("menus/slider").root, panel:Find("rows"))
    row:Find("name"):GetComponent(engine.Text).text = label
    local slider = {
        bar = row:Find("track"):GetComponent(engine.Scrollbar),
        text = row:Find("value"):GetComponent(engine.Text),
        field = field, most = most, unit = unit,
    }
    slider.bar.size = 0.12
    slider.bar.value = math.abs(now[field]) / most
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

--- The panel follows the selection.
function settings.Show(object)
    if not panel then return end
    for i = panel:Find("rows").childCount - 1, 0, -1 do Scene.DestroyNow(panel:Find("rows"):GetChild(i)) end
    shown, sliders = nil, {}
    local placed = object and Editor.LevelManager.Instance:GetLevelObjectByHashCode(object.instanceId)
    local weapon = object and not placed and Editor.LevelManager.Instance:GetWeaponObjectByHashCode(object.instanceId)
    panel:SetActive(placed ~= nil or weapon ~= nil and weapon ~= false)
    if not panel.activeSelf then return end
    shown = object
    local name = placed and placed.Id or weapon.WeaponName:match("([^/]+)$"):gsub("_", " ")
    panel:Find("title"):GetComponent(engine.Text).text = name:sub(1, 1):upper() .. name:sub(2):lower()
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
    panel:GetComponent(engine.Rectangle).sizeDelta = engine.Vector2(0, 56 + (handle and 80 or 0) + 46 * #sliders)
end

--- One command for one pull at a slider.
function settings.Update()
    if not shown then return end
    local behaviours = shown:GetComponent(Editor.EditObjectManager)
    for _, slider in ipairs(sliders) do
        local value = math.floor(slider.bar.value * slider.most * 4 + 0.5) / 4
        slider.text.text = ("%g %s"):format(value, slider.unit)
        if slider.bar.value ~= slider.last and not engine.Input.IsMouseHeld(0) then
            slider.last = slider.bar.value
            local now = behaviours:GetInfo()
            now[slider.field] = value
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
