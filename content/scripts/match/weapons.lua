-- The game's weapons, and what hands do with them: those of people and of computer opponents alike.

local lines = require "framework/lines"
local Time, Random = engine.Time, engine.Random
local weapons = {
    pause = 1, -- factor of how long computer opponents let go of the trigger
}

--- One line for each: its file, what kind it is, and how many shots or swings it has. `near` is how close opponents go.
-- At somebody closer than `least` they throw it: a shot would hit them, too.
-- docs/weapons.md tells how to make one.
weapons.all = {
    {"weapons/pistol", kind = "guns", uses = 12},
    {"weapons/shotgun", kind = "guns", uses = 5},
    {"weapons/sniper", kind = "guns", uses = 4},
    {"weapons/sword", kind = "blades", uses = 25, reach = 2.3},
    {"weapons/spear", kind = "blades", uses = 20, reach = 2.8},
    {"weapons/grenade", kind = "bangs", uses = 3},
    {"weapons/rocket_launcher", kind = "bangs", uses = 4, least = 3.2},
    {"weapons/laser", kind = "odd", uses = 4},
    {"weapons/ice_gun", kind = "odd", uses = 20},
    {"weapons/glue_gun", kind = "odd", uses = 8},
    {"weapons/flame_thrower", kind = "bangs", uses = 1, reach = 3.5},
    {"weapons/black_hole_gun", kind = "odd", uses = 1},
    {"weapons/bow", kind = "guns", uses = 8},
    {"weapons/blink_dagger", kind = "blades", uses = 25, reach = 1.9},
    {"weapons/firework", kind = "bangs", uses = 4},
    {"weapons/bomb", kind = "bangs", uses = 1},
    {"weapons/heat_ray", kind = "odd", uses = 1},
    {"weapons/snowball", kind = "guns", uses = 10},
}
--- These never fall. A boss goes from one to the next.
weapons.ofBosses = {
    {"weapons/boss_memos", uses = 1000},
    {"weapons/boss_phones", uses = 1000},
    {"weapons/boss_coffee", uses = 1000},
}
weapons.kinds = {"guns", "blades", "bangs", "odd"}

-- --- The catalogue, from which the program takes weapons by their numbers

local byNumber, catalogue = {}, nil

--- Files say their number themselves, so a line may be moved or left out.
local function Enter(weapon)
    local file = weapon[1]
    local drop = engine.Assets.Load(file).root:GetComponentInChildren(game.WeaponPickUp, true)
    if not drop then error(file .. " has no WeaponPickUp, which says its number", 0) end
    if byNumber[drop.id] then
        error(("%s and %s have the same number, %d"):format(file, byNumber[drop.id][1], drop.id), 0)
    end
    if drop.id < 0 or drop.id > 254 then error(file .. " needs a number from 0 to 254, not " .. drop.id, 0) end
    weapon.number, byNumber[drop.id] = drop.id, weapon
end

local files = {} -- by kind
for _, kind in ipairs(weapons.kinds) do files[kind] = {} end

lines.Keep(weapons.all, function(weapon)
    local ofKind = files[weapon.kind] or error(weapon[1] .. " needs a kind: " .. table.concat(weapons.kinds, ", "), 0)
    if not weapon.uses then error(weapon[1] .. " needs `uses`, how many shots or swings it has", 0) end
    Enter(weapon)
    ofKind[#ofKind + 1] = weapon[1]
end)
lines.Keep(weapons.ofBosses, Enter)

local function Fill()
    local numbers, usable = {}, {}
    for _, weapon in ipairs(weapons.all) do numbers[weapon[1]], usable[weapon[1]] = weapon.number, 1 end
    for _, weapon in ipairs(weapons.ofBosses) do numbers[weapon[1]] = weapon.number end
    catalogue:RecordWeaponPrefixId(numbers)
    catalogue:RecordWeaponCanUse(usable)
    for number, kind in ipairs(weapons.kinds) do
        catalogue:InitWeaponCategory(number, files[kind])
        catalogue:LoadPrefabsSynch(files[kind])
    end
end

CSCallback = CSCallback or {}

function CSCallback.GetWeaponPathById(number) return byNumber[number] and byNumber[number][1] or "" end

--- Which weapon falls next? The player's choices are in the list, common ones more often than rare ones.
function CSCallback.GetRandomWeaponId(numbers)
    local wanted = engine.Scene.FindAll(game.WeaponSelectionHandler)[1].m_WeaponRaritiesArray
    return #wanted > 0 and wanted[Random.Whole(1, #wanted + 1)] or -1
end

--- Uses of a weapon that somebody has just taken. The last one is for throwing it.
function CSCallback.OnSetWeapon(fighter, weapon)
    weapon.currentCharge = 0 -- a bow that was lost half drawn would shoot by itself
    return weapons.Of(weapon).uses + 1
end

function CSCallback.OnBulletLeftNumChange(fighter, weapon, left) end

--- The number of "pistol"; nil = there is none.
function weapons.Find(name)
    for number, weapon in pairs(byNumber) do
        if weapon[1] == "weapons/" .. name then return number end
    end
end

--- The line of a weapon in somebody's hand.
function weapons.Of(weapon) return byNumber[weapon.WeaponId] end

-- --- Hands

local patience = 0.15 -- seconds; a button pressed a little early still counts
local wanted = setmetatable({}, {__mode = "k"}) -- until when, by fighter

--- Whoever picks up a weapon that was thrown empty would find it full again, so nobody can.
function weapons.Waste(fighter)
    for _, thrown in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do
        if thrown.damager == fighter and thrown.isThrown then
            thrown.cantBePickledUpFor = 60
            thrown:GetComponent(game.RemoveAfterSeconds).time = 3
        end
    end
end

--- Online it flies, and is wasted, when the host has answered.
local function ThrowEmpty(fighter)
    fighter:Throw()
    weapons.Waste(fighter)
end

--- What the throw button does with a weapon in hand.
function weapons.Throw(fighter, button)
    if not button.wasPressed then return end
    if fighter.fighting.bulletsLeft <= 1 then ThrowEmpty(fighter) else fighter:Throw() end
end

--- A bow shoots when it is let go, as strongly as it was drawn.
local function Draw(fighter, weapon, button)
    if button.isHeld then
        weapon.currentCharge = math.min(weapon.currentCharge + Time.deltaTime, weapon.maxChargeTime)
    elseif weapon.currentCharge > 0 then
        fighter:Attack()
        weapon.currentCharge = 0
    end
end

--- What the attack button does with a weapon in hand: of an action set, or another one that answers alike.
function weapons.Use(fighter, button)
    local fighting = fighter.fighting
    if not fighting.HasWeapon then return end
    if button.wasPressed then wanted[fighter] = Time.time + patience end
    local isWanted = Time.time < (wanted[fighter] or 0)
    local weapon = fighting.weapon
    if weapon.isCharged and fighting.bulletsLeft > 1 then
        Draw(fighter, weapon, button)
    elseif weapon.isEnergyBased then
        fighter:ActivateEnergy(button.isHeld)
    elseif fighting.bulletsLeft <= 1 then
        if button.wasPressed then ThrowEmpty(fighter) end
    elseif isWanted or fighting.fullAuto and button.isHeld then
        local left = fighting.bulletsLeft
        fighter:Attack()
        if fighting.bulletsLeft < left then wanted[fighter] = nil end
    end
end

--- Nobody holds the attack button any more: a bow that is half drawn doesn't shoot, and a flame goes out.
function weapons.Stop(fighter)
    wanted[fighter] = nil
    local weapon = fighter.fighting.weapon
    if not weapon then return end
    weapon.currentCharge = 0
    fighter:ActivateEnergy(false)
end

-- --- Computer opponents

local triggers = setmetatable({}, {__mode = "k"}) -- by fighter: a button, and when it is pressed next

--- Is there no wall in between? Whoever stands close doesn't ask.
local function Sees(fighter, target)
    local from = fighter.Aimer.position
    local way = target - from
    if way.magnitude < 1.5 then return true end
    for _, hit in ipairs(engine.Physics.RaycastAll(from, way, way.magnitude)) do
        if not hit.rigidbody then return false end
    end
    return true
end

--- How close an opponent goes: with a gun no closer than it must, unless something stands in between. nil = as ever.
function weapons.Distance(fighter)
    local weapon = fighter.fighting.weapon
    local target = fighter:GetComponent(game.AI).target
    if not weapon or not target or target:GetComponent(game.WeaponPickUp) then return end
    local line = weapons.Of(weapon)
    if line.reach then return line.reach * 0.7 end
    return Sees(fighter, target.object.position) and (line.near or 6) or nil
end

local function TriggerOf(fighter)
    triggers[fighter] = triggers[fighter] or {next = 0, release = 0}
    return triggers[fighter]
end

--- For so many seconds.
function weapons.HoldFire(fighter, seconds) TriggerOf(fighter).next = Time.time + seconds end

--- Pulls the trigger now and then, once the target is near enough.
local function Fire(fighter, ai)
    local trigger = TriggerOf(fighter)
    local target = ai.target
    local weapon = weapons.Of(fighter.fighting.weapon)
    local isFighter = target and not target:GetComponent(game.WeaponPickUp)
    local distance = isFighter and (target.object.position - fighter.Torso.position).magnitude or math.huge
    local aims = distance < (weapon.reach or 25) and Sees(fighter, target.object.position)
    trigger.wasPressed = aims and Time.time > trigger.next
    if trigger.wasPressed and distance < (weapon.least or 0) then return weapons.Throw(fighter, trigger) end
    if trigger.wasPressed then
        trigger.release = Time.time + Random.Range(0.1, 1) / weapons.pause
        trigger.next = trigger.release + Random.Range(0.2, 0.5) * weapons.pause
    end
    trigger.isHeld = aims and Time.time < trigger.release
    weapons.Use(fighter, trigger)
end

--- Also who comes late in a round, and has no slot. A boss uses his own weapon as his phases want it.
local function Drive(ai)
    local fighter = ai:GetComponent(game.Controller)
    local weapon = fighter.fighting.weapon
    if weapon and fighter.isAI and not weapons.Of(weapon).kind then return end
    ai.canAttack = not weapon
    if weapon and not fighter.info.isDead then Fire(fighter, ai) end
end

local bots = {}

function bots:Update()
    local current = game.LevelEditor.ResourcesManager.Instance
    if current and current ~= catalogue then
        catalogue = current
        Fill()
    end
    for _, ai in ipairs(engine.Scene.FindAll(game.AI)) do
        if ai.enabled then Drive(ai) end
    end
end

ModuleManager.Add(bots)

return weapons
