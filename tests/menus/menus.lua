-- Tests the menus of a match, mostly with a gamepad.

local test = require "test"
local Scene, Settings, PauseManager = engine.Scene, engine.Settings, game.PauseManager
local gamepad = engine.VirtualGamepad()
local pauseManager, events = Scene.FindAll(PauseManager)[1], engine.EventSystem.current

local function PressGamepadButton(buttonName) test.PressButton(buttonName, gamepad) end

--- Selects all controls of a panel with the direction buttons, and checks that each control can be reached. Controls
-- that only exist for the mouse are ignored.
local function CheckThatAllControlsAreReachable(panel)
    local wasSelected, remaining = {}, {events.selected}
    while #remaining > 0 do
        local start = table.remove(remaining)
        if not wasSelected[start] then
            wasSelected[start] = true
            for _, direction in ipairs {"PadUp", "PadDown", "PadLeft", "PadRight"} do
                events.selected = start
                waitFrame()
                -- Don't press left or right on an option, because this would change its value.
                local isOption = start:GetComponent(game.OptionsButton) ~= nil
                if not isOption or direction == "PadUp" or direction == "PadDown" then
                    PressGamepadButton(direction)
                    remaining[#remaining + 1] = events.selected
                end
            end
        end
    end
    for _, control in ipairs(panel:GetComponentsInChildren(engine.Selectable)) do
        local object = control.object
        test.True(control.pointersOnly or wasSelected[object],
                  object.parent.name .. "/" .. object.name .. " can be selected with the gamepad")
    end
end

--- Opens a panel by calling a method of the `PauseManager`, and returns the panel.
local function OpenPanel(openingMethodName, panelName)
    pauseManager[openingMethodName](pauseManager)
    waitReal(0.6)
    PressGamepadButton("PadDown")
    test.True(events.selected, "the gamepad selects a control of the panel " .. panelName)
    return pauseManager.object:Find("Menus/" .. panelName)
end

wait(3)
test.RunCase("a gamepad reaches every control of the menus, and the right face button closes them", function()
    PauseManager.usedKeyboard = false
    CheckThatAllControlsAreReachable(OpenPanel("PauseGame", "pause"))
    CheckThatAllControlsAreReachable(OpenPanel("Options", "options"))
    for _, name in ipairs {"Weapon", "Map"} do
        local panelName = name:lower() .. "s"
        local opener = pauseManager.object:Find("Menus/options/content/buttons/" .. name .. "s")
        events.selected = opener
        waitFrame()
        CheckThatAllControlsAreReachable(OpenPanel("Open" .. name .. "Select", panelName))
        PressGamepadButton("RightFace")
        waitReal(0.4)
        test.True(pauseManager.isInOptionsMenu, "closing the panel " .. panelName .. " leads back to the options")
        test.Equal(events.selected, opener, "selected control")
    end
    PressGamepadButton("RightFace")
    test.True(not pauseManager.isInOptionsMenu and PauseManager.isPaused,
              "closing the options leads back to the pause menu")
    PressGamepadButton("RightFace")
    waitReal(0.5)
    test.True(not PauseManager.isPaused and engine.Time.timeScale > 0, "closing the pause menu continues the game")
end)

test.RunCase("if two players press their menu button at the same moment, it counts once", function()
    local findPausingPlayer, secondGamepad = pauseManager.findPausingPlayer, engine.VirtualGamepad()
    pauseManager.findPausingPlayer = nil -- every gamepad can pause the game
    for _, isPaused in ipairs {true, false} do
        for pressure = 1, 0, -1 do
            gamepad:Push("Menu", pressure)
            secondGamepad:Push("Menu", pressure)
            waitFrame() waitFrame()
        end
        waitReal(0.5)
        test.Equal(PauseManager.isPaused, isPaused, "whether the game is paused")
    end
    engine.Input.SendKey("Escape", true)
    PressGamepadButton("Menu")
    engine.Input.SendKey("Escape", false)
    test.True(PauseManager.isPaused, "Escape and a gamepad together pause the game")
    pauseManager:ClosePauseMenu()
    pauseManager.findPausingPlayer = findPausingPlayer
end)

test.RunCase("a player who is still fighting when another one pauses can't use the menu by accident", function()
    local friend = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("Menu", friend) -- joins the game
    friend:SetLeftStick(engine.Vector2(0, -1))
    waitFrame() waitFrame()
    pauseManager:PauseGame() -- as the first player does with the touchscreen
    for _, button in ipairs {"Menu", "BottomFace"} do test.PressButton(button, friend) end
    pauseManager:Options()
    test.PressButton("RightFace", friend)
    test.True(pauseManager.isInOptionsMenu, "the friend can't close the options that the first player has just opened")
    pauseManager:BackToPause()
    waitReal(0.5)
    PressGamepadButton "PadRight"
    test.Equal(events.selected.name, "Options", "button that the first player selects with another device")
    waitReal(1.2)
    test.True(PauseManager.isPaused, "the game is still paused")
    test.Equal(events.selected.name, "Options", "selected button while the friend still holds the stick")
    test.PressButton("RightFace", friend)
    test.True(not PauseManager.isPaused, "the friend can end the pause after a second")
    waitReal(0.5)
    test.PressButton("Menu", friend)
    test.PressButton "Escape"
    test.True(PauseManager.isPaused, "the first player can't end the friend's pause at first")
    pauseManager:ClosePauseMenu()
    test.PressButton("View", friend) -- leaves
end)

--- Returns the control that changes a setting in the options menu.
local function FindOptionsButton(settingsKey)
    local object = pauseManager.object:Find("Menus/options/content/view/list/" .. settingsKey .. "/OptionsButton")
    return object:GetComponent(game.OptionsButton)
end

test.RunCase("after Escape, a player can continue with a gamepad", function()
    test.PressButton "Escape"
    waitReal(0.4)
    PressGamepadButton "PadRight"
    test.Equal(events.selected.name, "Options", "selected button")
    PressGamepadButton "BottomFace"
    waitReal(0.4)
    test.Equal(events.selected, FindOptionsButton("HP").object, "selected option")
    pauseManager:ClosePauseMenu()
    waitReal(0.4)
end)

local function GetOpenMenuTitle() return engine.Menu.current.object:Find("content/title"):GetComponent(engine.Text).text end

for _, backButton in ipairs {"RightFace", "Menu"} do
    test.RunCase("the button " .. backButton .. " leads from \"Play online\" back to the pause menu", function()
        pauseManager:PauseGame()
        waitReal(0.4)
        events.selected = pauseManager.object:Find("Menus/pause/content/buttons/PlayOnline")
        waitFrame()
        PressGamepadButton("BottomFace")
        waitReal(0.6)
        PressGamepadButton("BottomFace") -- a second press must not join a match yet
        test.Equal(GetOpenMenuTitle(), "Play online", "title of the open menu")
        test.Equal(engine.Time.timeScale, 0, "speed of the game while the menu is open")
        PressGamepadButton(backButton)
        waitReal(0.6)
        test.Equal(GetOpenMenuTitle(), "Pause", "title of the menu after pressing the button")
        PressGamepadButton(backButton)
        waitReal(0.5)
        test.True(not engine.Menu.current and engine.Time.timeScale > 0, "all menus are closed, and the game continues")
    end)
end

test.RunCase("after a click on \"Play online\", the player can type the name of the match immediately", function()
    pauseManager:PauseGame()
    waitReal(0.4)
    local position = pauseManager.object:Find("Menus/pause/content/buttons/PlayOnline").position
    engine.Input.SendMousePosition(engine.Vector2(position.x, position.y))
    for _, isPressed in ipairs {true, false} do
        waitFrame() waitFrame()
        engine.Input.SendMouseButton(0, isPressed)
    end
    waitReal(0.6)
    test.Equal(GetOpenMenuTitle(), "Play online", "title of the open menu")
    local field = engine.Menu.current.object:Find("content/Match"):GetComponent(engine.InputField)
    test.True(field.isFocused, "the field for the name is selected")
    PressGamepadButton "RightFace"
    waitReal(0.6)
    pauseManager:Resume()
    waitReal(0.5)
end)

test.RunCase("\"Play online\" replaces the pause menu when it is opened from the lobby", function()
    local social = game.UmboUIManager.Instance
    pauseManager:PauseGame()
    social.IsMainPanelEnabled = true -- as if the panel of the lobby was open
    waitReal(0.4)
    require("online/join_menu").Open()
    waitReal(0.2)
    social.IsMainPanelEnabled = false -- as if this panel was closed
    waitReal(0.6)
    test.Equal(GetOpenMenuTitle(), "Play online", "title of the open menu")
    test.True(pauseManager.pauseMenu:GetComponent(game.CodeStateAnimation).state1, "the pause menu is hidden")
    local panel = engine.Menu.current.object
    PressGamepadButton "RightFace"
    waitReal(0.6)
    test.Equal(GetOpenMenuTitle(), "Pause", "title of the menu after closing \"Play online\"")
    for _, isShown in ipairs {true, false} do require("match/panels").Show(panel, isShown) end
    -- The lobby only opens if this is still the same menu after connecting.
    test.Equal(GetOpenMenuTitle(), "Pause", "title of the menu in the frame in which another panel closes")
    pauseManager:Resume()
    waitReal(0.5)
end)

test.RunCase("an empty address in \"Play online\" leads to the friends' relay, not to their account service", function()
    local match, address = require "online/match", nil
    local originalJoin = match.Join
    match.Join = function(_, _, relayAddress) address = relayAddress end
    Settings.SetString("Friends Address", "192.168.0.9:9000")
    require("online/join_menu").Open()
    waitReal(0.6)
    engine.Menu.current.object:Find("content/Go"):GetComponent(engine.Button):Click()
    match.Join = originalJoin
    Settings.DeleteKey "Friends Address"
    waitReal(0.6)
    test.Equal(address, "192.168.0.9", "address of the relay")
end)

test.RunCase("on a touchscreen, the buttons are larger, and the pause button also closes menus", function()
    local options = pauseManager.object:Find("Menus/pause/content/buttons/Options")
    local function TapScreen(x, y)
        for _, phase in ipairs {"Began", "Ended"} do
            engine.Input.SendTouch(1, phase, engine.Vector2(x, y))
            waitFrame() waitFrame()
        end
        waitReal(0.6)
    end
    pauseManager:PauseGame()
    waitReal(0.6)
    local usualScale = options.lossyScale.y
    pauseManager:Resume()
    waitReal(0.6)
    TapScreen(640, 500) -- the first touch shows the controls
    local button = Scene.Find("TouchControls/pause").position
    TapScreen(button.x, button.y)
    test.True(options.lossyScale.y > usualScale * 1.4,
              ("buttons are at least 1.4 times as large, not %g times"):format(options.lossyScale.y / usualScale))
    TapScreen(options.position.x, options.position.y)
    test.True(pauseManager.isInOptionsMenu, "the options are open")
    TapScreen(button.x, button.y)
    test.True(not pauseManager.isInOptionsMenu and PauseManager.isPaused, "the pause button closes the options")
    TapScreen(button.x, button.y)
    test.True(not PauseManager.isPaused, "the pause button closes the pause menu")
    TapScreen(button.x, button.y)
    test.True(PauseManager.isPaused, "the pause button pauses the game again")
    TapScreen(1270, 360)
    test.True(not PauseManager.isPaused, "a touch beside the pause menu closes the menu")
end)

test.RunCase("the shoulder buttons scroll the list of maps, and the selected map stays visible", function()
    OpenPanel("PauseGame", "pause")
    OpenPanel("Options", "options")
    local view = OpenPanel("OpenMapSelect", "maps"):Find("content/view")
    for _, button in ipairs {"RightBumper", "RightBumper", "LeftBumper", "LeftBumper"} do
        local lastSelected = events.selected
        PressGamepadButton(button)
        local position = events.selected.position
        test.True(events.selected ~= lastSelected, button .. " selects another map")
        test.True(view:GetComponent(engine.Rectangle):Contains(engine.Vector2(position.x, position.y)),
                  "the selected map is visible after pressing " .. button)
    end
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("the pictures of arenas that are switched off are transparent", function()
    pauseManager:PauseGame()
    pauseManager:Options()
    local choice = OpenPanel("OpenMapSelect", "maps"):GetComponentInChildren(game.SingleWeaponCellUI)
    local toggle, picture = choice:GetComponent(engine.Toggle), choice.object:Find("picture"):GetComponent(engine.Image)
    for _ = 1, 2 do
        test.Equal(picture.color.a == 1, toggle.isOn, "whether the picture is opaque")
        toggle.isOn = not toggle.isOn
    end
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("the weapons of a category that is switched off are transparent, and can't be selected", function()
    pauseManager:PauseGame()
    pauseManager:Options()
    local category = OpenPanel("OpenWeaponSelect", "weapons"):Find("content/view/list"):GetChild(0)
    local heading = category:Find("heading"):GetComponent(engine.Toggle)
    local weapons = category:Find("choices"):GetComponent(engine.CanvasGroup)
    for _ = 1, 2 do
        heading.isOn = not heading.isOn
        test.Equal(weapons.alpha == 1, heading.isOn, "whether the weapons are opaque")
        test.Equal(weapons.interactable, heading.isOn, "whether the weapons can be selected")
    end
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("Escape still pauses the game after a script has opened the list of maps without a pause", function()
    pauseManager:OpenMapSelect()
    for _, isPaused in ipairs {false, true, false} do
        waitReal(0.5)
        test.PressButton "Escape"
        test.Equal(PauseManager.isPaused, isPaused, "whether the game is paused")
    end
    waitReal(0.5)
end)

test.RunCase("changing an option changes the game and the settings", function()
    pauseManager:PauseGame()
    pauseManager:Options()
    waitReal(0.5)
    local volume = pauseManager.object:Find("Menus/options/content/view/list/Music/OptionsButton")
    events.selected = volume
    waitFrame()
    PressGamepadButton("PadLeft")
    test.Equal(Settings.GetInt("Music"), 10, "stored volume after pressing left")
    test.Equal(game.game_runtime.GetMusicVolumeState(), true, "whether the music is on after pressing left")
    PressGamepadButton("PadRight") PressGamepadButton("PadRight")
    test.Equal(Settings.GetInt("Music"), 1, "stored volume after pressing right twice")
    test.Equal(game.game_runtime.GetMusicVolumeState(), false, "whether the music is on after pressing right twice")
    test.Equal(events.selected, volume, "selected control")
    PressGamepadButton("RightFace") PressGamepadButton("RightFace")
    waitReal(0.5)
end)

test.RunCase("a click on an arrow changes the option beside it, and selects this option", function()
    OpenPanel("PauseGame", "pause")
    local list = OpenPanel("Options", "options"):Find("content/view/list")
    local first, second = list:Find "Regen", list:Find "Auto Pickup"
    --- Clicks the arrow of a row, and checks the index of the new value.
    local function ClickArrow(row, arrowName, expectedIndex)
        local position, option = row:Find("arrows/" .. arrowName).position, row:Find("OptionsButton")
        engine.Input.SendMousePosition(engine.Vector2(position.x, position.y))
        for _, isPressed in ipairs {true, false} do
            engine.Input.SendMouseButton(0, isPressed)
            waitReal(0.1)
        end
        test.Equal(option:GetComponent(game.OptionsButton).currentIndex, expectedIndex, "value of " .. row.name)
        test.Equal(events.selected, option, "selected control")
    end
    ClickArrow(second, "right", 1)
    ClickArrow(first, "left", 1) -- from the first value to the last one
    ClickArrow(first, "left", 0)
    ClickArrow(second, "left", 0)
    engine.Input.SendMousePosition(engine.Vector2(0, 0)) -- otherwise, the pointer would highlight a button in later cases
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("an arrow is visible at the lower edge of a list until the list is scrolled to its end", function()
    OpenPanel("PauseGame", "pause")
    local view = OpenPanel("Options", "options"):Find("content/view")
    local list, rectangle = view:GetComponent(engine.ScrollView), view:GetComponent(engine.Rectangle)
    --- Returns the brightness of the pixel at the position of the arrow's tip. The arrow is brighter than the background.
    local function GetArrowBrightness()
        waitReal(0.3)
        local lowerEdge = view.position.y - rectangle.size.y * rectangle.pivot.y * view.lossyScale.y
        return engine.Renderer.TakeScreenshot():GetPixel(view.position.x, lowerEdge + 5 * view.lossyScale.y).g
    end
    list.verticalNormalizedPosition = 1
    test.True(GetArrowBrightness() > 0.8, "the arrow is visible at the beginning of the list")
    list.verticalNormalizedPosition = 0
    test.True(GetArrowBrightness() < 0.5, "the arrow is hidden at the end of the list")
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("the texts of options agree with their effects", function()
    for name, field in pairs {HP = "HP", Bots = "bots"} do
        local option = FindOptionsButton(name)
        repeat
            option:MoveIndexRight()
            local text = option.object:GetComponentInChildren(engine.Text, true).text
            test.Equal(game.OptionsHolder[field], tonumber(text:match "%d+"), "effect of the option " .. name)
        until option.currentIndex == 0
    end
end)

test.RunCase("the option for the music doesn't change the volume of the sound effects", function()
    local option = FindOptionsButton "Music"
    option:MoveIndexRight() -- from 100 % to 0 %
    waitReal(2)
    local music, effects = engine.AudioMixer.GetVolumeInDecibels("music"), engine.AudioMixer.GetVolumeInDecibels("sfx")
    option:MoveIndexLeft()
    test.True(music < effects - 30,
              ("the music (%g dB) is at least 30 dB quieter than the effects (%g dB)"):format(music, effects))
end)

test.RunCase("choosing another language translates the open menu immediately", function()
    local label = pauseManager.object:Find("Menus/options/content/title"):GetComponent(engine.Text)
    pauseManager:PauseGame()
    pauseManager:Options()
    waitReal(0.5)
    local option = FindOptionsButton "language_index"
    test.Equal(label.text, "Options", "English title")
    option:MoveIndexLeft()
    waitReal(0.5)
    local translatedTitle = label.text
    test.Equal(Scene.Find("Hud/waiting_message").localScale.x, 0, "size of a hidden text")
    option:MoveIndexRight()
    test.True(translatedTitle ~= "Options", "the title is translated")
    PressGamepadButton("RightFace") PressGamepadButton("RightFace")
    waitReal(0.5)
end)

test.RunCase("a label is translated again if a script writes the same English text one frame later", function()
    local option = FindOptionsButton "language_index"
    local label = pauseManager.object:Find("Menus/options/content/title"):GetComponent(engine.Text)
    option:MoveIndexLeft()
    pauseManager:PauseGame()
    pauseManager:Options()
    waitReal(0.5)
    local translatedTitle = label.text
    for _, text in ipairs {"Back", "Options", "Options"} do
        label.text = text
        waitFrame()
    end
    test.Equal(label.text, translatedTitle, "title")
    option:MoveIndexRight()
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
end)

test.RunCase("choosing another language also translates the description of the selected map", function()
    local option, texts = FindOptionsButton "language_index", {}
    for i = 1, 2 do
        pauseManager:PauseGame()
        pauseManager:Options()
        local preview = OpenPanel("OpenMapSelect", "maps"):Find("content/preview")
        texts[i] = preview:GetComponentInChildren(engine.Text).text
        pauseManager:ClosePauseMenu()
        waitReal(0.5)
        if i == 1 then option:MoveIndexLeft() else option:MoveIndexRight() end
    end
    test.True(texts[1] ~= texts[2], "the description is translated")
end)

test.RunCase("choosing another language translates the signs of the loaded scenes immediately", function()
    Scene.LoadAdditionalScene "arenas/island"
    waitFrame()
    local signs = {["FIGHT!"] = Scene.Find "Match/Map/cottage/sign", ["NO DIVING"] = Scene.Find "Island/sign/words"}
    local option, texts = FindOptionsButton "language_index", {}
    option:MoveIndexLeft()
    for english, sign in pairs(signs) do texts[english] = sign:GetComponent(engine.TextRenderer).text end
    option:MoveIndexRight()
    for english, sign in pairs(signs) do
        test.Equal(sign:GetComponent(engine.TextRenderer).text, english, "English text")
        test.True(texts[english] ~= english, english .. " was translated")
    end
    Scene.Unload "arenas/island"
end)

test.RunCase("a label that a script has formatted keeps its format in another language", function()
    local label, option = Scene.New("label", pauseManager.object), FindOptionsButton "language_index"
    label:AddComponent(engine.Rectangle).size = engine.Vector2(900, 40)
    local text = label:AddComponent(engine.Text)
    label:AddComponent(game.LanguageTextComponent):SetLanguageChangeFormat("Back", function(changed, translation)
        changed.text = "< " .. translation
    end)
    test.Equal(text.text, "< Back", "English text")
    option:MoveIndexLeft()
    test.Equal(text.text, "< " .. Language.Translate "Back", "translated text")
    option:MoveIndexRight()
    Scene.Destroy(label)
end)

test.RunCase("names inside of sentences aren't translated, even if the game uses the same word", function()
    local oldLanguage = Settings.GetString "language_index"
    Settings.SetString("language_index", "7") -- German
    local color, sentence = Language.Translate "Blue", Language.Translate "In a team with Blue"
    Settings.SetString("language_index", oldLanguage)
    test.Equal(color, "Blau", "translated color")
    test.Equal(sentence, "In einer Gruppe mit Blue", "message about a player with the name Blue")
end)

test.RunCase("a label shrinks until its longest line fits", function()
    local function MeasureLabelScale(labelText)
        local label = Scene.New("label")
        label.parent = pauseManager.object
        label:AddComponent(engine.Rectangle).size = engine.Vector2(100, 40)
        label:AddComponent(engine.Text).text = labelText
        label:AddComponent(game.LanguageTextComponent)
        waitFrame()
        local scale = label.localScale.x
        Scene.Destroy(label)
        return scale
    end
    test.Equal(MeasureLabelScale("Go"), 1, "scale of a short label")
    test.True(MeasureLabelScale("Grandmother's") < 1, "a long word makes the label shrink")
    test.Near(MeasureLabelScale("My Grandmother's"), MeasureLabelScale("Grandmother's"), 0.05, "scale of a label with two lines")
end)

test.RunCase("nothing moves during a pause, not even a fighter that was just hit or a bow that is being drawn", function()
    test.WaitForFight()
    wait(0.6) -- new fighters can't be hurt for half a second
    local fighter = require("match/players").all[2].fighter
    fighter.fighting:PickUpWeapon(require("match/weapons").FindNumber "bow")
    local weapon = fighter.object:GetComponentInChildren(game.Weapon)
    weapon.currentCharge = 1
    fighter.HeaderHandler:TakeDamage(5, nil, "Other", false)
    waitFrame() waitFrame()
    pauseManager:PauseGame()
    waitReal(1)
    local function TakeScreenshot() return engine.Renderer.TakeScreenshot():EncodePng() end
    local firstScreenshot = TakeScreenshot()
    for _ = 1, 5 do
        waitFrame()
        test.True(TakeScreenshot() == firstScreenshot, "the screen stays the same")
    end
    pauseManager:ClosePauseMenu()
end)

test.RunCase("buttons that are pressed during a fight have no effect on the closed menus", function()
    test.WaitForFight() -- in the home scene, the doors could open a menu
    local buttons = {"BottomFace", "RightFace", "LeftFace", "TopFace", "LeftBumper", "RightBumper", "PadUp", "PadDown",
        "PadLeft", "PadRight", "LeftTrigger", "RightTrigger"}
    local oldSettings = {}
    for _, key in ipairs {"HP", "Bots", "Music", "Chat", "Fullscreen"} do oldSettings[key] = Settings.GetInt(key, -1) end
    for _ = 1, 500 do
        gamepad:SetLeftStick(engine.Vector2(engine.Random.RangeInt(-1, 2), engine.Random.RangeInt(-1, 2)))
        PressGamepadButton(buttons[engine.Random.RangeInt(1, #buttons + 1)])
        test.True(not events.selected, "no control of a menu is selected")
    end
    for key, value in pairs(oldSettings) do test.Equal(Settings.GetInt(key, -1), value, "setting " .. key) end
end)

test.RunCase("the loading screen shows why a player was removed from an online match", function()
    local screen = game.LoadingScreenManager.Instance
    screen:LoadThenFail("Kicked", "")
    waitReal(2.5)
    local texts = {}
    for i, label in ipairs(screen.object:GetComponentsInChildren(engine.Text)) do texts[i] = label.text end
    local shownText = table.concat(texts, " ")
    test.True(shownText:find("Kicked", 1, true), "the screen shows the reason \"Kicked\", not only: " .. shownText)
end)

test.RunCase("the level editor isn't paused if another player has paused the game just before", function()
    pauseManager:PauseGame()
    pauseManager:GoToLevelEditor()
    waitFrame()
    pauseManager:PauseGame()
    while Scene.activeScene ~= "LevelEditor" do waitFrame() end
    test.True(not PauseManager.isPaused, "the game isn't paused")
end)

quit(test.GetExitCode())
