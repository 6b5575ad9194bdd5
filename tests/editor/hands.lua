-- Tests the level editor with touch input and with a gamepad.

local test = require "test"
local Input, Vector2, Vector3, TouchPhase = engine.Input, engine.Vector2, engine.Vector3, engine.TouchPhase
local Editor, level, creator = game.LevelEditor, nil, nil

local function Wait() waitFrame() waitFrame() end
local function Find(path) return engine.Scene.Find("Panels"):Find(path) end
local function Things() return level.NumberOfPlacedObjects + level.NumberOfWeaponObjects end

local function OnScreen(y, z)
    local at = engine.Camera.main:WorldToScreenPoint(Vector3(0, y, z))
    return Vector2(at.x, at.y)
end

local function MiddleOf(path)
    local element = Find(path):GetComponent(engine.Rectangle)
    return Vector2(element.object.position.x + (0.5 - element.pivot.x) * element.size.x, element.object.position.y + (0.5 - element.pivot.y) * element.size.y)
end

-- --- Touch input

local function Touch(finger, phase, place) Input.SendTouch(finger, phase, place) Wait() end

local function Tap(place)
    Touch(1, TouchPhase.Began, place)
    Touch(1, TouchPhase.Ended, place)
end

local function Pull(from, to)
    Touch(1, TouchPhase.Began, from)
    Touch(1, TouchPhase.Moved, (from + to) / 2)
    wait(0.1) -- the finger stays in its place
    Touch(1, TouchPhase.Moved, to)
    Touch(1, TouchPhase.Ended, to)
end

local function Take(name) Tap(MiddleOf("desk/palette/tools/list/" .. name .. "ToolButton")) end

local function OpenEditor()
    level, creator = Editor.LevelManager.Instance, Editor.LevelCreator.Instance
end

require("match/rounds").Stop()
engine.Scene.Load("LevelEditor")
wait(0.3)
OpenEditor()

test.Case("fingers draw ground, place a crate once, move it and rub it out", function()
    Take("GROUND")
    Pull(OnScreen(-2, 8), OnScreen(-5, -8))
    test.Equal(Things(), 1, "ground")
    Take("CRATE")
    Tap(OnScreen(2, 4))
    test.Equal(Things(), 2, "things after a tap")
    Input.SendTouch(1, TouchPhase.Began, OnScreen(5, -4)) -- a tap that begins and ends in the same frame
    Input.SendTouch(1, TouchPhase.Ended, OnScreen(5, -4))
    Wait() Wait()
    test.Equal(Things(), 3, "things after a short tap")
    Pull(OnScreen(2, 4), OnScreen(4, 1))
    test.Near((level.PlacedLevelObjects[2].VisibleObject.position - Vector3(0, 4, 1)).magnitude, 0, 0.1, "the crate's place")
    Tap(MiddleOf("desk/bar/switches/rubber"))
    Tap(OnScreen(4, 1))
    test.Equal(Things(), 2, "things after the rubber")
    Tap(MiddleOf("desk/bar/switches/rubber"))
end)

test.Case("two fingers zoom, and place nothing", function()
    Take("CRATE")
    local before, things = engine.Camera.main.orthographicSize, Things()
    local middle = OnScreen(4, 0)
    Touch(1, TouchPhase.Began, middle)
    Touch(2, TouchPhase.Began, middle + Vector2(100, 0))
    for i = 1, 8 do Touch(2, TouchPhase.Moved, middle + Vector2(100 + 20 * i, 0)) end
    Touch(1, TouchPhase.Ended, middle)
    Touch(2, TouchPhase.Ended, middle + Vector2(260, 0))
    test.True(engine.Camera.main.orthographicSize < before * 0.9, "closer")
    test.Equal(Things(), things, "things")
    Tap(OnScreen(4, 0))
    test.Equal(Things(), things + 1, "things after the next tap")
end)

test.Case("fingers try the map out, and lead back", function()
    Tap(MiddleOf("desk/bar/test"))
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "testing")
    wait(1)
    local fighter = game.ControllerHandler.players[1]
    local before, stick = fighter.Torso.position.z, Vector2(170, 170)
    Touch(1, TouchPhase.Began, stick)
    for i = 1, 5 do Touch(1, TouchPhase.Moved, stick + Vector2(20 * i, 0)) end
    wait(0.6)
    Touch(1, TouchPhase.Ended, stick + Vector2(100, 0))
    test.True(fighter.Torso.position.z < before - 1, "it runs to the right")
    Tap(MiddleOf("back"))
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "building again")
    test.Equal(engine.Scene.Find("TouchControls"), nil, "the controls")
end)

-- --- Gamepad

local pad = engine.VirtualGamepad()

local function Press(control) test.Press(control, pad) end

--- Presses the given directions until the focus reaches a control.
local function GoTo(path, ...)
    for _, direction in ipairs {...} do
        for _ = 1, 20 do
            if engine.EventSystem.current.selected == Find(path) then return end
            Press(direction)
        end
    end
    test.True(engine.EventSystem.current.selected == Find(path), path .. " can be reached")
end

test.Case("a controller leads through the panels, places things, and tries the map out", function()
    level:ClearLevel(true, false)
    Press("PadDown")
    GoTo("desk/palette/tools/list/CRATEToolButton", "PadLeft", "PadDown", "PadUp")
    Press("BottomFace")
    for name, isInHand in pairs {CRATE = true, GROUND = false} do
        test.Equal(Find("desk/palette/tools/list/" .. name .. "ToolButton/inHand").activeSelf, isInHand, name .. " is marked")
    end
    pad:SetRightStick(Vector2(1, 0))
    wait(0.6)
    pad:SetRightStick(Vector2(0, 0))
    Wait()
    test.True(Find("pointer").activeSelf, "a pointer is seen")
    Press("RightTrigger") Wait()
    test.Equal(Things(), 1, "things")
    GoTo("desk/bar/test", "PadUp", "PadRight")
    Press("BottomFace")
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "testing")
    wait(0.5)
    Press("Menu")
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "building again")
end)

test.Case("it opens and leaves windows", function()
    GoTo("desk/bar/maps", "PadUp", "PadLeft", "PadRight")
    Press("BottomFace")
    test.True(Find("maps").activeSelf, "the maps are shown")
    GoTo("maps/box/saving/keep", "PadUp", "PadRight")
    Press("BottomFace")
    Press("BottomFace")
    test.True(game.CSCall.CheckHome("Arena 1"), "saved, under a name of its own")
    test.True(not Find("maps").activeSelf, "the window closes")
    GoTo("desk/bar/clear", "PadUp", "PadLeft", "PadRight")
    Press("BottomFace")
    test.True(Editor.DialougePanelUI.IsOpen, "a question")
    Press("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "answered")
    test.Equal(Things(), 1, "things")
    GoTo("desk/bar/quit", "PadUp", "PadLeft")
end)

test.Case("its buttons lead out of the hands, and then home", function()
    -- Simulate a full disk, so that the editor asks before it closes.
    require("editor/maps").KeepDraft = function() return false end
    Press("RightFace")
    test.True(not Editor.DialougePanelUI.IsOpen, "still building")
    for _, button in ipairs {"RightFace", "Menu"} do
        Press(button)
        test.True(Editor.DialougePanelUI.IsOpen, "leaves by " .. button)
        Press("RightFace")
        test.True(not Editor.DialougePanelUI.IsOpen, "and stays")
    end
end)

quit(test.Result())
