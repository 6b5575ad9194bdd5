-- Tests what players see and hear during a fight, and that they can switch weapons and arenas off.

local players = require "match/players"
local test = require "test"
local weapons = require "match/weapons"
local Scene = engine.Scene

test.WaitForFight()
wait(0.6)
local hud = Scene.Find("Hud")

test.RunCase("the health bar shows the health", function()
    players.all[2].fighter.HeaderHandler.health = 30
    waitFrame() waitFrame()
    local healthBar = hud:Find("cards/card_2/body/health"):GetComponent(engine.Image)
    test.Near(healthBar.fillAmount, 0.3, 0.05, "length of the health bar")
end)

test.RunCase("each card shows how many rounds its player has won", function()
    for i, player in ipairs(players.all) do player.fighter:GetComponent(game.CharacterStats).wins = i end
    Scene.FindAll(game.WinCounterUI)[1]:RefreshWinTexts()
    for i in ipairs(players.all) do
        local label = hud:Find("cards/card_" .. i .. "/body/wins"):GetComponent(engine.Text)
        test.Equal(label.text, tostring(i), "number on card " .. i)
    end
end)

test.RunCase("the player with the most wins stands highest on the podium", function()
    local best = CSharpCallLuaManager:GetRankPlayer()[1]
    test.Equal(best.controller, players.all[#players.all].fighter, "best fighter")
    test.Equal(best.posIdx, 0, "place of the best fighter on the podium")
end)

test.RunCase("the next song follows when a song ends", function()
    local source = game.MusicHandler.Instance:GetComponent(engine.AudioSource)
    source:Stop()
    wait(0.2)
    test.True(source.isPlaying, "music is playing")
end)

test.RunCase("the music of an arena replaces the other music, even during a pause", function()
    local music, pauseManager = game.MusicHandler.Instance, Scene.FindAll(game.PauseManager)[1]
    music:PlaySpecialSong(engine.Assets.Load "sounds/music_night", 0, 0)
    pauseManager:PauseGame()
    waitReal(2.1)
    pauseManager:ClosePauseMenu()
    test.Equal(music:GetComponent(engine.AudioSource).pitch, 0, "speed of the other music")
end)

test.RunCase("the music of an arena replaces that of the last arena, and the same music starts again", function()
    local music, song = game.MusicHandler.Instance, engine.Assets.Load "sounds/win"
    local source = music.specialAu
    music:PlaySpecialSong(song, 0, 0)
    test.Equal(source.clip, song, "song after the change")
    source.loop = false
    waitReal(1.2)
    music:PlaySpecialSong(song, 0, 0)
    waitReal(1.2)
    test.Equal(source.isPlaying, true, "whether the song of two seconds is still playing after its second start")
    source.loop = true
end)

test.RunCase("a weapon that is switched off in the options doesn't fall", function()
    local handler = Scene.FindAll(game.WeaponSelectionHandler)[1]
    local pistol = weapons.FindNumber("pistol")
    local function IsPistolAmongFallingWeapons()
        for _, id in ipairs(handler.m_WeaponRaritiesArray) do if id == pistol then return true end end
        return false
    end
    local name
    for _, weapon in ipairs(handler.m_Weapons) do if weapon.WeaponIndex == pistol then name = weapon.WeaponName end end
    test.True(IsPistolAmongFallingWeapons(), "the pistol can fall by default")
    handler:ToggleWeaponActive(name, false)
    local canFall = IsPistolAmongFallingWeapons()
    handler:ToggleWeaponActive(name, true)
    test.True(not canFall, "the pistol can't fall when it is switched off")
end)

test.RunCase("an arena that is switched off in the options isn't played", function()
    local disabledMap
    for _, world in ipairs(game.MapSelectionHandler.Instance.Categories) do
        for _, map in ipairs(world.CategoryMaps) do disabledMap = disabledMap or map end
    end
    disabledMap.IsLocallyActive = false
    local wasChosen = false
    for battle = 1, 40 do
        wasChosen = wasChosen or CSharpCallLuaManager:GetRandomLevel(battle, false)[1] == disabledMap.MapIndex
    end
    disabledMap.IsLocallyActive = true
    test.True(not wasChosen, "the arena isn't chosen")
end)

test.RunCase("the last fighter wins, even if this fighter dies a moment later", function()
    local manager, last = game.GameManager.Instance, players.all[#players.all].fighter
    manager.LastWinner = nil
    for i = 1, #players.all - 1 do players.all[i].fighter.HeaderHandler:Die(-1) end
    waitReal(0.2)
    last.HeaderHandler:Die(-1)
    waitReal(5)
    test.Equal(manager.LastWinner, last, "winner")
end)

quit(test.GetExitCode())
