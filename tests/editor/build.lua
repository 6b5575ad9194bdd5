-- Tests the level editor. Builds maps with simulated mouse input as a player does, and then makes ten thousand random
-- changes.

local test = require "test"
local Input, Vector2, Vector3 = engine.Input, engine.Vector2, engine.Vector3
local Editor = game.LevelEditor
local desk = {}

require("match/rounds").Stop()
engine.Scene.Load("LevelEditor")
wait(0.2)
local level, history, creator = Editor.LevelManager.Instance, game.LevelOperationHandler.Instance, Editor.LevelCreator.Instance

local function Wait() waitFrame() waitFrame() end

function desk.PointAt(y, z)
    local point = engine.Camera.main:WorldToScreenPoint(Vector3(0, y, z))
    Input.SendMousePosition(Vector2(point.x, point.y))
    Wait()
end

function desk.Press() Input.SendMouseButton(0, true) Wait() end
function desk.Release() Input.SendMouseButton(0, false) Wait() end

function desk.Click(y, z) desk.PointAt(y, z) desk.Press() desk.Release() end

function desk.Pull(y, z, toY, toZ)
    desk.PointAt(y, z)
    desk.Press()
    desk.PointAt((y + toY) / 2, (z + toZ) / 2)
    desk.PointAt(toY, toZ)
    desk.Release()
end

--- Clicks a button of the editor. `path` is its path below the object "Panels", for example "desk/bar/undo".
function desk.Button(path)
    local element = engine.Scene.Find("Panels"):Find(path):GetComponent(engine.Rectangle)
    local size, pivot, scale = element.size, element.pivot, engine.Scene.Find("Panels"):GetComponent(engine.Canvas).scaleFactor
    local at = element.object.position
    Input.SendMousePosition(Vector2(at.x + (0.5 - pivot.x) * size.x * scale, at.y + (0.5 - pivot.y) * size.y * scale))
    Wait()
    desk.Press()
    desk.Release()
end

function desk.Take(name) desk.Button("desk/palette/tools/list/" .. name .. "ToolButton") end
function desk.Undo() desk.Button("desk/bar/undo") end

--- Returns all values of the current level that would be saved, as one text.
function desk.Record()
    local now, lines = level:CreateCurrentLevelData(), {}
    local function Add(...)
        local words = {...}
        for i = 1, select("#", ...) do words[i] = tostring(words[i]) end
        lines[#lines + 1] = table.concat(words, " ")
    end
    for _, point in ipairs(now.SpawnPoints) do Add("start", point.X, point.Y) end
    for _, it in ipairs(now.PlacedObjects) do
        local ways = it.extendInfo
        Add(it.ObjectID, it.PositionX, it.PositionY, it.RotationX, it.RotationY, it.RotationZ, it.ScaleX, it.ScaleY, it.ScaleZ,
            it.HasMirrorObject, it.PropsSeed, it.NetworkID, ways.autoRotateSpeed, ways.moveHDistance, ways.moveHSpeed, ways.hideClampTime)
    end
    for _, it in ipairs(now.PlacedWeapons) do Add(it.weapon_name, it.PositionX, it.PositionY, it.HasMirrorObject, it.NetworkID) end
    Add("theme", now.Theme, now.MapSize, now.MapType)
    return table.concat(lines, "\n")
end

--- Checks that two levels are the same. The error message shows the first line that differs.
local function Same(now, wanted, what)
    local lines = now:gmatch("[^\n]+")
    for line in wanted:gmatch("[^\n]+") do test.Equal(lines(), line, what) end
    test.Equal(lines(), nil, what)
end

local function Count() return level.NumberOfPlacedObjects + level.NumberOfWeaponObjects end

local function Escape()
    Input.SendKey(engine.Key.Escape, true)
    Wait()
    Input.SendKey(engine.Key.Escape, false)
    wait(0.1)
end

-- --- Building with the mouse

local function Build()
    local stages = {desk.Record()}
    local function Did(what, things)
        stages[#stages + 1] = desk.Record()
        test.True(stages[#stages] ~= stages[#stages - 1], what .. " changes the map")
        if things then test.Equal(Count(), things, "things after: " .. what) end
    end
    desk.Take("GROUND")
    desk.Pull(-2, 8, -5, -8)
    Did("drawing ground", 1)
    desk.Take("PLATFORM")
    desk.Click(3, 2)
    Did("placing", 2)
    desk.Pull(3, 2, 4, 3)
    Did("moving", 2)
    local bar = engine.Scene.Find("Panels/desk/settings/rows"):GetChild(3):Find("track"):GetComponent(engine.Scrollbar)
    bar.value = 0.75
    Wait()
    Did("another speed", 2)
    test.Equal(level.PlacedLevelObjects[2].ExtendInfo.moveHSpeed, 6, "speed")
    bar.object.parent.parent:GetChild(2):Find("track"):GetComponent(engine.Scrollbar).value = 0.75
    Wait()
    Did("a way to the right", 2)
    local ways = level.PlacedLevelObjects[2].ExtendInfo
    test.Equal(ways.moveHDistance .. " at " .. ways.moveHSpeed, "6 at -6", "the way")
    desk.Button("desk/bar/switches/mirror")
    desk.Take("CRATE")
    desk.Click(-1, 5)
    desk.Button("desk/bar/switches/mirror")
    Did("mirroring", 4)
    test.Near(level.PlacedLevelObjects[3].Position.y + level.PlacedLevelObjects[4].Position.y, 0, 0.01, "mirror images")
    desk.Button("desk/settings/delete")
    Did("deleting a mirror image", 2)
    return stages
end

test.Case("everything that a hand does can be undone, step by step", function()
    local stages = Build()
    for i = #stages - 1, 1, -1 do
        desk.Undo()
        Same(desk.Record(), stages[i], "the map " .. #stages - i .. " steps back")
    end
    test.Equal(history.CommandCount, 0, "commands left")
end)

test.Case("keys do what hands expect of them", function()
    local things = Count()
    desk.Take("CRATE")
    desk.Click(7, 3)
    test.Press(engine.Key.Delete)
    test.Equal(Count(), things, "things after Delete")
    Input.SendKey(engine.Key.LeftControl, true)
    test.Press(engine.Key.Z)
    test.Equal(Count(), things + 1, "things after Control and Z")
    test.Press(engine.Key.Z)
    Input.SendKey(engine.Key.LeftControl, false)
    Wait()
    test.Equal(Count(), things, "things after another one")
    test.Press(engine.Key.Space)
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "Space tries the map")
    Editor.WorkshopStateHandler.ExitPlayMode()
end)

test.Case("with a thing in hand, ground is there to build on", function()
    level:ClearLevel(true, false)
    desk.Take("GROUND")
    desk.Pull(-2, 8, -5, -8)
    local island = level.PlacedLevelObjects[1].Position
    desk.Take("CRATE")
    desk.Click(-3.5, 3)
    test.Equal(Count(), 2, "things after a click on the ground")
    desk.Pull(-3.5, 3, 2, 3)
    test.Near(level.PlacedLevelObjects[2].Position.x, 2, 0.1, "height of the crate that was pulled")
    desk.Click(2, -3)
    test.Equal(Count(), 3, "things after the next click")
    desk.PointAt(2.5, -3.6)
    test.True(creator.IsBlocked, "no room there")
    desk.Press()
    desk.Release()
    test.Equal(Count(), 3, "things after a click where there is no room")
    desk.Take("GROUND")
    desk.Pull(-3, 0, 4, -1)
    test.Near((level.PlacedLevelObjects[1].Position - island).magnitude, 0, 1e-3, "way of the island")
    test.Equal(Count(), 4, "things after a tower was drawn from inside the island")
end)

test.Case("what begins on a panel isn't meant for the picture", function()
    level:ClearLevel(true, false)
    desk.Take("PLATFORM")
    desk.Click(3, 5)
    Input.SendMousePosition(Vector2(100, 300))
    Wait()
    desk.Press()
    desk.PointAt(3, -5)
    desk.Release()
    test.Equal(Count(), 1, "things after the list was pulled into the picture")
end)

test.Case("spikes look away from their wall, and so do their mirror images", function()
    level:ClearLevel(true, false)
    desk.Button("desk/bar/switches/mirror")
    desk.Take("GROUND")
    desk.Pull(4, 7, -4, 3)
    desk.Take("SPIKE")
    desk.Click(1, 2.6)
    desk.Button("desk/bar/switches/mirror")
    test.Equal(Count(), 4, "towers and spikes")
    for i = 3, 4 do
        local spikes = level.PlacedLevelObjects[i].VisibleObject
        test.True(spikes.forward.z * spikes.position.z < 0, "those at " .. spikes.position.z)
    end
end)

test.Case("a size and a turn can be undone", function()
    level:ClearLevel(true, false)
    desk.Take("PLANK")
    desk.Click(3, 2)
    local before = desk.Record()
    local handle = level.PlacedLevelObjects[1].VisibleObject:GetComponent(Editor.LevelTransformController)
    for _, change in ipairs {function() handle:AddScaleMultiple(0.25, 0, 0.5, 3) end, function() handle:AddAngle(15) end} do
        change()
        test.True(desk.Record() ~= before, "it changes the map")
        desk.Undo()
        Same(desk.Record(), before, "the map")
        test.True(creator.CurrentSelectObject, "it is still selected, for another try")
    end
end)

test.Case("who died in one test of the map isn't thrown back in the next", function()
    local State = Editor.WorkshopStateHandler
    local function Tester() return game.ControllerHandler.players[1] end
    State.StartPlayMode()
    wait(0.5)
    Tester().HeaderHandler:Die(-1)
    State.ExitPlayMode()
    State.StartPlayMode()
    wait(0.5)
    local second = Tester()
    wait(1)
    test.True(not engine.Object.IsNull(second), "the second test goes on")
    State.ExitPlayMode()
end)

test.Case("what is placed just above the ground stands on it", function()
    local function Bounds(number)
        return level.PlacedLevelObjects[number].VisibleObject:GetComponentInChildren(engine.Collider, true).bounds
    end
    desk.Take("GROUND")
    desk.Pull(-2, 8, -5, -8)
    desk.Take("CRATE")
    desk.Click(-1.1, 3)
    local ground, crate = Bounds(Count() - 1), Bounds(Count())
    local gap = crate.center.y - crate.size.y / 2 - ground.center.y - ground.size.y / 2
    test.Near(gap, 0, 0.01, "the gap below it")
    desk.Undo()
    desk.Undo()
end)

test.Case("the picture of a map shows neither what is in the hand, nor the moment", function()
    desk.Take("CRATE")
    desk.PointAt(-7, 5)
    test.True(engine.Scene.Find("BRUSHOBJECT").activeInHierarchy, "a crate is seen there")
    local picture = Editor.LevelManager.CreateLevelImage()
    test.True(#picture > 20000, "the picture is empty")
    creator:DeleteBrush()
    Wait()
    test.True(Editor.LevelManager.CreateLevelImage() == picture, "the same picture with empty hands")
end)

test.Case("a test leaves the map as it was", function()
    level:ClearLevel(true, false)
    Build()
    desk.Button("desk/bar/in")
    local before, height = desk.Record(), engine.Camera.main.orthographicSize
    desk.Button("desk/bar/test")
    test.True(Editor.WorkshopStateHandler.IsPlayTestingMode, "testing")
    wait(2)
    test.True(#game.ControllerHandler.players == 1, "somebody plays")
    Escape()
    test.True(not Editor.WorkshopStateHandler.IsPlayTestingMode, "building again")
    Same(desk.Record(), before, "the map")
    test.Equal(engine.Camera.main.orthographicSize, height, "the builder's view")
    test.Equal(#engine.Scene.FindAll(game.MapInfo), 0, "maps of tests that are left")
    local things = Count()
    desk.Take("CRATE")
    desk.Click(7, 0)
    for _ = 1, 2 do desk.Undo() end
    test.True(Count() > things, "what was deleted before the test comes back")
end)

test.Case("a saved map can be opened again", function()
    level:ClearLevel(true, false)
    Build()
    local folder = Editor.Utility.LocalMapsPath .. "by hand"
    engine.Scene.Find("Panels"):Find("maps/box/saving/name"):GetComponent(engine.InputField).text = "by hand"
    desk.Button("desk/bar/save")
    local before = desk.Record()
    level:ClearLevel(true, false)
    require("editor/maps").Load(folder, "by hand")
    Same(desk.Record(), before, "the map")
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
end)

test.Case("one shared map is fetched after another", function()
    local maps, sharing = require "editor/maps", require "editor/sharing"
    local fetch, asked = sharing.Fetch, {}
    sharing.Fetch = function(number, tell) asked[#asked + 1] = number tell() end
    maps.Open()
    local saving = engine.Scene.Find("Panels"):Find("maps/box/saving")
    local typed = saving:Find("number"):GetComponent(engine.InputField)
    for number = 1, 2 do
        typed.text = typed.text .. number
        saving:Find("fetch"):GetComponent(engine.Button):Click()
    end
    sharing.Fetch = fetch
    maps.Close()
    test.Equal(table.concat(asked, ", "), "1, 2", "their numbers")
end)

test.Case("a map keeps what only a mod knows while that isn't there", function()
    engine.Log.Expect "weapons/teaspoon"
    level:ClearLevel(true, false)
    local map = Editor.CustomLevel()
    map.PlacedObjects = {{ObjectID = "TEAPOT", PositionX = 3}, {ObjectID = "CRATE", PositionX = 1}}
    map.PlacedWeapons, map.NpcObjects = {{weapon_name = "weapons/teaspoon"}}, {{name = "GUEST"}}
    Editor.WorkshopLevelManager.SetNewLoadedLevel(map)
    level:PopulateLevel()
    test.Equal(Count(), 1, "things in sight")
    local folder = Editor.Utility.TempMapsPath .. "unknown"
    local function Saved()
        Editor.WorkshopMapsLoader.SaveLevelData(folder, "", nil, false)
        local saved = Editor.WorkshopMapsLoader.LoadLevelBinFile(folder)
        local names = {}
        for _, it in ipairs(saved.PlacedObjects) do names[#names + 1] = it.ObjectID .. " at " .. it.PositionX end
        for _, it in ipairs(saved.PlacedWeapons) do names[#names + 1] = it.weapon_name end
        for _, it in ipairs(saved.NpcObjects) do names[#names + 1] = it.name end
        return table.concat(names, ", ")
    end
    local all = "CRATE at 1, TEAPOT at 3, weapons/teaspoon, GUEST"
    test.Equal(Saved(), all, "in the file")
    Editor.WorkshopStateHandler.StartPlayMode()
    wait(0.2)
    Editor.WorkshopStateHandler.ExitPlayMode()
    test.Equal(Saved(), all, "after a test")
    level:ClearLevel(true, false)
    test.Equal(Saved(), "", "after a clear")
    desk.Undo()
    test.Equal(Saved(), all, "when that is undone")
    Editor.WorkshopMapsLoader.DeleteMapFiles(folder)
end)

test.Case("no other map comes in the place of an unsaved one without a question", function()
    level:ClearLevel(true, false)
    desk.Take("GROUND")
    desk.Pull(-2, 8, -5, -8)
    local function OpenExample()
        desk.Button("desk/bar/maps")
        engine.Scene.Find("Panels/maps/box/view/list"):GetChild(0):GetComponentInChildren(engine.Button).onClick:Invoke()
        Wait()
    end
    OpenExample()
    test.True(Editor.DialougePanelUI.IsOpen, "a question")
    test.Equal(Count(), 1, "things meanwhile")
    desk.Button("questions/panel/box/answers/yes")
    test.True(Count() > 1, "the example")
    OpenExample()
    test.True(not Editor.DialougePanelUI.IsOpen, "nobody misses the example")
end)

test.Case("who comes back finds what was unfinished", function()
    level:ClearLevel(true, false)
    Build()
    wait(10.1) -- the draft is stored every ten seconds
    local before = desk.Record()
    engine.Scene.Load("LevelEditor")
    wait(0.2)
    level, history, creator = Editor.LevelManager.Instance, game.LevelOperationHandler.Instance, Editor.LevelCreator.Instance
    Same(desk.Record(), before, "the map")
end)

test.Case("two games of one player don't overwrite what the other one keeps", function()
    local now = os.time()
    while os.time() == now do end -- wait, because the time of a file is only exact to a second
    Editor.WorkshopMapsLoader.SaveLevelData(Editor.Utility.TempMapsPath .. "draft", "", nil, false)
    desk.Take("CRATE")
    desk.Click(7, 3)
    test.True(not require("editor/maps").KeepDraft(), "who leaves is asked")
end)

-- --- Random changes

local things = {"GROUND", "CRATE", "PLANK", "PLATFORM", "BLADE", "BLINK", "SPIKE"}
local Random = engine.Random
local function One(list) return list[Random.RangeInt(1, #list + 1)] end

local function Add(partner)
    local name = One(things)
    local record = {ObjectID = name, PositionX = Random.Range(-8, 8), PositionY = Random.Range(-15, 15), PropsSeed = -2147483648, NetworkID = -1}
    if name == "GROUND" then record.ScaleX, record.ScaleY, record.ScaleZ, record.PropsSeed = 2, 3, 2, Random.RangeInt(1, 9999) end
    local made = level:MakeObject(record, partner)
    level:AddNewPlacedLevelObject(made, true, false)
    return made
end

local function Any() return One(level.PlacedLevelObjects) end

local changes = {
    Add, Add, Add, function() Add(Add()) end,
    function()
        local weapon = level:MakeWeapon({weapon_name = "weapons/pistol", PositionX = 1, PositionY = 2, NetworkID = -1}, nil)
        level:AddNewPlacedLevelWeaponObject(weapon, false)
    end,
    function() level:RemovePlacedLevelObject(Any().VisibleObject, false) end,
    function()
        local object = Any().VisibleObject
        object.position = object.position + Vector3(0, Random.Range(-1, 1), Random.Range(-1, 1))
        level:AddMoveObjectCommand(object)
    end,
    function()
        local handle = Any().VisibleObject:GetComponent(Editor.LevelTransformController)
        if handle then handle:AddAngle(15) handle:AddScaleMultiple(0.25, 0, 0.5, 3) end
    end,
    function()
        local object = Any().VisibleObject
        local behaviours = object:GetComponent(Editor.EditObjectManager)
        if not behaviours then return end
        local ways = behaviours:GetInfo()
        ways.moveHSpeed, ways.autoRotateSpeed = Random.Range(0, 9), Random.Range(0, 200)
        behaviours:SetInfo(ways)
        level:ChangeExtendInfoCommand(object)
    end,
}

test.Case("ten thousand changes at random can all be undone", function()
    level:ClearLevel(true, false)
    history:ClearCommand()
    local start = desk.Record()
    for i = 1, 10000 do
        if i % 2500 == 500 then
            Editor.WorkshopStateHandler.StartPlayMode()
            wait(0.5)
            Editor.WorkshopStateHandler.ExitPlayMode()
        elseif level.NumberOfPlacedObjects == 0 then
            Add()
        elseif Random.RangeInt(0, 500) == 0 then
            level:ClearLevel(true, false)
        elseif Random.RangeInt(0, 3) == 0 then
            history:Undo()
        else
            One(changes)()
        end
        if i % 50 == 0 then waitFrame() end
    end
    while history.CommandCount > 0 do history:Undo() end
    Same(desk.Record(), start, "the map")
end)

test.Case("the view follows the hand that pulls it", function()
    Editor.LevelToolsHandler.SetNewToolState("None")
    creator.CurrentSelectObject = nil
    creator:SetCameraSize(1) -- zoomed in, so that the view can move
    local function Under(point) return engine.Camera.main:ScreenToWorldPoint(Vector3(point.x, point.y, 0)) end
    local from, way = Vector2(700, 300), Vector2(80, 40)
    Input.SendMousePosition(from)
    Wait()
    desk.Press()
    local held, pulled = Under(from), (Under(from + way) - Under(from)).magnitude
    for step = 1, 20 do
        Input.SendMousePosition(from + way * (step / 20))
        waitFrame()
    end
    wait(0.1)
    local slipped = (Under(from + way) - held).magnitude
    desk.Release()
    test.True(slipped < pulled / 2, ("what was taken hold of has slipped away by %g of %g"):format(slipped, pulled))
end)

quit(test.Result())
