-- The first minute of somebody who plays for the first time.

local test = require "test"
local players = require "match/players"
local Scene = engine.Scene
local you = players.all[1]

local function Text(path) return Scene.Find("Hud"):Find(path):GetComponent(engine.Text).text end

test.Case("you are told which fighter is yours", function()
    wait(1)
    local headers = Scene.Find("Match"):Find("Menus/headers")
    local tag = headers:Find("header_1")
    local head = engine.Camera.main:WorldToScreenPoint(you.fighter.info.headTransform.position)
    test.True(tag.activeSelf and tag.position.y > head.y, "a tag over the head")
    test.True(math.abs(tag.position.x - head.x) < 10, ("not beside it: %g, %g"):format(tag.position.x, head.x))
    test.Equal(tag:Find("plate/name"):GetComponent(engine.Text).text, "You", "name")
    test.Equal(headers:Find("header_2").activeSelf, false, "tag of a computer opponent")
end)

test.Case("there is time to look for the keys", function()
    test.WaitForFight()
    wait(6)
    test.Equal(you.fighter.HeaderHandler.health, 100, "health")
end)

test.Case("opponents mean it while nobody plays, and are kind again to who plays on", function()
    local bots = require "match/bots"
    for _, player in ipairs(players.all) do player.fighter:GetComponent(game.AI).enabled = false end
    local before = bots.mercy
    wait(10)
    test.Equal(bots.mercy, 0, "mercy while nobody plays")
    test.Press("D")
    test.Equal(bots.mercy, before, "mercy again")
end)

test.Case("who is out is told so, and the rest hurries", function()
    for i = 2, #players.all do players.all[i].fighter.HeaderHandler:Die(0) end -- one of them may be out by now
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    you.fighter.HeaderHandler:Die(0)
    waitFrame() waitFrame()
    test.True(Text("banner/words"):find("You're out!", 1, true), "words: " .. Text("banner/words"))
    test.Equal(require("match/bots").mercy, 0, "mercy")
end)

quit(test.Result())
