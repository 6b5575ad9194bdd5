-- Tests the screen shake and the zoom of the camera.

local fighters = require "match/fighters"
local test = require "test"
local Scene, Vector3 = engine.Scene, engine.Vector3

test.RunCase("the screen doesn't shake if the player has turned this off", function()
    local shakeOption = Scene.Find("Menus"):Find("options/content/view/list/Shake/OptionsButton"):GetComponent(game.OptionsButton)
    local shakeHandler = game.ScreenshakeHandler.Instance
    shakeOption:MoveIndexRight() -- from 100 to 0
    wait(1)
    shakeHandler:AddShake(Vector3(0, 3, 0))
    wait(0.06)
    local offset = shakeHandler.object.localPosition.magnitude
    shakeOption:MoveIndexLeft()
    test.True(offset < 0.001, "the camera doesn't move, got an offset of " .. offset)
end)

test.RunCase("a shake with an invalid direction doesn't move the camera", function()
    local shakeHandler = game.ScreenshakeHandler.Instance
    test.True(not pcall(shakeHandler.AddShake, shakeHandler, Vector3(0, 0 / 0, 0)), "AddShake raises an error")
    wait(0.1)
    test.True(shakeHandler.object.localPosition.magnitude < 0.001, "the camera stays in its place")
end)

test.RunCase("the camera follows the players if the map changes again shortly after their arrival", function()
    local manager, rounds = game.GameManager.Instance, require "match/rounds"
    test.WaitForFight()
    for _ = 1, 2 do
        manager:StartMatch(manager:GetNextLevel(), true, false, 0)
        while rounds.phase ~= "travel" or game.TimeHandler.managerTime < 1 do waitFrame() end
    end
    test.WaitForFight()
    local fighter = require("match/players").all[1].fighter
    local x = engine.Camera.main:WorldToScreenPoint(fighter.Torso.position).x
    test.True(x > 0 and x < engine.Window.width, "the fighter is on the screen, got the horizontal position " .. x)
end)

local ground = test.CreateEmptyArena().ground

test.RunCase("the camera zooms out when the fighters move apart", function()
    local first, second = test.CreateFighter(0, 1), test.CreateFighter(1, -1)
    wait(3)
    local initialSize = engine.Camera.main.orthographicSize
    fighters.PlaceOnGround(first, Vector3(0, ground, 10))
    fighters.PlaceOnGround(second, Vector3(0, ground, -10))
    wait(3)
    test.True(engine.Camera.main.orthographicSize > initialSize + 2,
        ("the visible area grows by more than 2 units, got %g and then %g"):format(initialSize, engine.Camera.main.orthographicSize))
end)

test.RunCase("a fighter who stands far above the others is completely visible", function()
    local platform = Scene.New("platform")
    platform.position = Vector3(0, 6.5, 0)
    platform:AddComponent(engine.BoxCollider).size = Vector3(2, 1, 6)
    local highFighter = test.CreateFighter(0, 0)
    for slot = 1, 2 do test.CreateFighter(slot, slot * 2) end
    fighters.PlaceOnGround(highFighter, Vector3(0, 7, 0))
    wait(3)
    local topOfHead = highFighter.info.headTransform.position + Vector3(0, 0.4, 0)
    local y = engine.Camera.main:WorldToViewportPoint(topOfHead).y
    Scene.Destroy(platform)
    test.True(topOfHead.y > 8, "the fighter stands on the platform")
    test.True(y < 1, "the head is below the upper edge of the screen, got the vertical position " .. y)
end)

quit(test.GetExitCode())
