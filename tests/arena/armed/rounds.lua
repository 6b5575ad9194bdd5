-- Bots fight on every arena while weapons fall, and it is counted who used what and whom it killed.
-- tests/arena/armed/rounds plays many such games and adds them up.

local bots = require "match/bots"
local fighters = require "match/fighters"
local maps = require "match/maps"
local rounds = require "match/rounds"
local weapons = require "match/weapons"
local Scene = engine.Scene

local fights, longest = engine.Settings.GetInt("fights", 10), 60
local found = {rounds = 0, late = 0, stuck = 0, seconds = 0, left = 0}
local used, hits, kills = {}, {}, {}

local function Count(list, key) list[key] = (list[key] or 0) + 1 end

-- --- What the game tells

local last = "fists"
local rules, callbacks = CSharpCallLuaManager, CSCallback
local Record, Kill, Left = rules.RecordAttack, rules.KillChar, callbacks.OnBulletLeftNumChange

function rules:RecordAttack(weapon, cause, ...)
    last = weapon >= 0 and "weapon" .. weapon or weapon == -1 and "fists" or cause
    Count(hits, last)
    return Record(self, weapon, cause, ...)
end

function rules:KillChar(...)
    Count(kills, last)
    return Kill(self, ...)
end

function callbacks.OnBulletLeftNumChange(fighter, weapon, left)
    Count(used, "weapon" .. weapon.WeaponId)
    return Left(fighter, weapon, left)
end

-- --- Fights

local function Living(all)
    local count = 0
    for _, fighter in ipairs(all) do
        if not fighter.info.isDead then count = count + 1 end
    end
    return count
end

--- Somebody who wants a weapon and gets nowhere for five seconds.
local function WatchStuck(fighter, seen)
    local target, at = fighter:GetComponent(game.AI).target, fighter.Torso.position
    local waits = target and target:GetComponent(game.WeaponPickUp) and not fighter.info.isDead
    if not waits or not seen.at or (at - seen.at).magnitude > 1 then seen.at, seen.since = at, engine.Time.time end
    if engine.Time.time - seen.since > 5 then
        found.stuck, seen.at = found.stuck + 1, nil
    end
end

local function Fight(arena)
    Scene.LoadAdditive(arena)
    Scene.activeScene = arena
    local spawns, all, seen = Scene.Find("spawns"), {}, {}
    for i = 1, 3 do all[i], seen[i] = fighters.Create(i - 1, spawns:GetChild(i - 1).position), {} end
    wait(1)
    for _, fighter in ipairs(all) do bots.Wake(fighter) end
    local match = game.GameManager.Instance
    match.dontSpawnItems, match.randomWeaponCounter = false, engine.Random.Range(0, 3)
    game.GameManager.inFight = true
    local seconds = 0
    while Living(all) > 1 and seconds < longest do
        waitFrame()
        seconds = seconds + engine.Time.deltaTime
        for i, fighter in ipairs(all) do WatchStuck(fighter, seen[i]) end
    end
    game.GameManager.inFight = false
    found.rounds, found.seconds = found.rounds + 1, found.seconds + seconds
    if seconds >= longest then
        found.late = found.late + 1
        print("no end on " .. arena)
    end
    for _, fighter in ipairs(all) do
        game.MultiplayerManager.Instance:RemovePlayer(fighter)
        Scene.Destroy(fighter.object)
    end
    Scene.activeScene = "match"
    Scene.Unload(arena)
    waitFrame()
    found.left = found.left + #Scene.FindAll(game.WeaponPickUp)
end

rounds.Stop()
waitFrame()
local arenas = {}
for _, scenes in pairs(maps.worlds) do table.move(scenes, 1, #scenes, #arenas + 1, arenas) end
table.sort(arenas) -- or each run would be another one
for i = 1, fights do
    Fight(arenas[i % #arenas + 1])
    if i % 10 == 0 then print("fought " .. i) end -- for tests/arena/armed/memory
end

print(("rounds %d late %d stuck %d left %d seconds %.0f"):format(found.rounds, found.late, found.stuck, found.left, found.seconds))
local names = {}
for _, list in ipairs {weapons.all, weapons.ofBosses} do
    for _, weapon in ipairs(list) do
        local number = engine.Assets.Load(weapon[1]).root:GetComponentInChildren(game.WeaponPickUp, true).id
        names["weapon" .. number] = weapon[1]
    end
end
for _, list in ipairs {used, hits, kills} do
    for key in pairs(list) do names[key] = names[key] or key end
end
for key, name in pairs(names) do
    print(("cause %s %d %d %d"):format(name, used[key] or 0, hits[key] or 0, kills[key] or 0))
end
quit(0)
