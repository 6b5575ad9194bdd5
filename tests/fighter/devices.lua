-- Tests playing with keyboard and mouse, with controllers and with a touch screen, for one and for several players.

local test = require "test"
local fighters = require "match/fighters"
local players = require "match/players"
local touch = require "match/touch"
local Input, Vector2, CharacterActions = engine.Input, engine.Vector2, game.CharacterActions

local function Unplug() -- whatever no variable holds any more
    collectgarbage()
    collectgarbage()
end

local WaitForFight = test.WaitForFight

local function People()
    local names = {}
    for _, player in ipairs(players.all) do
        if player.actions then names[#names + 1] = player.name end
    end
    return table.concat(names, ", ")
end

--- How far everybody has run to the right in a moment.
local function Ways(seconds)
    local from = {}
    for i, player in ipairs(players.all) do from[i] = player.fighter.Torso.position.z end
    wait(seconds)
    for i, player in ipairs(players.all) do from[i] = from[i] - player.fighter.Torso.position.z end
    return from
end

test.Case("the mouse pointer is confined to the window after the first punch, but not after a click on a button", function()
    local function Press(at)
        Input.SendMousePosition(at)
        waitFrame() waitFrame()
        Input.SendMouseButton(0, true)
        waitFrame() waitFrame()
        local isHeld = Input.pointerConfined
        Input.SendMousePosition(Vector2(640, 300)) -- no click, if it was a button
        waitFrame()
        Input.SendMouseButton(0, false)
        waitFrame()
        return isHeld
    end
    waitFrame()
    local corner = engine.Scene.Find("workshop"):Find("Build").position
    test.Equal(Press(Vector2(corner.x + 80, corner.y - 20)), false, "after a button")
    test.Equal(Press(Vector2(640, 300)), true, "after a punch")
end)

test.Case("a single player can switch between controller and keyboard", function()
    WaitForFight()
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    pad:SetLeftStick(Vector2(1, 0))
    test.True(Ways(0.4)[1] > 0.5, "runs by stick")
    pad:SetLeftStick(Vector2(0, 0))
    Input.SendKey("A", true)
    wait(0.3)
    test.True(Ways(0.3)[1] < -0.3, "runs by key")
    Input.SendKey("A", false)
end)
Unplug()

test.Case("the controller rumbles if many body parts are hurt at once", function()
    WaitForFight()
    wait(0.6)
    local me, felt = players.GetLocalPlayer(), {}
    for _, limbs in ipairs {1, 12} do
        me.gamepad = {isAttached = true, Rumble = function() felt[limbs] = true end}
        for _ = 1, limbs do me.fighter.HeaderHandler:TakeDamage(5, nil, "Other", false) end
        waitFrame()
    end
    me.gamepad = nil
    test.True(felt[12] and not felt[1], "felt: " .. (felt[1] and "a scratch" or "nothing"))
end)

test.Case("the game pauses when a single player's controller is unplugged", function()
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Press("LeftFace", pad)
    pad = nil
    Unplug()
    waitFrame() waitFrame()
    test.Equal(engine.Time.timeScale, 0, "speed of the fight")
    test.Equal(engine.Menu.current.object:Find("content/title"):GetComponent(engine.Text).text, "Controller unplugged", "what it says")
    test.Press("Escape")
    waitReal(0.5)
    test.True(engine.Time.timeScale > 0, "goes on with the keyboard")
end)

--- Nobody stands in the way of what is measured, or knocks people down. All begin again where there is room to run.
local function Calm()
    for _, ai in ipairs(engine.Scene.FindAll(game.AI)) do ai.enabled = false end
    for i, player in players.EachPlayerWithFighter() do fighters.PlaceOnGround(player.fighter, require("match/map_change").GetSpawnPoint(i)) end
end

test.Case("two players use the keyboard and a controller", function()
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Press("Menu", pad)
    test.Equal(People(), "Player 1, Player 2", "who plays")
    Calm()
    wait(1.5)
    Input.SendKey("D", true)
    pad:SetLeftStick(Vector2(-1, 0))
    local ways = Ways(0.3)
    Input.SendKey("D", false)
    pad:SetLeftStick(Vector2(0, 0))
    test.True(ways[1] > 0.4 and ways[2] < -0.4, ("each their own way: %g, %g"):format(ways[1], ways[2]))
end)

test.Case("a controller works again after it was unplugged and plugged in", function()
    Unplug()
    waitFrame() waitFrame()
    local second = players.all[2]
    test.True(second.isUnplugged, "is noticed")
    test.Equal(People(), "Player 1, Player 2", "who plays")
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Equal(second.isUnplugged, false, "unplugged")
    pad:SetLeftStick(Vector2(1, 0))
    test.True(Ways(0.3)[2] > 0.3, "runs again")
end)

test.Case("a player can continue with another controller", function()
    local other = engine.VirtualGamepad()
    waitFrame() waitFrame()
    Unplug()
    waitFrame() waitFrame()
    test.Press("Menu", other)
    test.Equal(People(), "Player 1, Player 2", "who plays")
    other:SetLeftStick(Vector2(-1, 0))
    test.True(Ways(0.3)[2] < -0.3, "runs again")
end)

test.Case("a player without a controller is replaced by a bot in the next round", function()
    Unplug()
    waitFrame() waitFrame()
    for _, player in ipairs(players.all) do
        if player ~= players.all[1] then player.fighter.HeaderHandler:Die(0) end
    end
    while game.GameManager.inFight do waitFrame() end
    WaitForFight()
    test.Equal(People(), "You", "who plays")
    test.True(players.all[2].fighter:GetComponent(game.AI).enabled, "second fighter is the computer's")
end)

test.Case("two players use two controllers", function()
    local one, two = engine.VirtualGamepad(), engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Press("Menu", two)
    wait(0.5)
    one:SetLeftStick(Vector2(1, 0))
    two:SetLeftStick(Vector2(-1, 0))
    local ways = Ways(0.3)
    test.True(ways[1] > 0.4 and ways[2] < -0.4, ("each their own way: %g, %g"):format(ways[1], ways[2]))
    one:SetLeftStick(Vector2(0, 0))
    two:SetLeftStick(Vector2(0, 0))
    test.Press("View", two)
    test.Equal(People(), "You", "who plays after the second left")
end)
Unplug()

test.Case("a player who leaves and joins again keeps the rounds won", function()
    local pad = engine.VirtualGamepad()
    test.Press("A")
    WaitForFight()
    test.Press("Menu", pad)
    players.all[2].fighter:GetComponent(game.CharacterStats).wins = 3
    players.all[2].fighter.HeaderHandler:Die(0)
    test.Press("View", pad)
    test.Equal(players.all[2].fighter.player_name, "", "name over the head")
    test.Press("Menu", pad)
    test.True(players.all[2].fighter.info.isDead, "out until the next map")
    players.all[3].fighter.HeaderHandler:Die(0)
    while game.GameManager.inFight do waitFrame() end
    WaitForFight()
    test.Equal(players.GetWonRounds(players.all[2].fighter), 3, "rounds")
    test.Press("View", pad)
end)
Unplug()

test.Case("leaving and joining doesn't restore health", function()
    local pad, other = engine.VirtualGamepad(), engine.VirtualGamepad()
    test.Press("A")
    WaitForFight()
    test.Press("Menu", pad)
    Calm()
    for i = 2, 3 do players.all[i].fighter.HeaderHandler.health = 5 end
    test.Press("View", pad)
    test.Press("Menu", pad)
    test.Press("Menu", other) -- instead of a computer opponent
    test.Equal(People(), "Player 1, Player 2, Player 3", "who plays")
    for i = 2, 3 do test.Equal(players.all[i].fighter.HeaderHandler.health, 5, "health of player " .. i) end
    wait(0.5)
    pad:SetLeftStick(Vector2(1, 0))
    test.True(Ways(0.3)[2] > 0.3, "runs again")
    for _, one in ipairs {pad, other} do test.Press("View", one) end
end)
Unplug()

test.Case("players can join and leave during the countdown", function()
    local pads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
    Input.SendKey("A", true)
    while game.GameManager.inFight do waitFrame() end
    Input.SendKey("A", false)
    while game.TimeHandler.managerTime ~= 0 do waitFrame() end
    for _, pad in ipairs(pads) do test.Press("Menu", pad) end
    test.Press("View", pads[3])
    WaitForFight()
    test.Equal(People(), "Player 1, Player 2, Player 3", "who plays")
    test.Equal(#engine.Scene.FindAll(game.Controller), 4, "fighters")
    for _, pad in ipairs(pads) do test.Press("View", pad) end
end)
Unplug()

test.Case("four players, of whom the last one joins during a fight", function()
    local pads = {engine.VirtualGamepad(), engine.VirtualGamepad(), engine.VirtualGamepad()}
    test.Press("A")
    for _, pad in ipairs(pads) do
        test.Press("Menu", pad)
        WaitForFight()
    end
    test.Equal(People(), "Player 1, Player 2, Player 3, Player 4", "who plays")
    test.Equal(#engine.Scene.FindAll(game.Controller), 4, "fighters")
end)
Unplug()

-- What follows is measured on flat ground, with nobody in the way.
test.Arena()

local pad
local function OnScreen(one, x, y)
    return engine.Camera.main:WorldToScreenPoint(one.Torso.position + engine.Vector3(0, y * 3, -x * 3))
end
local function Finger(id, name)
    return function(one, down)
        local place = engine.Scene.Find("TouchControls"):Find(name).position
        Input.SendTouch(id, down and "Began" or "Ended", place)
    end
end
local function Thumb(x, y)
    return function(one, down)
        local middle = engine.Scene.Find("TouchControls"):Find("stick").position
        if down then Input.SendTouch(1, "Began", middle) waitFrame() waitFrame() end
        Input.SendTouch(1, down and "Moved" or "Ended", middle + engine.Vector3(x * 150, y * 150, 0))
    end
end

local devices = {
    {
        name = "keyboard and mouse",
        create = CharacterActions.CreateWithKeyBoardMouseBindings,
        run = function(_, down) Input.SendKey("D", down) end,
        jump = function(_, down) Input.SendKey("Space", down) end,
        duck = function(_, down) Input.SendKey("S", down) end,
        aim = function(one, down) if down then Input.SendMousePosition(OnScreen(one, 0, 1)) end end,
        punch = function(_, down) Input.SendMouseButton(0, down) end,
        block = function(_, down) Input.SendMouseButton(1, down) end,
    },
    {
        name = "controller",
        create = CharacterActions.CreateWithControllerBindings,
        run = function(_, down) pad:SetLeftStick(Vector2(down and 1 or 0, 0)) end,
        jump = function(_, down) pad:Push("BottomFace", down and 1 or 0) end,
        duck = function(_, down) pad:SetLeftStick(Vector2(0, down and -1 or 0)) end,
        aim = function(_, down) pad:SetRightStick(Vector2(0, down and 1 or 0)) end,
        punch = function(_, down) pad:Push("RightTrigger", down and 1 or 0) end,
        block = function(_, down) pad:Push("LeftTrigger", down and 1 or 0) end,
    },
    {
        name = "fingers",
        create = CharacterActions.CreateWithAnyBindings,
        drive = function(one) if touch.IsInUse() then touch.HandleInput(one) end end,
        run = Thumb(1, 0),
        jump = Finger(2, "jump"),
        duck = Thumb(0, -1),
        aim = Thumb(0, 1),
        punch = Finger(2, "punch"),
        block = Finger(2, "block"),
    },
}

local function Head(one) return one.info.headTransform.position.y + 3.5 end

for _, device in ipairs(devices) do
    local one, weight

    --- Something to do by that device, for a while, with what is to be seen of it.
    local function Try(what, seconds, look)
        test.Case(device.name .. ": " .. what, function()
            local actions = device.create()
            one = test.Fighter(0, 0, actions)
            startRoutine(function()
                while not engine.Object.IsNull(one) do
                    (device.drive or fighters.HandleInput)(one, actions)
                    waitFrame()
                end
            end)
            wait(1.2)
            weight = one.Torso:GetComponent(engine.Rigidbody).mass
            device[what](one, true)
            local most = -math.huge
            for _ = 1, seconds * 50 do
                waitFrame()
                most = math.max(most, look())
            end
            device[what](one, false)
            waitFrame() waitFrame()
            test.True(most > 1, ("seen: %g"):format(most))
        end)
    end

    pad = engine.VirtualGamepad()
    if device.drive then -- the first touch brings the controls
        Input.SendTouch(1, "Began", Vector2(640, 600))
        waitFrame() waitFrame()
        touch.IsInUse()
        Input.SendTouch(1, "Ended", Vector2(640, 600))
        waitFrame() waitFrame()
    end

    Try("run", 0.6, function() return -one.Torso.position.z end)
    Try("jump", 0.5, function() return Head(one) / 3 end)
    Try("duck", 0.8, function() return 1.25 / Head(one) end)
    Try("aim", 0.2, function() return one.Aimer.forward.y / 0.95 end)
    local punches, before = 0, 0
    Try("punch", 2.4, function() -- held, it winds up and goes on
        if one.fighting.counter < before then punches = punches + 1 end
        before = one.fighting.counter
        return punches / 2
    end)
    Try("block", 0.3, function() return one.Torso:GetComponent(engine.Rigidbody).mass / weight / 2 end)
end

test.Case("the touch stick works if it was touched before the fight, and stops when it is released", function()
    local one = test.Fighter(0, 0)
    local function Drive(seconds)
        for _ = 1, seconds * 50 do
            if touch.IsInUse() then touch.HandleInput(one) end
            waitFrame()
        end
        return -one.Torso.position.z
    end
    wait(1.2)
    Thumb(1, 0)(one, true)
    wait(0.2)
    test.True(Drive(0.6) > 1, "runs")
    Thumb(1, 0)(one, false)
    wait(1)
    local rest = -one.Torso.position.z
    test.Near(Drive(0.6), rest, 0.2, "stands")

    local interface = engine.Scene.Find("EventSystem"):GetComponent(engine.EventSystem)
    Thumb(1, 0)(one, true)
    Drive(0.1)
    interface.enabled = false -- as while the debugger is open
    Thumb(1, 0)(one, false)
    interface.enabled = true
    wait(1)
    rest = -one.Torso.position.z
    test.Near(Drive(0.6), rest, 0.2, "stands after the debugger")
end)

test.Case("dragging the punch button on the touch screen aims the punch", function()
    local one = test.Fighter(0, 0)
    local fist = engine.Scene.Find("TouchControls"):Find("punch").position
    local function Drive(frames)
        for _ = 1, frames do
            if touch.IsInUse() then touch.HandleInput(one) end
            waitFrame()
        end
    end
    wait(1.2)
    Thumb(1, 0)(one, true)
    Input.SendTouch(2, "Began", fist)
    Drive(3)
    Input.SendTouch(2, "Moved", fist + engine.Vector3(0, 150, 0))
    Drive(30)
    test.True(one.Aimer.forward.y > 0.95, "aims up while running")
    test.True(-one.Torso.position.z > 0.5, "runs")
    Input.SendTouch(2, "Ended", fist)
    Drive(20)
    test.True(one.Aimer.forward.z < -0.95, "aims ahead again")
    Thumb(1, 0)(one, false)
end)

test.Case("without the mouse, punches go where the fighter looks", function()
    local actions = CharacterActions.CreateWithAnyBindings()
    local one = test.Fighter(0, 0, actions)
    local function Play(key, seconds)
        Input.SendKey(key, true)
        for _ = 1, seconds * 50 do
            fighters.HandleInput(one, actions)
            waitFrame()
        end
        Input.SendKey(key, false)
    end
    Input.SendMousePosition(Vector2(1200, 300))
    Play("C", 0.1)
    Play("A", 0.5)
    Play("C", 0.1)
    test.Near(one.Aimer.forward.z, 1, 0.01, "aims to the left")
    Input.SendMousePosition(Vector2(1200, 360))
    Play("None", 0.1)
    test.True(one.Aimer.forward.z < -0.8, "follows the mouse again")
end)

--- Pixels of a small picture that look different.
local function Changed(before, after)
    local count = 0
    for x = 0, before.width - 1 do
        for y = 0, before.height - 1 do
            local a, b = before:GetPixel(x, y), after:GetPixel(x, y)
            if math.abs(a.r - b.r) + math.abs(a.g - b.g) + math.abs(a.b - b.b) > 0.2 then count = count + 1 end
        end
    end
    return count
end

local function Look() return engine.Renderer.TakePicture(320, 180) end

test.Case("a pressed button is seen after two game frames", function()
    local actions = CharacterActions.CreateWithAnyBindings()
    local one = test.Fighter(0, 0, actions)
    startRoutine(function()
        while not engine.Object.IsNull(one) do
            fighters.HandleInput(one, actions)
            waitFrame()
        end
    end)
    for _, press in ipairs {
        function(down) Input.SendKey("Space", down) end,
        function(down) pad:Push("BottomFace", down and 1 or 0) end,
    } do
        wait(1.5)
        local height, before = one.Torso.position.y, Look()
        waitFrame() waitFrame() waitFrame()
        local still = Changed(before, Look())
        press(true) -- this frame has read the devices already
        waitFrame() waitFrame()
        test.True(one.Torso.position.y > height + 0.1, "body has risen by " .. one.Torso.position.y - height)
        waitFrame() -- pictures show the frame that has ended
        local moved = Changed(before, Look())
        test.True(moved > 50 and moved > 5 * still, ("pixels changed: %d, before %d"):format(moved, still))
        press(false)
    end
end)

quit(test.Result())
