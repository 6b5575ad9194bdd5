-- Tests the first minute of a player who plays for the first time.

local test = require "test"
local players = require "match/players"
local Scene = engine.Scene
local you = players.all[1]

local function Text(path) return Scene.Find("Hud"):Find(path):GetComponent(engine.Text).text end

test.Case("a message shows which fighter belongs to the player", function()
    wait(1)
    local headers = Scene.Find("Match"):Find("Menus/headers")
    local tag = headers:Find("header_1")
    local head = engine.Camera.main:WorldToScreenPoint(you.fighter.info.headTransform.position)
    test.True(tag.activeSelf and tag.position.y > head.y, "a tag over the head")
    test.True(math.abs(tag.position.x - head.x) < 10, ("not beside it: %g, %g"):format(tag.position.x, head.x))
    test.Equal(tag:Find("plate/name"):GetComponent(engine.Text).text, "You", "name")
    test.Equal(headers:Find("header_2").activeSelf, false, "tag of a computer opponent")
end)

test.Case("bots don't hurt a new player in the first seconds", function()
    test.WaitForFight()
    wait(6)
    test.Equal(you.fighter.HeaderHandler.health, 100, "health")
end)

test.Case("bots fight with full strength only while the player presses nothing", function()
    local bots = require "match/bots"
    for _, player in ipairs(players.all) do player.fighter:GetComponent(game.AI).enabled = false end
    local before = bots.handicap
    wait(10)
    test.Equal(bots.handicap, 0, "handicap while nobody plays")
    test.Press("D")
    test.Equal(bots.handicap, before, "handicap again")
end)

test.Case("a message tells the player about the defeat, and the bots finish the round quickly", function()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:Die(0) end -- one of them may be out by now
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    you.fighter.HeaderHandler:Die(0)
    waitFrame() waitFrame()
    test.True(Text("banner/words"):find("You're out!", 1, true), "words: " .. Text("banner/words"))
    test.Equal(require("match/bots").handicap, 0, "handicap")
end)

quit(test.Result())
