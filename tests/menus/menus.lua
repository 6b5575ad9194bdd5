-- The menus with nothing but a controller in hand, and the fight with the menus closed.

local test = require "test"
local Scene, Settings, PauseManager = engine.Scene, engine.Settings, game.PauseManager
local pad = engine.VirtualGamepad()
local pause, events = Scene.FindAll(PauseManager)[1], engine.EventSystem.current

local function Tap(button) test.Press(button, pad) end

local function Path(object) return (object.parent.name .. "/" .. object.name) end

--- Every control that somebody can see on the panel, but for those of pointers.
local function Controls(panel)
    local all, count = {}, 0
    for _, control in ipairs(panel:GetComponentsInChildren(engine.Selectable)) do
        if not control.pointersOnly then all[control.object], count = true, count + 1 end
    end
    return all, count
end

--- Goes from control to control in all directions until there is none left that it hasn't seen.
local function Walk(panel)
    local seen, open = {}, {events.selected}
    while #open > 0 do
        local from = table.remove(open)
        if not seen[from] then
            seen[from] = true
            for _, way in ipairs {"PadUp", "PadDown", "PadLeft", "PadRight"} do
                events.selected = from
                waitFrame()
                local isOption = from:GetComponent(game.OptionsButton) ~= nil
                if not isOption or way == "PadUp" or way == "PadDown" then
                    Tap(way)
                    open[#open + 1] = events.selected
                end
            end
        end
    end
    for control in pairs(Controls(panel)) do test.True(seen[control], "nothing leads to " .. Path(control)) end
end

local function Open(call, panel)
    pause[call](pause)
    waitReal(0.6)
    Tap("PadDown") -- whoever takes up a controller begins somewhere
    test.True(events.selected, panel .. " has no beginning")
    return pause.object:Find("Menus/" .. panel)
end

wait(3)
test.Case("every control is reached, and B leads back", function()
    PauseManager.usedKeyboard = false
    Walk(Open("PauseGame", "pause"))
    Walk(Open("Options", "options"))
    for _, name in ipairs {"Weapon", "Map"} do
        Walk(Open("Open" .. name .. "Select", name:lower() .. "s"))
        Tap("RightFace")
        waitReal(0.4)
        test.True(pause.isInOptionsMenu, "back from the " .. name:lower() .. "s")
    end
    Tap("RightFace")
    test.True(not pause.isInOptionsMenu and PauseManager.isPaused, "back from the options")
    Tap("RightFace")
    waitReal(0.5)
    test.True(not PauseManager.isPaused and engine.Time.timeScale > 0, "back in the fight")
end)

test.Case("two who press in the same moment don't undo each other's pause", function()
    local may, other = pause.mayPause, engine.VirtualGamepad()
    pause.mayPause = function() return true end
    for _, isPaused in ipairs {true, false} do
        for push = 1, 0, -1 do
            pad:Push("Menu", push)
            other:Push("Menu", push)
            waitFrame() waitFrame()
        end
        waitReal(0.5)
        test.Equal(PauseManager.isPaused, isPaused, "paused by two controllers")
    end
    engine.Input.SendKey("Escape", true)
    Tap("Menu")
    engine.Input.SendKey("Escape", false)
    test.True(PauseManager.isPaused, "paused by a key and a controller")
    pause:ClosePauseMenu()
    pause.mayPause = may
end)

local function Title() return engine.Menu.current.object:Find("content/title"):GetComponent(engine.Text).text end

for _, back in ipairs {"RightFace", "Menu"} do
    test.Case("from the pause to friends, and back to the pause by " .. back, function()
        pause:PauseGame()
        waitReal(0.4)
        events.selected = pause.object:Find("Menus/pause/content/buttons/Together")
        waitFrame()
        Tap("BottomFace")
        waitReal(0.6)
        test.Equal(Title(), "Play together", "what is open")
        test.Equal(engine.Time.timeScale, 0, "speed of the game behind it")
        Tap(back)
        waitReal(0.6)
        test.Equal(Title(), "Pause", "where one is then")
        Tap(back)
        waitReal(0.5)
        test.True(not engine.Menu.current and engine.Time.timeScale > 0, "back in the fight")
    end)
end

test.Case("who goes on from the friends' panels to a match sees one panel alone", function()
    local social = game.UmboUIManager.Instance
    pause:PauseGame()
    social.IsMainPanelEnabled = true -- as while they are open
    waitReal(0.4)
    require("online/join_menu").Open()
    waitReal(0.2)
    social.IsMainPanelEnabled = false -- they have closed
    waitReal(0.6)
    test.Equal(Title(), "Play together", "what is open")
    test.True(pause.pauseMenu:GetComponent(game.CodeStateAnimation).state1, "the pause makes room")
    Tap "RightFace"
    waitReal(0.6)
    test.Equal(Title(), "Pause", "where one is then")
    pause:Resume()
    waitReal(0.5)
end)

test.Case("fingers find larger buttons, and the way back where they paused", function()
    local options = pause.object:Find("Menus/pause/content/buttons/Options")
    local function Tap(place)
        for _, phase in ipairs {"Began", "Ended"} do
            engine.Input.SendTouch(1, phase, place)
            waitFrame() waitFrame()
        end
        waitReal(0.6)
    end
    pause:PauseGame()
    waitReal(0.6)
    local before = options.lossyScale.y
    pause:Resume()
    waitReal(0.6)
    Tap(engine.Vector2(640, 500))
    local button = Scene.Find("TouchControls/pause").position
    Tap(engine.Vector2(button.x, button.y))
    test.True(options.lossyScale.y > before * 1.4, "how much larger: " .. options.lossyScale.y / before)
    Tap(engine.Vector2(options.position.x, options.position.y))
    test.True(pause.isInOptionsMenu, "the options are open")
    Tap(engine.Vector2(button.x, button.y))
    test.True(not pause.isInOptionsMenu and PauseManager.isPaused, "back from the options")
    Tap(engine.Vector2(button.x, button.y))
    test.True(not PauseManager.isPaused, "back in the fight")
    Tap(engine.Vector2(button.x, button.y))
    test.True(PauseManager.isPaused, "in a pause again")
    Tap(engine.Vector2(1270, 360))
    test.True(not PauseManager.isPaused, "back by a tap beside the panel")
end)

test.Case("the shoulder buttons turn the page of maps, and what is selected stays in sight", function()
    Open("PauseGame", "pause")
    Open("Options", "options")
    local view = Open("OpenMapSelect", "maps"):Find("content/view")
    for _, button in ipairs {"RightBumper", "RightBumper", "LeftBumper", "LeftBumper"} do
        local before = events.selected
        Tap(button)
        local at = events.selected.position
        test.True(events.selected ~= before, button .. " turns no page")
        test.True(view:GetComponent(engine.Rectangle):Contains(engine.Vector2(at.x, at.y)), "out of sight after " .. button)
    end
    pause:ClosePauseMenu()
    waitReal(0.5)
end)

test.Case("arenas that are wanted are bright, others pale", function()
    pause:PauseGame()
    pause:Options()
    local choice = Open("OpenMapSelect", "maps"):GetComponentInChildren(game.SingleWeaponCellUI)
    local toggle, picture = choice:GetComponent(engine.Toggle), choice.object:Find("picture"):GetComponent(engine.Image)
    for _ = 1, 2 do
        test.Equal(picture.color.a == 1, toggle.isOn, "bright")
        toggle.isOn = not toggle.isOn
    end
    pause:ClosePauseMenu()
    waitReal(0.5)
end)

test.Case("an option changes the game and what is stored", function()
    pause:PauseGame()
    pause:Options()
    waitReal(0.5)
    local volume = pause.object:Find("Menus/options/content/view/list/Music/OptionsButton")
    events.selected = volume
    waitFrame()
    Tap("PadLeft")
    test.Equal(Settings.GetInt("Music"), 10, "stored")
    test.Equal(game.game_runtime.GetMusicVolumeState(), true, "heard")
    Tap("PadRight") Tap("PadRight")
    test.Equal(Settings.GetInt("Music"), 1, "stored")
    test.Equal(game.game_runtime.GetMusicVolumeState(), false, "heard")
    test.Equal(events.selected, volume, "selected")
    Tap("RightFace") Tap("RightFace")
    waitReal(0.5)
end)

test.Case("a list shows that it goes on, and that it ends", function()
    Open("PauseGame", "pause")
    local view = Open("Options", "options"):Find("content/view")
    local list, place = view:GetComponent(engine.ScrollView), view:GetComponent(engine.Rectangle)
    --- How bright the arrow's tip is, at the lower edge.
    local function Arrow()
        waitReal(0.3)
        local low = view.position.y - place.size.y * place.pivot.y * view.lossyScale.y
        return engine.Renderer.TakePicture():GetPixel(view.position.x, low + 5 * view.lossyScale.y).g
    end
    list.verticalNormalizedPosition = 1
    test.True(Arrow() > 0.8, "an arrow while there is more")
    list.verticalNormalizedPosition = 0
    test.True(Arrow() < 0.5, "none at the end")
    pause:ClosePauseMenu()
    waitReal(0.5)
end)

test.Case("the music can be turned off alone", function()
    local option = pause.object:Find("Menus/options/content/view/list/Music/OptionsButton"):GetComponent(game.OptionsButton)
    option:MoveIndexRight() -- from 100 to 0
    waitReal(2)
    local music, effects = engine.AudioMixer.GetLevel("music"), engine.AudioMixer.GetLevel("sfx")
    option:MoveIndexLeft()
    test.True(music < effects - 30, ("music %g, effects %g"):format(music, effects))
end)

test.Case("another language is read at once", function()
    local label = pause.object:Find("Menus/options/content/title"):GetComponent(engine.Text)
    pause:PauseGame()
    pause:Options()
    waitReal(0.5)
    local option = pause.object:Find("Menus/options/content/view/list/language_index/OptionsButton"):GetComponent(game.OptionsButton)
    test.Equal(label.text, "Options", "in English")
    option:MoveIndexLeft()
    waitReal(0.5)
    local words = label.text
    option:MoveIndexRight()
    test.True(words ~= "Options", "it still says " .. words)
    Tap("RightFace") Tap("RightFace")
    waitReal(0.5)
end)

test.Case("the longest line of a label decides how small it is written", function()
    local function Size(text)
        local label = Scene.New("label")
        label.parent = pause.object
        label:AddComponent(engine.Rectangle).size = engine.Vector2(100, 40)
        label:AddComponent(engine.Text).text = text
        label:AddComponent(game.LanguageTextComponent)
        waitFrame()
        local size = label.localScale.x
        Scene.Destroy(label)
        return size
    end
    test.Equal(Size("Go"), 1, "short")
    test.True(Size("Grandmother's") < 1, "long")
    test.Near(Size("My Grandmother's"), Size("Grandmother's"), 0.05, "in two lines")
end)

test.Case("a pause holds everything: whoever was just hit doesn't flicker, and nobody draws a bow", function()
    test.WaitForFight()
    wait(0.6) -- nobody can be hurt at first
    local one = require("match/players").all[2].fighter
    one.fighting:PickUpWeapon(require("match/weapons").FindNumber "bow")
    local weapon = one.object:GetComponentInChildren(game.Weapon)
    weapon.currentCharge = 1
    one.HeaderHandler:TakeDamage(5, nil, "Other", false)
    waitFrame() waitFrame()
    pause:PauseGame()
    waitReal(1)
    local function Picture() return engine.Renderer.TakePicture():EncodePng() end
    local before = Picture()
    for _ = 1, 5 do
        waitFrame()
        test.True(Picture() == before, "the picture has changed")
    end
    pause:ClosePauseMenu()
end)

test.Case("a fight presses nothing on the menus", function()
    test.WaitForFight() -- at home there are things that open one on purpose
    local buttons = {"BottomFace", "RightFace", "LeftFace", "TopFace", "LeftBumper", "RightBumper", "PadUp", "PadDown",
        "PadLeft", "PadRight", "LeftTrigger", "RightTrigger"}
    local before = {}
    for _, key in ipairs {"HP", "Bots", "Music", "Chat", "Fullscreen"} do before[key] = Settings.GetInt(key, -1) end
    for _ = 1, 500 do
        pad:SetLeftStick(engine.Vector2(engine.Random.RangeInt(-1, 2), engine.Random.RangeInt(-1, 2)))
        Tap(buttons[engine.Random.RangeInt(1, #buttons + 1)])
        test.True(not events.selected, "something is selected")
    end
    for key, value in pairs(before) do test.Equal(Settings.GetInt(key, -1), value, key) end
end)

test.Case("who is sent home reads why", function()
    local screen = game.LoadingScreenManager.Instance
    screen:LoadThenFail("Kicked", "")
    waitReal(2.5)
    local words = {}
    for i, text in ipairs(screen.object:GetComponentsInChildren(engine.Text)) do words[i] = text.text end
    test.True(table.concat(words, " "):find("Kicked", 1, true), "it says: " .. table.concat(words, " "))
end)

quit(test.Result())
