-- Tests the horde, which appears in long fights: one more fighter every ten seconds, up to the number in the options.

local test = require "test"
local players = require "match/players"
local GameManager = game.GameManager
CSharpCallLuaManager.CanHurt = function() return false end -- so that nobody wins

local function Horde()
    local count = 0
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI and not fighter.info.isDead then count = count + 1 end
    end
    return count
end

local function WaitUntil(seconds)
    while GameManager.Instance.matchTime < seconds do waitFrame() end
    waitFrame() waitFrame()
end

test.Case("the horde grows and fights the players", function()
    test.WaitForFight()
    for _, step in ipairs {{seconds = 34, count = 0}, {seconds = 36, count = 1}, {seconds = 46, count = 2}, {seconds = 56, count = 2}} do
        WaitUntil(step.seconds)
        test.Equal(Horde(), step.count, "after " .. step.seconds .. " s")
    end
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        if fighter.isAI then
            test.Equal(fighter.object.layer, game.Layer.Horde, "layer")
            test.Equal(game.MultiplayerManager.Instance:GetPlayerController(fighter.global_id), fighter, "whom the rules know")
        end
    end
end)

test.Case('no "Bedtime" message appears before the horde has its full size', function()
    local hud, words, usual = require "match/hud", "", game.OptionsHolder.bots
    local shout = hud.ShowBanner
    function hud.ShowBanner(text, ...) words = words .. text return shout(text, ...) end
    game.OptionsHolder.bots = 3
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    while GameManager.inFight do waitFrame() end
    test.WaitForFight()
    WaitUntil(56)
    hud.ShowBanner, game.OptionsHolder.bots = shout, usual
    test.Equal(Horde(), 3, "horde")
    test.True(not words:find "Bedtime", "nobody is sent to bed")
end)

test.Case("the horde disappears together with its arena", function()
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(GameManager.Instance:GetNextLevel(), true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    test.Equal(Horde(), 0, "horde")
end)

test.Case("no horde appears on an arena that forbids it", function()
    game.MapInfo.canSpawnBots = false
    WaitUntil(47)
    test.Equal(Horde(), 0, "horde")
end)

test.Case("bosses are known to the rules and do full damage", function()
    GameManager.Instance.LastWinner = nil
    GameManager.Instance:StartMatch(require("match/maps").FindArena "top_floor", true, false, 0)
    while require("match/rounds").phase == "fight" do waitFrame() end
    test.WaitForFight()
    wait(0.5)
    local boss, me = nil, players.GetLocalPlayer().fighter
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do boss = fighter.isAI and fighter or boss end
    test.Equal(game.MultiplayerManager.Instance:GetPlayerController(boss.global_id), boss, "whom they know")
    require("match/bots").handicap = 1
    local function Harm(by) return CSharpCallLuaManager:GetCharAttackDamage(by.global_id, me.global_id, 10) end
    test.Equal(Harm(boss), 10, "the boss's harm")
    test.True(Harm(players.all[2].fighter) < 10, "others don't hold back")
end)

test.Arena()

test.Case("members of the horde approach a fighter from both sides", function()
    for _, side in ipairs {-1, 1} do
        local one, enemy = test.Fighter(0, 0), test.Fighter(1, 9 * side)
        enemy.isAI = true
        enemy:HandOverToAI()
        local nearest = 9
        for _ = 1, 300 do
            waitFrame()
            nearest = math.min(nearest, (enemy.Torso.position - one.Torso.position).magnitude)
        end
        test.True(nearest < 3, "no nearer than " .. nearest)
        test.Remove(enemy)
        test.Remove(one)
    end
end)

quit(test.Result())
