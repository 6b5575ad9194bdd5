-- How the view follows a fight.

local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3 = engine.Scene, engine.Vector3

test.Case("who switched the shaking off isn't shaken", function()
    local option = Scene.Find("Menus"):Find("options/content/view/list/Shake/OptionsButton"):GetComponent(game.OptionsButton)
    local lens = game.ScreenshakeHandler.Instance
    option:MoveIndexRight() -- from 100 to 0
    wait(1)
    lens:AddShake(Vector3(0, 3, 0))
    wait(0.06)
    local way = lens.object.localPosition.magnitude
    option:MoveIndexLeft()
    test.True(way < 0.001, "by " .. way)
end)

local ground = test.Arena().ground

test.Case("the farther people are apart, the more one sees", function()
    local one, other = test.Fighter(0, 1), test.Fighter(1, -1)
    wait(3)
    local near = engine.Camera.main.orthographicSize
    fighters.PlaceOnGround(one, Vector3(0, ground, 10))
    fighters.PlaceOnGround(other, Vector3(0, ground, -10))
    wait(3)
    test.True(engine.Camera.main.orthographicSize > near + 2, near .. ", then " .. engine.Camera.main.orthographicSize)
end)

quit(test.Result())
