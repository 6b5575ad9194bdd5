
-- After the menu's own script, in a game with all examples of docs/ in its content: see examples_test.py.

local test = require "test"
local players, rounds, wardrobe = require "match/players", require "match/rounds", require "match/wardrobe"
local GameManager = game.GameManager

test.Case("the menu is open", function()
    wait(0.5)
    test.True(engine.Menu.current == menu, "it has the keys")
    Show(false)
end)

test.Case("the arena is played on", function()
    GameManager.Instance:StartMatch(require("match/maps").Find("brick"), true, false, 0)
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
    one:GetComponent(game.SkinManager):AddSkinPart("kHead", "skins/cone", 102, "kHead")
    test.Equal(wardrobe.Worn(one, wardrobe.rows[1]).name, "Traffic cone", "hat")
    wait(4)
end)

quit(test.Result())
