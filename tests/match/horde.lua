-- Tests the horde, which appears in long fights: one more fighter every ten seconds, up to the number in the options.

local test = require "test"
local players = require "match/players"
local GameManager = game.GameManager
CSharpCallLuaManager.CanHurt = function() return false end -- prevents the fight from ending

local function GetHordeSize()
    local count = 0
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI and not fighter.info.isDead then count = count + 1 end
    end
    return count
end

local function WaitUntilMatchTime(matchSeconds)
    while GameManager.Instance.matchTime < matchSeconds do waitFrame() end
    waitFrame() waitFrame()
end

test.RunCase("the horde grows and fights the players", function()
    test.WaitForFight()
    for _, step in ipairs {{34, 0}, {36, 1}, {46, 2}, {56, 2}} do
        local seconds, expectedSize = unpack(step)
        WaitUntilMatchTime(seconds)
        test.Equal(GetHordeSize(), expectedSize, "size of the horde after " .. seconds .. " s")
    end
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then
            test.Equal(fighter.object.layer, game.Layer.Horde, "layer of a member")
            local foundFighter = game.MultiplayerManager.Instance:GetPlayerController(fighter.global_id)
            test.Equal(foundFighter, fighter, "fighter with this id")
        end
    end
end)

test.RunCase("the horde becomes as large as the options allow", function()
    local oldOption = game.OptionsHolder.bots
    game.OptionsHolder.bots = 3
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    while GameManager.inFight do waitFrame() end
    test.WaitForFight()
    WaitUntilMatchTime(56)
    game.OptionsHolder.bots = oldOption
    test.Equal(GetHordeSize(), 3, "size of the horde")
end)

test.RunCase("the horde disappears together with its arena", function()
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.Equal(GetHordeSize(), 0, "size of the horde")
end)

test.RunCase("no horde appears on an arena that forbids it", function()
    game.MapInfo.canSpawnBots = false
    WaitUntilMatchTime(47)
    test.Equal(GetHordeSize(), 0, "size of the horde")
end)

test.RunCase("bosses are known to the rules and do full damage", function()
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(require("match/maps").FindArena "top_floor", true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    wait(0.5)
    local boss, me = nil, players.GetLocalPlayer().fighter
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do boss = fighter.isAI and fighter or boss end
    test.Equal(game.MultiplayerManager.Instance:GetPlayerController(boss.global_id), boss, "fighter with the boss's id")
    require("match/bots").handicap = 1
    local function GetAttackDamage(attacker)
        return CSharpCallLuaManager:GetCharAttackDamage(attacker.global_id, me.global_id, 10)
    end
    test.Equal(GetAttackDamage(boss), 10, "damage of the boss")
    test.True(GetAttackDamage(players.all[2].fighter) < 10, "a bot does less damage than the boss")
end)

test.CreateEmptyArena()

local function CreateBoss()
    return engine.Scene.CopyAt(engine.Assets.Load("fighter/boss").root, engine.Vector3(0, 3, 0))
end

test.RunCase("after several quick hits, both bars of a boss show its health", function()
    local bars = engine.Scene.Copy(engine.Assets.Load("hud/boss_bar").root)
    local boss = CreateBoss()
    wait(1)
    for hit = 1, 10 do
        boss:GetComponent(game.HealthHandler).health = 100 - 5 * hit
        wait(0.1)
    end
    wait(1.5)
    for _, color in ipairs {"red", "white"} do
        test.Near(bars:Find("body/" .. color):GetComponent("Image").fillAmount, 0.5, 0.01, "length of the " .. color .. " bar")
    end
    engine.Scene.Destroy(boss)
    engine.Scene.Destroy(bars)
end)

test.RunCase("a boss stops speaking when it dies", function()
    local boss = CreateBoss()
    wait(3)
    boss:GetComponent(game.HealthHandler):Die(0)
    while not engine.Object.IsNull(boss) do
        test.True(not boss:Find("Effects/late").activeSelf, "no speech bubble after the boss's death")
        waitFrame()
    end
end)

test.RunCase("members of the horde approach a fighter from both sides", function()
    for _, side in ipairs {-1, 1} do
        local fighter, enemy = test.CreateFighter(0, 0), test.CreateFighter(1, 9 * side)
        enemy.isAI = true
        enemy:HandOverToAI()
        local smallestDistance = 9
        for _ = 1, 300 do
            waitFrame()
            smallestDistance = math.min(smallestDistance, (enemy.Torso.position - fighter.Torso.position).magnitude)
        end
        test.True(smallestDistance < 3, "the enemy comes closer than 3 units, not only " .. smallestDistance)
        test.RemoveFighter(enemy)
        test.RemoveFighter(fighter)
    end
end)

test.RunCase("the host of an online match creates all fighters of a wave", function()
    engine.Scene.LoadAdditionalScene "horde_gate" -- a sample; its first wave has one fighter, and its second wave has two
    engine.Scene.DestroyNow(engine.Scene.Find "ball") -- otherwise the ball rings the bell, too
    require "online/match"
    game.MultiplayerManager.Instance:SetNetWorkMatch(true)
    game.MultiplayerManager.IsServer = true
    for expectedCount = 1, 2 do
        local createdCount = 0
        function cly2svo:ObjectSpawned() createdCount = createdCount + 1 end
        engine.Scene.Find("bell"):GetComponent(game.CollisionEvent).collisionEvent:Invoke()
        wait(1)
        test.Equal(createdCount, expectedCount, "number of new fighters")
    end
end)

quit(test.GetExitCode())
