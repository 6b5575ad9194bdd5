-- Fills the menus in which players choose the maps and weapons of a match. Each list is created when its menu is opened
-- for the first time.

local lazyPictures = require "match/lazy_pictures"
local maps = require "match/maps"
local weapons = require "match/weapons"
local selectionMenus = {}
local Scene, Assets, Text, Image, Toggle = engine.Scene, engine.Assets, engine.Text, engine.Image, engine.Toggle
local Listener = game.EventTriggerListener
local bright, dim = engine.Color(1, 1, 1), engine.Color(1, 1, 1, 0.35)

local function CopyTemplate(parent, templateName) return Scene.Copy(Assets.Load("menus/" .. templateName).root, parent) end

--- Returns the title for a file name: "weapons/blink_dagger" becomes "Blink dagger".
local function ConvertFileNameToTitle(fileName)
    return (fileName:match("[^/]+$"):gsub("_", " "):gsub("^%l", string.upper))
end

--- Adds an element with a picture and a label, which the player can switch on and off. `onChange` is called with the
-- new state. `getPicture` returns the picture, and is called when the element becomes visible. If `ownsPicture` is
-- true, the picture is destroyed together with the element.
local function AddChoice(parent, name, isOn, onChange, getPicture, ownsPicture)
    local choice = CopyTemplate(parent, "choice")
    local picture, label = choice:Find("picture"):GetComponent(Image), choice:Find("label"):GetComponent(Text)
    local function SetBrightness(on)
        if picture.sprite then picture.color = on and bright or dim end
        label.color = on and bright or dim
    end
    label.text = name
    local toggle = choice:GetComponent(Toggle)
    toggle:SetIsOnWithoutNotify(isOn)
    toggle:AddListener(function(on)
        SetBrightness(on)
        onChange(on)
    end)
    SetBrightness(isOn)
    lazyPictures.CallWhenVisible(picture, function()
        local sprite = getPicture()
        if ownsPicture then picture:SetOwnedSprite(sprite) else picture.sprite = sprite end
        SetBrightness(toggle.isOn)
    end)
    return choice
end

--- Adds a group of choices to a list, and returns the object to which the choices have to be added. The player can
-- switch the heading of the group on and off, which calls `onChange` with the new state.
local function AddChoiceGroup(list, name, isGroupOn, onChange, templateName)
    local group = CopyTemplate(list, templateName or "group")
    group:Find("heading/label"):GetComponent(Text).text = name
    local toggle = group:Find("heading"):GetComponent(Toggle)
    toggle:SetIsOnWithoutNotify(isGroupOn)
    toggle:AddListener(onChange)
    return group:Find("choices")
end

local function FillListWhenFirstShown(panelName, fillList)
    local content = Scene.Find("Match"):Find("Menus/" .. panelName .. "/content")
    Listener.Get(content).onEnable = function()
        Listener.Remove(content)
        fillList(content:Find("view/list"))
    end
end

local headings = {guns = "Guns", blades = "Blades", bangs = "Things that go bang", odd = "Odd weapons"}

local function FillWeaponList(list)
    local handler = Scene.FindAll(game.WeaponSelectionHandler)[1]
    local files = {}
    for _, weapon in ipairs(weapons.all) do files[weapon[1]:match("[^/]+$")] = weapon[1] end
    for _, category in ipairs(handler.m_Categories) do
        local name = category.Category
        local heading = headings[weapons.kinds[tonumber(name)]] or name
        local choicesGroup
        --- Makes the weapons of a category that is switched off transparent, because none of them can fall from the sky.
        local function EnableChoices(on) choicesGroup.alpha, choicesGroup.interactable = on and 1 or dim.a, on end
        local choices = AddChoiceGroup(list, heading, category.IsActive, function(on)
            handler:ToggleCategoryActive(name, on)
            EnableChoices(on)
        end)
        choicesGroup = choices:AddComponent(engine.CanvasGroup)
        EnableChoices(category.IsActive)
        for _, weapon in ipairs(handler.m_Weapons) do
            if weapon.Category == name then
                AddChoice(choices, ConvertFileNameToTitle(weapon.WeaponName), weapon.IsLocallyActive,
                    function(on) handler:ToggleWeaponActive(weapon.WeaponName, on) end,
                    function()
                        return game.Thumbnail.Take(Assets.Load(files[weapon.WeaponName]).root:Find("hold/look"), 160, 60)
                    end, true)
            end
        end
    end
end

--- Reads the name of an arena, and the tip that it gives to players, from the scene file. An arena whose file is damaged
-- is shown with the name of its file.
local function ReadMapNameAndTip(map, sceneName)
    local isReadable, texts = pcall(game.MapInfo.ReadMetaData, sceneName)
    if not isReadable then texts = {} end
    map.MapName, map.Description = texts[1] or ConvertFileNameToTitle(sceneName), texts[2] or ""
end

local function LoadMapPicture(sceneName)
    local picture = "menus/maps/" .. sceneName:match("[^/]+$")
    return Assets.Has(picture) and game.GameEntry.Resource:LoadAssetSynch(picture, engine.Sprite) or nil
end

--- Shows a larger picture and the description of a map while the map is selected in the list.
local function ShowPreviewWhenSelected(choice, map, preview, getPicture)
    local cell = choice:AddComponent(game.SingleWeaponCellUI)
    cell:Init(map, function(selectedCell) preview:AssignNewPreview(getPicture(), selectedCell) end)
    return cell
end

--- Adds the custom maps, which players built in the level editor or downloaded from friends.
local function AddCustomMaps(list, preview)
    local customMaps, toggles = maps.FindCustomMaps(), {}
    if #customMaps == 0 then return end
    local choices = AddChoiceGroup(list, "My maps", true, function(on)
        for _, toggle in ipairs(toggles) do toggle.isOn = on end
    end, "map_group")
    --- Switches the heading on if at least one map is switched on.
    local function UpdateHeading()
        local isAnyMapOn = false
        for _, toggle in ipairs(toggles) do isAnyMapOn = isAnyMapOn or toggle.isOn end
        choices.parent:Find("heading"):GetComponent(Toggle):SetIsOnWithoutNotify(isAnyMapOn)
    end
    for _, map in ipairs(customMaps) do
        local sprite
        local function GetPicture()
            sprite = sprite or game.LevelEditor.WorkshopMapsLoader.LoadLevelPicture(map.folder)
            return sprite
        end
        local choice = AddChoice(choices, map.name, maps.IsEnabled(map.name),
            function(on)
                maps.SetEnabled(map.name, on)
                UpdateHeading()
            end, GetPicture, true)
        -- Don't translate the name of the map and ignore tags in it, because a player has typed it.
        choice:Find("label"):GetComponent(game.LanguageTextComponent).enabled = false
        choice:Find("label"):GetComponent(Text).richText = false
        ShowPreviewWhenSelected(choice, game.SingleMapUI(map.name, "", map.folder, true, {}, 0), preview, GetPicture)
        toggles[#toggles + 1] = choice:GetComponent(Toggle)
    end
    UpdateHeading()
end

--- Adds all maps to the list. The arenas are in a single group, because the names of their worlds mean nothing to
-- players.
local function FillMapList(list)
    local handler = game.MapSelectionHandler.Instance
    local preview = list.parent.parent:Find("preview"):GetComponent(game.MapSelectionPreviewUI)
    local choices = AddChoiceGroup(list, "Random order", handler.RandomOrderMaps,
        function(on) handler:SetRandomOrder(on) end, "map_group")
    local first
    for _, category in ipairs(handler.Categories) do
        for _, map in ipairs(category.CategoryMaps) do
            local scene = Scene.GetSceneName(tonumber(map.MapIndex))
            ReadMapNameAndTip(map, scene)
            local function GetPicture() return LoadMapPicture(scene) end
            local choice = AddChoice(choices, map.MapName, map.IsLocallyActive,
                function(on) handler:SetMapEnabled(map.MapIndex, on) end, GetPicture)
            local cell = ShowPreviewWhenSelected(choice, map, preview, GetPicture)
            first = first or {LoadMapPicture(scene), cell}
        end
    end
    preview:AssignNewPreview(first[1], first[2])
    AddCustomMaps(list, preview)
end

--- Handles the gamepad buttons in the map menu. The shoulder buttons scroll by a page, and the left face button
-- switches the random order on and off.
local shortcuts = {page = 9} -- number of maps by which the shoulder buttons scroll

function shortcuts:Update()
    if engine.Object.IsNull(self.pause) or not self.pause.isMapOpen then return end
    local events, list = engine.EventSystem.current, Scene.Find("Match/Menus/maps/content/view/list")
    for _, pad in ipairs(engine.Input.gamepads) do
        local step = pad:Get("RightBumper").wasPressed and 1 or pad:Get("LeftBumper").wasPressed and -1
        if step then
            local toggles, selectedIndex = list:GetComponentsInChildren(Toggle), 1
            for i, toggle in ipairs(toggles) do
                if toggle.object == events.selected then selectedIndex = i end
            end
            toggles[math.max(2, math.min(selectedIndex + step * self.page, #toggles))]:Select()
        elseif pad:Get("LeftFace").wasPressed then
            local randomOrder = list:GetComponentInChildren(Toggle)
            randomOrder.isOn = not randomOrder.isOn
        end
    end
end

--- Prepares the menus of a match scene that was just loaded. Their lists are filled when the player opens them.
function selectionMenus.SetUp()
    shortcuts.pause = Scene.FindAll(game.PauseManager)[1]
    ModuleManager.Remove(shortcuts)
    ModuleManager.Add(shortcuts)
    FillListWhenFirstShown("weapons", FillWeaponList)
    FillListWhenFirstShown("maps", FillMapList)
end

return selectionMenus
