-- Tests the home scene as a new player sees it, with its menus, the wardrobe and the door to the match.

local test = require "test"
local fighters, players, rounds = require "match/fighters", require "match/players", require "match/rounds"
local Scene, Input, GameManager, PauseManager = engine.Scene, engine.Input, game.GameManager, game.PauseManager

--- Enters the home scene, and places the first player away from the doors. Returns this player's fighter.
local function EnterHomeScene()
    collectgarbage() -- unplugs the gamepads of the last test case
    if rounds.phase ~= "home" then rounds.ReturnHome() end
    while rounds.phase ~= "home" or not players.all[1].fighter do waitFrame() end
    local me = players.all[1].fighter
    fighters.PlaceOnGround(me, require("match/map_change").GetSpawnPoint(1))
    wait(0.5)
    return me
end

test.RunCase("a player who does nothing in the home scene isn't hurt, and no menu or match begins", function()
    local me, hitCount, health = EnterHomeScene(), 0, {}
    local height = me.Torso.position.y
    for _ = 1, 45 * 50 do
        waitFrame()
        test.True(GameManager.stillInMenu and not engine.Menu.current, "no menu or match has begun")
        for i, player in ipairs(players.all) do
            local now = player.fighter and player.fighter.HeaderHandler.health or 0
            if now < (health[i] or now) then hitCount = hitCount + 1 end
            health[i] = now
        end
        test.Equal(health[1], me.HeaderHandler.maxHealth, "health of the player")
    end
    test.Near(me.Torso.position.y, height, 2, "height of the player, whom the bots may push")
    test.True(hitCount > 3, "the bots fight each other; hits: " .. hitCount)
end)

test.RunCase("the menu button pauses the game on the first gamepad, and adds a player on the second", function()
    EnterHomeScene()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    for _, stickX in ipairs {0, 1} do -- the first use of the stick must not change the result
        gamepad:SetLeftStick(engine.Vector2(stickX, 0))
        wait(0.3)
        gamepad:SetLeftStick(engine.Vector2(0, 0))
        test.PressButton("Menu", gamepad)
        test.True(PauseManager.isPaused, "the first gamepad pauses the game")
        test.Equal(players.all[2].actions, nil, "input of the second player")
        test.PressButton("Menu", gamepad)
        waitReal(0.5)
    end
    local secondGamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("Menu", secondGamepad)
    test.True(players.all[2].actions, "the second gamepad adds a player")
    test.PressButton("View", secondGamepad)
    test.Equal(players.all[2].actions, nil, "input of the second player after leaving")
end)

test.RunCase("a button of the pause menu adds a second player who uses the gamepad", function()
    EnterHomeScene()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    gamepad:SetLeftStick(engine.Vector2(1, 0)) wait(0.3)
    gamepad:SetLeftStick(engine.Vector2(0, 0)) waitFrame()
    test.PressButton("Menu", gamepad)
    waitReal(0.5)
    for i = 1, 9 do
        if engine.EventSystem.current.selected.name == "AddPlayer" then break end
        test.PressButton(i % 3 == 0 and "PadRight" or "PadDown", gamepad)
    end
    test.PressButton("BottomFace", gamepad)
    waitReal(0.5)
    test.True(players.all[2].actions and not PauseManager.isPaused, "a second player has joined, and the game continues")
    test.True(Scene.Find("Hud/hint/keyboard").activeSelf, "the first player sees the keys, because the gamepad is taken")
    test.PressButton("View", gamepad)
end)

test.RunCase("the second player can't give the first player's gamepad to a third one", function()
    EnterHomeScene()
    local gamepads, button = {}, Scene.Find("Menus/pause/content/buttons/AddPlayer")
    for i = 1, 2 do
        gamepads[i] = engine.VirtualGamepad()
        waitFrame() waitFrame()
        test.PressButton(i == 1 and "BottomFace" or "Menu", gamepads[i])
    end
    for i, isShown in ipairs {true, false} do
        test.PressButton("Menu", gamepads[i])
        test.Equal(button.activeSelf, isShown, "whether player " .. i .. " sees the button that adds a player")
        if isShown then
            waitReal(1.1) -- until the second player can use the menu, too
            engine.EventSystem.current.selected = button
            test.PressButton("BottomFace", gamepads[2])
            test.Equal(players.all[3].actions, nil, "input of a third player")
        else
            test.PressButton("Menu", gamepads[i])
        end
        waitReal(0.5)
    end
    test.PressButton("View", gamepads[2])
end)

test.RunCase("the pause menu works on a touchscreen, and is translated", function()
    local oldLanguage = engine.Settings.GetString "language_index"
    engine.Settings.SetString("language_index", "10") -- Spanish
    rounds.ReturnHome()
    EnterHomeScene()
    --- Taps the center of an element.
    local function TapElement(element)
        local rectangle, position = element:GetComponent(engine.Rectangle), element.position
        local center = engine.Vector2(position.x + (0.5 - rectangle.pivot.x) * rectangle.size.x,
                                      position.y + (0.5 - rectangle.pivot.y) * rectangle.size.y)
        for _, phase in ipairs {"Began", "Ended"} do
            Input.SendTouch(1, phase, center)
            waitFrame() waitFrame()
        end
        waitReal(0.6)
    end
    TapElement(Scene.Find("Menus")) -- the first touch anywhere shows the controls
    TapElement(Scene.Find("TouchControls/pause"))
    test.True(PauseManager.isPaused, "the game is paused")
    test.Equal(Scene.Find("Menus/pause/content/title"):GetComponent(engine.Text).text, "Pausa", "title")
    engine.Settings.SetString("language_index", oldLanguage)
    TapElement(Scene.Find("Menus/pause/content/buttons/Options"))
    local manager = Scene.FindAll(PauseManager)[1]
    test.True(manager.isInOptionsMenu, "the options are open")
    manager:ClosePauseMenu()
end)

test.RunCase("a player can continue while another one uses the wardrobe", function()
    EnterHomeScene()
    local gamepad = engine.VirtualGamepad()
    test.PressButton("A")
    test.PressButton("Menu", gamepad)
    local me, friend = players.all[1].fighter, players.all[2].fighter
    require("match/wardrobe_menu").Open(friend)
    wait(1)
    Input.pointerConfined = true -- as after a punch with the mouse
    Input.SendKey("A", true)
    gamepad:SetLeftStick(engine.Vector2(0, -1))
    local myStart, friendStart = me.Torso.position.z, friend.Torso.position.z
    wait(0.4)
    Input.SendKey("A", false)
    gamepad:SetLeftStick(engine.Vector2(0, 0))
    test.True(math.abs(me.Torso.position.z - myStart) > 0.5, "the player with the keyboard has run")
    test.True(Input.pointerConfined, "the mouse pointer of this player stays in the window")
    test.Near(friend.Torso.position.z, friendStart, 1, "position of the player in the wardrobe, who may be pushed")
    test.Equal(engine.EventSystem.current.selected.parent.name, "Body", "row that the gamepad has selected")
    local button = Scene.Find("Menus/wardrobe/content/rows/Body/item")
    Input.SendMousePosition(engine.Vector2(button.position.x, button.position.y))
    for _, isPressed in ipairs {true, false} do
        Input.SendMouseButton(0, isPressed)
        waitFrame() waitFrame()
        test.Equal(players.all[1].actions.PunchOrFire.isHeld, isPressed, "whether the player with the mouse punches")
    end
    test.Equal(button:Find("label"):GetComponent(engine.Text).text, "None", "clothes after a punch in front of the wardrobe")
    test.True(not engine.EventSystem.usesPointer, "the frame of the selected button is visible")
    Input.SendMousePosition(engine.Vector2(100, 300))
    test.PressButton("PadRight", gamepad)
    test.True(button:Find("label"):GetComponent(engine.Text).text ~= "None", "the gamepad still changes the clothes")
    test.PressButton("RightFace", gamepad)
    test.PressButton("View", gamepad)
end)

test.RunCase("trying on colors doesn't change the colors of others, and players keep their colors in the next match", function()
    EnterHomeScene()
    local gamepad, wardrobeMenu = engine.VirtualGamepad(), require "match/wardrobe_menu"
    local function GetColors()
        local colors = {}
        for i = 1, 2 do colors[i] = require("match/wardrobe").GetColor(players.all[i].fighter) end
        return table.concat(colors, ", ")
    end
    test.PressButton("A")
    test.PressButton("Menu", gamepad)
    engine.Settings.SetString("Wear2", "yellow") -- the favorite color of the second player, but the first one wears it
    wardrobeMenu.Open(players.all[1].fighter)
    local colorButton = Scene.Find("Match/Menus/wardrobe/content/rows/Color/item"):GetComponent(engine.Button)
    for _ = 1, 4 do colorButton:Click() end
    wardrobeMenu.Close()
    test.Equal(engine.Settings.GetString "Wear2", "yellow", "saved color after the first player has tried on all colors")
    wardrobeMenu.Open(players.all[2].fighter)
    for _ = 1, 4 do colorButton:Click() end
    test.Equal(GetColors(), "yellow, blue", "colors after the second player has tried on all colors")
    for _ = 1, 3 do colorButton:Click() end
    wardrobeMenu.Close()
    test.Equal(GetColors(), "blue, yellow", "colors after the second player has chosen yellow")
    rounds.ReturnHome()
    EnterHomeScene()
    test.Equal(GetColors(), "blue, yellow", "colors in the next match")
    test.PressButton("View", gamepad)
end)

test.RunCase("the wardrobe closes when its player leaves", function()
    for _, reason in ipairs {"the view button", "unplugging the gamepad"} do
        EnterHomeScene()
        local gamepad = engine.VirtualGamepad()
        test.PressButton("A")
        test.PressButton("Menu", gamepad)
        require("match/wardrobe_menu").Open(players.all[2].fighter)
        wait(0.5)
        test.True(engine.Menu.current, "the wardrobe is open")
        if reason == "the view button" then test.PressButton("View", gamepad) end
        gamepad = nil
        collectgarbage() collectgarbage() waitFrame() waitFrame() -- unplugs the gamepad
        test.Equal(engine.Menu.current, nil, "open menu after " .. reason)
    end
end)

test.RunCase("the wardrobe closes when a mod destroys the fighter", function()
    local me = EnterHomeScene()
    require("match/wardrobe_menu").Open(me)
    wait(0.5)
    Scene.Destroy(me.object)
    waitFrame() waitFrame()
    test.Equal(engine.Menu.current, nil, "open menu")
    rounds.ReturnHome()
end)

--- Stops the bots, so that they don't get in the way of the player.
local function StopAndDisarmBots()
    for i = 2, #players.all do fighters.StopAndDisarm(players.all[i].fighter) end
end

test.RunCase("on a touchscreen, taps on the wardrobe menu don't make the fighter jump", function()
    local me = EnterHomeScene()
    StopAndDisarmBots()
    local function HoldJumpButton()
        local position, startHeight, maxRise = Scene.Find("TouchControls/jump").position, me.Torso.position.y, 0
        Input.SendTouch(1, "Began", engine.Vector2(position.x, position.y))
        for _ = 1, 20 do
            waitFrame()
            maxRise = math.max(maxRise, me.Torso.position.y - startHeight)
        end
        Input.SendTouch(1, "Ended", engine.Vector2(position.x, position.y))
        return maxRise
    end
    Input.SendTouch(1, "Began", engine.Vector2(640, 600)) -- the first touch shows the controls
    waitFrame() waitFrame()
    Input.SendTouch(1, "Ended", engine.Vector2(640, 600))
    waitFrame() waitFrame()
    test.True(HoldJumpButton() > 0.5, "the fighter jumps")
    wait(1.5)
    require("match/wardrobe_menu").Open(me) -- covers the button
    test.True(HoldJumpButton() < 0.5, "the fighter doesn't jump while the menu is open")
    require("match/wardrobe_menu").Close()
end)

test.RunCase("the wardrobe opens when a player walks in, but not when they walk out", function()
    local function WalkUntil(runKey, hasArrived)
        StopAndDisarmBots()
        Input.SendKey(runKey, true)
        for _ = 1, 1000 do
            if hasArrived() then break end
            waitFrame()
        end
        Input.SendKey(runKey, false)
    end
    local function IsMenuOpen() return engine.Menu.current ~= nil end
    local me = EnterHomeScene()
    local wardrobeZ = Scene.Find("closet").position.z
    for visit = 1, 2 do
        WalkUntil("A", IsMenuOpen)
        test.True(IsMenuOpen(), "the wardrobe opens at visit " .. visit)
        waitReal(0.5)
        test.PressButton("Escape")
        waitReal(0.5)
        WalkUntil("D", function() return IsMenuOpen() or me.Torso.position.z < wardrobeZ - 5 end)
        test.True(not IsMenuOpen(), "the wardrobe stays closed when the player walks out")
        wait(1)
    end
end)

test.RunCase("a player who runs into the door or the wardrobe opens it", function()
    for _, case in ipairs {{"closet", "A"}, {"match", "D"}} do
        local name, key = unpack(case)
        local me, doorPosition = EnterHomeScene(), Scene.Find(name).position
        local offset = doorPosition.z > 0 and -1.5 or 1.5
        StopAndDisarmBots()
        fighters.PlaceOnGround(me, engine.Vector3(0, -0.5, doorPosition.z + offset))
        Input.SendKey(key, true)
        wait(0.8)
        Input.SendKey(key, false)
        waitReal(1.5)
        if name == "match" then
            test.True(rounds.phase ~= "home", "a match begins")
        else
            test.True(engine.Menu.current, "the wardrobe is open")
            test.Near(me.Torso.position.z, doorPosition.z, 1, "position of the player, who stands at the wardrobe")
            require("match/wardrobe_menu").Close()
        end
    end
end)

test.RunCase("two players who run through the door together start a single match", function()
    EnterHomeScene()
    local gamepad, doorPosition = engine.VirtualGamepad(), Scene.Find("match").position
    test.PressButton("A")
    test.PressButton("Menu", gamepad)
    wait(2) -- new fighters would count as thrown by a hit
    StopAndDisarmBots()
    for i, distance in ipairs {2, -2} do -- they arrive at the same time from both sides
        fighters.PlaceOnGround(players.all[i].fighter, engine.Vector3(0, -3.4, doorPosition.z + distance))
    end
    Input.SendKey("D", true)
    gamepad:SetLeftStick(engine.Vector2(-1, 0))
    wait(1)
    Input.SendKey("D", false)
    gamepad:SetLeftStick(engine.Vector2(0, 0))
    test.WaitForFight()
    test.Equal(engine.Settings.GetString "LastMap", Scene.activeScene, "last map in the settings")
    test.PressButton("View", gamepad)
end)

test.RunCase("weapons and props that lie around in the home scene disappear when a match begins", function()
    local fighting = EnterHomeScene().fighting
    fighting:PickUpWeapon(require("match/weapons").FindNumber "sword")
    waitFrame()
    fighting:ThrowWeapon(false)
    waitFrame()
    local thrownWeapon = Scene.FindAll(game.WeaponPickUp)[1]
    test.True(thrownWeapon, "the weapon was thrown")
    local crate = Scene.Copy(engine.Assets.Load("props/crate").root)
    test.WaitForFight()
    test.True(engine.Object.IsNull(thrownWeapon), "the weapon was destroyed")
    test.True(engine.Object.IsNull(crate), "the crate was destroyed")
end)

test.RunCase("a player can't jump off the wardrobe's door, because fighters walk through it", function()
    local me = EnterHomeScene()
    StopAndDisarmBots()
    fighters.PlaceOnGround(me, engine.Vector3(0, -3.4, Scene.Find("closet").position.z))
    wait(0.5)
    test.True(me.info.sinceWall > 0.4, "the player touches no wall")
end)

test.RunCase("the wardrobe opens again after its scene was destroyed", function()
    for _ = 1, 2 do
        require("match/wardrobe_menu").Open(EnterHomeScene())
        waitReal(0.5)
        test.True(engine.Menu.current, "the wardrobe is open")
        players.SetOnlineMode(false) -- removes all fighters
        waitFrame()
        rounds.ReturnHome()
        waitFrame() waitFrame()
    end
end)

test.RunCase("a fight doesn't start while the game is paused", function()
    EnterHomeScene()
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    waitReal(0.3)
    test.PressButton("Escape")
    waitReal(6)
    test.True(PauseManager.isPaused and not GameManager.inFight, "the game is still paused, and no fight has begun")
    Scene.FindAll(PauseManager)[1]:Resume()
    test.WaitForFight()
end)

test.RunCase("a pause stops the slow motion after a round, and the podium scene", function()
    CSharpCallLuaManager.winsNeeded = 1
    test.WaitForFight()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:Die(0) end
    for _, moment in ipairs {{"won", 0.3, 5}, {"podium", 0.3, 5}, {"podium", 5, 90}} do
        local phase, seconds, pauseSeconds = unpack(moment)
        while rounds.phase ~= phase do waitFrame() end
        waitReal(seconds)
        test.PressButton("Escape")
        waitReal(1)
        local firstScreenshot = engine.Renderer.TakeScreenshot()
        waitReal(pauseSeconds)
        test.Equal(rounds.phase, phase, "phase during the pause")
        -- Rounding errors can change the brightness of a pixel by 1/255.
        local changedPixels = test.CountDifferentPixels(firstScreenshot, engine.Renderer.TakeScreenshot(), 0.02)
        test.True(changedPixels == 0,
                  ("the screen doesn't change during a pause %g s after the phase %s began"):format(seconds, phase))
        test.PressButton("Escape")
    end
    CSharpCallLuaManager.winsNeeded = 5
end)

local function DoNothing() end

for menuName, open in pairs {
    ["panel for the address of friends"] = function() require("match/panels").Open("friends", DoNothing, DoNothing) end,
    ["wardrobe"] = function(me) require("match/wardrobe_menu").Open(me) end,
    ["menu for online matches"] = function() require("online/join_menu").Open() end,
    ["panel of a mod"] = function() require("match/panels").Show(Scene.Find "Menus/options", true) end,
} do
    test.RunCase("the " .. menuName .. " closes when a match begins", function()
        open(EnterHomeScene())
        waitReal(0.6)
        test.True(engine.Menu.current, "the menu is open")
        GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
        while not GameManager.inFight do waitFrame() end
        test.Equal(engine.Menu.current, nil, "open menu during the fight")
    end)
end

quit(test.GetExitCode())
