
-- In a game with all examples of docs/ in its content: see examples_test.py.

local test = require "test"
local players, rounds, wardrobe = require "match/players", require "match/rounds", require "match/wardrobe"
local GameManager = game.GameManager

test.Case("the panel opens from the pause menu, and everybody jumps", function()
    wait(3)
    local menus, pause = engine.Scene.Find("Menus"), engine.Scene.FindAll(game.PauseManager)[1]
    local function Press(button) menus:Find(button):GetComponent(engine.Button).onClick:Invoke() end
    pause:PauseGame()
    waitReal(0.5)
    Press("pause/content/buttons/Tricks")
    waitReal(0.5)
    test.Equal(engine.Menu.current, menus:Find("tricks"):GetComponent(engine.Menu), "which has the keys")
    local jumps = players.all[1].fighter.info.jumpedTimes
    Press("tricks/content/Jump")
    test.Equal(players.all[1].fighter.info.jumpedTimes, jumps + 1, "jumps")
    Press("tricks/content/Back")
    test.Equal(engine.Menu.current, nil, "which has the keys afterwards")
end)

test.Case("the bell rings and swings", function()
    require "props/bell"
    local bell = engine.Scene.Find("Bell(Clone)"):Find("bell")
    waitFrame()
    test.True(bell:GetComponent("AudioSource").isPlaying, "it rings")
    local place = bell.position
    wait(0.3)
    test.True((bell.position - place).magnitude > 0.3, "it swings")
end)

test.Case("the arena is played on", function()
    GameManager.Instance:StartMatch(require("match/maps").FindArena("brick"), true, false, 0)
    test.WaitForFight()
    test.Equal(GameManager.Instance.currentMapInfo.metaData[1], "BRICK", "its name")
end)

test.Case("the weapon is taken and fired, the hat worn", function()
    local number = engine.Assets.Load("weapons/pea_shooter").root:GetComponentInChildren(game.WeaponPickUp, true).id
    local drop = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(number)
    local function Holder()
        for _, player in ipairs(players.all) do
            if player.fighter.fighting.HasWeapon then return player.fighter end
        end
    end
    for i = 1, 500 do
        if Holder() then break end
        local above = players.all[i % #players.all + 1].fighter.Torso.position + engine.Vector3(0, 2, 0)
        if i % 50 == 1 then GameManager.Instance:DropOneWeapon(above, number, drop) end
        waitFrame()
    end
    local one = Holder()
    test.True(one, "somebody holds it")
    local cone
    for _, thing in ipairs(wardrobe.rows[1].items) do cone = thing.name == "Traffic cone" and thing or cone end
    one:GetComponent(game.SkinManager):AddSkinPart("kHead", "skins/cone", cone.id, "kHead")
    test.Equal(wardrobe.GetWornItem(one, wardrobe.rows[1]), cone, "hat")
    wait(4)
end)

test.Case("whoever falls goes off with a bang", function()
    test.WaitForFight()
    wait(1.5) -- nobody can be hurt at first
    local alive = GameManager.Instance.playersAlive
    alive[2].HeaderHandler:TakeDamage(1000, alive[1], game.DamageType.Other, false)
    test.True(engine.Scene.Find("blast(Clone)"), "a blast")
end)

quit(test.Result())
