-- Tests the level editor. Builds maps with simulated mouse input as a player does, and then makes ten thousand random
-- changes.

local test = require "test"
local Input, Vector2, Vector3 = engine.Input, engine.Vector2, engine.Vector3
local Editor = game.LevelEditor
local player = {}

require("match/rounds").StopMatch()
engine.Scene.Load("LevelEditor")
wait(0.2)
local level, history, creator = Editor.LevelManager.Instance, game.LevelOperationHandler.Instance, Editor.LevelCreator.Instance

local function WaitTwoFrames() waitFrame() waitFrame() end

function player.PointAtMapPosition(y, z)
    local point = engine.Camera.main:WorldToScreenPoint(Vector3(0, y, z))
    Input.SendMousePosition(Vector2(point.x, point.y))
    WaitTwoFrames()
end

function player.PressMouseButton() Input.SendMouseButton(0, true) WaitTwoFrames() end
function player.ReleaseMouseButton() Input.SendMouseButton(0, false) WaitTwoFrames() end

function player.ClickMapPosition(y, z) player.PointAtMapPosition(y, z) player.PressMouseButton() player.ReleaseMouseButton() end

function player.DragOnMap(startY, startZ, endY, endZ)
    player.PointAtMapPosition(startY, startZ)
    player.PressMouseButton()
    player.PointAtMapPosition((startY + endY) / 2, (startZ + endZ) / 2)
    player.PointAtMapPosition(endY, endZ)
    player.ReleaseMouseButton()
end

--- Clicks a button of the editor. `buttonPath` is its path below the object "Panels", for example "desk/bar/undo".
function player.ClickButton(buttonPath)
    local element = engine.Scene.Find("Panels"):Find(buttonPath):GetComponent(engine.Rectangle)
    local size, pivot, scale = element.size, element.pivot, engine.Scene.Find("Panels"):GetComponent(engine.Canvas).scaleFactor
    local position = element.object.position
    Input.SendMousePosition(Vector2(position.x + (0.5 - pivot.x) * size.x * scale, position.y + (0.5 - pivot.y) * size.y * scale))
    WaitTwoFrames()
    player.PressMouseButton()
    player.ReleaseMouseButton()
end

function player.SelectPaletteItem(itemName) player.ClickButton("desk/palette/tools/list/" .. itemName .. "ToolButton") end
function player.ClickUndoButton() player.ClickButton("desk/bar/undo") end

--- Returns a text with all values that would be saved with the current level.
function player.SerializeLevel()
    local levelData, lines = level:CreateCurrentLevelData(), {}
    local function AddLine(...)
        local words = {...}
        for i = 1, select("#", ...) do words[i] = tostring(words[i]) end
        lines[#lines + 1] = table.concat(words, " ")
    end
    for _, point in ipairs(levelData.SpawnPoints) do AddLine("start", point.X, point.Y) end
    for _, record in ipairs(levelData.PlacedObjects) do
        local movement = record.extendInfo
        AddLine(record.ObjectID, record.PositionX, record.PositionY, record.RotationX, record.RotationY, record.RotationZ,
                record.ScaleX, record.ScaleY, record.ScaleZ, record.HasMirrorObject, record.PropsSeed, record.NetworkID,
                movement.autoRotateSpeed, movement.moveHDistance, movement.moveHSpeed, movement.hideClampTime)
    end
    for _, record in ipairs(levelData.PlacedWeapons) do
        AddLine(record.weapon_name, record.PositionX, record.PositionY, record.HasMirrorObject, record.NetworkID)
    end
    AddLine("theme", levelData.Theme, levelData.MapSize, levelData.MapType)
    return table.concat(lines, "\n")
end

--- Checks that two levels are the same. The error message shows the first line that differs.
local function CheckLevelsAreEqual(actualLevel, expectedLevel, description)
    local lines = actualLevel:gmatch("[^\n]+")
    for line in expectedLevel:gmatch("[^\n]+") do test.Equal(lines(), line, description) end
    test.Equal(lines(), nil, description)
end

local function CountPlacedObjects() return level.NumberOfPlacedObjects + level.NumberOfWeaponObjects end

local function PressEscape()
    Input.SendKey(engine.Key.Escape, true)
    WaitTwoFrames()
    Input.SendKey(engine.Key.Escape, false)
    wait(0.1)
end

-- --- Building with the mouse

local function BuildSampleMap()
    local levelTexts = {player.SerializeLevel()}
    local function CheckThatMapHasChanged(changeDescription, expectedObjectCount)
        levelTexts[#levelTexts + 1] = player.SerializeLevel()
        test.True(levelTexts[#levelTexts] ~= levelTexts[#levelTexts - 1], changeDescription .. " changes the map")
        if not expectedObjectCount then return end
        test.Equal(CountPlacedObjects(), expectedObjectCount, "number of objects after " .. changeDescription)
    end
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 8, -5, -8)
    CheckThatMapHasChanged("drawing ground", 1)
    player.SelectPaletteItem("PLATFORM")
    player.ClickMapPosition(3, 2)
    CheckThatMapHasChanged("placing a platform", 2)
    player.DragOnMap(3, 2, 4, 3)
    CheckThatMapHasChanged("moving the platform", 2)
    local bar = engine.Scene.Find("Panels/desk/settings/rows"):GetChild(3):Find("track"):GetComponent(engine.Scrollbar)
    bar.value = 0.75
    WaitTwoFrames()
    CheckThatMapHasChanged("changing the speed", 2)
    test.Equal(level.PlacedLevelObjects[2].ExtendInfo.moveHSpeed, 6, "speed of the platform")
    bar.object.parent.parent:GetChild(2):Find("track"):GetComponent(engine.Scrollbar).value = 0.75
    WaitTwoFrames()
    CheckThatMapHasChanged("reversing the movement", 2)
    local movement = level.PlacedLevelObjects[2].ExtendInfo
    test.Equal(movement.moveHDistance .. " at " .. movement.moveHSpeed, "6 at -6", "distance and speed of the platform")
    bar.value = 0
    WaitTwoFrames()
    CheckThatMapHasChanged("reducing the speed", 2)
    test.Equal(level.PlacedLevelObjects[2].ExtendInfo.moveHSpeed, -0.25, "lowest speed of a platform that moves to the right")
    local commandCount = history.CommandCount
    bar.value = 0.01
    WaitTwoFrames()
    test.Equal(history.CommandCount, commandCount, "number of commands after moving the slider too little to change the speed")
    player.ClickButton("desk/bar/switches/mirror")
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(-1, 5)
    player.ClickButton("desk/bar/switches/mirror")
    CheckThatMapHasChanged("placing a crate with its mirror image", 4)
    test.Near(level.PlacedLevelObjects[3].Position.y + level.PlacedLevelObjects[4].Position.y, 0, 0.01, "sum of the z positions of a crate and its mirror image")
    player.ClickButton("desk/settings/delete")
    CheckThatMapHasChanged("deleting the mirror image", 2)
    return levelTexts
end

test.RunCase("each change with the mouse can be undone", function()
    local levelTexts = BuildSampleMap()
    for i = #levelTexts - 1, 1, -1 do
        player.ClickUndoButton()
        CheckLevelsAreEqual(player.SerializeLevel(), levelTexts[i], "level after " .. #levelTexts - i .. " undo steps")
    end
    test.Equal(history.CommandCount, 0, "number of commands in the undo history")
end)

test.RunCase("keyboard shortcuts delete, undo and start a play test", function()
    local objectCount = CountPlacedObjects()
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(7, 3)
    test.PressButton(engine.Key.Delete)
    test.Equal(CountPlacedObjects(), objectCount, "number of objects after pressing Delete")
    Input.SendKey(engine.Key.LeftControl, true)
    test.PressButton(engine.Key.Z)
    test.Equal(CountPlacedObjects(), objectCount + 1, "number of objects after the first undo")
    test.PressButton(engine.Key.Z)
    Input.SendKey(engine.Key.LeftControl, false)
    WaitTwoFrames()
    test.Equal(CountPlacedObjects(), objectCount, "number of objects after the second undo")
    local tool = Editor.LevelToolsHandler.Instance.CurrentToolState
    test.PressButton(engine.Key.DownArrow) -- selects a button, which Space must not press
    test.PressButton(engine.Key.Space)
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "Space starts a play test")
    Editor.WorkshopStateHandler.ExitPlayMode()
    test.Equal(Editor.LevelToolsHandler.Instance.CurrentToolState, tool, "tool after the play test")
    player.ClickButton("desk/bar/clear")
    test.PressButton(engine.Key.RightArrow) -- selects an answer
    test.PressButton(engine.Key.Space)
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "Space starts no play test while a dialog is open")
    PressEscape()
    player.PointAtMapPosition(0, 0)
end)

test.RunCase("clicks and keys in the debugger don't change the map", function()
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(7, 5)
    local objectCount = CountPlacedObjects()
    local debugger = engine.Scene.FindAll(game.GameRuntime.DebuggerComponent)[1]
    debugger.ActiveWindow, debugger.show_full_window_ = true, true
    WaitTwoFrames()
    player.ClickMapPosition(5, -5)
    for _, keyName in ipairs {"Delete", "Space"} do test.PressButton(keyName) end
    debugger.show_full_window_ = false
    WaitTwoFrames()
    test.Equal(CountPlacedObjects(), objectCount, "number of objects")
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "no play test is running")
end)

test.RunCase("objects can be placed on ground, but not on each other", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 8, -5, -8)
    local island = level.PlacedLevelObjects[1].Position
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(-3.5, 3)
    test.Equal(CountPlacedObjects(), 2, "number of objects after clicking the ground")
    player.DragOnMap(-3.5, 3, 2, 3)
    test.Near(level.PlacedLevelObjects[2].Position.x, 2, 0.1, "height of the crate after dragging it")
    player.ClickMapPosition(2, -3)
    test.Equal(CountPlacedObjects(), 3, "number of objects after the next click")
    player.PointAtMapPosition(2.5, -3.6)
    test.True(creator.IsBlocked, "the new crate is blocked by an existing one")
    player.PressMouseButton()
    player.ReleaseMouseButton()
    test.Equal(CountPlacedObjects(), 3, "number of objects after clicking where the crate is blocked")
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-3, 0, 4, -1)
    test.Near((level.PlacedLevelObjects[1].Position - island).magnitude, 0, 1e-3, "distance by which the ground has moved")
    test.Equal(CountPlacedObjects(), 4, "number of objects after drawing new ground from inside the old ground")
end)

test.RunCase("mirror images aren't placed inside other objects", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 5)
    player.ClickButton("desk/bar/switches/mirror")
    player.PointAtMapPosition(3, -5)
    test.True(creator.IsBlocked, "the first crate blocks the mirror image of the second one")
    player.SelectPaletteItem("PLANK")
    player.PointAtMapPosition(0, 1)
    test.Near(engine.Scene.Find("BRUSHOBJECT").position.z, 0, 0.01, "position of a plank that would touch its own mirror image")
    player.ClickButton("desk/bar/switches/mirror")
end)

test.RunCase("a conveyor and its mirror image run in opposite directions", function()
    level:ClearLevel(true, false)
    player.ClickButton("desk/bar/switches/mirror")
    player.SelectPaletteItem("BELT")
    player.ClickMapPosition(3, 8)
    player.ClickButton("desk/bar/switches/mirror")
    local directions = {}
    for i = 1, 2 do directions[i] = level.PlacedLevelObjects[i].VisibleObject.forward.z end
    test.Near(directions[1] + directions[2], 0, 0.01, "sum of both directions")
    for i = 1, 2 do
        local belt = level.PlacedLevelObjects[i].VisibleObject
        creator.CurrentSelectObject = belt
        engine.Scene.Find("Panels/desk/settings/rows"):GetChild(0):Find("more"):GetComponent(engine.Button):Click()
        test.True(belt.up.z > 0.1, "conveyor " .. i .. " turns to the left")
    end
end)

test.RunCase("the button Move switches the eraser off", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 5)
    player.ClickButton("desk/bar/switches/eraser")
    player.ClickButton("desk/bar/hand")
    player.DragOnMap(3, 5, 4, -3)
    test.Equal(CountPlacedObjects(), 1, "number of objects after dragging the crate")
    player.ClickButton("desk/bar/switches/eraser")
    player.ClickMapPosition(4, -3)
    test.Equal(CountPlacedObjects(), 0, "number of objects after a click with the eraser")
    player.ClickButton("desk/bar/switches/eraser")
end)

test.RunCase("an object stays in its place if the hand trembles during a click", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 5)
    local crate = level.PlacedLevelObjects[1].VisibleObject
    local start = crate.position
    for _, distance in ipairs {2, 10} do -- in pixels
        player.PointAtMapPosition(3, 5)
        player.PressMouseButton()
        Input.SendMousePosition(Input.mousePosition + Vector2(distance, 0))
        WaitTwoFrames()
        player.ReleaseMouseButton()
        test.Equal(crate.position == start, distance == 2, "whether the crate stays after a movement of " .. distance .. " pixels")
    end
end)

test.RunCase("pressing Delete or Ctrl+Z while dragging an object neither places another one nor zooms", function()
    local cameraSize = engine.Camera.main.orthographicSize
    for _, keyNames in ipairs {{"Delete"}, {"LeftControl", "Z"}} do
        level:ClearLevel(true, false)
        player.SelectPaletteItem("CRATE")
        player.ClickMapPosition(3, 5)
        player.PressMouseButton()
        player.PointAtMapPosition(5, 2)
        for _, keyName in ipairs(keyNames) do Input.SendKey(keyName, true) WaitTwoFrames() end
        for _, keyName in ipairs(keyNames) do Input.SendKey(keyName, false) WaitTwoFrames() end
        local objectCount = CountPlacedObjects()
        player.PointAtMapPosition(5, -4)
        player.ReleaseMouseButton()
        test.Equal(objectCount, keyNames[1] == "Delete" and 0 or 1, "number of objects after pressing " .. keyNames[1])
        test.Equal(CountPlacedObjects(), objectCount, "number of objects after releasing the mouse button")
        test.Equal(engine.Camera.main.orthographicSize, cameraSize, "size of the camera")
    end
end)

test.RunCase("dragging from a panel into the map places nothing", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLATFORM")
    player.ClickMapPosition(3, 5)
    Input.SendMousePosition(Vector2(100, 300))
    WaitTwoFrames()
    player.PressMouseButton()
    player.PointAtMapPosition(3, -5)
    player.ReleaseMouseButton()
    test.Equal(CountPlacedObjects(), 1, "number of objects after dragging from the palette into the map")
end)

test.RunCase("spikes and their mirror images point away from the nearest wall", function()
    level:ClearLevel(true, false)
    player.ClickButton("desk/bar/switches/mirror")
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(4, 7, -4, 3)
    player.SelectPaletteItem("SPIKE")
    player.ClickMapPosition(1, 2.6)
    player.ClickButton("desk/bar/switches/mirror")
    test.Equal(CountPlacedObjects(), 4, "number of walls and spikes")
    for i = 3, 4 do
        local spikes = level.PlacedLevelObjects[i].VisibleObject
        test.True(spikes.forward.z * spikes.position.z < 0, "the spikes at z = " .. spikes.position.z .. " point to the middle of the map")
        local wall, spikeBase = level.PlacedLevelObjects[i - 2].VisibleObject:GetComponent(engine.Collider).bounds, spikes:GetComponent(engine.Collider).bounds
        local gap = math.abs(wall.center.z - spikeBase.center.z) - (wall.size.z + spikeBase.size.z) / 2
        test.Near(gap, 0, 0.01, "distance between the spikes and the wall")
    end
end)

test.RunCase("spikes stand on a wall, even if the pointer comes from inside of the wall", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(4, 7, -4, 3)
    player.SelectPaletteItem("SPIKE")
    local wall = level.PlacedLevelObjects[1].VisibleObject:GetComponent(engine.Collider).bounds
    local side = wall.center.z - wall.size.z / 2
    for _, distance in ipairs {-0.4, -0.2, 0, 0.2, 0.4} do player.PointAtMapPosition(1, side - distance) end
    test.Near(engine.Scene.Find("BRUSHOBJECT").position.z, side - 0.3, 0.01, "position of the spikes, which are 0.6 units thick")
end)

test.RunCase("spikes on a thin plank point up, and those below it point down", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 5)
    player.SelectPaletteItem("SPIKE")
    for i, side in ipairs {1, -1} do
        player.ClickMapPosition(3 + 0.5 * side, 5 + 0.8 * side)
        test.Near(level.PlacedLevelObjects[1 + i].VisibleObject.forward.y, side, 0.01, "vertical direction of the spikes")
    end
end)

test.RunCase("the preview of spikes stands still on the grid while the pointer doesn't move", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(4, 7, -4, 3)
    player.SelectPaletteItem("SPIKE")
    creator:SetGridUsing(true)
    local positions = {}
    for z = 5.5, 7, 0.25 do
        player.PointAtMapPosition(3.5, z)
        for _ = 1, 3 do
            waitFrame()
            positions[tostring(engine.Scene.Find("BRUSHOBJECT").position) .. z] = true
        end
    end
    creator:SetGridUsing(false)
    local positionCount = 0
    for _ in pairs(positions) do positionCount = positionCount + 1 end
    test.Equal(positionCount, 7, "number of positions of the spikes for 7 positions of the pointer")
end)

test.RunCase("changes of the size and the rotation can be undone", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 2)
    local before = player.SerializeLevel()
    local handle = level.PlacedLevelObjects[1].VisibleObject:GetComponent(Editor.LevelTransformController)
    for _, change in ipairs {function() handle:AddScaleMultiple(0.25, 0, 0.5, 3) end, function() handle:AddAngle(15) end} do
        change()
        test.True(player.SerializeLevel() ~= before, "the map changes")
        player.ClickUndoButton()
        CheckLevelsAreEqual(player.SerializeLevel(), before, "saved values of the map")
        test.True(creator.CurrentSelectObject, "the object is still selected after the undo")
    end
end)

test.RunCase("scripts can add their own changes to the undo history", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 2)
    local crate, oldPosition = level.PlacedLevelObjects[1], Vector3(0, 5, -1)
    local scale, position, rotation = Vector3(1, 1, 1), crate.VisibleObject.position, engine.Quaternion()
    local Command = game.LevelOperationHandler.OperationCommand
    history:AddCommand(Command("kMoveObject", "kObject", crate.HashCode, "CRATE", scale, oldPosition, rotation, nil, scale, position, rotation, nil))
    history:Undo()
    test.Equal(crate.VisibleObject.position, oldPosition, "position after the undo")
    test.Equal(Command{hash_code = 7}.hash_code, 7, "field of a command that was created from a table")
end)

test.RunCase("undo restores the visible size of ground that was drawn from bottom to top", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-5, 8, -2, -8)
    local ground = level.PlacedLevelObjects[1].VisibleObject
    local before = ground.localScale
    ground.localScale = before * 1.5
    level:AddScaleObjectCommand(ground)
    player.ClickUndoButton()
    test.Equal(ground.localScale, before, "size of the ground")
end)

test.RunCase("scripts can set any angle of an object", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 2)
    local plank = level.PlacedLevelObjects[1].VisibleObject
    local handle = plank:GetComponent(Editor.LevelTransformController)
    for _, angle in ipairs {120, 180} do
        handle:SetAngle(angle)
        test.Near(handle:GetAngle(), angle, 0.1, "angle")
        test.Near(plank.up.y, math.cos(math.rad(angle)), 0.01, "vertical direction of the plank's upper side")
    end
end)

test.RunCase("a new crate aligns with the edge of a plank that was made wider", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(5, 3)
    WaitTwoFrames() -- in which the editor stores the edges of the new plank
    for _ = 1, 4 do engine.Scene.Find("Panels/desk/settings/rows"):GetChild(1):Find("more"):GetComponent(engine.Button):Click() end
    local plank = level.PlacedLevelObjects[1].VisibleObject:GetComponent(engine.Collider).bounds
    local edge, halfCrate = plank.center.z - plank.size.z / 2, 0.55
    player.SelectPaletteItem("CRATE")
    player.PointAtMapPosition(5.35, edge - halfCrate - 0.2)
    test.Near(engine.Scene.Find("BRUSHOBJECT").position.z, edge - halfCrate, 0.01, "z position of the crate")
end)

test.RunCase("an object aligns with the closest corner, even if it has aligned with another one before", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 3)
    local firstPlank = level.PlacedLevelObjects[1].VisibleObject.position
    for _, offset in ipairs {-0.3, 0} do -- a plank is 0.3 units high
        player.PointAtMapPosition(firstPlank.y + offset, firstPlank.z - 3)
        test.Near(engine.Scene.Find("BRUSHOBJECT").position.y - firstPlank.y, offset, 0.01, "height of the second plank above the first one")
    end
end)

test.RunCase("an object that stands beyond the end of another one doesn't jump to this end", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 3)
    local plank = level.PlacedLevelObjects[1].VisibleObject.position
    player.PointAtMapPosition(plank.y + 0.7, plank.z - 1.7) -- a plank is 3 units long
    test.Near(engine.Scene.Find("BRUSHOBJECT").position.z, plank.z - 1.7, 0.05, "horizontal position of the second plank")
end)

test.RunCase("an object follows the pointer along another one", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 3)
    local plank = level.PlacedLevelObjects[1].VisibleObject.position
    player.PointAtMapPosition(plank.y + 0.4, plank.z + 1.2)
    for _, offset in ipairs {1.2, 0, -1.2} do
        player.PointAtMapPosition(plank.y + 1.1, plank.z + offset)
        test.Near(engine.Scene.Find("BRUSHOBJECT").position.z, plank.z + offset, 0.05, "horizontal position of the second plank")
    end
end)

test.RunCase("near a corner, an object only aligns with a surface that is much closer than the corner", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(0, 3)
    local plank, halfCrate = level.PlacedLevelObjects[1].VisibleObject:GetComponent(engine.Collider).bounds, 0.55
    local top, edge = plank.center.y + plank.size.y / 2, plank.center.z - plank.size.z / 2
    player.SelectPaletteItem("CRATE")
    for _, distances in ipairs {{0.2, 0.6, 0.2}, {0.1, 0.7, 0}} do
        local height, cornerDistance, expectedHeight = unpack(distances)
        player.PointAtMapPosition(top + halfCrate + height, edge + halfCrate + math.sqrt(cornerDistance ^ 2 - height ^ 2))
        local crateBottom = engine.Scene.Find("BRUSHOBJECT").position.y - halfCrate
        test.Near(crateBottom - top, expectedHeight, 0.03, "height of the crate, which was " .. height .. " above the plank")
    end
end)

test.RunCase("weapons don't align with other objects", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 8, -5, -8)
    creator:SetSelectedGameObjectFromUI("weapons/pistol", true)
    player.PointAtMapPosition(-2.4, 3)
    test.Near(engine.Scene.Find("BRUSHOBJECT").position.y, -2.4, 0.03, "height of the pistol")
end)

test.RunCase("a change that would make objects disappear in a match is refused with a hint", function()
    local hint = engine.Scene.Find("Panels/hint/words"):GetComponent(engine.Text)
    level:ClearLevel(true, false)
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 2)
    local function PlacePistol()
        local pistol = level:MakeWeapon({weapon_name = "weapons/pistol", PositionX = 1, PositionY = 2, NetworkID = -1}, nil)
        level:AddNewPlacedLevelWeaponObject(pistol, false)
    end
    local function WidenPlank()
        local plank = level.PlacedLevelObjects[1].VisibleObject
        plank.localScale = Vector3(1, 1, Editor.WorkshopLevelManager.MaxMovableObjectCount)
        level:AddScaleObjectCommand(plank)
    end
    for _ = 1, 10 do PlacePistol() end
    for changeName, change in pairs {["an eleventh pistol in one place"] = PlacePistol, ["a very wide plank"] = WidenPlank} do
        player.SelectPaletteItem("PLANK")
        test.True(not hint.text:find "No more", "there is no hint before " .. changeName)
        local before = player.SerializeLevel()
        for _ = 1, 3 do change() waitFrame() end -- like a player who paints with the held mouse button
        WaitTwoFrames()
        test.Equal(hint.text, "No more of these objects fit on this map", "hint after " .. changeName)
        CheckLevelsAreEqual(player.SerializeLevel(), before, "level after " .. changeName)
    end
    level:ClearLevel(true, false)
end)

test.RunCase("the hint doesn't appear for objects that were already missing when the map was opened", function()
    local hint = engine.Scene.Find("Panels/hint/words"):GetComponent(engine.Text)
    level:ClearLevel(true, true)
    history:ClearCommand()
    WaitTwoFrames()
    for _ = 1, 12 do -- adds the objects without commands, like the function that opens a map
        local pistol = level:MakeWeapon({weapon_name = "weapons/pistol", PositionX = 1, PositionY = 2, NetworkID = -1}, nil)
        level:AddNewPlacedLevelWeaponObject(pistol, true)
    end
    WaitTwoFrames()
    player.SelectPaletteItem("PLANK")
    player.ClickMapPosition(3, 2)
    WaitTwoFrames()
    test.Equal(history.CommandCount, 1, "number of commands after placing a plank")
    test.Equal(hint.text:find "No more", nil, "position of the hint's text")
    level:ClearLevel(true, false)
end)

test.RunCase("dying in a play test doesn't restart the next play test", function()
    local State = Editor.WorkshopStateHandler
    local function GetPlayTestFighter() return game.ControllerHandler.players[1] end
    State.StartPlayMode()
    wait(0.5)
    GetPlayTestFighter().HeaderHandler:Die(-1)
    State.ExitPlayMode()
    State.StartPlayMode()
    wait(0.5)
    local second = GetPlayTestFighter()
    wait(1)
    test.True(not engine.Object.IsNull(second), "the second play test continues with the same fighter")
    State.ExitPlayMode()
end)

test.RunCase("spikes hurt the fighter in a play test, also if the editor was opened during a match", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 8, -5, -8)
    player.SelectPaletteItem("SPIKE")
    player.ClickMapPosition(-1.5, 6)
    game.GameManager.stillInMenu = false -- like during a match
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(2) -- the fighter falls on the spikes
    local health = game.ControllerHandler.players[1].HeaderHandler.health
    Editor.WorkshopStateHandler.ExitPlayMode()
    game.GameManager.stillInMenu = true
    test.True(health < 100, "the fighter is hurt")
end)

test.RunCase("shots disappear at the end of a play test", function()
    local weapons = require "match/weapons"
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.5)
    local fighter = game.ControllerHandler.players[1]
    fighter.fighting:PickUpWeapon(weapons.FindNumber "bomb")
    wait(0.5)
    weapons.HandleAttackButton(fighter, {wasPressed = true, isHeld = true})
    wait(0.2)
    test.True(engine.Scene.Find "shot(Clone)", "the fighter has thrown a bomb")
    Editor.WorkshopStateHandler.ExitPlayMode()
    WaitTwoFrames()
    test.Equal(engine.Scene.Find "shot(Clone)", nil, "bomb in the editor")
end)

test.RunCase("objects that are placed slightly above the ground stand on it", function()
    local function GetColliderBounds(objectNumber)
        return level.PlacedLevelObjects[objectNumber].VisibleObject:GetComponentInChildren(engine.Collider, true).bounds
    end
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 8, -5, -8)
    local ground = GetColliderBounds(CountPlacedObjects())
    local function CheckObjectStandsOnGround(name, y, z)
        player.SelectPaletteItem(name)
        player.ClickMapPosition(y, z)
        local object = GetColliderBounds(CountPlacedObjects())
        local gap = object.center.y - object.size.y / 2 - ground.center.y - ground.size.y / 2
        test.Near(gap, 0, 0.01, "distance between the ground and " .. name .. " at z = " .. z)
        player.ClickUndoButton()
    end
    CheckObjectStandsOnGround("CRATE", -1.1, 3)
    CheckObjectStandsOnGround("MUSHROOM", -1.6, 3) -- the pointer is at its bottom
    player.SelectPaletteItem("SPIKE")
    player.ClickMapPosition(-1.7, 3)
    CheckObjectStandsOnGround("CRATE", -1.85, 2.1) -- the spikes are lower than the crate
    player.ClickUndoButton()
    player.ClickUndoButton()
end)

test.RunCase("a click places only one crate", function()
    for _, distance in ipairs {0, 0.85} do -- distance between the pointer and the position to which the crate snaps
        level:ClearLevel(true, false)
        player.SelectPaletteItem("CRATE")
        player.ClickMapPosition(0, 0)
        player.PointAtMapPosition(1.2, -1)
        player.PointAtMapPosition(1.2, -1 + distance)
        player.PressMouseButton()
        for _ = 1, 5 do waitFrame() end
        player.ReleaseMouseButton()
        test.Equal(CountPlacedObjects(), 2, "number of crates after two clicks")
    end
end)

test.RunCase("crates that the player paints align with each other", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.PointAtMapPosition(-4, -6)
    player.PressMouseButton()
    for i = 1, 100 do player.PointAtMapPosition(-4 + 0.08 * i, -6 + 0.12 * i) end
    player.ReleaseMouseButton()
    test.True(CountPlacedObjects() > 8, "the player has painted a slope")
    for i = 2, CountPlacedObjects() do
        local step = level.PlacedLevelObjects[i].VisibleObject.position.y - level.PlacedLevelObjects[i - 1].VisibleObject.position.y
        test.True(math.min(math.abs(step), math.abs(step - 1.1)) < 0.01, "crate " .. i .. " is as high as the previous one, or one crate higher")
    end
end)

test.RunCase("ground ends at the pointer after the grid and the alignment were switched off", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.ClickButton("desk/bar/switches/snap")
    player.ClickButton("desk/bar/switches/grid")
    player.PointAtMapPosition(3, 3)
    player.ClickButton("desk/bar/switches/grid")
    player.DragOnMap(-2, 5, -5, -5)
    player.ClickButton("desk/bar/switches/snap")
    test.Near(level.PlacedLevelObjects[1].VisibleObject.position.y, -3.5, 0.1, "height of the ground")
end)

test.RunCase("ground that is drawn up to the corner of other ground aligns with it", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(2, 6, -2, 0)
    local function GetTopRightCorner(objectNumber)
        local block = level.PlacedLevelObjects[objectNumber].VisibleObject
        return block.position.y + math.abs(block.localScale.y) / 2, block.position.z - math.abs(block.localScale.z) / 2
    end
    local top, right = GetTopRightCorner(1)
    player.PointAtMapPosition(top + 0.2, right - 0.2)
    player.ClickMapPosition(top + 0.65, right - 0.65)
    test.Equal(CountPlacedObjects(), 1, "number of objects after a click beside the corner")
    player.PointAtMapPosition(top - 3, right - 4)
    player.PressMouseButton()
    player.PointAtMapPosition(top - 0.7, right - 0.2) -- at the side of the old ground
    player.PointAtMapPosition(top, right)
    player.ReleaseMouseButton()
    test.Near(GetTopRightCorner(2), top, 0.01, "height of the new ground")
end)

test.RunCase("ground that is drawn between two other blocks fits exactly", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-2, 12, -6, 6)
    player.DragOnMap(-2, -5, -6, -11)
    player.DragOnMap(-1.8, 6.2, -6.2, -5.3)
    local left, right, middle = level.PlacedLevelObjects[1].VisibleObject, level.PlacedLevelObjects[2].VisibleObject, level.PlacedLevelObjects[3].VisibleObject
    test.Near(math.abs(middle.localScale.y), math.abs(left.localScale.y), 0.01, "height of the new ground")
    test.Near(middle.position.y, left.position.y, 0.01, "vertical position of the new ground")
    local gap = left.position.z - right.position.z - (math.abs(left.localScale.z) + math.abs(right.localScale.z)) / 2
    test.Near(math.abs(middle.localScale.z), gap, 0.01, "width of the new ground")
end)

test.RunCase("ground that is too thin to be placed isn't visible while it is drawn", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    for i, height in ipairs {0.4, 0.6} do
        player.PointAtMapPosition(0, 5)
        player.PressMouseButton()
        player.PointAtMapPosition(height, -5)
        test.Equal(engine.Scene.Find("DragWindow") ~= nil, i == 2, "whether the preview is visible at a height of " .. height)
        player.ReleaseMouseButton()
        test.Equal(CountPlacedObjects(), i - 1, "number of placed objects")
    end
end)

test.RunCase("narrow ground across the middle is shown as the symmetrical block that is placed", function()
    level:ClearLevel(true, false)
    player.ClickButton("desk/bar/switches/mirror")
    player.SelectPaletteItem("GROUND")
    player.PointAtMapPosition(0, -0.1)
    player.PressMouseButton()
    player.PointAtMapPosition(3, 0.3)
    local preview = engine.Scene.Find("DragWindow")
    test.True(preview, "the preview is visible")
    local previewWidth, previewPosition = preview.localScale.z, preview.position.z
    player.ReleaseMouseButton()
    player.ClickButton("desk/bar/switches/mirror")
    test.Equal(CountPlacedObjects(), 1, "number of placed blocks")
    local block = level.PlacedLevelObjects[1].VisibleObject
    test.Near(previewWidth, math.abs(block.localScale.z), 0.001, "width of the preview")
    test.Near(previewPosition, block.position.z, 0.001, "horizontal position of the preview")
end)

test.RunCase("the corners of drawn ground are always on the grid", function()
    level:ClearLevel(true, false)
    player.ClickButton("desk/bar/switches/grid")
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(2.5, 5.2, -3, -4) -- begins between four points of the grid
    player.ClickButton("desk/bar/switches/grid")
    local size = level.PlacedLevelObjects[1].VisibleObject.localScale
    for axis, length in pairs {height = size.y, width = size.z} do
        test.Near(length, math.floor(length + 0.5), 0.01, axis .. " of the ground")
    end
end)

test.RunCase("the settings of a crate don't cover the bottom of the map", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    for z = -5, 5, 10 do player.ClickMapPosition(-9, z) end
    test.Equal(CountPlacedObjects(), 2, "number of crates at the bottom")
end)

test.RunCase("the view can be moved after zooming in, and shows the whole map after zooming out", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(1, -14)
    local view = engine.Camera.main.object
    local start = view.position
    for _ = 1, 3 do player.ClickButton("desk/bar/in") end -- also moves the view towards the crate
    local positionAtCrate = view.position
    player.ClickButton("desk/bar/hand")
    player.DragOnMap(3, -5, 3, -9)
    local distance = view.position.z - positionAtCrate.z
    for _ = 1, 3 do player.ClickButton("desk/bar/out") end
    test.True(distance > 2, "the player can drag the view back to the middle of the map")
    test.Equal(view.position, start, "position of the view after zooming out")
end)

test.RunCase("a click on the name of the landscape shows new plants, and undo brings back the old ones", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-4, 8, -7, -8)
    local before = player.SerializeLevel()
    player.ClickButton("desk/bar/theme/name")
    test.True(player.SerializeLevel() ~= before, "there are new plants")
    local ground = level.PlacedLevelObjects[1].VisibleObject
    for i = 0, ground.childCount - 1 do test.True(ground:GetChild(i).activeSelf, "part " .. i .. " of the ground is visible") end
    player.ClickUndoButton()
    CheckLevelsAreEqual(player.SerializeLevel(), before, "saved values of the map")
end)

test.RunCase("the picture of a map doesn't contain the brush, and doesn't depend on animations", function()
    player.SelectPaletteItem("CRATE")
    player.PointAtMapPosition(-7, 5)
    test.True(engine.Scene.Find("BRUSHOBJECT").activeInHierarchy, "the brush is visible in the editor")
    local picture = Editor.LevelManager.CreateLevelImage()
    test.True(#picture > 20000, "the picture isn't empty")
    creator:DeleteBrush()
    wait(80) -- in this time, the clouds begin their movement again
    test.True(Editor.LevelManager.CreateLevelImage() == picture, "the picture is the same without a brush")
end)

test.RunCase("ground without plants has the material of the landscape", function()
    level:ClearLevel(true, false)
    local ground = level:MakeObject({ObjectID = "GROUND"}, nil)
    level:AddNewPlacedLevelObject(ground, true, false)
    local catalogue, renderer = Editor.ResourcesManager.Instance, ground.VisibleObject:GetComponent(engine.MeshRenderer)
    local firstMaterial = renderer.sharedMaterial
    test.Equal(firstMaterial, catalogue:GetThemeMaterial(-1), "material")
    player.ClickButton("desk/bar/theme/left")
    test.Equal(renderer.sharedMaterial, catalogue:GetThemeMaterial(-1), "material in another landscape")
    test.True(renderer.sharedMaterial ~= firstMaterial, "the other landscape has another material")
    player.ClickButton("desk/bar/theme/right")
end)

test.RunCase("undo restores the landscape, not an older change", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 0)
    local theme = level.CurrentMapSettings.Theme
    player.ClickButton("desk/bar/theme/left")
    test.True(level.CurrentMapSettings.Theme ~= theme, "the button changes the landscape")
    player.ClickUndoButton()
    test.Equal(level.CurrentMapSettings.Theme, theme, "landscape after the first undo")
    test.Equal(CountPlacedObjects(), 1, "number of objects after the first undo")
    player.ClickUndoButton()
    test.Equal(CountPlacedObjects(), 0, "number of objects after the second undo")
    player.ClickButton("desk/bar/theme/left")
    history:Undo()
    test.Equal(level.CurrentMapSettings.Theme, theme, "landscape after a script has undone the last change")
    player.SelectPaletteItem("GROUND")
    player.DragOnMap(-4, 8, -7, -8)
    local before = player.SerializeLevel()
    player.ClickButton("desk/bar/theme/left")
    player.ClickUndoButton()
    CheckLevelsAreEqual(player.SerializeLevel(), before, "map with the same plants as before")
end)

test.RunCase("ground from other programs, whose name is in small letters, has the look of the landscape", function()
    level:ClearLevel(true, false)
    for _, name in ipairs {"GROUND", "ground"} do
        level:AddNewPlacedLevelObject(level:MakeObject({ObjectID = name, PropsSeed = -2147483648}, nil), true, false)
    end
    local function CheckMaterials(occasion)
        local materials = {}
        for i = 1, 2 do materials[i] = level.PlacedLevelObjects[i].VisibleObject:GetComponent(engine.MeshRenderer).sharedMaterial end
        test.Equal(materials[2], materials[1], "material " .. occasion)
    end
    player.ClickButton("desk/bar/theme/left")
    CheckMaterials "after a change of the landscape"
    Editor.WorkshopStateHandler.StartPlayMode()
    CheckMaterials "during a play test"
    Editor.WorkshopStateHandler.ExitPlayMode()
    player.ClickUndoButton()
end)

test.RunCase("plants and animals stay on the ground during a play test", function()
    level:ClearLevel(true, false)
    player.ClickButton("desk/bar/theme/left") -- to the winter landscape, which has penguins
    for seed = 1, 5 do
        local record = {ObjectID = "GROUND", PositionY = 3 * seed, ScaleX = 2, ScaleY = 2, ScaleZ = 2, PropsSeed = seed}
        level:AddNewPlacedLevelObject(level:MakeObject(record, nil), true, false)
    end
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.5)
    for i = 1, 5 do
        local block = level.PlacedLevelObjects[i].VisibleObject
        for childIndex = 0, block.childCount - 1 do
            local plant = block:GetChild(childIndex)
            if plant.name ~= "Ground" then test.Near(plant.position.y, block.position.y + 1, 0.01, "height of " .. plant.name) end
        end
    end
    Editor.WorkshopStateHandler.ExitPlayMode()
    player.ClickButton("desk/bar/theme/right")
end)

test.RunCase("the clouds of the map cover those of the editor during a play test", function()
    wait(5) -- the clouds of the editor move
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.5)
    local positions = {} -- the horizontal position of the clouds at each height
    for _, cloud in ipairs(engine.Scene.FindAll(game.CodeAnimation)) do
        local position = cloud.object.position
        test.Near(position.z, positions[position.y] or position.z, 0.1, "horizontal position of " .. cloud.object.name)
        positions[position.y] = position.z
    end
    test.True(next(positions), "there are clouds")
    Editor.WorkshopStateHandler.ExitPlayMode()
end)

test.RunCase("scripts are notified of objects that an undo restores", function()
    level:ClearLevel(true, false)
    level:AddNewPlacedLevelObject(level:MakeObject({ObjectID = "CRATE"}, nil), true, false)
    local addedCount = 0
    level:AddOnObjectAddedAction(function() addedCount = addedCount + 1 end)
    level:RemovePlacedLevelObject(level.PlacedLevelObjects[1].VisibleObject, false)
    history:Undo()
    test.Equal(addedCount, 1, "number of notifications")
end)

test.RunCase("a play test doesn't change the map", function()
    level:ClearLevel(true, false)
    BuildSampleMap()
    player.ClickButton("desk/bar/in")
    player.ClickButton("desk/bar/switches/grid")
    local before, height = player.SerializeLevel(), engine.Camera.main.orthographicSize
    player.ClickButton("desk/bar/test")
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "a play test is running")
    test.True(not creator:IsUsingGrid(), "the grid is hidden during the play test")
    wait(2)
    test.True(#game.ControllerHandler.players == 1, "the play test has one fighter")
    PressEscape()
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "Escape ends the play test")
    CheckLevelsAreEqual(player.SerializeLevel(), before, "saved values of the map")
    test.Equal(engine.Camera.main.orthographicSize, height, "size of the camera after the play test")
    test.True(creator:IsUsingGrid(), "the grid appears again after the play test")
    player.ClickButton("desk/bar/switches/grid")
    test.Equal(#engine.Scene.FindAll(game.MapInfo), 0, "number of maps that the play test has left behind")
    local objectCount = CountPlacedObjects()
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(7, 0)
    for _ = 1, 2 do player.ClickUndoButton() end
    test.True(CountPlacedObjects() > objectCount, "undo restores objects that were deleted before the play test")
end)

test.RunCase("a saved map can be loaded again", function()
    level:ClearLevel(true, false)
    BuildSampleMap()
    local folder = Editor.Utility.LocalMapsPath .. "by hand"
    engine.Scene.Find("Panels"):Find("maps/box/saving/name"):GetComponent(engine.InputField).text = "by hand"
    player.ClickButton("desk/bar/save")
    local before = player.SerializeLevel()
    level:ClearLevel(true, false)
    require("editor/maps").LoadMap(folder, "by hand")
    CheckLevelsAreEqual(player.SerializeLevel(), before, "saved values of the map")
    player.ClickButton("desk/bar/clear")
    player.ClickButton("questions/panel/box/answers/yes")
    local nameField = engine.Scene.Find("Panels/maps/box/saving/name"):GetComponent(engine.InputField)
    test.Equal(nameField.text, "", "suggested name for a new map")
    for i = 1, 2 do
        player.ClickButton("desk/bar/save")
        test.True(require("editor/maps").IsWindowOpen(), "the editor asks for a name, question " .. i)
        player.ClickButton("maps/box/close")
    end
    player.ClickUndoButton()
    test.Equal(nameField.text, "by hand", "name of the map after undoing Clear")
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
end)

test.RunCase("two shared maps can be downloaded one after the other", function()
    local maps, sharing = require "editor/maps", require "editor/sharing"
    local originalDownload, requestedNumbers = sharing.DownloadMap, {}
    sharing.DownloadMap = function(number, onFinished) requestedNumbers[#requestedNumbers + 1] = number onFinished() end
    maps.OpenWindow()
    local saving = engine.Scene.Find("Panels"):Find("maps/box/saving")
    local numberField = saving:Find("number"):GetComponent(engine.InputField)
    for number = 1, 2 do
        numberField.text = numberField.text .. number
        saving:Find("download"):GetComponent(engine.Button):Click()
    end
    sharing.DownloadMap = originalDownload
    maps.CloseWindow()
    test.Equal(table.concat(requestedNumbers, ", "), "1, 2", "requested map numbers")
end)

test.RunCase("Share uploads the map once after a double-click, and not at all while it has unsaved changes", function()
    local maps, sharing = require "editor/maps", require "editor/sharing"
    local originalUpload, finishUpload, uploadCount = sharing.UploadMap, nil, 0
    sharing.UploadMap = function(_, _, onFinished) uploadCount, finishUpload = uploadCount + 1, onFinished end
    local folder = Editor.Utility.LocalMapsPath .. "shared"
    Editor.WorkshopMapsLoader.SaveLevelData(folder, "shared", nil, true)
    maps.LoadMap(folder, "shared")
    waitFrame() -- in which the entries of the last case are destroyed
    maps.OpenWindow()
    local shareButton = engine.Scene.Find("Panels/maps/box/view/list"):GetChild(0):Find("share"):GetComponent(engine.Button)
    for _ = 1, 2 do shareButton:Click() end
    test.Equal(uploadCount, 1, "number of uploads after two clicks")
    finishUpload("7")
    shareButton:Click()
    test.Equal(uploadCount, 2, "number of uploads after another click at the end of the first upload")
    finishUpload("7")
    level:AddNewPlacedLevelObject(level:MakeObject({ObjectID = "CRATE"}, nil), true, false)
    shareButton:Click()
    test.Equal(uploadCount, 2, "number of uploads after a click with unsaved changes")
    sharing.UploadMap = originalUpload
    maps.CloseWindow()
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
end)

--- Saves the level and returns the names of all objects in the file.
local function GetSavedObjectNames()
    local folder, names = Editor.Utility.TempMapsPath .. "unknown", {}
    Editor.WorkshopMapsLoader.SaveLevelData(folder, "", nil, false)
    local saved = Editor.WorkshopMapsLoader.LoadLevelBinFile(folder)
    for _, it in ipairs(saved.PlacedObjects) do names[#names + 1] = ("%s at %.0f"):format(it.ObjectID, it.PositionX) end
    for _, it in ipairs(saved.PlacedWeapons) do names[#names + 1] = it.weapon_name end
    for _, it in ipairs(saved.NpcObjects) do names[#names + 1] = it.name end
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
    return table.concat(names, ", ")
end

test.RunCase("unknown objects of a missing mod stay in the map", function()
    engine.Log.ExpectError "weapons/teaspoon"
    level:ClearLevel(true, false)
    local map = Editor.CustomLevel()
    map.PlacedObjects = {{ObjectID = "TEAPOT", PositionX = 3}, {ObjectID = "CRATE", PositionX = 1}}
    map.PlacedWeapons, map.NpcObjects = {{weapon_name = "weapons/teaspoon"}}, {{name = "GUEST"}}
    Editor.WorkshopLevelManager.SetNewLoadedLevel(map)
    level:PopulateLevel()
    test.Equal(CountPlacedObjects(), 1, "number of known objects")
    local all = "CRATE at 1, TEAPOT at 3, weapons/teaspoon, GUEST"
    test.Equal(GetSavedObjectNames(), all, "names in the saved map")
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.2)
    Editor.WorkshopStateHandler.ExitPlayMode()
    test.Equal(GetSavedObjectNames(), all, "names in the saved map after a play test")
    level:ClearLevel(true, false)
    test.Equal(GetSavedObjectNames(), "", "names in the saved map after clearing it")
    player.ClickUndoButton()
    test.Equal(GetSavedObjectNames(), all, "names in the saved map after undoing this")
end)

test.RunCase("the map is saved with the changes that scripts make to its objects while it is opened", function()
    level:ClearLevel(true, false)
    local map = Editor.CustomLevel()
    map.PlacedObjects = {{ObjectID = "PLATFORM", PositionX = 3}}
    Editor.LevelManager.SetPopulateLevelObjectAction(function(object)
        object.position = Vector3(0, 4, 0)
        object:GetComponent(Editor.EditObjectManager):SetInfo {moveHSpeed = 7}
    end)
    Editor.WorkshopLevelManager.SetNewLoadedLevel(map)
    level:PopulateLevel()
    Editor.LevelManager.SetPopulateLevelObjectAction(function() end)
    local saved = level:CreateCurrentLevelData().PlacedObjects[1]
    test.Equal(saved.PositionX, 4, "saved height of the platform")
    test.Equal(saved.extendInfo.moveHSpeed, 7, "saved speed of the platform")
end)

test.RunCase("a map can be saved if a script has removed the settings of an object", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(3, 0)
    level.PlacedLevelObjects[1].ExtendInfo = nil
    test.Equal(GetSavedObjectNames(), "CRATE at 3", "names in the saved map")
end)

test.RunCase("undo restores the level if the templates of some objects no longer exist", function()
    engine.Log.ExpectError "weapons/teaspoon"
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    for z = -3, 3, 3 do player.ClickMapPosition(3, z) end
    local pistol = level:MakeWeapon({weapon_name = "weapons/pistol", PositionX = 1, PositionY = 2, NetworkID = -1}, nil)
    level:AddNewPlacedLevelWeaponObject(pistol, false)
    local placedObjects = level.PlacedLevelObjects
    level:ClearLevel(true, false)
    placedObjects[1].Id, pistol.WeaponName = "TEAPOT", "weapons/teaspoon"
    player.ClickUndoButton()
    test.Equal(CountPlacedObjects(), 2, "number of visible objects")
    for i = 1, 2 do test.Equal(level.PlacedLevelObjects[i], placedObjects[i + 1], "restored object " .. i) end
    test.Equal(GetSavedObjectNames(), "CRATE at 3, CRATE at 3, TEAPOT at 3, weapons/teaspoon", "names in the saved map")
end)

test.RunCase("the catalogue loads the doors of home scenes by their short names", function()
    local catalogue = Editor.ResourcesManager.Instance
    catalogue:LoadPrefabsSynch {"LeftDoor"}
    test.True(catalogue.Place_objects.LeftDoor, "the catalogue contains the left door")
end)

local function OpenExampleMap()
    player.ClickButton("desk/bar/maps")
    engine.Scene.Find("Panels/maps/box/view/list"):GetChild(0):GetComponentInChildren(engine.Button).onClick:Invoke()
    WaitTwoFrames()
end

test.RunCase("opening another map asks before it replaces an unsaved one", function()
    level:ClearLevel(true, false)
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(0, 0)
    OpenExampleMap()
    test.True(Editor.DialougePanelUI.IsOpen, "the editor asks whether to replace the unsaved map")
    test.Equal(CountPlacedObjects(), 1, "number of objects while the dialog is open")
    player.ClickButton("questions/panel/box/answers/yes")
    test.True(CountPlacedObjects() > 1, "the example map is open after confirming")
    player.PointAtMapPosition(9, 0)
    test.Equal(engine.Scene.Find("BRUSHOBJECT"), nil, "preview of an object that the player can't place any more")
    Input.SendWheel(Vector2(0, 1)) -- only changes the frame around the map
    WaitTwoFrames()
    OpenExampleMap()
    test.True(not Editor.DialougePanelUI.IsOpen, "the editor doesn't ask before replacing the unchanged example map")
end)

local function ReopenEditor()
    engine.Scene.Load("LevelEditor")
    wait(0.2)
    level, history, creator = Editor.LevelManager.Instance, game.LevelOperationHandler.Instance, Editor.LevelCreator.Instance
end

test.RunCase("an unfinished map is restored when the editor opens again", function()
    level:ClearLevel(true, false)
    BuildSampleMap()
    wait(10.1) -- the draft is stored every ten seconds
    local before = player.SerializeLevel()
    ReopenEditor()
    CheckLevelsAreEqual(player.SerializeLevel(), before, "saved values of the map")
end)

test.RunCase("the editor opens a saved map as it is in its file, which the player may have edited as text", function()
    local folder = Editor.Utility.LocalMapsPath .. "castle"
    local function SaveMap() Editor.WorkshopMapsLoader.SaveLevelData(folder, "castle", nil, false) end
    SaveMap()
    require("editor/maps").LoadMap(folder, "castle")
    level:AddNewPlacedLevelObject(level:MakeObject({ObjectID = "CRATE"}, nil), true, false)
    SaveMap()
    local levelInFile = player.SerializeLevel()
    history:Undo() -- now the editor doesn't know the crate in the file
    engine.Settings.SetString("EditedMapFolder", Editor.Utility.LocalMapsPath .. "editor") -- older versions don't update it
    ReopenEditor()
    CheckLevelsAreEqual(player.SerializeLevel(), levelInFile, "saved values of the map")
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
    require("editor/maps").StoreDraft()
    ReopenEditor()
    CheckLevelsAreEqual(player.SerializeLevel(), levelInFile, "saved values of the map after its file was deleted")
end)

test.RunCase("a map whose file was deleted counts as unsaved, also when the editor opens again", function()
    for _, parentFolder in ipairs {Editor.Utility.LocalMapsPath, Editor.Utility.WorkshopMapsPath} do
        local folder = parentFolder .. "7"
        Editor.WorkshopMapsLoader.SaveLevelData(folder, "7", nil, false)
        require("editor/maps").LoadMap(folder, parentFolder == Editor.Utility.LocalMapsPath and "7" or "")
        Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
        for _, occasion in ipairs {"after the deletion", "after opening the editor again"} do
            OpenExampleMap()
            test.True(Editor.DialougePanelUI.IsOpen, "the editor asks before it replaces the map " .. occasion)
            player.ClickButton("questions/panel/box/answers/no")
            player.ClickButton("maps/box/close")
            ReopenEditor()
        end
    end
end)

test.RunCase("a game doesn't overwrite the draft of another game of the same player", function()
    local folder = Editor.Utility.LocalMapsPath .. "tower"
    Editor.WorkshopMapsLoader.SaveLevelData(folder, "tower", nil, false)
    require("editor/maps").LoadMap(folder, "tower")
    ReopenEditor()
    local now = os.time()
    while os.time() == now do end -- wait for the next second, because the time of a file has no fractions of a second
    Editor.WorkshopMapsLoader.SaveLevelData(Editor.Utility.TempMapsPath .. "draft", "", nil, false)
    test.True(require("editor/maps").StoreDraft(), "no changes are lost while the map is saved")
    player.SelectPaletteItem("CRATE")
    player.ClickMapPosition(7, 3)
    test.True(not require("editor/maps").StoreDraft(), "the draft isn't stored")
end)

-- --- Random changes

local objectNames = {"GROUND", "CRATE", "PLANK", "PLATFORM", "BLADE", "BLINK", "SPIKE"}
local Random = engine.Random
local function GetRandomElement(list) return list[Random.RangeInt(1, #list + 1)] end

--- Adds a random object at a random position. If `original` is given, the new object becomes its mirror image.
local function AddRandomObject(original)
    local name = GetRandomElement(objectNames)
    local record = {ObjectID = name, PositionX = Random.Range(-8, 8), PositionY = Random.Range(-15, 15), PropsSeed = -2147483648, NetworkID = -1}
    if name == "GROUND" then record.ScaleX, record.ScaleY, record.ScaleZ, record.PropsSeed = 2, 3, 2, Random.RangeInt(1, 9999) end
    local object = level:MakeObject(record, original)
    level:AddNewPlacedLevelObject(object, true, false)
    return object
end

local function GetRandomPlacedObject() return GetRandomElement(level.PlacedLevelObjects) end

local changes = {
    AddRandomObject, AddRandomObject, AddRandomObject, function() AddRandomObject(AddRandomObject()) end,
    function()
        local weapon = level:MakeWeapon({weapon_name = "weapons/pistol", PositionX = 1, PositionY = 2, NetworkID = -1}, nil)
        level:AddNewPlacedLevelWeaponObject(weapon, false)
    end,
    function() level:RemovePlacedLevelObject(GetRandomPlacedObject().VisibleObject, false) end,
    function()
        local object = GetRandomPlacedObject().VisibleObject
        object.position = object.position + Vector3(0, Random.Range(-1, 1), Random.Range(-1, 1))
        level:AddMoveObjectCommand(object)
    end,
    function()
        local handle = GetRandomPlacedObject().VisibleObject:GetComponent(Editor.LevelTransformController)
        if handle then handle:AddAngle(15) handle:AddScaleMultiple(0.25, 0, 0.5, 3) end
    end,
    function()
        local object = GetRandomPlacedObject().VisibleObject
        local behaviours = object:GetComponent(Editor.EditObjectManager)
        if not behaviours then return end
        local settings = behaviours:GetInfo()
        settings.moveHSpeed, settings.autoRotateSpeed = Random.Range(0, 9), Random.Range(0, 200)
        behaviours:SetInfo(settings)
        level:ChangeExtendInfoCommand(object)
    end,
}

test.RunCase("ten thousand random changes can be undone", function()
    level:ClearLevel(true, false)
    history:ClearCommand()
    local start = player.SerializeLevel()
    for i = 1, 10000 do
        if i % 2500 == 500 then
            Editor.WorkshopStateHandler.StartPlayMode()
            wait(0.5)
            Editor.WorkshopStateHandler.ExitPlayMode()
        elseif level.NumberOfPlacedObjects == 0 then
            AddRandomObject()
        elseif Random.RangeInt(0, 500) == 0 then
            level:ClearLevel(true, false)
        elseif Random.RangeInt(0, 3) == 0 then
            history:Undo()
        else
            GetRandomElement(changes)()
        end
        if i % 50 == 0 then waitFrame() end
    end
    while history.CommandCount > 0 do history:Undo() end
    CheckLevelsAreEqual(player.SerializeLevel(), start, "saved values of the map")
end)

test.RunCase("the view moves together with the pointer that drags it", function()
    Editor.LevelToolsHandler.SetNewToolState("None")
    creator.CurrentSelectObject = nil
    for _ = 1, 3 do player.ClickButton("desk/bar/in") end -- otherwise the view can't move
    local function GetWorldPosition(screenPosition)
        return engine.Camera.main:ScreenToWorldPoint(Vector3(screenPosition.x, screenPosition.y, 0))
    end
    local from, dragOffset = Vector2(700, 300), Vector2(80, 40)
    Input.SendMousePosition(from)
    WaitTwoFrames()
    player.PressMouseButton()
    local startPosition, dragDistance = GetWorldPosition(from), (GetWorldPosition(from + dragOffset) - GetWorldPosition(from)).magnitude
    for step = 1, 20 do
        Input.SendMousePosition(from + dragOffset * (step / 20))
        waitFrame()
    end
    wait(0.1)
    local slippedDistance = (GetWorldPosition(from + dragOffset) - startPosition).magnitude
    player.ReleaseMouseButton()
    test.True(slippedDistance < dragDistance / 20, ("the view moves with the pointer; it was %g units behind after a distance of %g"):format(slippedDistance, dragDistance))
end)

test.RunCase("dragging the view beyond a corner of the map shows this corner", function()
    local camera, from, dragOffset = engine.Camera.main, Vector2(400, 500), Vector2(800, -350)
    for _ = 1, 3 do
        Input.SendMousePosition(from)
        WaitTwoFrames()
        player.PressMouseButton()
        for step = 1, 20 do
            Input.SendMousePosition(from + dragOffset * (step / 20))
            waitFrame()
        end
        player.ReleaseMouseButton()
    end
    local top = 10 - camera.orthographicSize -- the default size is 10
    test.Near(camera.object.position.y, top, 0.1, "vertical position of the view")
    test.Near(camera.object.position.z, top * 16 / 9, 0.1, "horizontal position of the view")
end)

test.RunCase("zooming continues normally after the pointer has slipped off the held button", function()
    player.ClickButton("desk/bar/in")
    player.PressMouseButton()
    wait(0.4)
    player.PointAtMapPosition(0, 0)
    wait(1)
    player.ReleaseMouseButton()
    for buttonName, direction in pairs {out = 1, ["in"] = -1} do
        local before = engine.Camera.main.orthographicSize
        player.ClickButton("desk/bar/" .. buttonName)
        test.True((engine.Camera.main.orthographicSize - before) * direction > 0, "the button zooms " .. buttonName)
    end
end)

quit(test.GetExitCode())
