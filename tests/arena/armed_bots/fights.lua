-- Lets bots fight on every arena while weapons fall, and counts how often each weapon was used, hit and killed. The
-- script tests/arena/armed_bots/count_hits runs many of these games, and adds up the results.

local rounds = require "match/rounds"
local test = require "test"
local weapons = require "match/weapons"

local fightCount, maxSeconds = engine.Settings.GetInt("fights", 10), 60
local totals = {rounds = 0, unfinished = 0, stuck = 0, seconds = 0, leftWeapons = 0}
local used, hits, kills = {}, {}, {} -- each table contains counts by cause, for example "weapon3", "fists" or "lava"

local function IncrementCount(counts, cause) counts[cause] = (counts[cause] or 0) + 1 end

-- --- Counting hits and kills, by replacing callbacks of the game

local lastCause = "fists"
local rules, callbacks = CSharpCallLuaManager, CSCallback
local RecordAttack, KillChar, OnBulletLeftNumChange = rules.RecordAttack, rules.KillChar, callbacks.OnBulletLeftNumChange

function rules:RecordAttack(weaponId, cause, ...)
    lastCause = weaponId >= 0 and "weapon" .. weaponId or weaponId == -1 and "fists" or cause
    IncrementCount(hits, lastCause)
    return RecordAttack(self, weaponId, cause, ...)
end

function rules:KillChar(...)
    IncrementCount(kills, lastCause)
    return KillChar(self, ...)
end

function callbacks.OnBulletLeftNumChange(fighter, weapon, bulletsLeft)
    IncrementCount(used, "weapon" .. weapon.WeaponId)
    return OnBulletLeftNumChange(fighter, weapon, bulletsLeft)
end

-- --- Fights

--- Counts a bot as stuck if it wants to pick up a weapon, but moves less than one unit in five seconds. `lastMovement`
-- stores the last position of the bot, and since when it has been there.
local function CountBotIfStuck(bot, lastMovement)
    local target, position = bot:GetComponent(game.AI).target, bot.Torso.position
    local wantsWeapon = target and target:GetComponent(game.WeaponPickUp) and not bot.info.isDead
    if not wantsWeapon or not lastMovement.position or (position - lastMovement.position).magnitude > 1 then
        lastMovement.position, lastMovement.since = position, engine.Time.time
    end
    if engine.Time.time - lastMovement.since > 5 then
        totals.stuck, lastMovement.position = totals.stuck + 1, nil
    end
end

local function RunBotFight(arenaScene)
    local manager, lastMovements = game.GameManager.Instance, {{}, {}, {}}
    manager.dontSpawnItems, manager.randomWeaponCounter = false, engine.Random.Range(0, 3)
    local seconds = test.PlayBotFight(arenaScene, maxSeconds, function(bots)
        for i, bot in ipairs(bots) do CountBotIfStuck(bot, lastMovements[i]) end
    end)
    totals.rounds, totals.seconds = totals.rounds + 1, totals.seconds + seconds
    if seconds >= maxSeconds then
        totals.unfinished = totals.unfinished + 1
        print("unfinished fight on " .. arenaScene)
    end
    totals.leftWeapons = totals.leftWeapons + #engine.Scene.FindAll(game.WeaponPickUp)
end

rounds.StopMatch()
waitFrame()
local arenas = test.GetArenaScenes()
for i = 1, fightCount do
    RunBotFight(arenas[i % #arenas + 1])
    if i % 10 == 0 then print("fought " .. i) end -- tests/arena/armed_bots/measure_memory reads this line
end

print(("rounds %d unfinished %d stuck %d left %d seconds %.0f"):format(
    totals.rounds, totals.unfinished, totals.stuck, totals.leftWeapons, totals.seconds))
local causeNames = {} -- names to print, by cause, for example causeNames.weapon3 = "weapons/sword"
for _, list in ipairs {weapons.all, weapons.bossWeapons} do
    for _, weapon in ipairs(list) do
        local weaponId = engine.Assets.Load(weapon[1]).root:GetComponentInChildren(game.WeaponPickUp, true).id
        causeNames["weapon" .. weaponId] = weapon[1]
    end
end
for _, counts in ipairs {used, hits, kills} do
    for cause in pairs(counts) do causeNames[cause] = causeNames[cause] or cause end
end
for cause, name in pairs(causeNames) do
    print(("cause %s %d %d %d"):format(name, used[cause] or 0, hits[cause] or 0, kills[cause] or 0))
end
quit(0)
