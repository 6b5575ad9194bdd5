-- The palette of the level editor: a list of all objects and weapons with their pictures.

local catalogue = require "editor/catalogue"
local validation = require "framework/validation"
local weapons = require "match/weapons"
local Scene, Vector3, Editor = engine.Scene, engine.Vector3, game.LevelEditor

local palette = {}
-- Buttons of the palette by name. Each has a mark that shows whether it is selected, and a flag for weapons.
local buttons = {}

local function CreateModel(name, isWeapon)
    local model = Editor.LevelManager.Instance:CreatePreviewObject(name)
    if not model then
        local path = isWeapon and "content/" .. name or "content/game/artist/level_editor/objects/" .. name
        error(("the level editor can't show %q, because %s.json is missing"):format(name, path), 0)
    end
    if name == "GROUND" then
        model.localScale = Vector3(2, 1.4, 2.4)
        Editor.ResourcesManager.Instance:UpdateThemeMaterial(model)
        Editor.ResourcesManager.Instance:AddNewGround(model)
    end
    return model
end

--- Moves an object in front of the camera and centers it there. Returns its size, or 1 x 1 x 1 if it has no collider.
local function PlaceInFrontOfCamera(camera, model)
    local position = camera.object.position + Vector3(20, 0, 0)
    model.position = position
    local collider = model:GetComponentInChildren(engine.Collider, true)
    if not collider then return Vector3(1, 1, 1) end
    local center, size = collider.bounds.center, collider.bounds.size
    model.position = position + Vector3(0, position.y - center.y, position.z - center.z)
    return size
end

--- Returns a picture of an object or weapon for its button. It is taken from the template, so that new objects need no
-- separate picture file.
local function TakePicture(name, isWeapon, camera)
    local model = CreateModel(name, isWeapon)
    local size = PlaceInFrontOfCamera(camera, model)
    camera.orthographicSize = math.max(size.y, size.z * 0.62, isWeapon and 1.15 or 0.9) * 0.62
    local picture = engine.Sprite.FromPicture(camera:Render(184, 116):EncodePng())
    Scene.DestroyNow(model)
    return picture
end

local function AddButton(list, name, isWeapon, onSelect, camera)
    local picture = TakePicture(name, isWeapon, camera)
    local button = Scene.Copy(engine.Assets.Load("menus/tool_button").root, list)
    buttons[name] = {object = button, selectionMark = button:Find("selection_mark"), isWeapon = isWeapon}
    button:GetComponent(Editor.ToolButtonUI):Init(name)
    button:Find("label"):GetComponent(engine.Text).text = catalogue.GetLabel(name)
    button:Find("picture"):GetComponent(engine.Image):SetOwnedSprite(picture)
    button:GetComponent(engine.Button).onClick:AddListener(function() onSelect(name, isWeapon) end)
end

--- Shows either the weapons or all other objects.
local function ShowCategory(panel, isWeapons)
    for _, button in pairs(buttons) do button.object:SetActive(button.isWeapon == isWeapons) end
    panel:Find("tools"):GetComponent(engine.ScrollView).verticalNormalizedPosition = 1
end

--- Creates the buttons of the palette. When the player clicks one, calls `onSelect` with the name and whether it is a
-- weapon.
function palette.CreateButtons(panel, camera, onSelect)
    local list = panel:Find("tools/list")
    buttons = {}
    validation.RemoveInvalidEntries(catalogue.objects, function(thing) AddButton(list, thing[1], false, onSelect, camera) end)
    for _, weapon in ipairs(weapons.all) do AddButton(list, weapon[1], true, onSelect, camera) end
    panel:Find("kinds/weapons"):GetComponent(engine.Toggle):AddListener(function(isOn) ShowCategory(panel, isOn) end)
    ShowCategory(panel, false)
end

--- Marks the button of the selected object. `selectedName` is its name, or nil if nothing is selected.
function palette.MarkSelectedItem(selectedName)
    for name, button in pairs(buttons) do
        if button.selectionMark.activeSelf ~= (name == selectedName) then button.selectionMark:SetActive(name == selectedName) end
    end
end

return palette
