-- The user interface of the level editor: buttons, keys and hints. The C++ code in game/editor places, moves, snaps and
-- mirrors objects, and stores the undo history. docs/maps.md explains the editor to players.

local catalogue = require "editor/catalogue"
local tutorial = require "editor/tutorial"
local maps = require "editor/maps"
local palette = require "editor/palette"
local gamepadPointer = require "editor/gamepad_pointer"
local objectSettings = require "editor/object_settings"
local playTest = require "editor/play_test"
local Editor, CSCall, Input, Vector3 = game.LevelEditor, game.CSCall, engine.Input, engine.Vector3

CSCallback = CSCallback or {}
local editor = {}
local panels, hintPanel
local selectedName -- name of the object or weapon that the player selected last
-- `blockedSign` is a red cross at the pointer. It is visible while `isBlocked` is true, because the selected object
-- can't be placed there.
local blockedSign, isBlocked, lastClickPosition = nil, false, engine.Vector2()
local isBlockedHintShown = false -- whether the hint says that the last click was blocked
local arePlantsShown = false -- false: some new ground may still have invisible plants
-- The length of the undo history and the number of excess objects when `RefuseExcessObjects` last checked the map.
-- `isMapChecked` is false if objects were added since then.
local checkedCommandCount, excessCount, isMapChecked = 0, 0, false

--- Shows a hint below the map. The hint stays until another text replaces it. An empty text hides the panel.
function editor.ShowHint(text)
    local label = hintPanel:Find("words"):GetComponent(engine.Text)
    label.text, isBlockedHintShown = text, false
    hintPanel:GetComponent(engine.Rectangle).sizeDelta = engine.Vector2(CSCall.GetLengthOfText(Language.Translate(text), label) + 44, 29)
    hintPanel:SetActive(text ~= "")
end

local hints = {
    GROUND = "Drag to draw ground",
    PLATFORM = "Place it, then set its movement below",
}

local function SwitchOffEraser() panels:Find("desk/bar/switches/eraser"):GetComponent(engine.Toggle).isOn = false end

local function SelectItem(name, isWeapon)
    SwitchOffEraser()
    Editor.LevelCreator.Instance:SetSelectedGameObjectFromUI(name, isWeapon)
    selectedName = name
    local advice = hints[name] or "Place it on the map. Drag objects to move them"
    local isPad = Input.activeGamepad and not engine.EventSystem.usesPointer
    editor.ShowHint(isPad and "Right stick: move pointer · Right trigger: click" or advice)
end

local mapIsFullText = "No more of these objects fit on this map"

--- Returns whether the map already contains the maximum number of objects, and shows a hint in this case. The limits
-- keep the game fast and the files small.
local function ReportIfMapIsFull(name)
    local level, Levels = Editor.LevelManager.Instance, Editor.WorkshopLevelManager
    local newObjectCount = Editor.LevelToolsHandler.Instance.IsMirroring and 2 or 1
    local isAboveLimit = level.NumberOfPlacedObjects + level.NumberOfWeaponObjects + newObjectCount > Levels.MaxObjectCount
    if not isAboveLimit and Levels.IsMovable(name) then
        local movableCount = level.NumberOfWeaponObjects
        for _, object in ipairs(catalogue.objects) do
            if Levels.IsMovable(object[1]) then movableCount = movableCount + level:GetLevelObjectCount(object[1]) end
        end
        isAboveLimit = movableCount + newObjectCount > Levels.MaxMovableObjectCount
    end
    if isAboveLimit then editor.ShowHint(mapIsFullText) end
    return isAboveLimit
end

--- Reverses the horizontal movement of a mirror image, so that it moves symmetrically to the original object.
local function ReverseMovementOfMirrorImage()
    local placed = Editor.LevelCreator.Instance.CurrentSelectObject
    local image = Editor.LevelManager.Instance:GetLevelObjectByHashCode(placed.instanceId)
    local behaviours = placed:GetComponent(Editor.EditObjectManager)
    if not image or not image:HasMirrorObject() or not behaviours then return end
    local movement = behaviours:GetInfo()
    movement.moveHSpeed = -movement.moveHSpeed
    behaviours:SetInfo(movement)
    image:SetExtendInfo(placed)
    objectSettings.ShowObject(placed)
end

--- Deselects the current tool and object. The player can then move objects and the view.
local function DeselectAll()
    Editor.LevelCreator.Instance:DeleteBrush()
    Editor.LevelCreator.Instance:DeleteSelectObject()
    editor.ShowHint("Drag objects to move them. Drag the background to move the view")
end

--- Undoes the last change. Removes an object together with its mirror image. The selected object stays selected, because
-- the player may want to try the same change again.
local function Undo()
    local history, creator = game.LevelOperationHandler.Instance, Editor.LevelCreator.Instance
    local selected = creator.CurrentSelectObject
    if history.IsLastCommandMirrorImage then history:Undo() end
    history:Undo()
    local level = Editor.LevelManager.Instance
    local stillExists = not engine.Object.IsNull(selected) and level:GetLevelObjectByHashCode(selected.instanceId)
    if stillExists then creator.CurrentSelectObject = selected end
    arePlantsShown = false
end

--- Undoes the last change and shows a hint if more objects would be missing in a match because of this change, for
-- example because there are too many in one place. Accepts objects that were already missing when the map was opened.
local function RefuseExcessObjects()
    local commandCount, previousCount = game.LevelOperationHandler.Instance.CommandCount, excessCount
    if isMapChecked and commandCount == checkedCommandCount then return end
    local isNewChange = commandCount > checkedCommandCount -- false after an undo
    checkedCommandCount, excessCount, isMapChecked = commandCount, Editor.LevelManager.Instance.NumberOfExcessObjects, true
    if not isNewChange or excessCount <= previousCount then return end
    Undo()
    checkedCommandCount, excessCount = game.LevelOperationHandler.Instance.CommandCount, previousCount
    editor.ShowHint(mapIsFullText)
end

local function ChangeZoom(change)
    local creator = Editor.LevelCreator.Instance
    if not creator then return end -- the editor may have closed while the player still holds the button
    creator:SetCameraSize(math.max(0, math.min(1, creator.CameraZoom + change)))
end

--- Changes the landscape of the map. Each block of ground keeps the seed of its plants, so that undo brings them back.
local function ShowTheme(themeIndex)
    Editor.ThemeButtonsUI.Instance:SetNewTheme(themeIndex)
    for _, placed in ipairs(Editor.LevelManager.Instance.PlacedLevelObjects) do
        if Editor.LevelObject.IsGround(placed.Id) then
            Editor.ResourcesManager.Instance:UpdateThemeMaterial(placed.VisibleObject)
            placed:AddVegetationProps(placed.VegetationSeed)
            placed:UpdateGround()
        end
    end
    arePlantsShown = false
end

local function AskToClearMap()
    Editor.DialougePanelUI.Instance:GiveChoice("Clear everything? Undo brings it back", function()
        Editor.LevelManager.Instance:ClearLevel(true, false)
        maps.StartNewMap()
    end, "Clear", function() end, "Keep it")
end

--- Closes the editor and stores the unfinished map for the next time. If this fails, for example because the disk is
-- full, asks the player first.
local function LeaveEditor()
    local function ClickLeaveButton() panels:Find("desk/bar/quit/leave"):GetComponent(engine.Button):Click() end
    if maps.StoreDraft() then return ClickLeaveButton() end
    local text = "The disk is full or write-protected, so this map would be lost. Leave anyway?"
    Editor.DialougePanelUI.Instance:GiveChoice(text, ClickLeaveButton, "Leave", function() end, "Keep building")
end

--- Called when the player presses Escape or the back button of a gamepad. Deselects the current tool and object, or
-- closes the editor if nothing is selected.
local function GoBack()
    local eraser = panels:Find("desk/bar/switches/eraser"):GetComponent(engine.Toggle)
    local tool = Editor.LevelToolsHandler.Instance.CurrentToolState
    local isIdle = tool == Editor.LevelToolsHandler.ToolState.None and not Editor.LevelCreator.Instance.CurrentSelectObject
    if isIdle and not eraser.isOn then return LeaveEditor() end
    eraser.isOn = false
    DeselectAll()
end

--- Shows the plants on new ground, and on ground that was restored by an undo. They are invisible at first.
local function ShowPlants()
    for _, placed in ipairs(Editor.LevelManager.Instance.PlacedLevelObjects) do
        if placed.HasVegetation and placed.VisibleObject then catalogue.ShowPlants(placed.VisibleObject) end
    end
    arePlantsShown = true
end

-- --- Input

--- Deselects the button that was clicked last. Otherwise, Return would press this button again.
local function DeselectClickedButton()
    if engine.EventSystem.isDebuggerOpen then return end
    local events = engine.EventSystem.current
    local isOnDesk = events.selected and events.selected.root == panels.root and panels:Find("desk").activeInHierarchy
    if isOnDesk and engine.EventSystem.usesPointer and not maps.IsWindowOpen() then events.selected = nil end
end

--- Handles keyboard shortcuts and the menu button of gamepads.
local function RunShortcuts()
    if engine.EventSystem.isDebuggerOpen or maps.IsWindowOpen() or Editor.DialougePanelUI.IsOpen then return end
    local isControl = Input.IsHeld("LeftControl") or Input.IsHeld("RightControl")
    if isControl and Input.WasPressed(Input.FindKeyByLabel "Z") then Undo() end
    if isControl and Input.WasPressed(Input.FindKeyByLabel "S") then maps.SaveMap() end
    if Input.WasPressed("Delete") then Editor.LevelCreator.Instance:RemoveCurrentSelectedObject() end
    for _, pad in ipairs(Input.gamepads) do
        if pad:Get("Menu").wasPressed then return LeaveEditor() end
    end
end

--- Shows a red cross at the pointer if the selected object can't be placed there, because another object is in the way.
-- If the player clicks nevertheless, shows a hint.
local function UpdateBlockedSign()
    if Input.WasMousePressed(0) and isBlocked ~= isBlockedHintShown then
        editor.ShowHint(isBlocked and "Something is in the way there" or "")
        isBlockedHintShown = isBlocked
    end
    isBlocked = Editor.LevelCreator.Instance.IsBlocked
    local pointerPosition = Input.mousePosition
    -- After a click, the new object blocks its own position. Don't show the red cross until the pointer has moved away
    -- from there.
    if Input.IsMouseHeld(0) then lastClickPosition = pointerPosition end
    blockedSign:SetActive(isBlocked and (pointerPosition - lastClickPosition).magnitude > 15)
    blockedSign.position = Vector3(pointerPosition.x, pointerPosition.y, 0)
end

--- Called in every frame while the editor is open. Updates all parts of the user interface.
function editor:Update()
    if playTest.Update() then return gamepadPointer.Hide() end
    if not arePlantsShown then ShowPlants() end
    RefuseExcessObjects()
    local tool = Editor.LevelToolsHandler.Instance.CurrentToolState
    palette.MarkSelectedItem(tool ~= Editor.LevelToolsHandler.ToolState.None and selectedName or nil)
    tutorial.Update(tool == Editor.LevelToolsHandler.ToolState.Dragging)
    gamepadPointer.Update()
    UpdateBlockedSign()
    RunShortcuts()
    objectSettings.Update()
    maps.Update()
    DeselectClickedButton()
end

local function ConnectButton(button, onClick)
    panels:Find("desk/bar/" .. button):GetComponent(engine.Button).onClick:AddListener(onClick)
end

local function ConnectSwitch(switch, onChange)
    panels:Find("desk/bar/switches/" .. switch):GetComponent(engine.Toggle):AddListener(onChange)
end

--- Connects a zoom button. A click changes the zoom by one step, and holding the button changes it continuously.
local function ConnectZoomButton(button, direction)
    local wasHeld = false
    CSCall.AddPointEvent(panels:Find("desk/bar/" .. button), function() wasHeld = false end, CSCall.EventType.kPointDown)
    CSCall.AddPointEvent(panels:Find("desk/bar/" .. button), function()
        wasHeld = true
        ChangeZoom(direction * 0.015)
    end, CSCall.EventType.kOnLongPress)
    ConnectButton(button, function()
        if not wasHeld then ChangeZoom(direction * 0.15) end
        wasHeld = false
    end)
end

--- Called by the game when the scene "LevelEditor" is loaded. Sets up the user interface, and loads the unfinished map
-- from the last time.
function editor.SetUp()
    panels = engine.Scene.Find("Panels")
    hintPanel = panels:Find("hint")
    game.CharacterPrefab.Prefab = engine.Assets.Load("fighter/fighter").root
    local creator = Editor.LevelCreator.Instance
    -- On all screens, two fingers zoom through the whole range with the same movement.
    creator:SetScaleValue(2, 0.8, 10, 300 * engine.Window.height / 720)
    -- The player can place many crates by dragging the mouse. This is disabled for touch screens, because a second
    -- finger may follow to zoom.
    creator:SetHoldingPlaceItemFunc(function(name) return name == "CRATE" and #Input.touches == 0 end)
    creator:SetIsMaxCreateCount(ReportIfMapIsFull)
    -- This empty callback keeps the current tool selected while the player moves another object.
    creator:AddSelectMoveStartAction(function() end)
    creator:AddSelectObjectAction(objectSettings.ShowObject)
    creator:AddOnPlaceAction(ReverseMovementOfMirrorImage)

    Editor.LevelManager.Instance:AddOnObjectAddedAction(function() arePlantsShown, isMapChecked = false, false end)
    objectSettings.SetUp(panels:Find("desk/settings"))
    blockedSign = panels:Find("desk/blocked")
    tutorial.SetUp(panels:Find("desk/tutorial"))
    gamepadPointer.SetUp(panels:Find("pointer"))
    Editor.ThemeHandler.Instance:SetNewBackground(1)
    Editor.ThemeButtonsUI.Instance.m_ThemeIndex = 1
    Editor.ThemeButtonsUI.Instance:AddOnThemeChangedAction(function()
        local previousTheme = Editor.LevelManager.Instance.CurrentMapSettings.Theme
        game.LevelOperationHandler.Instance:AddCommand {operation_command_type = "kOther"}
        game.LevelOperationHandler.Instance:SetUndoAction(function() ShowTheme(previousTheme) end)
        ShowTheme(Editor.ThemeButtonsUI.Instance.m_ThemeIndex)
    end)
    palette.CreateButtons(panels:Find("desk/palette"), engine.Scene.Find("PaletteCamera"):GetComponent(engine.Camera), SelectItem)

    ConnectButton("theme/name", function() arePlantsShown = false end) -- the C++ code has created new plants
    ConnectButton("quit", LeaveEditor)
    ConnectButton("hand", function()
        SwitchOffEraser()
        DeselectAll()
    end)
    ConnectButton("undo", Undo)
    ConnectButton("clear", AskToClearMap)
    ConnectButton("maps", maps.OpenWindow)
    ConnectButton("save", maps.SaveMap)
    ConnectZoomButton("out", -1)
    ConnectZoomButton("in", 1)
    ConnectSwitch("mirror", function(isOn) editor.ShowHint(isOn and "New objects also appear on the other side" or "") end)
    ConnectSwitch("grid", function(isOn) creator:SetGridUsing(isOn) end)
    ConnectSwitch("eraser", function(isOn)
        if isOn then DeselectAll() end
        game.LevelOperationHandler.Instance.Delete_flag = isOn
        editor.ShowHint(isOn and "Click or tap an object to delete it" or "")
    end)
    Editor.EditorToolsUI.Instance:ToggleSnap() -- snapping is on by default
    panels:Find("desk"):GetComponent(engine.Menu).onBack:AddListener(GoBack)
    playTest.SetUp(panels, editor.ShowHint, function() arePlantsShown = false end)
    maps.SetUp(panels:Find("maps"), editor.ShowHint)
    SelectItem("GROUND", false)
    maps.ShowHintAboutUnknownObjects()
    Editor.LevelEditorInputManager.SetNewKeyboardInputState(true)
    ModuleManager.Remove(editor) -- necessary if the scene is loaded again
    ModuleManager.Add(editor)
end

--- Called by the game when the player leaves the editor. Stores the unfinished map.
function editor.Close()
    ModuleManager.Remove(editor)
    maps.StoreDraft()
    gamepadPointer.Hide()
end

return editor
