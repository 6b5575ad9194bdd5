-- Tests all arenas: when "FIGHT!" appears, all fighters must stand on the ground and be visible.

local test = require "test"
local maps = require "match/maps"
local players = require "match/players"
local rounds = require "match/rounds"
local GameManager = game.GameManager

local function StartFightOnArena(sceneName)
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(maps.FindArena(sceneName), true, false, 0)
    while rounds.phase == "fight" do waitFrame() end
    test.WaitForFight()
end

test.WaitForFight()
while #players.all < 4 do players.AddBot() end
for _, sceneName in ipairs(test.GetArenaScenes()) do
    test.RunCase("all fighters stand and are visible on " .. sceneName, function()
        StartFightOnArena(sceneName)
        players.DeactivateBots() -- otherwise they would jump
        for i, player in ipairs(players.all) do
            local fighter = player.fighter
            for _ = 1, 50 do
                if fighter.Torso.up.y < 0.8 then waitFrame() end -- a fighter who stumbles gets up within a second
            end
            local screenPosition = engine.Camera.main:WorldToScreenPoint(fighter.Torso.position)
            local isOnScreen = screenPosition.x > 0 and screenPosition.x < engine.Window.width
                and screenPosition.y > 0 and screenPosition.y < engine.Window.height
            test.True(fighter.Torso.up.y > 0.8, ("player %d stands upright"):format(i))
            test.True(fighter.info.sinceGrounded < 0.5,
                      ("player %d stands on the ground, not at %s"):format(i, tostring(fighter.Torso.position)))
            test.True(isOnScreen, ("player %d is on the screen, not at %s"):format(i, tostring(screenPosition)))
        end
    end)
end

test.RunCase("each fighter has its own place if a map has a single spawn point", function()
    StartFightOnArena("arenas/island")
    local map, GetSpawnPoint = GameManager.Instance.currentMapInfo, require("match/map_change").GetSpawnPoint
    map.spawnPoints = {map.spawnPoints[1]}
    for slot = 2, 4 do
        local distance = (GetSpawnPoint(slot) - GetSpawnPoint(slot - 1)).magnitude
        test.True(distance > 1, ("player %d doesn't start inside player %d"):format(slot, slot - 1))
    end
    players.SetPlayer(4, nil)
    test.True(players.AddBot().fighter, "a new bot has a fighter")
end)

test.RunCase("objects in the graveyard begin to change their size", function()
    StartFightOnArena("arenas/graveyard")
    wait(4)
    test.True(#engine.Scene.FindAll("Scaler") > 0, "an object with the component Scaler exists")
end)

test.RunCase("shots and kicks end with the round, even if the next round is on the same arena", function()
    StartFightOnArena("arenas/island")
    local fighter = players.all[1].fighter
    fighter:GetComponent(game.AI).enabled = false
    local shot = engine.Scene.New("shot")
    fighter:Jump()
    wait(0.4)
    fighter:Attack()
    CSharpCallLuaManager:ChangeFightScene(maps.FindArena("island"), true, false, 0, 0)
    while game.TimeHandler.managerTime < 1 do waitFrame() end
    waitFrame()
    test.True(engine.Object.IsNull(shot), "the shot is destroyed")
    test.True(not fighter.fighting.isSwinging, "the kick has ended")
    test.WaitForFight()
end)

test.RunCase("a marker at the edge of the screen points to a fighter outside the screen", function()
    local fighter, marker = players.all[1].fighter, engine.Scene.Find("Hud/offscreen_markers/marker_1")
    --- Moves the fighter, and returns whether the marker is visible then.
    local function HasMarkerAfterMoveTo(position)
        require("match/fighters").SetTorsoPosition(fighter, position)
        waitFrame() waitFrame()
        return marker.activeSelf
    end
    local center = engine.Camera.main.object.position
    test.True(not HasMarkerAfterMoveTo(engine.Vector3(0, center.y, center.z)), "a visible fighter has no marker")
    test.True(HasMarkerAfterMoveTo(engine.Vector3(0, center.y, center.z + 26)), "a fighter left of the screen has a marker")
    local markerX = marker:GetComponent(engine.Rectangle).anchoredPosition.x
    test.True(markerX > 0 and markerX < 100, "the marker is at the left edge, not at " .. markerX)
    test.True(marker:Find("direction/tip").position.x < marker.position.x, "the marker points to the left")
    fighter.HeaderHandler:Die(0)
    test.True(not HasMarkerAfterMoveTo(engine.Vector3(0, center.y, center.z + 26)), "a dead fighter has no marker")
end)

test.RunCase("a fighter below a fallen roof is freed", function()
    StartFightOnArena("arenas/island")
    local fighter = players.all[1].fighter
    for _, player in ipairs(players.all) do player.fighter:GetComponent(game.AI).enabled = false end
    local groundHeight = require("match/ground").FindHeight(fighter.Torso.position.z, fighter.Torso.position.y)
    for _ = 1, 5 do -- pushes the fighter over; sometimes this takes several attempts
        if fighter.Torso.up.y < 0.5 then break end
        fighter.info.sinceFallen = -2
        for _, part in ipairs(fighter.Rigidbodies) do
            local velocity = engine.Vector3(0, 0, 8 * (part.object.position.y - groundHeight))
            part:AddForce(velocity, engine.ForceMode.VelocityChange)
        end
        wait(1.8)
    end
    local roof = engine.Scene.New("roof")
    roof.position = engine.Vector3(0, groundHeight + 0.85, fighter.Torso.position.z)
    roof:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.5, 5)
    wait(4.3)
    test.True(fighter.Torso.up.y > 0.8, "the fighter stands upright")
    engine.Scene.Destroy(roof)
end)

quit(test.GetExitCode())
