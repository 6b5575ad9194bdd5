-- Tests the first minute of a player who plays for the first time.

local test = require "test"
local players = require "match/players"
local Scene = engine.Scene
local you = players.all[1]

local function GetHudText(elementPath) return Scene.Find("Hud"):Find(elementPath):GetComponent(engine.Text).text end

test.RunCase("a name above the head shows which fighter belongs to the player", function()
    wait(1)
    local headers = Scene.Find("Match"):Find("headers")
    local nameTag = headers:Find("header_1")
    local head = engine.Camera.main:WorldToScreenPoint(you.fighter.info.headTransform.position)
    test.True(nameTag.activeSelf and nameTag.position.y > head.y, "a name is visible above the head")
    test.Near(nameTag.position.x, head.x, 10, "horizontal position of the name")
    test.Equal(nameTag:Find("plate/name"):GetComponent(engine.Text).text, "You", "name")
    test.Equal(headers:Find("header_2").activeSelf, false, "whether a name is visible above a bot")
end)

test.RunCase("a weapon from the box at home falls to the player's feet, where no bot can catch it first", function()
    local box = Scene.FindAll(game.SelectableGunUI)[1].object.position
    require("match/fighters").PlaceOnGround(you.fighter, engine.Vector3(0, require("match/ground").FindHeight(box.z, -1), box.z))
    test.PressButton("W")
    wait(1)
    local weapon = Scene.FindAll(game.WeaponPickUp)[1]
    local distance = (weapon.object.position - you.fighter.Torso.position).magnitude
    test.True(distance < 2.5, "the weapon is at most 2.5 units away from the player, not " .. distance)
end)

test.RunCase("a shotgun makes the box drop only one weapon, although several pellets hit it", function()
    local box, before = Scene.FindAll(game.SelectableGunUI)[1].object, #Scene.FindAll(game.WeaponPickUp)
    for _ = 1, 3 do CSCallback.OnProjectileTrigger(box, box.position, engine.Vector3(0, 1, 0), you.fighter) end
    test.Equal(#Scene.FindAll(game.WeaponPickUp), before + 1, "number of weapons")
end)

test.RunCase("bots don't hurt a new player in the first seconds", function()
    test.WaitForFight()
    wait(6)
    test.Equal(you.fighter.HeaderHandler.health, 100, "health of the player after six seconds")
end)

test.RunCase("bots fight with full strength only while the player presses nothing", function()
    local bots = require "match/bots"
    for _, player in ipairs(players.all) do player.fighter:GetComponent(game.AI).enabled = false end
    local usualHandicap = bots.handicap
    wait(10)
    test.Equal(bots.handicap, 0, "handicap while nobody plays")
    test.PressButton("D")
    test.Equal(bots.handicap, usualHandicap, "handicap after the player has pressed a key")
end)

test.RunCase("a message tells the player about the defeat, and the bots finish the round quickly", function()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:Die(0) end
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    you.fighter.HeaderHandler:Die(0)
    waitFrame() waitFrame()
    local bannerText = GetHudText("banner/words")
    test.True(bannerText:find("You're out!", 1, true), "the banner tells the player about the defeat, not: " .. bannerText)
    test.Equal(GetHudText("banner/small"), "Back on your feet next round", "line below the first defeat")
    test.Equal(require("match/bots").handicap, 0, "handicap while the player is dead")
end)

test.RunCase("after a defeat, the bots at home don't fight with full strength", function()
    require("match/rounds").ReturnHome()
    wait(1)
    test.True(require("match/bots").handicap > 0, "the bots have a handicap")
end)

test.RunCase("the bots at home wait until the player has seen the scene, even after a slow start", function()
    wait(2)
    require("match/home").Open()
    wait(1)
    test.Equal(players.areBotsActive, false, "whether the bots fight")
end)

quit(test.GetExitCode())
