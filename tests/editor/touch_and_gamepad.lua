-- Tests the level editor with touch input and with a gamepad.

local test = require "test"
local Input, Vector2, Vector3, TouchPhase = engine.Input, engine.Vector2, engine.Vector3, engine.TouchPhase
local Editor, level = game.LevelEditor, nil

local function WaitTwoFrames() waitFrame() waitFrame() end
local function FindPanelObject(objectPath) return engine.Scene.Find("Panels"):Find(objectPath) end
local function CountPlacedObjects() return level.NumberOfPlacedObjects + level.NumberOfWeaponObjects end

local function GetScreenPosition(worldY, worldZ)
    local point = engine.Camera.main:WorldToScreenPoint(Vector3(0, worldY, worldZ))
    return Vector2(point.x, point.y)
end

local function GetElementCenter(elementPath)
    local element = FindPanelObject(elementPath):GetComponent(engine.Rectangle)
    return Vector2(element.object.position.x + (0.5 - element.pivot.x) * element.size.x, element.object.position.y + (0.5 - element.pivot.y) * element.size.y)
end

-- --- Touch input

local function SendTouch(fingerId, touchPhase, position) Input.SendTouch(fingerId, touchPhase, position) WaitTwoFrames() end

local function TapScreen(position)
    SendTouch(1, TouchPhase.Began, position)
    SendTouch(1, TouchPhase.Ended, position)
end

local function DragFinger(startPosition, endPosition)
    SendTouch(1, TouchPhase.Began, startPosition)
    SendTouch(1, TouchPhase.Moved, (startPosition + endPosition) / 2)
    wait(0.1) -- the finger stays in its place
    SendTouch(1, TouchPhase.Moved, endPosition)
    SendTouch(1, TouchPhase.Ended, endPosition)
end

local function SelectPaletteItem(itemName) TapScreen(GetElementCenter("desk/palette/tools/list/" .. itemName .. "ToolButton")) end

require("match/rounds").StopMatch()
Input.SendMousePosition(Vector2(700, 300)) -- like after a tap in the pause menu
waitFrame()
engine.Scene.Load("LevelEditor")
wait(0.3)
level = Editor.LevelManager.Instance

test.RunCase("the first gesture with two fingers zooms from the default size", function()
    local position, camera = Vector2(700, 300), engine.Camera.main
    local defaultSize = camera.orthographicSize
    SendTouch(1, TouchPhase.Began, position)
    SendTouch(2, TouchPhase.Began, position + Vector2(100, 0))
    SendTouch(2, TouchPhase.Moved, position + Vector2(110, 0))
    test.True(camera.orthographicSize < defaultSize, "the camera zooms in")
    SendTouch(2, TouchPhase.Moved, position + Vector2(100, 0))
    test.Near(camera.orthographicSize, defaultSize, 0.01, "size of the camera after zooming in and out")
    for fingerId = 1, 2 do SendTouch(fingerId, TouchPhase.Ended, position) end
end)

test.RunCase("touch input can draw ground, and place, move and delete crates", function()
    SelectPaletteItem("GROUND")
    DragFinger(GetScreenPosition(-2, 8), GetScreenPosition(-5, -8))
    test.Equal(CountPlacedObjects(), 1, "number of objects after drawing ground")
    SelectPaletteItem("CRATE")
    TapScreen(GetScreenPosition(2, 4))
    test.Equal(CountPlacedObjects(), 2, "number of objects after a tap")
    Input.SendTouch(1, TouchPhase.Began, GetScreenPosition(5, -4)) -- a tap that begins and ends in the same frame
    Input.SendTouch(1, TouchPhase.Ended, GetScreenPosition(5, -4))
    WaitTwoFrames() WaitTwoFrames()
    test.Equal(CountPlacedObjects(), 3, "number of objects after a short tap")
    DragFinger(GetScreenPosition(2, 4), GetScreenPosition(4, 1))
    test.Near((level.PlacedLevelObjects[2].VisibleObject.position - Vector3(0, 4, 1)).magnitude, 0, 0.1, "distance of the crate from its new position")
    TapScreen(GetElementCenter("desk/bar/switches/eraser"))
    TapScreen(GetScreenPosition(4, 1))
    test.Equal(CountPlacedObjects(), 2, "number of objects after deleting a crate")
    TapScreen(GetElementCenter("desk/bar/switches/eraser"))
end)

test.RunCase("a gesture with two fingers zooms, and places nothing", function()
    SelectPaletteItem("CRATE")
    local before, objectCount = engine.Camera.main.orthographicSize, CountPlacedObjects()
    local middle = GetScreenPosition(4, 0)
    SendTouch(1, TouchPhase.Began, middle)
    SendTouch(2, TouchPhase.Began, middle + Vector2(100, 0))
    for i = 1, 8 do SendTouch(2, TouchPhase.Moved, middle + Vector2(100 + 20 * i, 0)) end
    SendTouch(1, TouchPhase.Ended, middle)
    SendTouch(2, TouchPhase.Ended, middle + Vector2(260, 0))
    test.True(engine.Camera.main.orthographicSize < before * 0.9, "the camera has zoomed in")
    test.Equal(CountPlacedObjects(), objectCount, "number of objects after zooming")
    WaitTwoFrames()
    test.Equal(engine.Scene.Find("BRUSHOBJECT"), nil, "preview of the crate while no finger touches the screen")
    Input.SendMousePosition(middle + Vector2(20, 0))
    WaitTwoFrames()
    test.True(engine.Scene.Find("BRUSHOBJECT"), "the preview is visible at the mouse pointer")
    TapScreen(GetScreenPosition(4, 0))
    test.Equal(CountPlacedObjects(), objectCount + 1, "number of objects after the next tap")
    TapScreen(GetElementCenter("desk/bar/switches/eraser"))
    middle = GetScreenPosition(4, 0)
    SendTouch(1, TouchPhase.Began, middle)
    SendTouch(2, TouchPhase.Began, middle + Vector2(100, 0))
    SendTouch(2, TouchPhase.Ended, middle + Vector2(100, 0))
    SendTouch(1, TouchPhase.Ended, middle)
    test.Equal(CountPlacedObjects(), objectCount + 1, "number of objects after a gesture with the eraser")
    TapScreen(GetElementCenter("desk/bar/switches/eraser"))
end)

test.RunCase("a play test can be played and ended with touch input", function()
    TapScreen(GetElementCenter("desk/bar/test"))
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "a play test is running")
    wait(1)
    local fighter = game.ControllerHandler.players[1]
    local before, stick = fighter.Torso.position.z, Vector2(170, 170)
    SendTouch(1, TouchPhase.Began, stick)
    for i = 1, 5 do SendTouch(1, TouchPhase.Moved, stick + Vector2(20 * i, 0)) end
    wait(0.6)
    SendTouch(1, TouchPhase.Ended, stick + Vector2(100, 0))
    test.True(fighter.Torso.position.z < before - 1, "the fighter runs to the right")
    TapScreen(GetElementCenter("back"))
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "the play test has ended")
    test.Equal(engine.Scene.Find("TouchControls"), nil, "touch controls after the play test")
end)

test.RunCase("a short tap below some ground places spikes that point down", function()
    level:ClearLevel(true, false)
    SelectPaletteItem("GROUND")
    DragFinger(GetScreenPosition(1, 12), GetScreenPosition(-1, 4))
    SelectPaletteItem("SPIKE")
    Input.SendTouch(1, TouchPhase.Began, GetScreenPosition(-1.3, 8))
    Input.SendTouch(1, TouchPhase.Ended, GetScreenPosition(-1.3, 8))
    WaitTwoFrames() WaitTwoFrames()
    test.True(level.PlacedLevelObjects[2].VisibleObject.forward.y < -0.9, "the spikes point down")
end)

-- --- Gamepad

local pad = engine.VirtualGamepad()

local function PressGamepadButton(buttonName) test.PressButton(buttonName, pad) end

--- Moves the focus to the control at `controlPath`, by pressing the given directions one after another. Fails if the focus
-- doesn't reach the control.
local function MoveFocusTo(controlPath, ...)
    for _, direction in ipairs {...} do
        for _ = 1, 20 do
            if engine.EventSystem.current.selected == FindPanelObject(controlPath) then return end
            PressGamepadButton(direction)
        end
    end
    test.True(engine.EventSystem.current.selected == FindPanelObject(controlPath),
        controlPath .. " can be reached with the directional pad")
end

test.RunCase("a gamepad can select and place an object, and start and end a play test", function()
    level:ClearLevel(true, false)
    PressGamepadButton("PadDown")
    MoveFocusTo("desk/palette/tools/list/CRATEToolButton", "PadLeft", "PadDown", "PadUp")
    PressGamepadButton("BottomFace")
    for name, isSelected in pairs {CRATE = true, GROUND = false} do
        local mark = FindPanelObject("desk/palette/tools/list/" .. name .. "ToolButton/selection_mark")
        test.Equal(mark.activeSelf, isSelected, "whether " .. name .. " is marked in the palette")
    end
    pad:SetRightStick(Vector2(1, 0))
    wait(0.6)
    pad:SetRightStick(Vector2(0, 0))
    WaitTwoFrames()
    test.True(FindPanelObject("pointer").activeSelf, "the pointer of the gamepad is visible")
    PressGamepadButton("RightTrigger") WaitTwoFrames()
    test.Equal(CountPlacedObjects(), 1, "number of objects after placing a crate")
    MoveFocusTo("desk/bar/test", "PadUp", "PadRight")
    PressGamepadButton("BottomFace")
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "a play test is running")
    wait(0.5)
    PressGamepadButton("Menu")
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "the play test has ended")
end)

test.RunCase("after a play test, a gamepad begins at the palette, also while it shows weapons", function()
    FindPanelObject("desk/palette/kinds/weapons"):GetComponent(engine.Toggle).isOn = true
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.5)
    PressGamepadButton("Menu")
    test.True(engine.EventSystem.current.selected == FindPanelObject("desk/palette/kinds/things"), "the tab \"Objects\" is selected")
    PressGamepadButton("BottomFace")
    test.True(FindPanelObject("desk/palette/tools/list/GROUNDToolButton").activeSelf, "the palette shows objects again")
end)

test.RunCase("a worn stick doesn't take the pointer away from the mouse", function()
    pad:SetRightStick(Vector2(0.3, 0)) -- where the stick stops when it is released
    for x = 300, 400, 50 do
        Input.SendMousePosition(Vector2(x, 300))
        for _ = 1, 4 do waitFrame() end
        test.Equal(Input.mousePosition.x, x, "position of the pointer")
    end
    pad:SetRightStick(Vector2(0, 0))
end)

test.RunCase("the trigger also releases the mouse button after the mouse has moved, and when a play test begins", function()
    local function MoveMouseAndReleaseTrigger()
        Input.SendMousePosition(Vector2(400, 300))
        WaitTwoFrames()
        pad:Push("RightTrigger", 0)
    end
    for _, endClick in ipairs {MoveMouseAndReleaseTrigger, Editor.WorkshopStateHandler.StartPlayMode} do
        pad:SetRightStick(Vector2(1, 0))
        wait(0.1)
        pad:SetRightStick(Vector2(0, 0))
        pad:Push("RightTrigger", 1)
        for _ = 1, 2 do WaitTwoFrames() end
        test.True(Input.IsMouseHeld(0), "the trigger presses the mouse button")
        endClick()
        for _ = 1, 2 do WaitTwoFrames() end
        test.True(not Input.IsMouseHeld(0), "the mouse button is released")
    end
    pad:Push("RightTrigger", 0)
    Editor.WorkshopStateHandler.ExitPlayMode()
    level:ClearLevel(true, false)
    SelectPaletteItem("CRATE")
    TapScreen(Vector2(700, 500)) -- a free place, which the cases below expect to contain an object
end)

test.RunCase("a gamepad opens and closes the editor's windows", function()
    MoveFocusTo("desk/bar/maps", "PadUp", "PadLeft", "PadRight")
    PressGamepadButton("BottomFace")
    test.True(FindPanelObject("maps").activeSelf, "the window with the list of maps is open")
    MoveFocusTo("maps/box/saving/save", "PadUp", "PadRight")
    PressGamepadButton("BottomFace")
    PressGamepadButton("BottomFace")
    test.True(game.CSCall.CheckHome("Map 1"), "the map is saved under the suggested name")
    test.True(not FindPanelObject("maps").activeSelf, "the window closes after saving")
    MoveFocusTo("desk/bar/clear", "PadUp", "PadLeft", "PadRight")
    PressGamepadButton("BottomFace")
    test.True(Editor.DialougePanelUI.IsOpen, "a dialog asks before clearing the map")
    PressGamepadButton("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "the back button closes the dialog")
    PressGamepadButton("BottomFace")
    PressGamepadButton("BottomFace")
    test.Equal(CountPlacedObjects(), 1, "number of objects after cancelling the dialog, and after a double press of Clear")
    MoveFocusTo("desk/bar/quit", "PadUp", "PadLeft")
end)

test.RunCase("a gamepad puts the tool away, then leaves the editor", function()
    -- Simulate a full disk, so that the editor asks before it closes.
    require("editor/maps").StoreDraft = function() return false end
    PressGamepadButton("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "the first press of the back button only deselects the tool")
    for _, button in ipairs {"RightFace", "Menu"} do
        PressGamepadButton(button)
        test.True(Editor.DialougePanelUI.IsOpen, button .. " leaves the editor, which asks because the disk is full")
        PressGamepadButton("RightFace")
        test.True(not Editor.DialougePanelUI.IsOpen, "the back button closes the dialog")
    end
end)

quit(test.GetExitCode())
