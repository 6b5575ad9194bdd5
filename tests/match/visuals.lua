-- Checks what a player sees during a match, for example the countdown, the faces and the crown, and that a conveyor
-- belt moves objects in the direction that is shown. hud.lua checks the cards and banners.

local test = require "test"
local players, rounds = require "match/players", require "match/rounds"
local Scene, Vector3 = engine.Scene, engine.Vector3

test.RunCase("a fighter that dies in the home scene is revived", function()
    while rounds.phase ~= "home" or not players.all[1].fighter do waitFrame() end
    wait(1)
    local me = players.all[1].fighter
    me.HeaderHandler:TakeDamage(1000, nil, "Other", false)
    test.True(me.info.isDead, "the fighter is dead after the hit")
    wait(2.5)
    test.True(not players.all[1].fighter.info.isDead, "the fighter is alive again")
end)

test.RunCase("the countdown shows three, two, one", function()
    local countdown = Scene.Find("Hud"):Find("countdown")
    local seen = {}
    game.GameManager.Instance:StartMatch(game.GameManager.Instance:GetNextLevel(), true, false, 0)
    while rounds.phase ~= "fight" do
        for _, name in ipairs {"one", "two", "three"} do
            if countdown:Find(name).activeSelf and not seen[name] then
                seen[name], seen[#seen + 1] = true, name
            end
        end
        waitFrame()
    end
    test.Equal(table.concat(seen, " "), "three two one", "shown numbers")
end)

test.RunCase("weapons fall during a fight", function()
    test.WaitForFight()
    local canHurt, seconds = CSharpCallLuaManager.CanHurt, 0
    CSharpCallLuaManager.CanHurt = function() return false end -- prevents the fight from ending
    while #Scene.FindAll(game.WeaponPickUp) == 0 and seconds < 25 do
        wait(1)
        seconds = seconds + 1
    end
    CSharpCallLuaManager.CanHurt = canHurt
    test.True(seconds < 25, "a weapon has fallen within 25 seconds")
end)

test.RunCase("nothing disappears or changes suddenly when the players leave a map", function()
    local manager = game.GameManager.Instance
    manager:StartMatch(require("match/maps").FindArena("glacier"), true, false, 0)
    while rounds.phase == "fight" do waitFrame() end
    test.WaitForFight()
    local fighter, maxTurn = players.all[2].fighter, 0
    for _ = 1, 500 do -- until the fighter falls over
        fighter.info.sinceFallen = -3
        if fighter.Torso.up.y < 0.6 then break end
        waitFrame()
    end
    test.True(fighter.Torso.up.y < 0.6, "the fighter lies on the ground")
    manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    while game.TimeHandler.managerTime > 0 do waitFrame() end
    local lastUp, frames = fighter.Torso.up, 0
    while game.TimeHandler.managerTime == 0 do
        waitFrame()
        maxTurn, frames = math.max(maxTurn, (fighter.Torso.up - lastUp).magnitude), frames + 1
        lastUp = fighter.Torso.up
        if frames == 5 then test.True(Scene.Find("ski_chair"), "the ski lift is still there") end
    end
    test.True(maxTurn < 0.2, "the fighter straightens up slowly, not by " .. maxTurn .. " in one frame")
end)

test.RunCase("the health option changes how much damage a fighter survives", function()
    local option = Scene.Find("Menus"):Find("options/content/view/list/HP/OptionsButton"):GetComponent(game.OptionsButton)
    test.CreateEmptyArena()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    option:MoveIndexRight() -- from 100 % to 200 %
    fighter.HeaderHandler:TakeDamage(40, nil, "Other", false)
    option:MoveIndexLeft()
    test.Near(fighter.HeaderHandler.health, 80, 0.1, "health after a damage of 40")
end)

local ground = test.CreateEmptyArena().ground

test.RunCase("repeated jumps don't make a fighter fly", function()
    local fighter, maxHeight = test.CreateFighter(0, 0), 0
    wait(1.5)
    for frame = 1, 500 do
        if frame % 25 == 0 then fighter:Jump() end
        waitFrame()
        maxHeight = math.max(maxHeight, fighter.Torso.position.y - ground)
    end
    test.True(maxHeight < 8, "the fighter stays below a height of 8 units, and doesn't reach " .. maxHeight)
end)

test.RunCase("the crown follows the head of its fighter", function()
    local king, crown = test.CreateFighter(0, 4), Scene.FindAll(game.Crown)[1]
    crown:SetNewKing(king, true)
    wait(1)
    test.Near((crown.object.position - king.info.headTransform.position).magnitude, 0, 0.7, "distance between crown and head")
    king.info.sinceFallen = -2 -- the fighter falls over
    wait(1.7)
    test.Near((crown.object.up - king.info.headTransform.up).magnitude, 0, 0.2, "difference between the directions of crown and head")
end)

test.RunCase("faces look in the same direction as the fighter", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    for _, isRight in ipairs {true, false} do
        fighter:SetLookDirection(isRight)
        waitFrame()
        local head, eyeOffset = fighter.object:Find("line_renderers/head"), 0 -- an offset above 0 is on the right side
        for i = 1, 2 do eyeOffset = eyeOffset + head.position.z - head:Find("eye_" .. i).position.z end
        test.True(eyeOffset > 0 == isRight, "the eyes are on the " .. (isRight and "right" or "left") .. " side of the head")
    end
end)

test.RunCase("a conveyor belt moves objects in the direction of its marks", function()
    local belt = Scene.CopyAt(engine.Assets.Load("props/belt").root, Vector3(0, ground + 1, 0))
    local crate = Scene.New("crate")
    crate.position = Vector3(0, ground + 1.7, 0)
    crate:AddComponent(engine.BoxCollider).size = Vector3(1, 0.6, 0.6)
    crate:AddComponent(engine.Rigidbody).mass = 20
    local marks = belt:Find("marks")
    wait(0.5)
    local crateStart, lastMarkZ, markDistance = crate.position.z, marks.position.z, 0
    for _ = 1, 50 do
        waitFrame()
        local step = marks.position.z - lastMarkZ
        lastMarkZ = marks.position.z
        if math.abs(step) < 0.3 then markDistance = markDistance + step end -- ignores the jump back to the beginning
    end
    local crateDistance = crate.position.z - crateStart
    test.True(crateDistance * markDistance > 0,
              ("crate and marks move in the same direction, not by %g and %g"):format(crateDistance, markDistance))
    Scene.Destroy(belt)
    Scene.Destroy(crate)
end)

quit(test.GetExitCode())
