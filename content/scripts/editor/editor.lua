-- The level editor's desk: what its buttons do. The program itself places, moves, snaps, mirrors and undoes; see
-- game/editor. docs/maps.md tells players how to build.

local catalogue = require "editor/catalogue"
local maps = require "editor/maps"
local palette = require "editor/palette"
local settings = require "editor/settings"
local fighters = require "match/fighters"
local Editor = game.LevelEditor

CSCallback = CSCallback or {}
local editor = {}
local panels, words, zoom = nil, nil, 1 / 6
local isOvergrown = false -- false: some ground may still hide its plants

--- A line below the map, until the next one.
function editor.Say(text)
    words:Find("words"):GetComponent(engine.Text).text = text
    words:SetActive(text ~= "")
end

local hints = {
    GROUND = "Hold the button and pull the ground to its size",
    PLATFORM = "Put it down, then set its way on the left",
}

local function Choose(name, isWeapon)
    Editor.LevelCreator.Instance:SetSelectedGameObjectFromUI(name, isWeapon)
    editor.Say(hints[name] or "Click where it belongs. A click on something that stands there moves it")
end

--- A press that moved nothing isn't worth an undo of its own.
local function Undo()
    local history = Editor.LevelOperationHandler.Instance
    while history.ChangesNothing do history:Undo() end
    history:Undo()
    isOvergrown = false
end

local function Zoom(by)
    zoom = math.max(0, math.min(1, zoom + by))
    Editor.LevelCreator.Instance:SetCameraSize(zoom)
end

local function Clear()
    Editor.DialougePanelUI.Instance:GiveChoice("Clear everything? Undo brings it back.", function()
        Editor.LevelManager.Instance:ClearLevel(true, false)
    end, "Clear", function() end, "Keep it")
end

--- New ground, and ground that came back, still hides its plants.
local function ShowPlants()
    for _, placed in ipairs(Editor.LevelManager.Instance.PlacedLevelObjects) do
        if placed.HasVegetation and placed.VisibleObject then catalogue.Plant(placed.VisibleObject) end
    end
    isOvergrown = true
end

-- --- Trying it out

local tester

function CSCallback.OnEditorEnter()
    panels:Find("desk"):SetActive(false)
    editor.Say("Escape leads back to building")
end

function CSCallback.CreateStandaloneChar(object)
    local fighter = object:GetComponent(game.Controller)
    fighter.playerID, fighter.global_id = 0, 1
    fighter:SetCollision(true)
    fighter.info:SetCharMaterial(engine.Assets.Load("materials/yellow"))
    tester = fighter
end

function CSCallback.OnControlCharDie()
    if not Editor.WorkshopStateHandler.IsPlayTestingMode then return end
    startRoutine(function()
        wait(1.2)
        if Editor.WorkshopStateHandler.IsPlayTestingMode then Editor.WorkshopStateHandler.RePlay(1) end
    end)
end

function CSCallback.OnEditorExit()
    tester, isOvergrown = nil, false
    panels:Find("desk"):SetActive(true)
    editor.Say("")
end

-- --- The desk

--- Every frame, by the framework.
function editor:Update()
    if tester and not Editor.WorkshopStateHandler.IsPlayTestingMode then tester = nil end
    if tester then return fighters.Drive(tester, tester.PlayerActions) end
    if not isOvergrown then ShowPlants() end
    settings.Update()
end

local function Connect(button, work)
    panels:Find("desk/bar/" .. button):GetComponent(engine.Button).onClick:AddListener(work)
end

--- The scene "LevelEditor" is there.
function editor.Open()
    panels = engine.Scene.Find("Panels")
    words = panels:Find("hint")
    game.CharacterPrefab.Prefab = engine.Assets.Load("fighter/fighter").root
    local creator = Editor.LevelCreator.Instance
    creator:SetScaleValue(2, 0.8, 10, 300)
    creator:SetCameraSize(zoom)
    creator:SetHoldingPlaceItemFunc(function() return false end)
    creator:AddSelectObjectAction(settings.Show)
    creator:AddTouchScaleChangeAction(function(to) zoom = to end)

    Editor.LevelManager.Instance:AddOnObjectAddedAction(function() isOvergrown = false end)
    settings.Open(panels:Find("desk/palette/settings"))
    maps.Start(panels:Find("maps"), editor.Say)
    Editor.ThemeHandler.Instance:SetNewBackground(1)
    Editor.ThemeButtonsUI.Instance.m_ThemeIndex = 1
    Editor.ThemeButtonsUI.Instance:AddOnThemeChangedAction(function()
        local theme = Editor.ThemeButtonsUI.Instance.m_ThemeIndex
        Editor.ThemeHandler.Instance:SetNewBackground(theme)
        Editor.ThemeHandler.Instance:GenerateNewThemeProps()
        isOvergrown = false
    end)
    palette.Fill(panels:Find("desk/palette/tools/list"), engine.Scene.Find("Lens"):GetComponent(engine.Camera), Choose)

    Connect("undo", Undo)
    Connect("clear", Clear)
    Connect("maps", maps.Open)
    Connect("save", maps.Save)
    Connect("out", function() Zoom(-0.15) end)
    Connect("in", function() Zoom(0.15) end)
    panels:Find("desk/bar/switches/grid"):GetComponent(engine.Toggle):AddListener(function(isOn) creator:SetGridUsing(isOn) end)
    editor.Say("Take ground from the left, then pull it to its size")
    ModuleManager.Add(editor)
end

return editor
