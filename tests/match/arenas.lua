-- Tests all arenas: when "FIGHT!" appears, all fighters must stand on the ground and be visible.

local test = require "test"
local maps = require "match/maps"
local players = require "match/players"
local rounds = require "match/rounds"
local GameManager = game.GameManager

local function Next(scene)
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(maps.FindArena(scene), true, false, 0)
    while rounds.phase == "fight" do waitFrame() end
    test.WaitForFight()
end

test.WaitForFight()
while #players.all < 4 do players.AddBot() end
for _, scene in ipairs(test.AllArenas()) do
    test.Case(scene, function()
        Next(scene)
        players.DeactivateBots() -- who would jump
        for i, player in ipairs(players.all) do
            local fighter = player.fighter
            for _ = 1, 50 do
                if fighter.Torso.up.y < 0.8 then waitFrame() end -- somebody may stumble, and is up again at once
            end
            local at = engine.Camera.main:WorldToScreenPoint(fighter.Torso.position)
            test.True(fighter.Torso.up.y > 0.8, ("player %d stands: %g"):format(i, fighter.Torso.up.y))
            test.True(fighter.info.sinceGrounded < 0.5, ("player %d hangs in the air at %s"):format(i, tostring(fighter.Torso.position)))
            test.True(at.x > 0 and at.x < engine.Window.width and at.y > 0 and at.y < engine.Window.height,
                      ("player %d is off the picture at %s"):format(i, tostring(at)))
        end
    end)
end

test.Case("the graveyard grows and turns", function()
    Next("arenas/graveyard")
    wait(4)
    test.True(#engine.Scene.FindAll("Scaler") > 0, "nothing grows")
end)

test.Case("shots and kicks end with the round, even if the next one is on the same arena", function()
    Next("arenas/island")
    local one = players.all[1].fighter
    one:GetComponent(game.AI).enabled = false
    local shot = engine.Scene.New("shot")
    one:Jump()
    wait(0.4)
    one:Attack()
    CSharpCallLuaManager:ChangeFightScene(maps.FindArena("island"), true, false, 0, 0)
    while game.TimeHandler.managerTime < 1 do waitFrame() end
    waitFrame()
    test.True(engine.Object.IsNull(shot), "the shot goes on")
    test.True(not one.fighting.isSwinging, "the kick goes on")
    test.WaitForFight()
end)

test.Case("a picture at the edge of the screen marks a fighter who is out of view", function()
    local fighter, mark = players.all[1].fighter, engine.Scene.Find("Hud/strays/stray_1")
    local function Goes(place)
        require("match/fighters").SetTorsoPosition(fighter, place)
        waitFrame() waitFrame()
        return mark.activeSelf
    end
    local middle = engine.Camera.main.object.position
    test.True(not Goes(engine.Vector3(0, middle.y, middle.z)), "none for who is seen")
    test.True(Goes(engine.Vector3(0, middle.y, middle.z + 26)), "one at the left")
    local place = mark:GetComponent(engine.Rectangle).anchoredPosition
    test.True(place.x > 0 and place.x < 100, "where it stands: " .. place.x)
    test.True(mark:Find("way/tip").position.x < mark.position.x, "it points out of the picture")
    fighter.HeaderHandler:Die(0)
    test.True(not Goes(engine.Vector3(0, middle.y, middle.z + 26)), "none for the dead")
end)

test.Case("a fighter below a fallen roof gets free", function()
    Next("arenas/island")
    local one = players.all[1].fighter
    for _, player in ipairs(players.all) do player.fighter:GetComponent(game.AI).enabled = false end
    local ground = require("match/ground").FindHeight(one.Torso.position.z, one.Torso.position.y)
    for _ = 1, 5 do -- until he lies: he may also sit down where he stands
        if one.Torso.up.y < 0.5 then break end
        one.info.sinceFallen = -2
        for _, part in ipairs(one.Rigidbodies) do
            local push = engine.Vector3(0, 0, 8 * (part.object.position.y - ground))
            part:AddForce(push, engine.ForceMode.VelocityChange)
        end
        wait(1.8)
    end
    local roof = engine.Scene.New("roof")
    roof.position = engine.Vector3(0, ground + 0.85, one.Torso.position.z)
    roof:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.5, 5)
    wait(4.3)
    test.True(one.Torso.up.y > 0.8, "stands: " .. one.Torso.up.y)
    engine.Scene.Destroy(roof)
end)

quit(test.Result())
