-- Bots fight on every arena while weapons fall, and it is counted who used what and whom it killed.
-- tests/arena/armed/rounds plays many such games and adds them up.

local rounds = require "match/rounds"
local test = require "test"
local weapons = require "match/weapons"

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
    local match, seen = game.GameManager.Instance, {{}, {}, {}}
    match.dontSpawnItems, match.randomWeaponCounter = false, engine.Random.Range(0, 3)
    local seconds = test.FightOn(arena, longest, function(all)
        for i, fighter in ipairs(all) do WatchStuck(fighter, seen[i]) end
    end)
    found.rounds, found.seconds = found.rounds + 1, found.seconds + seconds
    if seconds >= longest then
        found.late = found.late + 1
        print("no end on " .. arena)
    end
    found.left = found.left + #engine.Scene.FindAll(game.WeaponPickUp)
end

rounds.Stop()
waitFrame()
local arenas = test.AllArenas()
for i = 1, fights do
    Fight(arenas[i % #arenas + 1])
    if i % 10 == 0 then print("fought " .. i) end -- for tests/arena/armed/memory
end

print(("rounds %d late %d stuck %d left %d seconds %.0f"):format(found.rounds, found.late, found.stuck, found.left, found.seconds))
local names = {}
for _, list in ipairs {weapons.all, weapons.bossWeapons} do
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
