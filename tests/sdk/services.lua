-- Tests the functions of CSCall in the running game.

local test = require "test"
local CSCall, Scene, Assets = game.CSCall, engine.Scene, engine.Assets
local own = game.LevelEditor.Utility.LocalMapsPath

wait(1)

test.Case("home-made maps become home", function()
    CSCall.SetDefaultHome(false)
    test.True(CSCall.CheckHome("home") and CSCall.CheckHome("editor"), "the built-in maps are there")
    CSCall.DeleteOnlineMap(own .. "editor")
    CSCall.SetDefaultHome()
    test.True(not CSCall.CheckHome("editor"), "they are written once")
    waitFrame()
    local map = game.LevelEditor.WorkshopLevelManager.current_map_parent
    test.Equal(map.name, "Map_Custom " .. own .. "home", "what was built")
    test.Near(map.position.magnitude, 0, 0, "in the middle")
    CSCall.SetCurLevelState(false)
    test.True(not map.activeSelf, "hidden")
    CSCall.ClearLevel()
    waitFrame()
    test.True(engine.Object.IsNull(map), "gone")
end)

test.Case("pictures come as bytes", function()
    local bytes = CSCall.LoadLevelImageData(own .. "home")
    local texture = CSCall.LoadImageData(bytes)
    test.Equal(texture.width, 640, "width")
    CSCall.LoadImage(texture, engine.Renderer.TakePicture(64, 48):EncodePng())
    test.Equal(texture.height, 48, "height of another picture in its place")
    test.Equal(CSCall.GetSprite(bytes).texture.width, 640, "width of the sprite")
    test.True(not pcall(CSCall.LoadImageData, "no picture"), "refuses what is none")
end)

test.Case("files: only what belongs to the game", function()
    test.True(#CSCall.GetImageData("/content/bundles.txt") > 0, "reads")
    for _, path in ipairs {"/../../../README.md", "/content/../../x", "x"} do
        test.True(not pcall(CSCall.GetImageData, path), "reads " .. path)
    end
    test.True(math.abs(CSCall.LastWriteTime(CSCall.GetBinFilePath(own .. "home")) - os.time()) < 60, "written just now")
end)

test.Case("an element hears what the pointer does", function()
    local kinds, heard = CSCall.EventType, {}
    local button = Scene.Copy(Assets.Load("menus/button").root, Scene.Find("Menus"))
    for _, kind in ipairs {kinds.kPointDown, kinds.kPointUp, kinds.kPointClick, kinds.kPressStart, kinds.kPressEnd} do
        CSCall.AddPointEvent(button, function() heard[#heard + 1] = kind end, kind)
    end
    CSCall.AddPointEvent(button, function() heard[#heard + 1] = "usual" end)
    local function Press(seconds)
        heard = {}
        engine.Input.SendMousePosition(engine.Vector2(button.position.x, button.position.y))
        engine.Input.SendMouseButton(0, true)
        waitReal(seconds)
        engine.Input.SendMouseButton(0, false)
        waitReal(0.1)
        return table.concat(heard, " ")
    end
    waitFrame()
    test.Equal(Press(0.06), "0 usual 1 2", "a click")
    test.Equal(Press(0.5), "0 usual 3 4 1", "a long press")
    Scene.Destroy(button)
end)

test.Case("texts are measured", function()
    local label = Scene.Copy(Assets.Load("menus/button").root):Find("label"):GetComponent(engine.Text)
    test.True(CSCall.GetLengthOfText("brawl", label) > CSCall.GetLengthOfText("bra", label), "longer words are longer")
    for text, length in pairs {[""] = 0, abc = 3, ["abc漢字"] = 7, ["😂"] = 4, ["é"] = 2} do
        test.Equal(CSCall.GetCharLength(text), length, "length of " .. text)
    end
end)

test.Case("one emoticon at a time floats over a head", function()
    local function Make() return Scene.Copy(Assets.Load("hud/emoticon").root) end
    local first, second = Make(), Make()
    CSCall.OnlinePlayerUIInit()
    CSCall.SetEmoticonNode(2, first)
    CSCall.SetEmoticonNode(2, second)
    test.Equal(first.parent.name, "Player3groud", "its place")
    test.Equal(second.parent, nil, "the second one's place")
    test.True(CSCall.isShowingEmoticon(2) and not CSCall.isShowingEmoticon(1), "shown")
    wait(3.1)
    test.True(not CSCall.isShowingEmoticon(2) and engine.Object.IsNull(first), "gone")
    Scene.Destroy(second)
end)

test.Case("the machine is known", function()
    for _, fact in ipairs {"GetOperatingSystem", "GetDeviceModel", "GetProcessorType", "GetGraphicsDeviceName", "GetIp"} do
        test.True(CSCall[fact]() ~= "", fact)
    end
    test.True(not CSCall.GetSysVersion():find("Linux"), "the system's family is left out")
    test.True(tonumber(CSCall.GetProcessorCount()) >= 1 and tonumber(CSCall.GetProcessorFrequency()) >= 0, "numbers")
end)

quit(test.Result())
