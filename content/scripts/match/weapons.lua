-- Contains the list of all weapons, and controls how players and bots use them.

local validation = require "framework/validation"
local Time, Random = engine.Time, engine.Random
local weapons = {}

--- All weapons that can fall from the sky. docs/weapons.md explains how to add one. Each line contains the file of the
-- weapon and these values:
--   kind              the category in the weapon menu
--   uses              the number of shots or swings
--   attackDistance    the distance from which bots attack; 25 by default
--   approachDistance  how close bots go to their target; 6 by default. If `attackDistance` is given, this value has no
--                     effect, and bots go to 0.7 * `attackDistance`
--   minDistance       if the target is closer than this, bots throw the weapon, because a shot would also hit them
weapons.all = {
    {"weapons/pistol", kind = "guns", uses = 12},
    {"weapons/shotgun", kind = "guns", uses = 5},
    {"weapons/sniper", kind = "guns", uses = 4},
    {"weapons/sword", kind = "blades", uses = 25, attackDistance = 2.3},
    {"weapons/spear", kind = "blades", uses = 20, attackDistance = 2.8},
    {"weapons/grenade", kind = "bangs", uses = 3},
    {"weapons/rocket_launcher", kind = "bangs", uses = 4, minDistance = 3.2},
    {"weapons/laser", kind = "odd", uses = 4},
    {"weapons/ice_gun", kind = "odd", uses = 20},
    {"weapons/glue_gun", kind = "odd", uses = 8},
    {"weapons/flame_thrower", kind = "bangs", uses = 1, attackDistance = 3.5},
    {"weapons/black_hole_gun", kind = "odd", uses = 1},
    {"weapons/bow", kind = "guns", uses = 8},
    {"weapons/blink_dagger", kind = "blades", uses = 25, attackDistance = 1.9},
    {"weapons/firework", kind = "bangs", uses = 4},
    {"weapons/bomb", kind = "bangs", uses = 1},
    {"weapons/heat_ray", kind = "odd", uses = 1},
    {"weapons/snowball", kind = "guns", uses = 10},
}
--- Weapons of the bosses, which use them one after another. These weapons never fall from the sky.
weapons.bossWeapons = {
    {"weapons/boss_memos", uses = 1000},
    {"weapons/boss_phones", uses = 1000},
    {"weapons/boss_coffee", uses = 1000},
}
weapons.kinds = {"guns", "blades", "bangs", "odd"}

-- --- Registering the weapons

local byNumber, catalogue = {}, nil -- the game identifies weapons by numbers, which it stores in its own catalogue

--- Registers a weapon under the number that its file contains. The order of the weapons in the list doesn't matter.
local function RegisterWeapon(weapon)
    local file = weapon[1]
    if not file:find "^weapons/[^/]+$" then error(file .. ".json must be in the folder weapons, and not in a subfolder", 0) end
    local template = engine.Assets.Load(file) -- raises an error if no file has this name
    -- The name can also belong to a file of another type, for example to a picture.
    if not engine.Assets.Has(file, engine.Template) then error(("there is no content/%s.json"):format(file), 0) end
    local root = template.root
    local component, drop = root:GetComponent(game.Weapon), root:GetComponentInChildren(game.WeaponPickUp, true)
    if not drop then error(file .. " needs a component WeaponPickUp, whose \"id\" is the weapon's number", 0) end
    if not component or component.WeaponId ~= drop.id then
        error(file .. " needs a component Weapon, whose \"weaponDrop\" is the object with the WeaponPickUp", 0)
    end
    if byNumber[drop.id] then
        error(("%s and %s have the same number, %d; change the \"id\" of one of them")
            :format(file, byNumber[drop.id][1], drop.id), 0)
    end
    if drop.id < 0 or drop.id > 254 then error(file .. " needs an \"id\" from 0 to 254, not " .. drop.id, 0) end
    weapon.number, byNumber[drop.id] = drop.id, weapon
end

local filesByKind

--- Reads the numbers of all weapons from their files, and removes invalid entries from the lists.
local function ReadWeaponFiles()
    byNumber, filesByKind = {}, {}
    for _, kind in ipairs(weapons.kinds) do filesByKind[kind] = {} end
    validation.RemoveInvalidEntries(weapons.all, function(weapon)
        local ofKind = filesByKind[weapon.kind]
        if not ofKind then
            error(("%s: kind must be one of %s, not \"%s\"")
                :format(weapon[1], table.concat(weapons.kinds, ", "), tostring(weapon.kind)), 0)
        end
        if not weapon.uses then error(weapon[1] .. " needs `uses`, the number of its shots or swings", 0) end
        -- Lines that players wrote for an early version contain the old names of these values.
        weapon.attackDistance = weapon.attackDistance or weapon.reach
        weapon.approachDistance = weapon.approachDistance or weapon.near
        for _, name in ipairs {"uses", "attackDistance", "approachDistance", "minDistance"} do
            local value = weapon[name]
            if value and type(value) ~= "number" then
                error(("%s: %s must be a number, not \"%s\""):format(weapon[1], name, tostring(value)), 0)
            end
        end
        RegisterWeapon(weapon)
        ofKind[#ofKind + 1] = weapon[1]
    end)
    validation.RemoveInvalidEntries(weapons.bossWeapons, RegisterWeapon)
end

ReadWeaponFiles()

--- Tells the game the numbers and kinds of all weapons, and loads them.
local function RegisterAllWeapons()
    ReadWeaponFiles() -- again, because a developer may have renamed, deleted or changed a file
    local numbers, usable = {}, {}
    for _, weapon in ipairs(weapons.all) do numbers[weapon[1]], usable[weapon[1]] = weapon.number, 1 end
    for _, weapon in ipairs(weapons.bossWeapons) do numbers[weapon[1]] = weapon.number end
    catalogue:RecordWeaponPrefixId(numbers)
    catalogue:RecordWeaponCanUse(usable)
    for number, kind in ipairs(weapons.kinds) do
        catalogue:InitWeaponCategory(number, filesByKind[kind])
        catalogue:LoadPrefabsSynch(filesByKind[kind])
    end
end

CSCallback = CSCallback or {}

function CSCallback.GetWeaponPathById(number) return byNumber[number] and byNumber[number][1] or "" end

--- Called by the game with the numbers of all weapons. Returns the number of the next weapon that falls from the sky,
-- or -1 for none. Only chooses weapons that are switched on in the weapon menu. The list `enabled` contains common
-- weapons several times, so they are chosen more often.
function CSCallback.GetRandomWeaponId(numbers)
    local enabled = engine.Scene.FindAll(game.WeaponSelectionHandler)[1].m_WeaponRaritiesArray
    return #enabled > 0 and enabled[Random.RangeInt(1, #enabled + 1)] or -1
end

--- Called by the game when a fighter takes a weapon. Returns how often the fighter can use it, including the throw at
-- the end.
function CSCallback.OnSetWeapon(fighterId, weapon)
    weapon.currentCharge = 0 -- otherwise a half-drawn bow that was dropped would shoot on its own
    return math.min(weapons.GetInfo(weapon).uses, 1e9) + 1 -- mods can use math.huge, which the game can't store
end

function CSCallback.OnBulletLeftNumChange(fighterId, weapon, left) end

--- Returns the number of the weapon with this name, for example "pistol", or nil if it doesn't exist.
function weapons.FindNumber(weaponName)
    for number, weapon in pairs(byNumber) do
        if weapon[1] == "weapons/" .. weaponName then return number end
    end
end

--- Returns the line in `weapons.all` or `weapons.bossWeapons` that describes this weapon.
function weapons.GetInfo(weapon) return byNumber[weapon.WeaponId] end

-- --- Using weapons

local buttonSeconds = 0.15 -- seconds for which a button press stays valid, because players often press slightly too early
local pressValidUntil = setmetatable({}, {__mode = "k"}) -- for each fighter: until when the last button press is valid

--- Prevents everybody from picking up an empty weapon that this fighter has thrown. Otherwise the weapon would be full
-- again.
function weapons.PreventPickUpOfThrownWeapon(thrower)
    for _, thrown in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do
        if thrown.damager == thrower and thrown.isThrown then
            thrown.cantBePickledUpFor = 60
            thrown:GetComponent(game.RemoveAfterSeconds).time = 3
        end
    end
end

--- Makes a fighter throw an empty weapon that nobody can pick up. In online matches, the weapon is thrown later, when
-- the host has answered. online/replication.lua then makes sure that nobody can pick it up.
local function ThrowEmptyWeapon(fighter)
    fighter:Throw()
    weapons.PreventPickUpOfThrownWeapon(fighter)
end

function weapons.ThrowWeaponIfPressed(fighter, throwButton)
    if not throwButton.wasPressed then return end
    if fighter.fighting.bulletsLeft <= 1 then ThrowEmptyWeapon(fighter) else fighter:Throw() end
end

--- Draws a bow while the button is held, and shoots when the button is released. The longer the bow is drawn, the
-- stronger the shot.
local function ChargeAndShootBow(fighter, weapon, button)
    if button.isHeld then
        weapon.currentCharge = math.min(weapon.currentCharge + Time.deltaTime, weapon.maxChargeTime)
    elseif weapon.currentCharge > 0 then
        fighter:Attack()
        weapon.currentCharge = 0
    end
end

local maxTurnSeconds = 0.1
local turnStart = setmetatable({}, {__mode = "k"}) -- for each fighter: when its gun began to turn round; nil if it points forward

--- Returns whether a gun points away from the aim, for example because the fighter has just turned round.
local function PointsBackwards(fighter, weapon)
    local difference = (weapon.object.forward - fighter.Aimer.forward).magnitude
    return weapon.isGun and difference > 1 -- a difference of 1 is an angle of 60 degrees
end

--- Makes a fighter use its weapon when the attack button is pressed. `button` belongs to the input of a player, or is a
-- table with the same fields.
function weapons.HandleAttackButton(fighter, button)
    local fighting = fighter.fighting
    if not fighting.HasWeapon then return end
    if button.wasPressed then pressValidUntil[fighter] = Time.time + buttonSeconds end
    local isWanted = Time.time < (pressValidUntil[fighter] or 0)
    local weapon = fighting.weapon
    -- Shots wait until the gun has turned round. A gun that touches a wall may be unable to turn, so they don't wait long.
    turnStart[fighter] = PointsBackwards(fighter, weapon) and (turnStart[fighter] or Time.time) or nil
    local isTurningRound = turnStart[fighter] and Time.time < turnStart[fighter] + maxTurnSeconds
    if weapon.isCharged and fighting.bulletsLeft > 1 then
        ChargeAndShootBow(fighter, weapon, button)
    elseif weapon.isEnergyBased then
        fighter:ActivateEnergy(button.isHeld)
    elseif fighting.bulletsLeft <= 1 then
        if button.wasPressed then ThrowEmptyWeapon(fighter) end
    elseif (isWanted or fighting.fullAuto and button.isHeld) and not isTurningRound then
        local left = fighting.bulletsLeft
        fighter:Attack()
        if fighting.bulletsLeft < left then pressValidUntil[fighter] = nil end
    end
end

--- Stops using the weapon. A half-drawn bow doesn't shoot, and a flame thrower goes out.
function weapons.CancelAttack(fighter)
    pressValidUntil[fighter] = nil
    local weapon = fighter.fighting.weapon
    if not weapon then return end
    weapon.currentCharge = 0
    fighter:ActivateEnergy(false)
end

-- --- Weapons of bots

local triggers = setmetatable({}, {__mode = "k"}) -- for each fighter: a simulated attack button, and when it is pressed next

--- Returns whether there is no wall between a fighter and its target. Always returns true at short distances.
local function CanSee(fighter, targetPosition)
    local from = fighter.Aimer.position
    local way = targetPosition - from
    if way.magnitude < 1.5 then return true end
    for _, hit in ipairs(engine.Physics.RaycastAll(from, way, way.magnitude)) do
        if not hit.rigidbody then return false end
    end
    return true
end

--- Returns the distance to which a bot approaches its target with its weapon. Returns nil if the bot has no weapon, or
-- if a wall is in the way of a weapon without `attackDistance`. Then the bot approaches as if it were unarmed.
function weapons.GetBotApproachDistance(fighter)
    local weapon = fighter.fighting.weapon
    local target = fighter:GetComponent(game.AI).target
    if not weapon or not target or target:GetComponent(game.WeaponPickUp) then return end
    local info = weapons.GetInfo(weapon)
    if info.attackDistance then return info.attackDistance * 0.7 end
    return CanSee(fighter, target.object.position) and (info.approachDistance or 6) or nil
end

local function GetSimulatedAttackButton(fighter)
    triggers[fighter] = triggers[fighter] or {next = 0, release = 0}
    return triggers[fighter]
end

--- Prevents a bot from using its weapon for the given number of seconds.
function weapons.DelayNextBotAttack(fighter, seconds) GetSimulatedAttackButton(fighter).next = Time.time + seconds end

--- Makes a bot attack from time to time while its target is within reach.
local function AttackTargetInReach(fighter, ai)
    local trigger = GetSimulatedAttackButton(fighter)
    local target = ai.target
    local weapon = weapons.GetInfo(fighter.fighting.weapon)
    local isFighter = target and not target:GetComponent(game.WeaponPickUp)
    local distance = isFighter and (target.object.position - fighter.Torso.position).magnitude or math.huge
    local canHit = ai.mayAttack and distance < (weapon.attackDistance or 25) and CanSee(fighter, target.object.position)
    trigger.wasPressed = canHit and Time.time > trigger.next
    if trigger.wasPressed and distance < (weapon.minDistance or 0) then
        return weapons.ThrowWeaponIfPressed(fighter, trigger)
    end
    if trigger.wasPressed then
        local pauseFactor = 1 + require("match/bots").handicap
        trigger.release = Time.time + Random.Range(0.1, 1) / pauseFactor
        trigger.next = trigger.release + Random.Range(0.2, 0.5) * pauseFactor
    end
    trigger.isHeld = canHit and Time.time < trigger.release
    weapons.HandleAttackButton(fighter, trigger)
end

--- Makes a bot use its weapon, and returns true. Returns false for the weapons of bosses, which the class `AI` uses.
function weapons.UseBotWeapon(fighter)
    if fighter.isAI and not weapons.GetInfo(fighter.fighting.weapon).kind then return false end
    if not fighter.info.isDead then AttackTargetInReach(fighter, fighter:GetComponent(game.AI)) end
    return true
end

local updater = {}

--- Called in every frame. Registers all weapons when the game has a new catalogue.
function updater:Update()
    local current = game.LevelEditor.ResourcesManager.Instance
    if current and current ~= catalogue then
        catalogue = current
        RegisterAllWeapons()
    end
end

ModuleManager.Add(updater)

return weapons
