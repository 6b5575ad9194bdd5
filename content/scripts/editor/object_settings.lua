-- The panel with the settings of the selected object, such as its size, rotation and speed.

local catalogue = require "editor/catalogue"
local Scene, Vector3, Editor = engine.Scene, engine.Vector3, game.LevelEditor

local objectSettings = {}
local panel, selectedObject, sliders = nil, nil, {}

--- Sliders for the behaviors of objects. Each slider has a label, the name of the saved field, the maximum value and
-- its unit. A slider with `speedField` has its zero point in the middle, so that the object can move to both sides.
-- `speedField` is the name of the saved field with the speed, which is negative for movements to the right. This sign
-- would be lost at zero, so speeds have a `minimum`.
local behaviourSliders = {
    {Editor.EditObjectMoveH, {"↔ Distance", "moveHDistance", 12, "m", speedField = "moveHSpeed"}, {"↔ Speed", "moveHSpeed", 8, "m/s", minimum = 0.25}, {"Wait", "moveHWaitEnd", 4, "s"}},
    {Editor.EditObjectMoveV, {"↕ Distance", "moveVDistance", 10, "m"}, {"↕ Speed", "moveVSpeed", 8, "m/s", minimum = 0.25}},
    {Editor.EditObjectRotateSelf, {"Spin", "autoRotateSpeed", 720, "°/s"}},
    {Editor.EditObjectHideClampTime, {"Vanishes every", "hideClampTime", 8, "s"}},
}

--- Returns the value of a slider, in steps of 0.25. Distances to the right are negative.
local function GetValue(slider)
    local fraction = slider.speedField and 1 - 2 * slider.bar.value or slider.bar.value
    return math.max(math.floor(fraction * slider.maximum * 4 + 0.5) / 4, slider.minimum)
end

local function AddSlider(definition, currentValues)
    local label, field, maximum, unit = unpack(definition)
    local row = Scene.Copy(engine.Assets.Load("menus/slider").root, panel:Find("rows"))
    row:Find("name"):GetComponent(engine.Text).text = label
    local slider = {
        bar = row:Find("track"):GetComponent(engine.Scrollbar),
        text = row:Find("value"):GetComponent(engine.Text),
        field = field, minimum = definition.minimum or -maximum, maximum = maximum, unit = unit, speedField = definition.speedField,
    }
    slider.bar.size = 0.12
    local fraction = math.abs(currentValues[field]) / maximum
    slider.bar.value = not definition.speedField and fraction or 0.5 + (currentValues[definition.speedField] < 0 and fraction or -fraction) / 2
    slider.last = GetValue(slider) -- the value that was applied last
    sliders[#sliders + 1] = slider
end

--- Adds a row with the buttons "less" and "more". The two functions after `label` are called when the player clicks
-- these buttons.
local function AddStepButtons(label, ...)
    local row = Scene.Copy(engine.Assets.Load("menus/number_stepper").root, panel:Find("rows"))
    row:Find("name"):GetComponent(engine.Text).text = label
    for i, name in ipairs {"less", "more"} do
        local onClick = select(i, ...)
        row:Find(name):GetComponent(engine.Button).onClick:AddListener(function()
            onClick()
            Editor.LevelCreator.Instance:GenerateSnapCornersFaces() -- new objects align with the changed edges
        end)
    end
end

--- Shows the settings of an object. Hides the panel if `object` is nil or has no settings.
function objectSettings.ShowObject(object)
    if not panel then return end
    for i = panel:Find("rows").childCount - 1, 0, -1 do Scene.DestroyNow(panel:Find("rows"):GetChild(i)) end
    selectedObject, sliders = nil, {}
    local placed = object and Editor.LevelManager.Instance:GetLevelObjectByHashCode(object.instanceId)
    local weapon = object and not placed and Editor.LevelManager.Instance:GetWeaponObjectByHashCode(object.instanceId)
    panel:SetActive(placed ~= nil or weapon ~= nil and weapon ~= false)
    if not panel.activeSelf then return end
    selectedObject = object
    panel:Find("title"):GetComponent(engine.Text).text = catalogue.GetLabel(placed and placed.Id or weapon.WeaponName)
    local handle = object:GetComponent(Editor.LevelTransformController)
    if handle then
        local angle = object.right.x > 0 and 15 or -15 -- the mirror image of a conveyor is seen from behind
        AddStepButtons("Rotate", function() handle:AddAngle(angle) end, function() handle:AddAngle(-angle) end)
        AddStepButtons("Size", function() handle:AddScaleMultiple(-0.25, 0, 0.5, 3) end, function() handle:AddScaleMultiple(0.25, 0, 0.5, 3) end)
    end
    local behaviours = object:GetComponent(Editor.EditObjectManager)
    for _, entry in ipairs(behaviours and behaviourSliders or {}) do
        if object:GetComponent(entry[1]) then
            for i = 2, #entry do AddSlider(entry[i], behaviours:GetInfo()) end
        end
    end
end

--- Draws the path of a moving object, and its outline at the end of the path. If it moves in both directions, draws a
-- frame around the area in which it moves.
local function DrawPath(movement)
    local collider = selectedObject:GetComponentInChildren(engine.Collider)
    if movement.magnitude < 0.1 or not collider then return end
    local color = engine.Color(1, 0.98, 0.94, 1)
    local function Line(from, to)
        for _, offset in ipairs {Vector3(), Vector3(0, 0.03, 0), Vector3(0, 0, 0.03)} do
            engine.Renderer.DrawLine(from + offset, to + offset, color)
        end
    end
    local function Rectangle(center, size, rotation)
        local y, z = size.y / 2, size.z / 2
        local corners = {Vector3(0, y, z), Vector3(0, y, -z), Vector3(0, -y, -z), Vector3(0, -y, z)}
        for i, corner in ipairs(corners) do Line(center + rotation * corner, center + rotation * corners[i % 4 + 1]) end
    end
    local from = collider.bounds.center - Vector3(6, 0, 0)
    if movement.y ~= 0 and movement.z ~= 0 then
        -- Each direction has its own speed, so the object moves on a zigzag path through this area.
        local size = collider.bounds.size + Vector3(0, movement.y, math.abs(movement.z))
        return Rectangle(from + movement / 2, size, engine.Quaternion())
    end
    Line(from, from + movement)
    local box = selectedObject:GetComponentInChildren(engine.BoxCollider)
    if not box then return end
    local scale = box.object.lossyScale
    Rectangle(from + movement, Vector3(0, box.size.y * scale.y, box.size.z * scale.z), box.object.rotation)
end

--- Returns the values of all sliders for the saved record, and the movement as a vector.
local function ReadSliders()
    local values = {}
    for _, slider in ipairs(sliders) do values[slider.field] = GetValue(slider) end
    local movement = Vector3(0, values.moveVDistance or 0, values.moveHDistance or 0)
    for _, slider in ipairs(sliders) do
        if slider.speedField and values[slider.field] < 0 then
            values[slider.field], values[slider.speedField] = -values[slider.field], -values[slider.speedField]
        end
    end
    return values, movement
end

--- Called in every frame. Applies a changed slider when the player releases it, so that each change can be undone in
-- one step.
function objectSettings.Update()
    if not selectedObject then return end
    local values, movement = ReadSliders()
    DrawPath(movement)
    local behaviours = selectedObject:GetComponent(Editor.EditObjectManager)
    for _, slider in ipairs(sliders) do
        slider.text.text = ("%g %s"):format(math.abs(values[slider.field]), slider.unit)
        if GetValue(slider) ~= slider.last and not engine.Input.IsMouseHeld(0) then
            slider.last = GetValue(slider)
            local currentValues = behaviours:GetInfo()
            currentValues[slider.field] = values[slider.field]
            if slider.speedField then currentValues[slider.speedField] = values[slider.speedField] end
            behaviours:SetInfo(currentValues)
            Editor.LevelManager.Instance:ChangeExtendInfoCommand(selectedObject)
        end
    end
end

function objectSettings.SetUp(settingsPanel)
    panel, selectedObject, sliders = settingsPanel, nil, {}
    panel:Find("delete"):GetComponent(engine.Button).onClick:AddListener(function()
        Editor.LevelCreator.Instance:RemoveCurrentSelectedObject()
    end)
end

return objectSettings
