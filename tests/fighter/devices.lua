-- Tests playing with keyboard and mouse, with gamepads and with a touchscreen, for one and for several players.

local test = require "test"
local fighters = require "match/fighters"
local players = require "match/players"
local touch = require "match/touch"
local Input, Vector2, CharacterActions = engine.Input, engine.Vector2, game.CharacterActions

--- Unplugs all virtual gamepads that no variable refers to any more.
local function UnplugUnusedGamepads()
    collectgarbage()
    collectgarbage()
end

--- Returns the names of all players on this device, without the bots.
local function GetLocalPlayerNames()
    local names = {}
    for _, player in ipairs(players.all) do
        if player.actions then names[#names + 1] = player.name end
    end
    return table.concat(names, ", ")
end

--- Waits for the given time. Returns for each player how far the fighter has moved to the right.
local function MeasureRunDistances(seconds)
    local startZ, distances = {}, {}
    for i, player in ipairs(players.all) do startZ[i] = player.fighter.Torso.position.z end
    wait(seconds)
    for i, player in ipairs(players.all) do distances[i] = startZ[i] - player.fighter.Torso.position.z end
    return distances
end

test.RunCase("the first punch confines the mouse pointer to the window, and menus release it", function()
    --- Presses the mouse button at this position. Returns whether the pointer is confined to the window while the button
    -- is held.
    local function IsPointerConfinedAfterPress(position)
        Input.SendMousePosition(position)
        waitFrame() waitFrame()
        Input.SendMouseButton(0, true)
        waitFrame() waitFrame()
        local isConfined = Input.pointerConfined
        -- Move the pointer away, so that releasing the mouse button clicks nothing.
        Input.SendMousePosition(Vector2(640, 300))
        waitFrame()
        Input.SendMouseButton(0, false)
        waitFrame()
        return isConfined
    end
    waitFrame()
    local corner = engine.Scene.Find("workshop"):Find("Build").position
    local onButton, besideButton = Vector2(corner.x + 80, corner.y - 20), Vector2(640, 300)
    test.Equal(IsPointerConfinedAfterPress(onButton), false, "whether the pointer is confined after pressing a button")
    test.Equal(IsPointerConfinedAfterPress(besideButton), true, "whether the pointer is confined after a punch")
    require("online/join_menu").Open()
    waitReal(0.6)
    test.Equal(Input.pointerConfined, false, "whether the pointer is confined while a menu is open")
    test.PressButton "Escape"
    IsPointerConfinedAfterPress(besideButton)
    players.canMove = false -- as between two maps
    test.PressButton "Escape"
    test.Equal(Input.pointerConfined, false, "whether the pointer is confined during a pause")
    test.PressButton "Escape"
    players.canMove = true
    waitReal(0.5)
end)

test.RunCase("a friend can join even if the first player has only used the mouse and Escape", function()
    test.PressButton "Escape"
    test.True(engine.Scene.Find("Hud/hint/friends").activeSelf, "the game shows how friends can join")
    test.PressButton "Escape"
    waitReal(0.5)
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("Menu", gamepad)
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2", "players")
    test.PressButton("View", gamepad)
end)
UnplugUnusedGamepads()

test.RunCase("a single player can switch between gamepad and keyboard", function()
    test.WaitForFight()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    gamepad:SetLeftStick(Vector2(1, 0))
    test.True(MeasureRunDistances(0.4)[1] > 0.5, "the fighter runs to the right with the stick")
    gamepad:SetLeftStick(Vector2(0, 0))
    Input.SendKey("A", true)
    wait(0.3)
    test.True(MeasureRunDistances(0.3)[1] < -0.3, "the fighter runs to the left with the keyboard")
    Input.SendKey("A", false)
end)
UnplugUnusedGamepads()

test.RunCase("the gamepad vibrates if many body parts are hurt at the same moment", function()
    test.WaitForFight()
    wait(0.6)
    local me, hasVibrated = players.GetLocalPlayer(), {}
    for _, hitCount in ipairs {1, 12} do
        me.gamepad = {isAttached = true, Rumble = function() hasVibrated[hitCount] = true end}
        for _ = 1, hitCount do me.fighter.HeaderHandler:TakeDamage(5, nil, "Other", false) end
        waitFrame()
    end
    me.gamepad = nil
    test.True(hasVibrated[12], "twelve small hits make the gamepad vibrate")
    test.True(not hasVibrated[1], "one small hit doesn't make the gamepad vibrate")
end)

test.RunCase("the game pauses when a single player's gamepad is unplugged", function()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("LeftFace", gamepad)
    gamepad = nil
    UnplugUnusedGamepads()
    waitFrame() waitFrame()
    test.Equal(engine.Time.timeScale, 0, "speed of the game")
    local title = engine.Menu.current.object:Find("content/title"):GetComponent(engine.Text)
    test.Equal(title.text, "Controller disconnected", "title of the menu")
    test.PressButton("Escape")
    waitReal(0.5)
    test.True(engine.Time.timeScale > 0, "the game continues after pressing Escape")
end)

--- Stops the bots, and places all fighters at their spawn points, where they have room to run.
local function StopBotsAndResetPositions()
    for _, ai in ipairs(engine.Scene.FindAll(game.AI)) do ai.enabled = false end
    for i, player in players.EachPlayerWithFighter() do
        fighters.PlaceOnGround(player.fighter, require("match/map_change").GetSpawnPoint(i))
    end
end

test.RunCase("one player uses the keyboard, and another one a gamepad", function()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("Menu", gamepad)
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2", "players")
    StopBotsAndResetPositions()
    wait(1.5)
    Input.SendKey("D", true)
    gamepad:SetLeftStick(Vector2(-1, 0))
    local distances = MeasureRunDistances(0.3)
    Input.SendKey("D", false)
    gamepad:SetLeftStick(Vector2(0, 0))
    test.True(distances[1] > 0.4, "player 1 runs to the right, not by " .. distances[1])
    test.True(distances[2] < -0.4, "player 2 runs to the left, not by " .. distances[2])
end)

test.RunCase("a gamepad works again after it was unplugged and plugged in", function()
    UnplugUnusedGamepads()
    waitFrame() waitFrame()
    local second = players.all[2]
    test.True(second.isUnplugged, "the game notices that the gamepad is unplugged")
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2", "players")
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Equal(second.isUnplugged, false, "whether the gamepad is unplugged")
    gamepad:SetLeftStick(Vector2(1, 0))
    test.True(MeasureRunDistances(0.3)[2] > 0.3, "player 2 runs to the right")
end)

test.RunCase("a gamepad that returns during a pause isn't reported as disconnected after the pause", function()
    test.PressButton "Escape"
    UnplugUnusedGamepads()
    waitFrame() waitFrame()
    local gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton "Escape"
    local banner = engine.Scene.Find("Hud/banner/words"):GetComponent(engine.Text)
    test.Equal(banner.text, "Controller connected", "text of the banner")
    waitReal(0.5)
end)

test.RunCase("a player can continue with another gamepad", function()
    local other = engine.VirtualGamepad()
    waitFrame() waitFrame()
    for _, button in ipairs {"Menu", "View"} do test.PressButton(button, other) end -- a third player joins and leaves
    UnplugUnusedGamepads()
    waitFrame() waitFrame()
    test.PressButton("Menu", other)
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2", "players")
    other:SetLeftStick(Vector2(-1, 0))
    test.True(MeasureRunDistances(0.3)[2] < -0.3, "player 2 runs to the left")
end)

test.RunCase("a player whose gamepad is unplugged is replaced by a bot in the next round", function()
    UnplugUnusedGamepads()
    waitFrame() waitFrame()
    for _, player in ipairs(players.all) do
        if player ~= players.all[1] then player.fighter.HeaderHandler:Die(0) end
    end
    while game.GameManager.inFight do waitFrame() end
    test.WaitForFight()
    test.Equal(GetLocalPlayerNames(), "You", "players")
    test.True(players.all[2].fighter:GetComponent(game.AI).enabled, "a bot controls the second fighter")
    local _, second = engine.VirtualGamepad(), engine.VirtualGamepad() -- the player has used the second one last
    waitFrame() waitFrame()
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2", "players after the gamepads were plugged in again")
    test.PressButton("View", second)
end)
UnplugUnusedGamepads()

test.RunCase("two players use two gamepads", function()
    local first, second = engine.VirtualGamepad(), engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("Menu", second)
    wait(0.5)
    first:SetLeftStick(Vector2(1, 0))
    second:SetLeftStick(Vector2(-1, 0))
    local distances = MeasureRunDistances(0.3)
    test.True(distances[1] > 0.4, "player 1 runs to the right, not by " .. distances[1])
    test.True(distances[2] < -0.4, "player 2 runs to the left, not by " .. distances[2])
    first:SetLeftStick(Vector2(0, 0))
    second:SetLeftStick(Vector2(0, 0))
    test.PressButton("View", second)
    test.Equal(GetLocalPlayerNames(), "You", "players after the second one has left")
end)
UnplugUnusedGamepads()

test.RunCase("a player who leaves and joins again keeps their won rounds", function()
    local gamepad = engine.VirtualGamepad()
    test.PressButton("A")
    test.WaitForFight()
    test.PressButton("Menu", gamepad)
    players.all[2].fighter:GetComponent(game.CharacterStats).wins = 3
    players.all[2].fighter.HeaderHandler:Die(0)
    test.PressButton("View", gamepad)
    test.Equal(players.all[2].fighter.player_name, "", "name above the fighter of a bot")
    test.PressButton("Menu", gamepad)
    test.True(players.all[2].fighter.info.isDead, "the player who has joined again stays dead until the next map")
    players.all[3].fighter.HeaderHandler:Die(0)
    while game.GameManager.inFight do waitFrame() end
    test.WaitForFight()
    test.Equal(players.GetWonRounds(players.all[2].fighter), 3, "won rounds")
    test.PressButton("View", gamepad)
end)
UnplugUnusedGamepads()

test.RunCase("leaving and joining doesn't restore health", function()
    local gamepad, other = engine.VirtualGamepad(), engine.VirtualGamepad()
    test.PressButton("A")
    test.WaitForFight()
    test.PressButton("Menu", gamepad)
    StopBotsAndResetPositions()
    for i = 2, 3 do players.all[i].fighter.HeaderHandler.health = 5 end
    test.PressButton("View", gamepad)
    test.PressButton("Menu", gamepad)
    test.PressButton("Menu", other) -- this player replaces a bot
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2, Player 3", "players")
    for i = 2, 3 do test.Equal(players.all[i].fighter.HeaderHandler.health, 5, "health of player " .. i) end
    wait(0.5)
    gamepad:SetLeftStick(Vector2(1, 0))
    test.True(MeasureRunDistances(0.3)[2] > 0.3, "player 2 runs to the right")
    local gamepadOfThirdPlayer = players.all[3].gamepad
    for _, usedGamepad in ipairs {gamepad, other} do test.PressButton("View", usedGamepad) end
    test.PressButton("Menu", other)
    test.Equal(players.all[3].gamepad, gamepadOfThirdPlayer, "gamepad of player 3, who has come back before player 2")
    test.PressButton("View", other)
end)
UnplugUnusedGamepads()

test.RunCase("players can join and leave during the countdown", function()
    local gamepads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
    Input.SendKey("A", true)
    while game.GameManager.inFight do waitFrame() end
    Input.SendKey("A", false)
    while game.TimeHandler.managerTime ~= 0 do waitFrame() end
    for _, gamepad in ipairs(gamepads) do test.PressButton("Menu", gamepad) end
    test.PressButton("View", gamepads[3])
    test.WaitForFight()
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2, Player 3", "players")
    test.Equal(#engine.Scene.FindAll(game.Controller), 4, "number of fighters")
    for _, gamepad in ipairs(gamepads) do test.PressButton("View", gamepad) end
end)
UnplugUnusedGamepads()

test.RunCase("four players can play together, and join during a fight", function()
    local gamepads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
    test.PressButton("A")
    for _, gamepad in ipairs(gamepads) do
        test.PressButton("Menu", gamepad)
        test.WaitForFight()
    end
    test.Equal(GetLocalPlayerNames(), "Player 1, Player 2, Player 3, Player 4", "players")
    test.Equal(#engine.Scene.FindAll(game.Controller), 4, "number of fighters")
    for _, gamepad in ipairs(gamepads) do test.PressButton("View", gamepad) end
end)
UnplugUnusedGamepads()

test.RunCase("a player whose gamepad is unplugged after the last round still wins the match", function()
    local gamepad = engine.VirtualGamepad()
    test.PressButton("A")
    test.PressButton("Menu", gamepad)
    local winner = players.all[2]
    test.WaitForFight()
    winner.fighter:GetComponent(game.CharacterStats).wins = CSharpCallLuaManager.winsNeeded - 1
    for _, player in players.EachPlayerWithFighter() do
        if player ~= winner then player.fighter.HeaderHandler:Die(0) end
    end
    gamepad = nil
    UnplugUnusedGamepads()
    while require("match/rounds").phase ~= "podium" do waitFrame() end
    waitReal(1)
    test.Equal(winner.name, "Player 2", "name of the winner on the podium")
    game.GameManager.Instance:RestartGame()
    waitReal(1)
    gamepad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("View", gamepad)
end)
UnplugUnusedGamepads()

test.RunCase("a bot replaces the fourth player only until the end of the match", function()
    local gamepads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
    local function CheckFighterCount(expected, moment)
        waitFrame()
        test.Equal(#engine.Scene.FindAll(game.Controller), expected, "number of fighters " .. moment)
    end
    test.PressButton("A")
    for _, gamepad in ipairs(gamepads) do test.PressButton("Menu", gamepad) end
    gamepads[3] = nil
    UnplugUnusedGamepads()
    test.WaitForFight()
    CheckFighterCount(4, "in a match that began while a gamepad was unplugged")
    gamepads[3] = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.PressButton("View", gamepads[1])
    CheckFighterCount(4, "after a player has left the match")
    game.GameManager.Instance:RestartGame()
    waitReal(1)
    CheckFighterCount(3, "in the home scene")
    test.PressButton("A") -- otherwise, the gamepad could belong to the first player, and pause the game
    test.PressButton("Menu", gamepads[1])
    CheckFighterCount(4, "after the player has come back")
    test.PressButton("View", gamepads[2])
    CheckFighterCount(3, "after another player has left the home scene")
    test.WaitForFight()
    CheckFighterCount(3, "in the next match")
    for _, gamepad in ipairs(gamepads) do test.PressButton("View", gamepad) end
end)
UnplugUnusedGamepads()

-- The following tests run in an empty arena.
test.CreateEmptyArena()

local gamepad

--- Returns the screen position of a point 3 units away from a fighter, in the direction (x, y).
local function GetScreenPositionBeside(fighter, directionX, directionY)
    return engine.Camera.main:WorldToScreenPoint(fighter.Torso.position + engine.Vector3(0, directionY * 3, -directionX * 3))
end

--- Returns a function that presses or releases a button on the touchscreen.
local function CreateTouchButtonPress(fingerId, buttonName)
    return function(_, isPressed)
        local position = engine.Scene.Find("TouchControls"):Find(buttonName).position
        Input.SendTouch(fingerId, isPressed and "Began" or "Ended", position)
    end
end

--- Returns a function that pushes the stick on the touchscreen in the direction (x, y), or releases it.
local function CreateTouchStickPush(directionX, directionY)
    return function(_, isPressed)
        local center = engine.Scene.Find("TouchControls"):Find("stick").position
        if isPressed then Input.SendTouch(1, "Began", center) waitFrame() waitFrame() end
        Input.SendTouch(1, isPressed and "Moved" or "Ended", center + engine.Vector3(directionX * 150, directionY * 150, 0))
    end
end

--- The input devices. `create` returns the input of a player who uses the device. `handleInput` is called in every
-- frame instead of `fighters.HandleInput`. The other functions trigger an action, by pressing or releasing a key, a
-- button or a stick.
local devices = {
    {
        name = "keyboard and mouse",
        create = CharacterActions.CreateWithKeyBoardMouseBindings,
        run = function(_, isDown) Input.SendKey("D", isDown) end,
        jump = function(_, isDown) Input.SendKey("Space", isDown) end,
        duck = function(_, isDown) Input.SendKey("S", isDown) end,
        aim = function(fighter, isDown) if isDown then Input.SendMousePosition(GetScreenPositionBeside(fighter, 0, 1)) end end,
        punch = function(_, isDown) Input.SendMouseButton(0, isDown) end,
        block = function(_, isDown) Input.SendMouseButton(1, isDown) end,
    },
    {
        name = "gamepad",
        create = CharacterActions.CreateWithControllerBindings,
        run = function(_, isDown) gamepad:SetLeftStick(Vector2(isDown and 1 or 0, 0)) end,
        jump = function(_, isDown) gamepad:Push("BottomFace", isDown and 1 or 0) end,
        duck = function(_, isDown) gamepad:SetLeftStick(Vector2(0, isDown and -1 or 0)) end,
        aim = function(_, isDown) gamepad:SetRightStick(Vector2(0, isDown and 1 or 0)) end,
        punch = function(_, isDown) gamepad:Push("RightTrigger", isDown and 1 or 0) end,
        block = function(_, isDown) gamepad:Push("LeftTrigger", isDown and 1 or 0) end,
    },
    {
        name = "touchscreen",
        create = CharacterActions.CreateWithAnyBindings,
        handleInput = function(fighter) if touch.IsInUse() then touch.HandleInput(fighter) end end,
        run = CreateTouchStickPush(1, 0),
        jump = CreateTouchButtonPress(2, "jump"),
        duck = CreateTouchStickPush(0, -1),
        aim = CreateTouchStickPush(0, 1),
        punch = CreateTouchButtonPress(2, "punch"),
        block = CreateTouchButtonPress(2, "block"),
    },
}

local function GetHeadHeight(fighter) return fighter.info.headTransform.position.y + 3.5 end

for _, device in ipairs(devices) do
    local fighter, usualMass

    --- Tests an action with this device. `measureEffect` is called in every frame while the control is pressed. It must
    -- return a value above 1 at least once.
    local function TestAction(actionName, seconds, measureEffect)
        test.RunCase(("a player can %s with the %s"):format(actionName, device.name), function()
            local actions = device.create()
            fighter = test.CreateFighter(0, 0, actions)
            startRoutine(function()
                while not engine.Object.IsNull(fighter) do
                    (device.handleInput or fighters.HandleInput)(fighter, actions)
                    waitFrame()
                end
            end)
            wait(1.2)
            usualMass = fighter.Torso:GetComponent(engine.Rigidbody).mass
            device[actionName](fighter, true)
            local maxValue = -math.huge
            for _ = 1, seconds * 50 do
                waitFrame()
                maxValue = math.max(maxValue, measureEffect())
            end
            device[actionName](fighter, false)
            waitFrame() waitFrame()
            test.True(maxValue > 1, ("the fighter does this; the measured value is above 1, not %g"):format(maxValue))
        end)
    end

    gamepad = engine.VirtualGamepad()
    if device.handleInput then -- the first touch shows the controls
        Input.SendTouch(1, "Began", Vector2(640, 600))
        waitFrame() waitFrame()
        touch.IsInUse()
        Input.SendTouch(1, "Ended", Vector2(640, 600))
        waitFrame() waitFrame()
    end

    TestAction("run", 0.6, function() return -fighter.Torso.position.z end)
    TestAction("jump", 0.5, function() return GetHeadHeight(fighter) / 3 end)
    TestAction("duck", 0.8, function() return 1.25 / GetHeadHeight(fighter) end)
    TestAction("aim", 0.2, function() return fighter.Aimer.forward.y / 0.95 end)
    local punchCount, lastCounter = 0, 0
    TestAction("punch", 2.4, function() -- a held button starts several charged punches
        if fighter.fighting.counter < lastCounter then punchCount = punchCount + 1 end
        lastCounter = fighter.fighting.counter
        return punchCount / 2
    end)
    TestAction("block", 0.3, function() return fighter.Torso:GetComponent(engine.Rigidbody).mass / usualMass / 2 end)
end

test.RunCase("the stick on the touchscreen works if it was touched before the fight, and stops when it is released", function()
    local fighter = test.CreateFighter(0, 0)
    --- Controls the fighter for the given time. Returns how far it is to the right of its starting point.
    local function ControlFighterByTouch(seconds)
        for _ = 1, seconds * 50 do
            if touch.IsInUse() then touch.HandleInput(fighter) end
            waitFrame()
        end
        return -fighter.Torso.position.z
    end
    wait(1.2)
    CreateTouchStickPush(1, 0)(fighter, true)
    wait(0.2)
    test.True(ControlFighterByTouch(0.6) > 1, "the fighter runs to the right")
    CreateTouchStickPush(1, 0)(fighter, false)
    wait(1)
    local stopPosition = -fighter.Torso.position.z
    test.Near(ControlFighterByTouch(0.6), stopPosition, 0.2, "position after releasing the stick")

    local eventSystem = engine.Scene.Find("EventSystem"):GetComponent(engine.EventSystem)
    CreateTouchStickPush(1, 0)(fighter, true)
    ControlFighterByTouch(0.1)
    eventSystem.enabled = false -- as if the debugger was open
    CreateTouchStickPush(1, 0)(fighter, false)
    eventSystem.enabled = true
    wait(1)
    stopPosition = -fighter.Torso.position.z
    test.Near(ControlFighterByTouch(0.6), stopPosition, 0.2, "position after releasing the stick while the debugger was open")
end)

test.RunCase("dragging the punch button on the touchscreen aims the punch", function()
    local fighter = test.CreateFighter(0, 0)
    local punchButton = engine.Scene.Find("TouchControls"):Find("punch").position
    local function ControlFighterByTouch(frameCount)
        for _ = 1, frameCount do
            if touch.IsInUse() then touch.HandleInput(fighter) end
            waitFrame()
        end
    end
    wait(1.2)
    CreateTouchStickPush(1, 0)(fighter, true)
    Input.SendTouch(2, "Began", punchButton)
    ControlFighterByTouch(3)
    Input.SendTouch(2, "Moved", punchButton + engine.Vector3(0, 150, 0))
    ControlFighterByTouch(30)
    test.True(fighter.Aimer.forward.y > 0.95, "the fighter aims upwards while the button is dragged up")
    test.True(-fighter.Torso.position.z > 0.5, "the fighter runs to the right at the same time")
    Input.SendTouch(2, "Ended", punchButton)
    ControlFighterByTouch(20)
    test.True(fighter.Aimer.forward.z < -0.95, "the fighter aims to the right after the button was released")
    CreateTouchStickPush(1, 0)(fighter, false)
end)

test.RunCase("a player who punches with the keyboard aims in the direction in which the fighter looks", function()
    local actions = CharacterActions.CreateWithAnyBindings()
    local fighter = test.CreateFighter(0, 0, actions)
    local function HoldKey(key, seconds)
        Input.SendKey(key, true)
        for _ = 1, seconds * 50 do
            fighters.HandleInput(fighter, actions)
            waitFrame()
        end
        Input.SendKey(key, false)
    end
    Input.SendMousePosition(Vector2(1200, 300))
    HoldKey("C", 0.1)
    HoldKey("A", 0.5)
    HoldKey("C", 0.1)
    test.Near(fighter.Aimer.forward.z, 1, 0.01, "direction of the aim, which is 1 for the left side")
    Input.SendMousePosition(Vector2(1200, 360))
    HoldKey("None", 0.1)
    test.True(fighter.Aimer.forward.z < -0.8, "the fighter aims at the mouse pointer after the mouse was moved")
end)

local function TakeSmallScreenshot() return engine.Renderer.TakeScreenshot(320, 180) end

test.RunCase("the effect of a button is visible after two game frames", function()
    local actions = CharacterActions.CreateWithAnyBindings()
    local fighter = test.CreateFighter(0, 0, actions)
    startRoutine(function()
        while not engine.Object.IsNull(fighter) do
            fighters.HandleInput(fighter, actions)
            waitFrame()
        end
    end)
    for _, press in ipairs {
        function(isDown) Input.SendKey("Space", isDown) end,
        function(isDown) gamepad:Push("BottomFace", isDown and 1 or 0) end,
    } do
        wait(1.5)
        local startHeight, screenshot = fighter.Torso.position.y, TakeSmallScreenshot()
        waitFrame() waitFrame() waitFrame()
        local changedBefore = test.CountDifferentPixels(screenshot, TakeSmallScreenshot(), 0.2)
        press(true) -- has an effect from the next frame on, because the input of this frame was already read
        waitFrame() waitFrame()
        local rise = fighter.Torso.position.y - startHeight
        test.True(rise > 0.1, "the fighter has risen by more than 0.1 units, not by " .. rise)
        waitFrame() -- a screenshot shows the last frame, not the current one
        local changedAfter = test.CountDifferentPixels(screenshot, TakeSmallScreenshot(), 0.2)
        test.True(changedAfter > 50 and changedAfter > 5 * changedBefore,
                  ("the jump changes the picture; changed pixels: %d, without a jump %d"):format(changedAfter, changedBefore))
        press(false)
    end
end)

quit(test.GetExitCode())
