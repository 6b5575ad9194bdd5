-- Tests what players see and hear during a fight, and that they can switch weapons and arenas off.

local players = require "match/players"
local test = require "test"
local weapons = require "match/weapons"
local Scene = engine.Scene

test.WaitForFight()
wait(0.6)
local hud = Scene.Find("Hud")

test.Case("the bar of health shrinks with the health", function()
    players.all[2].fighter.HeaderHandler.health = 30
    waitFrame() waitFrame()
    test.Near(hud:Find("cards/card_2/body/health"):GetComponent(engine.Image).fillAmount, 0.3, 0.05, "bar")
end)

test.Case("each card shows the wins of its own player", function()
    for i, player in ipairs(players.all) do player.fighter:GetComponent(game.CharacterStats).wins = i end
    Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
    for i in ipairs(players.all) do
        test.Equal(hud:Find("cards/card_" .. i .. "/body/wins"):GetComponent(engine.Text).text, tostring(i), "wins of " .. i)
    end
end)

test.Case("the player with the most wins stands highest on the podium", function()
    local best = CSharpCallLuaManager:GetRankPlayer()[1]
    test.Equal(best.controller, players.all[#players.all].fighter, "first")
    test.Equal(best.posIdx, 0, "place")
end)

test.Case("the next song follows when a song ends", function()
    local source = game.MusicHandler.Instance:GetComponent(engine.AudioSource)
    source:Stop()
    wait(0.2)
    test.True(source.isPlaying, "silence")
end)

test.Case("a weapon that is switched off in the options doesn't fall", function()
    local choice = Scene.FindAll(game.WeaponSelectionHandler)[1]
    local pistol = weapons.FindNumber("pistol")
    local function Falls()
        for _, id in ipairs(choice.m_WeaponRaritiesArray) do if id == pistol then return true end end
        return false
    end
    local name
    for _, weapon in ipairs(choice.m_Weapons) do if weapon.WeaponIndex == pistol then name = weapon.WeaponName end end
    test.True(Falls(), "it falls at first")
    choice:ToggleWeaponActive(name, false)
    local fell = Falls()
    choice:ToggleWeaponActive(name, true)
    test.True(not fell, "it still falls")
end)

test.Case("an arena that is switched off in the options isn't played", function()
    local choice, off = game.MapSelectionHandler.Instance, nil
    for _, world in ipairs(choice.Categories) do
        for _, map in ipairs(world.CategoryMaps) do off = off or map end
    end
    off.IsLocallyActive = false
    local met = false
    for battle = 1, 40 do met = met or CSharpCallLuaManager:GetRandomLevel(battle, false)[1] == off.MapIndex end
    off.IsLocallyActive = true
    test.True(not met, "it is")
end)

quit(test.Result())
