-- Tests the level editor with touch input and with a gamepad.

local test = require "test"
local Input, Vector2, Vector3, TouchPhase = engine.Input, engine.Vector2, engine.Vector3, engine.TouchPhase
local Editor, level, creator = game.LevelEditor, nil, nil

local function WaitTwoFrames() waitFrame() waitFrame() end
local function Find(path) return engine.Scene.Find("Panels"):Find(path) end
local function CountObjects() return level.NumberOfPlacedObjects + level.NumberOfWeaponObjects end

local function GetScreenPosition(y, z)
    local at = engine.Camera.main:WorldToScreenPoint(Vector3(0, y, z))
    return Vector2(at.x, at.y)
end

local function GetCenterOf(path)
    local element = Find(path):GetComponent(engine.Rectangle)
    return Vector2(element.object.position.x + (0.5 - element.pivot.x) * element.size.x, element.object.position.y + (0.5 - element.pivot.y) * element.size.y)
end

-- --- Touch input

local function Touch(finger, touchPhase, position) Input.SendTouch(finger, touchPhase, position) WaitTwoFrames() end

local function Tap(position)
    Touch(1, TouchPhase.Began, position)
    Touch(1, TouchPhase.Ended, position)
end

local function Drag(from, to)
    Touch(1, TouchPhase.Began, from)
    Touch(1, TouchPhase.Moved, (from + to) / 2)
    wait(0.1) -- the finger stays in its place
    Touch(1, TouchPhase.Moved, to)
    Touch(1, TouchPhase.Ended, to)
end

local function SelectItem(name) Tap(GetCenterOf("desk/palette/tools/list/" .. name .. "ToolButton")) end

local function FindEditorObjects()
    level, creator = Editor.LevelManager.Instance, Editor.LevelCreator.Instance
end

require("match/rounds").StopMatch()
engine.Scene.Load("LevelEditor")
wait(0.3)
FindEditorObjects()

test.RunCase("touch input can draw ground, and place, move and delete crates", function()
    SelectItem("GROUND")
    Drag(GetScreenPosition(-2, 8), GetScreenPosition(-5, -8))
    test.Equal(CountObjects(), 1, "number of objects after drawing ground")
    SelectItem("CRATE")
    Tap(GetScreenPosition(2, 4))
    test.Equal(CountObjects(), 2, "number of objects after a tap")
    Input.SendTouch(1, TouchPhase.Began, GetScreenPosition(5, -4)) -- a tap that begins and ends in the same frame
    Input.SendTouch(1, TouchPhase.Ended, GetScreenPosition(5, -4))
    WaitTwoFrames() WaitTwoFrames()
    test.Equal(CountObjects(), 3, "number of objects after a short tap")
    Drag(GetScreenPosition(2, 4), GetScreenPosition(4, 1))
    test.Near((level.PlacedLevelObjects[2].VisibleObject.position - Vector3(0, 4, 1)).magnitude, 0, 0.1, "distance of the crate from its new position")
    Tap(GetCenterOf("desk/bar/switches/rubber"))
    Tap(GetScreenPosition(4, 1))
    test.Equal(CountObjects(), 2, "number of objects after deleting a crate")
    Tap(GetCenterOf("desk/bar/switches/rubber"))
end)

test.RunCase("a gesture with two fingers zooms, and places nothing", function()
    SelectItem("CRATE")
    local before, objectCount = engine.Camera.main.orthographicSize, CountObjects()
    local middle = GetScreenPosition(4, 0)
    Touch(1, TouchPhase.Began, middle)
    Touch(2, TouchPhase.Began, middle + Vector2(100, 0))
    for i = 1, 8 do Touch(2, TouchPhase.Moved, middle + Vector2(100 + 20 * i, 0)) end
    Touch(1, TouchPhase.Ended, middle)
    Touch(2, TouchPhase.Ended, middle + Vector2(260, 0))
    test.True(engine.Camera.main.orthographicSize < before * 0.9, "the camera has zoomed in")
    test.Equal(CountObjects(), objectCount, "number of objects after zooming")
    Tap(GetScreenPosition(4, 0))
    test.Equal(CountObjects(), objectCount + 1, "number of objects after the next tap")
end)

test.RunCase("a play test can be played and ended with touch input", function()
    Tap(GetCenterOf("desk/bar/test"))
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "a play test is running")
    wait(1)
    local fighter = game.ControllerHandler.players[1]
    local before, stick = fighter.Torso.position.z, Vector2(170, 170)
    Touch(1, TouchPhase.Began, stick)
    for i = 1, 5 do Touch(1, TouchPhase.Moved, stick + Vector2(20 * i, 0)) end
    wait(0.6)
    Touch(1, TouchPhase.Ended, stick + Vector2(100, 0))
    test.True(fighter.Torso.position.z < before - 1, "the fighter runs to the right")
    Tap(GetCenterOf("back"))
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "the play test has ended")
    test.Equal(engine.Scene.Find("TouchControls"), nil, "touch controls after the play test")
end)

-- --- Gamepad

local pad = engine.VirtualGamepad()

local function Press(control) test.PressButton(control, pad) end

--- Moves the focus to the control at `path`, by pressing the given directions one after another. Fails if the focus
-- doesn't reach the control.
local function MoveFocusTo(path, ...)
    for _, direction in ipairs {...} do
        for _ = 1, 20 do
            if engine.EventSystem.current.selected == Find(path) then return end
            Press(direction)
        end
    end
    test.True(engine.EventSystem.current.selected == Find(path), path .. " can be reached with the directional pad")
end

test.RunCase("a gamepad can select and place an object, and start and end a play test", function()
    level:ClearLevel(true, false)
    Press("PadDown")
    MoveFocusTo("desk/palette/tools/list/CRATEToolButton", "PadLeft", "PadDown", "PadUp")
    Press("BottomFace")
    for name, isSelected in pairs {CRATE = true, GROUND = false} do
        test.Equal(Find("desk/palette/tools/list/" .. name .. "ToolButton/inHand").activeSelf, isSelected, "whether " .. name .. " is marked in the palette")
    end
    pad:SetRightStick(Vector2(1, 0))
    wait(0.6)
    pad:SetRightStick(Vector2(0, 0))
    WaitTwoFrames()
    test.True(Find("pointer").activeSelf, "the pointer of the gamepad is visible")
    Press("RightTrigger") WaitTwoFrames()
    test.Equal(CountObjects(), 1, "number of objects after placing a crate")
    MoveFocusTo("desk/bar/test", "PadUp", "PadRight")
    Press("BottomFace")
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "a play test is running")
    wait(0.5)
    Press("Menu")
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "the play test has ended")
end)

test.RunCase("a gamepad opens and closes the editor's windows", function()
    MoveFocusTo("desk/bar/maps", "PadUp", "PadLeft", "PadRight")
    Press("BottomFace")
    test.True(Find("maps").activeSelf, "the window with the list of maps is open")
    MoveFocusTo("maps/box/saving/keep", "PadUp", "PadRight")
    Press("BottomFace")
    Press("BottomFace")
    test.True(game.CSCall.CheckHome("Map 1"), "the map is saved under the suggested name")
    test.True(not Find("maps").activeSelf, "the window closes after saving")
    MoveFocusTo("desk/bar/clear", "PadUp", "PadLeft", "PadRight")
    Press("BottomFace")
    test.True(Editor.DialougePanelUI.IsOpen, "a dialog asks before clearing the map")
    Press("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "the back button closes the dialog")
    test.Equal(CountObjects(), 1, "number of objects after the dialog was cancelled")
    MoveFocusTo("desk/bar/quit", "PadUp", "PadLeft")
end)

test.RunCase("a gamepad puts the tool away, then leaves the editor", function()
    -- Simulate a full disk, so that the editor asks before it closes.
    require("editor/maps").StoreDraft = function() return false end
    Press("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "the first press of the back button only deselects the tool")
    for _, button in ipairs {"RightFace", "Menu"} do
        Press(button)
        test.True(Editor.DialougePanelUI.IsOpen, button .. " leaves the editor, which asks because the disk is full")
        Press("RightFace")
        test.True(not Editor.DialougePanelUI.IsOpen, "the back button closes the dialog")
    end
end)

quit(test.GetExitCode())
