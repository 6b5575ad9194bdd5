-- Tests the home scene as a new player sees it, with its menus, the wardrobe and the door to the match.

local test = require "test"
local fighters, players, rounds = require "match/fighters", require "match/players", require "match/rounds"
local Scene, Input, GameManager, PauseManager = engine.Scene, engine.Input, game.GameManager, game.PauseManager

local function Home()
    collectgarbage() -- the controllers of the case before are pulled out
    if rounds.phase ~= "home" then rounds.ReturnHome() end
    while rounds.phase ~= "home" or not players.all[1].fighter do waitFrame() end
    local me = players.all[1].fighter
    fighters.PlaceOnGround(me, require("match/map_change").GetSpawnPoint(1)) -- away from the doors
    wait(0.5)
    return me
end

test.Case("nothing starts by itself in the home scene", function()
    local me, hits, health = Home(), 0, {}
    local height = me.Torso.position.y
    for _ = 1, 45 * 50 do
        waitFrame()
        test.True(GameManager.stillInMenu and not engine.Menu.current, "something began by itself")
        for i, player in ipairs(players.all) do
            local now = player.fighter and player.fighter.HeaderHandler.health or 0
            if now < (health[i] or now) then hits = hits + 1 end
            health[i] = now
        end
        test.Equal(health[1], me.HeaderHandler.maxHealth, "health of whoever stands still")
    end
    test.Near(me.Torso.position.y, height, 2, "the ground of whoever stands still, though the others may bump into him")
    test.True(hits > 3, "the others don't fight: " .. hits)
end)

test.Case("the menu button of the only player's controller pauses the game", function()
    Home()
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    for _, way in ipairs {0, 1} do -- as the very first thing, and after trying the stick
        pad:SetLeftStick(engine.Vector2(way, 0))
        wait(0.3)
        pad:SetLeftStick(engine.Vector2(0, 0))
        test.Press("Menu", pad)
        test.True(PauseManager.isPaused, "pauses")
        test.Equal(players.all[2].actions, nil, "second player")
        test.Press("Menu", pad)
        waitReal(0.5)
    end
    local friends = engine.VirtualGamepad()
    waitFrame() waitFrame()
    test.Press("Menu", friends)
    test.True(players.all[2].actions, "a friend's own controller joins")
    test.Press("View", friends)
    test.Equal(players.all[2].actions, nil, "after leaving, the second player")
end)

test.Case("the pause menu lets a controller join as a second player", function()
    Home()
    local pad = engine.VirtualGamepad()
    waitFrame() waitFrame()
    pad:SetLeftStick(engine.Vector2(1, 0)) wait(0.3)
    pad:SetLeftStick(engine.Vector2(0, 0)) waitFrame()
    test.Press("Menu", pad)
    waitReal(0.5)
    for i = 1, 9 do
        if engine.EventSystem.current.selected.name == "HandOver" then break end
        test.Press(i % 3 == 0 and "PadRight" or "PadDown", pad)
    end
    test.Press("BottomFace", pad)
    waitReal(0.5)
    test.True(players.all[2].actions and not PauseManager.isPaused, "plays as the second")
    test.Press("View", pad)
end)

test.Case("the pause menu works on a touch screen", function()
    Home()
    local function Tap(object)
        local shape, at = object:GetComponent(engine.Rectangle), object.position
        local middle = engine.Vector2(at.x + (0.5 - shape.pivot.x) * shape.size.x, at.y + (0.5 - shape.pivot.y) * shape.size.y)
        for _, phase in ipairs {"Began", "Ended"} do
            Input.SendTouch(1, phase, middle)
            waitFrame() waitFrame()
        end
        waitReal(0.6)
    end
    Tap(Scene.Find("Menus")) -- anywhere
    Tap(Scene.Find("TouchControls/pause"))
    test.True(PauseManager.isPaused, "pauses")
    Tap(Scene.Find("Menus/pause/content/buttons/Options"))
    local manager = Scene.FindAll(PauseManager)[1]
    test.True(manager.isInOptionsMenu, "options")
    manager:ClosePauseMenu()
end)

test.Case("a player can continue while another one uses the wardrobe", function()
    Home()
    local pad = engine.VirtualGamepad()
    test.Press("A")
    test.Press("Menu", pad)
    local me, friend = players.all[1].fighter, players.all[2].fighter
    require("match/wardrobe_menu").Open(friend)
    wait(1)
    local selected = engine.EventSystem.current.selected
    Input.SendKey("A", true)
    pad:SetLeftStick(engine.Vector2(0, -1))
    local here, there = me.Torso.position.z, friend.Torso.position.z
    wait(0.4)
    Input.SendKey("A", false)
    pad:SetLeftStick(engine.Vector2(0, 0))
    test.True(math.abs(me.Torso.position.z - here) > 0.5, "the keyboard runs")
    test.Near(friend.Torso.position.z, there, 1, "who dresses stands, or is bumped into")
    test.True(engine.EventSystem.current.selected ~= selected, "the controller leads through the wardrobe")
    test.Press("RightFace", pad)
    test.Press("View", pad)
end)

test.Case("the wardrobe closes when its player leaves", function()
    for _, way in ipairs {"view button", "empty battery"} do
        Home()
        local pad = engine.VirtualGamepad()
        test.Press("A")
        test.Press("Menu", pad)
        require("match/wardrobe_menu").Open(players.all[2].fighter)
        wait(0.5)
        test.True(engine.Menu.current, "it is open")
        if way == "view button" then test.Press("View", pad) end
        pad = nil
        collectgarbage() collectgarbage() waitFrame() waitFrame()
        test.Equal(engine.Menu.current, nil, "after " .. way .. ", what is open")
    end
end)

--- Nobody is in the way of who walks.
local function RestOthers()
    for i = 2, #players.all do fighters.StopAndDisarm(players.all[i].fighter) end
end

test.Case("the wardrobe opens when a player walks in, but not when they walk out", function()
    local function Walk(key, enough)
        RestOthers()
        Input.SendKey(key, true)
        for _ = 1, 1000 do
            if enough() then break end
            waitFrame()
        end
        Input.SendKey(key, false)
    end
    local function IsOpen() return engine.Menu.current ~= nil end
    local me = Home()
    local left = Scene.Find("closet").position.z
    for visit = 1, 2 do
        Walk("A", IsOpen)
        test.True(IsOpen(), "opens at visit " .. visit)
        waitReal(0.5)
        test.Press("Escape")
        waitReal(0.5)
        Walk("D", function() return IsOpen() or me.Torso.position.z < left - 5 end)
        test.True(not IsOpen(), "opens on the way out")
        wait(1)
    end
end)

test.Case("a player who is thrown into the door or the wardrobe uses it", function()
    for name, key in pairs {closet = "A", match = "D"} do
        local me, place = Home(), Scene.Find(name).position
        local before = place.z > 0 and -1.5 or 1.5
        RestOthers()
        fighters.PlaceOnGround(me, engine.Vector3(0, -0.5, place.z + before))
        Input.SendKey(key, true)
        wait(0.8)
        Input.SendKey(key, false)
        waitReal(1.5)
        if name == "match" then return test.True(rounds.phase ~= "home", "a match begins") end
        test.True(engine.Menu.current, "the wardrobe opens")
        test.Near(me.Torso.position.z, place.z, 1, "stands in it")
        require("match/wardrobe_menu").Close()
    end
end)

test.Case("the wardrobe opens again after its scene was destroyed", function()
    for _ = 1, 2 do
        require("match/wardrobe_menu").Open(Home())
        waitReal(0.5)
        test.True(engine.Menu.current, "it is open")
        players.SetOnline(false) -- takes everybody away
        waitFrame()
        rounds.ReturnHome()
        waitFrame() waitFrame()
    end
end)

test.Case("a fight doesn't start while the game is paused", function()
    Home()
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    waitReal(0.3)
    test.Press("Escape")
    waitReal(6)
    test.True(PauseManager.isPaused and not GameManager.inFight, "still paused")
    Scene.FindAll(PauseManager)[1]:Resume()
    test.WaitForFight()
end)

local function Picture() return engine.Renderer.TakePicture():EncodePng() end

test.Case("a pause stops the slow motion after a round, and the podium", function()
    CSharpCallLuaManager.winsNeeded = 1
    test.WaitForFight()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:Die(0) end
    for _, moment in ipairs {{"won", 0.3, 5}, {"podium", 0.3, 5}, {"podium", 5, 90}} do
        local phase, seconds, pause = unpack(moment)
        while rounds.phase ~= phase do waitFrame() end
        waitReal(seconds)
        test.Press("Escape")
        waitReal(1)
        local before = Picture()
        waitReal(pause)
        test.Equal(rounds.phase, phase, "what waits")
        test.True(Picture() == before, ("what is seen %g s after %s has changed"):format(seconds, phase))
        test.Press("Escape")
    end
    CSharpCallLuaManager.winsNeeded = 5
end)

local function Nothing() end

for name, open in pairs {
    ["the question where friends are"] = function() require("match/panels").Open("friends", Nothing, Nothing) end,
    ["the wardrobe"] = function(me) require("match/wardrobe_menu").Open(me) end,
    ["a friend's address"] = function() require("online/join_menu").Open() end,
} do
    test.Case("no fight begins below " .. name, function()
        open(Home())
        waitReal(0.6)
        test.True(engine.Menu.current, "it is open")
        GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
        while not GameManager.inFight do waitFrame() end
        test.Equal(engine.Menu.current, nil, "what lies over the fight")
    end)
end

quit(test.Result())
