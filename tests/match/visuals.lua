-- Checks what a player sees during a match: the faces, the number of won rounds, the crown, and that movements go in
-- the direction that is shown. hud.lua checks the cards and banners.

local test = require "test"
local players, rounds = require "match/players", require "match/rounds"
local Scene, Vector3 = engine.Scene, engine.Vector3

test.Case("a fighter that dies in the home scene gets up again", function()
    while rounds.phase ~= "home" or not players.all[1].fighter do waitFrame() end
    wait(1)
    local me = players.all[1].fighter
    me.HeaderHandler:TakeDamage(1000, nil, "Other", false)
    test.True(me.info.isDead, "down")
    wait(2.5)
    test.True(not players.all[1].fighter.info.isDead, "up again")
end)

test.Case("the countdown counts down", function()
    local numbers = Scene.Find("Hud"):Find("countdown")
    local seen = {}
    game.GameManager.Instance:StartMatch(game.GameManager.Instance:GetNextLevel(), true, false, 0)
    while rounds.phase ~= "fight" do
        for _, name in ipairs {"one", "two", "three"} do
            if numbers:Find(name).activeSelf and not seen[name] then
                seen[name], seen[#seen + 1] = true, name
            end
        end
        waitFrame()
    end
    test.Equal(table.concat(seen, " "), "three two one", "numbers")
end)

test.Case("weapons fall", function()
    test.WaitForFight()
    local canHurt, seconds = CSharpCallLuaManager.CanHurt, 0
    CSharpCallLuaManager.CanHurt = function() return false end -- so that nobody wins
    while #Scene.FindAll(game.WeaponPickUp) == 0 and seconds < 25 do
        wait(1)
        seconds = seconds + 1
    end
    CSharpCallLuaManager.CanHurt = canHurt
    test.True(seconds < 25, "none in 25 s")
end)

test.Case("the health option changes how much damage a fighter survives", function()
    local option = Scene.Find("Menus"):Find("options/content/view/list/HP/OptionsButton"):GetComponent(game.OptionsButton)
    local ground = test.Arena().ground
    local one = test.Fighter(0, 0)
    wait(1)
    option:MoveIndexRight() -- from 100 to 200
    one.HeaderHandler:TakeDamage(40, nil, "Other", false)
    option:MoveIndexLeft()
    test.Near(one.HeaderHandler.health, 80, 0.1, "health after 40")
end)

local ground = test.Arena().ground

test.Case("repeated jumps don't make a fighter fly", function()
    local one, highest = test.Fighter(0, 0), 0
    wait(1.5)
    for frame = 1, 500 do
        if frame % 25 == 0 then one:Jump() end
        waitFrame()
        highest = math.max(highest, one.Torso.position.y - ground)
    end
    test.True(highest < 8, "as high as " .. highest)
end)

test.Case("the crown sits on the head", function()
    local king, crown = test.Fighter(0, 4), Scene.FindAll(game.Crown)[1]
    crown:SetNewKing(king, true)
    wait(1)
    test.Near((crown.object.position - king.info.headTransform.position).magnitude, 0, 0.7, "from the head")
end)

test.Case("faces look in the same direction as the fighter", function()
    local one = test.Fighter(0, 0)
    wait(1)
    for _, isRight in ipairs {true, false} do
        one:SetLookDirection(isRight)
        waitFrame()
        local head, aside = one.object:Find("line_renderers/head"), 0
        for i = 1, 2 do aside = aside + head.position.z - head:Find("eye_" .. i).position.z end
        test.True(aside > 0 == isRight, "eyes " .. aside)
    end
end)

test.Case("a conveyor belt moves things in the direction of its marks", function()
    local belt = Scene.CopyAt(engine.Assets.Load("props/belt").root, Vector3(0, ground + 1, 0))
    local crate = Scene.New("crate")
    crate.position = Vector3(0, ground + 1.7, 0)
    crate:AddComponent(engine.BoxCollider).size = Vector3(1, 0.6, 0.6)
    crate:AddComponent(engine.Rigidbody).mass = 20
    local mark = belt:Find("marks")
    wait(0.5)
    local from, at, way = crate.position.z, mark.position.z, 0
    for _ = 1, 50 do
        waitFrame()
        local step = mark.position.z - at
        at = mark.position.z
        if math.abs(step) < 0.3 then way = way + step end -- not where they begin again
    end
    test.True((crate.position.z - from) * way > 0, ("crate %g, marks %g"):format(crate.position.z - from, way))
    Scene.Destroy(belt)
    Scene.Destroy(crate)
end)

quit(test.Result())
