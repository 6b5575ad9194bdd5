-- The palette of the level editor: a list of all objects and weapons with their pictures.

local catalogue = require "editor/catalogue"
local lines = require "framework/lines"
local weapons = require "match/weapons"
local Scene, Vector3, Editor = engine.Scene, engine.Vector3, game.LevelEditor

local palette = {}
-- Buttons of the palette by name. Each has a mark that shows whether it is selected, and a flag for weapons.
local tools = {}

local function Show(name)
    local shown = Editor.LevelManager.Instance:MakeModel(name)
    if not shown then error("the level editor has no objects/" .. name .. ".json", 0) end
    if name == "GROUND" then
        shown.localScale = Vector3(2, 1.4, 2.4)
        Editor.ResourcesManager.Instance:UpdateThemeMaterial(shown)
        Editor.ResourcesManager.Instance:AddNewGround(shown)
    end
    return shown
end

--- Moves an object in front of the camera and centers it there. Returns its size, or 1 x 1 x 1 if it has no collider.
local function PutBefore(lens, shown)
    local place = lens.object.position + Vector3(20, 0, 0)
    shown.position = place
    local touched = shown:GetComponentInChildren(engine.Collider, true)
    if not touched then return Vector3(1, 1, 1) end
    local middle, size = touched.bounds.center, touched.bounds.size
    shown.position = place + Vector3(0, place.y - middle.y, place.z - middle.z)
    return size
end

--- Returns a picture of an object or weapon for its button. It is taken from the template, so that new objects need no
-- separate picture file.
local function TakePicture(name, isWeapon, lens)
    local shown = Show(name)
    local size = PutBefore(lens, shown)
    lens.orthographicSize = math.max(size.y, size.z * 0.62, isWeapon and 1.15 or 0.9) * 0.62
    local picture = engine.Sprite.FromPicture(lens:Render(184, 116):EncodePng())
    Scene.DestroyNow(shown)
    return picture
end

local function Add(list, name, isWeapon, choose, lens)
    local picture = TakePicture(name, isWeapon, lens)
    local tool = Scene.Copy(engine.Assets.Load("menus/tool").root, list)
    tools[name] = {tool = tool, mark = tool:Find("inHand"), isWeapon = isWeapon}
    tool:GetComponent(Editor.ToolButtonUI):Init(name)
    tool:Find("label"):GetComponent(engine.Text).text = catalogue.LabelOf(name)
    tool:Find("picture"):GetComponent(engine.Image):SetOwnedSprite(picture)
    tool:GetComponent(engine.Button).onClick:AddListener(function() choose(name, isWeapon) end)
end

--- Shows either the weapons or all other objects.
local function ShowKind(panel, isWeapons)
    for _, tool in pairs(tools) do tool.tool:SetActive(tool.isWeapon == isWeapons) end
    panel:Find("tools"):GetComponent(engine.ScrollView).verticalNormalizedPosition = 1
end

--- Creates the buttons of the palette. When the player clicks one, calls `choose` with the name and whether it is a
-- weapon.
function palette.Fill(panel, lens, choose)
    local list = panel:Find("tools/list")
    tools = {}
    lines.Keep(catalogue.things, function(thing) Add(list, thing[1], false, choose, lens) end)
    for _, weapon in ipairs(weapons.all) do Add(list, weapon[1], true, choose, lens) end
    panel:Find("kinds/weapons"):GetComponent(engine.Toggle):AddListener(function(isOn) ShowKind(panel, isOn) end)
    ShowKind(panel, false)
end

--- Marks the button of the selected object. `inHand` is its name, or nil if nothing is selected.
function palette.Mark(inHand)
    for name, tool in pairs(tools) do
        if tool.mark.activeSelf ~= (name == inHand) then tool.mark:SetActive(name == inHand) end
    end
end

return palette
