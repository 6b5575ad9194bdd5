-- Plays a game that contains all examples of the documentation, and checks that each works. Run by examples_test.py.

local test = require "test"
local players, wardrobe, weapons = require "match/players", require "match/wardrobe", require "match/weapons"
local GameManager = game.GameManager

test.RunCase("the panel \"Tricks\" opens from the pause menu, and its button makes the fighters jump", function()
    wait(3)
    local menus, pauseManager = engine.Scene.Find("Menus"), engine.Scene.FindAll(game.PauseManager)[1]
    local function ClickMenuButton(buttonPath) menus:Find(buttonPath):GetComponent(engine.Button).onClick:Invoke() end
    pauseManager:PauseGame()
    waitReal(0.5)
    ClickMenuButton("pause/content/buttons/Tricks")
    waitReal(0.5)
    test.Equal(engine.Menu.current, menus:Find("tricks"):GetComponent(engine.Menu), "menu that receives input after opening the panel")
    local jumpCount = players.all[1].fighter.info.jumpedTimes
    ClickMenuButton("tricks/content/Jump")
    test.Equal(players.all[1].fighter.info.jumpedTimes, jumpCount + 1, "number of jumps")
    menus:Find("tricks/content/Speed/track"):GetComponent(engine.Scrollbar).value = 1
    test.Equal(game.GameEntry.Base.GameSpeed, 1.5, "speed of the game after moving the slider")
    game.GameEntry.Base.GameSpeed = 1
    ClickMenuButton("tricks/content/Back")
    test.Equal(engine.Menu.current, nil, "menu that receives input after leaving the panel")
end)

test.RunCase("the map menu shows the name of the new arena", function()
    local pauseManager, names = engine.Scene.FindAll(game.PauseManager)[1], {}
    pauseManager:PauseGame()
    pauseManager:Options()
    pauseManager:OpenMapSelect()
    waitReal(0.5)
    for _, choice in ipairs(pauseManager.object:Find("Menus/maps"):GetComponentsInChildren(game.SingleWeaponCellUI)) do
        names[choice.object:Find("label"):GetComponent(engine.Text).text] = true
    end
    pauseManager:ClosePauseMenu()
    waitReal(0.5)
    test.True(names.BRICK, "the menu contains the arena BRICK")
end)

test.RunCase("a fighter can swing and throw the new blade", function()
    local fighter = players.all[1].fighter
    fighter.fighting:PickUpWeapon(weapons.FindNumber("baguette"))
    wait(0.7)
    local swingsLeft = fighter.fighting.bulletsLeft
    weapons.HandleAttackButton(fighter, {wasPressed = true, isHeld = true})
    test.Equal(fighter.fighting.bulletsLeft, swingsLeft - 1, "number of remaining swings")
    wait(1)
    local wall = engine.Scene.New("wall")
    wall.position = fighter.Torso.position - engine.Vector3(0, 0, 5)
    wall:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 9, 1)
    fighter:Throw()
    local thrown = engine.Scene.FindAll(game.WeaponPickUp)[1]
    wait(1)
    local isStuck = thrown:GetComponent(engine.Rigidbody).isKinematic
    for _, object in ipairs {wall, thrown.object} do engine.Scene.Destroy(object) end
    test.True(isStuck, "the thrown weapon gets stuck in the wall")
end)

test.RunCase("the script \"jumps\" makes a fighter jump", function()
    local fighter = players.all[1].fighter
    local lowestHeight = fighter.Torso.position.y
    for _ = 1, 300 do
        local height = fighter.Torso.position.y
        if height > lowestHeight + 0.5 then return end
        lowestHeight = math.min(height, lowestHeight)
        waitFrame()
    end
    error("the fighter hasn't jumped")
end)

test.RunCase("a banner without a duration shows a number, and disappears again", function()
    require("match/hud").ShowBanner(42)
    local banner = engine.Scene.Find("Hud"):Find("banner")
    test.Equal(banner:Find("words"):GetComponent(engine.Text).text, "42", "text of the banner")
    wait(2)
    test.True(not banner.activeSelf, "the banner has disappeared")
end)

test.RunCase("templates create a falling cheese, a blue one and a balloon that changes its size", function()
    require "props/cheese"
    local cheese = engine.Scene.Find("Cheese(Clone)")
    local blueCheese = engine.Scene.Copy(engine.Assets.Load("props/blue_cheese").root)
    local balloon = engine.Scene.Copy(engine.Assets.Load("props/balloon").root)
    local startHeight = cheese.position.y
    wait(0.3)
    test.True(cheese.position.y < startHeight - 0.2, "the cheese falls")
    test.Equal(blueCheese:GetComponent(engine.Rigidbody).mass, 50, "mass of the blue cheese")
    test.True(balloon.localScale.y ~= 1, "the balloon changes its size")
    for _, object in ipairs {cheese, blueCheese, balloon} do engine.Scene.Destroy(object) end
end)

test.RunCase("the bell rings and swings", function()
    engine.Scene.Copy(engine.Assets.Load("props/bell").root)
    local bell = engine.Scene.Find("Bell(Clone)"):Find("bell")
    waitFrame()
    test.True(bell:GetComponent("AudioSource").isPlaying, "the bell rings")
    local startPosition = bell.position
    wait(0.3)
    test.True((bell.position - startPosition).magnitude > 0.3, "the bell swings")
end)

test.RunCase("a fight starts on the new arena", function()
    require("match/panels").Show(engine.Scene.Find("Menus"):Find("tricks"), true)
    GameManager.Instance:StartMatch(require("match/maps").FindArena("brick"), true, false, 0)
    test.WaitForFight()
    test.Equal(engine.Menu.current, nil, "open menu at the beginning of the fight")
    test.Equal(GameManager.Instance.currentMapInfo.metaData[1], "BRICK", "name of the arena")
    waitFrame()
    test.Equal(players.all[1].fighter.fighting.WeaponId, weapons.FindNumber "pistol", "weapon from the script \"duel\"")
    local trapdoor, fighters = engine.Scene.Find("trapdoor"), require "match/fighters"
    fighters.SetTorsoPosition(players.all[1].fighter, trapdoor.position + engine.Vector3(0, 1.5, 0))
    for _ = 1, 200 do
        if engine.Object.IsNull(trapdoor) then break end
        waitFrame()
    end
    test.True(engine.Object.IsNull(trapdoor), "the trapdoor disappears")
    test.True(engine.Scene.Find("lift").position.y > -3, "the lift moves up")
    fighters.SetTorsoPosition(players.all[1].fighter, engine.Vector3(0, -2, 0)) -- so that the fight continues
end)

test.RunCase("a fighter can pick up the new weapon and wear the new hat", function()
    local weaponId = engine.Assets.Load("weapons/pea_shooter").root:GetComponentInChildren(game.WeaponPickUp, true).id
    local pickUp = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(weaponId)
    local function FindArmedFighter()
        for _, player in ipairs(players.all) do
            if player.fighter.fighting.HasWeapon then return player.fighter end
        end
    end
    for i = 1, 500 do
        if FindArmedFighter() then break end
        local positionAboveFighter = players.all[i % #players.all + 1].fighter.Torso.position + engine.Vector3(0, 2, 0)
        if i % 50 == 1 then GameManager.Instance:DropOneWeapon(positionAboveFighter, weaponId, pickUp) end
        waitFrame()
    end
    local fighter = FindArmedFighter()
    test.True(fighter, "a fighter holds the new weapon")
    for row, itemName in pairs {[wardrobe.rows[1]] = "Traffic cone", [wardrobe.rows[4]] = "Bubbles"} do
        for _, item in ipairs(row.items) do
            if item.name == itemName then wardrobe.Wear(fighter, row, item) end
        end
        test.Equal(wardrobe.GetWornItem(fighter, row).name, itemName, "item that the fighter wears")
    end
    wait(4) -- gives the fighter time to fire the weapon; examples_test.py fails if this causes an error
end)

test.RunCase("a defeated fighter explodes", function()
    repeat
        test.WaitForFight()
        wait(1.5) -- new fighters can't be hurt for half a second
    until #GameManager.Instance.playersAlive > 1
    local alive = GameManager.Instance.playersAlive
    alive[2].HeaderHandler:TakeDamage(1000, alive[1], game.DamageType.Other, false)
    test.True(engine.Scene.Find("blast(Clone)"), "there is an explosion")
end)

test.RunCase("the level editor contains the new object", function()
    CSCallback.OnLeaveMatch() -- the game calls this before it opens the level editor
    engine.Scene.Load("LevelEditor")
    wait(0.2)
    test.True(engine.Scene.Find("Panels"):Find("desk/palette/tools/list/CHAIRToolButton"), "there is a button for the office chair")
end)

quit(test.GetExitCode())
