-- The panels on which players choose what the evening holds. They are filled when somebody opens them first.

local maps = require "match/maps"
local pictures = require "match/pictures"
local weapons = require "match/weapons"
local choices = {}
local Scene, Assets, Text, Image, Toggle = engine.Scene, engine.Assets, engine.Text, engine.Image, engine.Toggle
local Listener = game.EventTriggerListener
local bright, dim = engine.Color(1, 1, 1), engine.Color(1, 1, 1, 0.35)

local function CopyInto(parent, template) return Scene.Copy(Assets.Load("menus/" .. template).root, parent) end

--- "weapons/blink_dagger" reads "Blink dagger".
local function Title(name)
    return (name:match("[^/]+$"):gsub("_", " "):gsub("^%l", string.upper))
end

--- A field that can be switched off. `change` hears of it; `take` gets the picture once it is in sight; one that was made
-- for this field alone goes with it.
local function AddChoice(parent, name, isOn, change, take, isMade)
    local choice = CopyInto(parent, "choice")
    local picture, label = choice:Find("picture"):GetComponent(Image), choice:Find("label"):GetComponent(Text)
    local function Light(on)
        if picture.sprite then picture.color = on and bright or dim end
        label.color = on and bright or dim
    end
    label.text = name
    local toggle = choice:GetComponent(Toggle)
    toggle:SetIsOnWithoutNotify(isOn)
    toggle:AddListener(function(on)
        Light(on)
        change(on)
    end)
    Light(isOn)
    pictures.WhenInSight(picture, function()
        local sprite = take()
        if isMade then picture:ShowOwn(sprite) else picture.sprite = sprite end
        Light(toggle.isOn)
    end)
    return choice
end

--- A heading, which switches all of its choices off together, and room for them.
local function AddGroup(list, name, isOn, change, template)
    local group = CopyInto(list, template or "group")
    group:Find("heading/label"):GetComponent(Text).text = name
    local toggle = group:Find("heading"):GetComponent(Toggle)
    toggle:SetIsOnWithoutNotify(isOn)
    toggle:AddListener(change)
    return group:Find("choices")
end

local function WhenFirstShown(panel, fill)
    local content = Scene.Find("Match"):Find("Menus/" .. panel .. "/content")
    Listener.Get(content).onEnable = function()
        Listener.Remove(content)
        fill(content:Find("view/list"))
    end
end

local headings = {guns = "Guns", blades = "Blades", bangs = "Things that go bang", odd = "Odd things"}

local function FillWeapons(list)
    local handler = Scene.FindAll(game.WeaponSelectionHandler)[1]
    local files = {}
    for _, weapon in ipairs(weapons.all) do files[weapon[1]:match("[^/]+$")] = weapon[1] end
    for _, category in ipairs(handler.m_Categories) do
        local name = category.Category
        local kind = headings[weapons.kinds[tonumber(name)]] or name
        local room = AddGroup(list, kind, category.IsActive, function(on) handler:ToggleCategoryActive(name, on) end)
        for _, weapon in ipairs(handler.m_Weapons) do
            if weapon.Category == name then
                AddChoice(room, Title(weapon.WeaponName), weapon.IsLocallyActive,
                    function(on) handler:ToggleWeaponActive(weapon.WeaponName, on) end,
                    function()
                        return game.Thumbnail.Take(Assets.Load(files[weapon.WeaponName]).root:Find("hold/look"), 160, 60)
                    end, true)
            end
        end
    end
end

--- As an arena calls itself when one arrives there, and its advice.
local function TakeWords(map, scene)
    local page = game.GameEntry.Resource:LoadAssetSynch("scenes/" .. scene, engine.TextAsset).text
    local name, advice = page:match('"metaData": %[%s*"(.-)",%s*"(.-)"')
    map.MapName, map.Description = name or Title(scene), advice or ""
end

local function PictureOf(scene)
    local picture = "menus/maps/" .. scene:match("[^/]+$")
    return Assets.Has(picture) and game.GameEntry.Resource:LoadAssetSynch(picture, engine.Sprite) or nil
end

--- Whoever looks at the choice sees the map larger, and reads about it.
local function Preview(choice, map, preview, take)
    local cell = choice:AddComponent(game.SingleWeaponCellUI)
    cell:Init(map, function(looked) preview:AssignNewPreview(take(), looked) end)
    return cell
end

--- What people built themselves, or fetched from friends.
local function FillOwnMaps(list, preview)
    local own, all = maps.Own(), {}
    if #own == 0 then return end
    local room = AddGroup(list, "Home-made", true, function(on)
        for _, toggle in ipairs(all) do toggle.isOn = on end
    end, "map_group")
    for _, map in ipairs(own) do
        local sprite
        local function Take()
            sprite = sprite or game.LevelEditor.WorkshopMapsLoader.LoadLevelPicture(map.folder)
            return sprite
        end
        local choice = AddChoice(room, map.name, maps.IsWanted(map.name), function(on) maps.Want(map.name, on) end, Take, true)
        choice:Find("label"):GetComponent(game.LanguageTextComponent).enabled = false -- as its builder typed it
        Preview(choice, game.SingleMapUI(map.name, "", map.folder, true, {}, 0), preview, Take)
        all[#all + 1] = choice:GetComponent(Toggle)
    end
end

--- The worlds' names say little, so all maps stand in one group. Whatever one looks at is shown larger.
local function FillMaps(list)
    local handler = game.MapSelectionHandler.Instance
    local preview = list.parent.parent:Find("preview"):GetComponent(game.MapSelectionPreviewUI)
    local room = AddGroup(list, "In any order", handler.RandomOrderMaps, function(on) handler:SetRandomOrder(on) end, "map_group")
    local first
    for _, category in ipairs(handler.Categories) do
        for _, map in ipairs(category.CategoryMaps) do
            local scene = Scene.GetSceneName(tonumber(map.MapIndex))
            TakeWords(map, scene)
            local function Take() return PictureOf(scene) end
            local choice = AddChoice(room, map.MapName, map.IsLocallyActive,
                function(on) handler:SetMapActive(map.MapIndex, on) end, Take)
            local cell = Preview(choice, map, preview, Take)
            first = first or {PictureOf(scene), cell}
        end
    end
    preview:AssignNewPreview(first[1], first[2])
    FillOwnMaps(list, preview)
end

--- What a controller's other buttons do on the panel of maps: the shoulders turn the page, and the third one is the first
-- heading, "In any order".
local shortcuts = {page = 9}

function shortcuts:Update()
    if engine.Object.IsNull(self.pause) or not self.pause.isMapOpen then return end
    local events, list = engine.EventSystem.current, Scene.Find("Match/Menus/maps/content/view/list")
    for _, pad in ipairs(engine.Input.gamepads) do
        local step = pad:Get("RightBumper").wasPressed and 1 or pad:Get("LeftBumper").wasPressed and -1
        if step then
            local toggles, at = list:GetComponentsInChildren(Toggle), 1
            for i, toggle in ipairs(toggles) do
                if toggle.object == events.selected then at = i end
            end
            toggles[math.max(2, math.min(at + step * self.page, #toggles))]:Select()
        elseif pad:Get("LeftFace").wasPressed then
            local anyOrder = list:GetComponentInChildren(Toggle)
            anyOrder.isOn = not anyOrder.isOn
        end
    end
end

--- For the match scene that was just loaded.
function choices.Open()
    shortcuts.pause = Scene.FindAll(game.PauseManager)[1]
    ModuleManager.Remove(shortcuts)
    ModuleManager.Add(shortcuts)
    WhenFirstShown("weapons", FillWeapons)
    WhenFirstShown("maps", FillMaps)
end

return choices
