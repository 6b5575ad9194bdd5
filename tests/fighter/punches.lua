-- Tests punches, blocks, grabs and damage.

local fighters = require "match/fighters"
local punches = require "match/punches"
local test = require "test"
local weapons = require "match/weapons"
local Vector3 = engine.Vector3
local ground = test.CreateEmptyArena().ground

--- Creates two fighters who stand close together and look at each other.
local function CreateOpponents()
    local attacker, target = test.CreateFighter(0, 0.7), test.CreateFighter(1, -0.7)
    attacker:SetLookDirection(true) target:SetLookDirection(false)
    wait(1.5)
    attacker:UserAimForLua(1, 0, true) target:UserAimForLua(-1, 0, true)
    return attacker, target
end

local function GetHealth(fighter) return fighter.HeaderHandler.health end

--- Holds a button for the given number of frames. If `buttonName` is nil, no button is pressed during this time.
local function HoldButton(fighter, buttonName, frameCount)
    local buttons = {PunchOrFire = {}, Block = {}, Throw = {}}
    if buttonName then buttons[buttonName].isHeld = true end
    for _ = 1, frameCount do fighters.HandleButtons(fighter, buttons) waitFrame() end
end

test.RunCase("a punch does damage once and knocks the victim back", function()
    local attacker, target = CreateOpponents()
    local startZ = target.Torso.position.z
    attacker:Attack()
    wait(0.8)
    test.Near(GetHealth(target), 100 - 15 * punches.jab.damage, 0.01, "health of the victim")
    test.Equal(GetHealth(attacker), 100, "health of the attacker")
    test.True(target.Torso.position.z < startZ - 0.5, "the victim is thrown back")
    test.Equal(target.damager, attacker, "last attacker of the victim")
end)

test.RunCase("a punch on a held weapon neither hurts its holder nor knocks it down", function()
    for _, weaponName in ipairs {"sword", "pistol"} do
        local attacker, holder = CreateOpponents()
        holder.fighting:PickUpWeapon(weapons.FindNumber(weaponName))
        holder.HeaderHandler.health = 30 -- with so little health, every punch on the body knocks a fighter down
        wait(0.7)
        attacker:Attack()
        local wasKnockedDown = false
        for _ = 1, 40 do
            waitFrame()
            wasKnockedDown = wasKnockedDown or holder.info.sinceFallen < 0
        end
        test.Equal(attacker:GetComponent(game.CharacterStats).punchesLanded, 1, "punches that have hit the " .. weaponName)
        test.Equal(GetHealth(holder), 30, "health of the fighter with the " .. weaponName)
        test.Equal(wasKnockedDown, false, "whether the fighter with the " .. weaponName .. " was knocked down")
        test.RemoveFighter(attacker) test.RemoveFighter(holder)
    end
end)

test.RunCase("punches and blades don't hurt a fighter behind a wall", function()
    for _, hasSword in ipairs {false, true} do
        local attacker, target = CreateOpponents()
        local wall = engine.Scene.New("wall")
        wall:AddComponent(engine.BoxCollider).size = Vector3(2, 10, 0.3)
        if hasSword then attacker.fighting:PickUpWeapon(weapons.FindNumber "sword") end
        wait(0.7)
        attacker:Attack()
        wait(0.8)
        local health = GetHealth(target)
        engine.Scene.Destroy(wall)
        test.RemoveFighter(attacker) test.RemoveFighter(target)
        test.Equal(health, 100, "health of the fighter behind the wall")
    end
end)

test.RunCase("a block just before a punch throws the attacker back", function()
    local attacker, target = CreateOpponents()
    attacker:Attack()
    wait(0.12)
    target:StartBlock()
    wait(0.4)
    test.Equal(GetHealth(target), 100, "health of the blocking fighter")
    test.True(attacker.fighting.counter < 0, "the attacker can't punch for a moment")
    local attackerZ = attacker.Torso.position.z
    test.True(attackerZ > 1.2, "the attacker is thrown back beyond 1.2 units, not to " .. attackerZ)
    target:EndBlock()
end)

test.RunCase("a longer block reduces the damage of a punch to a quarter", function()
    local attacker, target = CreateOpponents()
    target:StartBlock()
    wait(0.6)
    attacker:Attack()
    wait(0.6)
    test.Near(GetHealth(target), 100 - 7.5 / 2 * punches.jab.damage, 0.01, "health of the blocking fighter")
    target:EndBlock()
end)

test.RunCase("repeated blocking makes the block narrower until the fighter has rested", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    local arc = fighter.object:Find("aim/aimer/block/upper"):GetComponent(engine.LineRenderer)
    local function BlockAndGetWidth()
        fighter:StartBlock()
        wait(0.06)
        local width = (arc:GetPosition(arc.positionCount - 1) - arc:GetPosition(0)).magnitude
        fighter:EndBlock()
        wait(0.3) -- the fighter can't block again earlier
        return width
    end
    local usualWidth, narrowWidth = BlockAndGetWidth(), nil
    for _ = 1, 4 do narrowWidth = BlockAndGetWidth() end
    test.True(narrowWidth < usualWidth - 0.2,
              ("the block is narrower than %g after blocking four times, not %g"):format(usualWidth, narrowWidth))
    wait(4)
    local restedWidth = BlockAndGetWidth()
    test.True(restedWidth >= usualWidth, "the block has its usual width again, not " .. restedWidth)
end)

test.RunCase("body parts have the same mass before and after a block", function()
    local fighter = CreateOpponents()
    local body = fighter.Torso:GetComponent(engine.Rigidbody)
    local usualMass = body.mass
    fighter:StartBlock()
    test.Near(body.mass, usualMass * 10, 0.001, "mass while blocking")
    fighter:EndBlock()
    test.Equal(body.mass, usualMass, "mass after blocking")
end)

local statistics = {} -- the latest value of each statistic that the game has reported
_G.CollectionDataMgr = {
    ControllerPut = function(_, key, value) statistics[key] = value end, ControllerTake = function() end,
}

test.RunCase("a fighter dies after enough hits, and the attacker gets the kill", function()
    local attacker, target = CreateOpponents()
    target.HeaderHandler.health = 10
    attacker:Attack()
    wait(0.8)
    test.True(target.info.isDead, "the victim is dead")
    test.Equal(statistics.RoundKills, 1, "kills of the attacker")
    attacker.HeaderHandler:TakeDamage(200, attacker, game.DamageType.Other, false)
    local stats = attacker:GetComponent(game.CharacterStats)
    test.Equal(stats.kills, 1, "kills of the attacker after killing itself")
    test.Equal(stats.suicides, 1, "suicides of the attacker")
end)

test.RunCase("a new fighter takes no damage for half a second", function()
    local fighter = test.CreateFighter(0, 0)
    waitFrame()
    local isHurt = fighter.HeaderHandler:TakeDamage(10, nil, "Other", false)
    test.Equal(isHurt, false, "whether a hit in the second frame does damage")
    wait(0.6)
    isHurt = fighter.HeaderHandler:TakeDamage(10, nil, "Other", false)
    test.Equal(isHurt, true, "whether a hit after 0.6 seconds does damage")
end)

test.RunCase("a fighter can grab and throw another one", function()
    local holder, heldFighter = test.CreateFighter(0, 0.3), test.CreateFighter(1, -0.3)
    wait(1.5)
    holder:UserAimForLua(1, 0.6, true)
    HoldButton(holder, "Throw", 50)
    test.True(heldFighter.info.isBeingGrabbed, "the other fighter is held")
    HoldButton(holder, nil, 4)
    game.TimeHandler.pauseTime = 0 -- a pause during the throw must not change its result
    for _ = 1, 400 do waitFrame() end
    game.TimeHandler.pauseTime = 1
    local maxDistance = 0
    for _ = 1, 60 do
        HoldButton(holder, nil, 1)
        maxDistance = math.max(maxDistance, math.abs(heldFighter.Torso.position.z - holder.Torso.position.z))
    end
    test.True(maxDistance > 2.5 and maxDistance < 12, "the other fighter flies 2.5 to 12 units, not " .. maxDistance)
    test.True(not heldFighter.info.isBeingGrabbed, "the other fighter is released")
end)

test.RunCase("a thrown chair does damage once, and doesn't move the fighter who throws it", function()
    for _, distance in ipairs {4, 5, 6} do
        local thrower, target = test.CreateFighter(0, 3), test.CreateFighter(1, 3 - distance)
        wait(1)
        local chair = engine.Scene.CopyAt(engine.Assets.Load("props/office_chair").root, engine.Vector3(0, -2.9, 2.1))
        wait(0.4)
        local function AimAndHoldButton(aimY, buttonName, frameCount)
            for _ = 1, frameCount do
                thrower:UserAimForLua(1, aimY, true)
                HoldButton(thrower, buttonName, 1)
            end
        end
        AimAndHoldButton(0, "Throw", 25)
        AimAndHoldButton(5, "Throw", 35)
        test.True(thrower.grabHandler.heldRig, "the fighter holds the chair")
        AimAndHoldButton(0.05, "Throw", 12)
        local startZ = thrower.Torso.position.z
        AimAndHoldButton(0.05, nil, 60)
        test.Near(GetHealth(target), 64, 0.01, "health of the fighter who was hit")
        test.Near(thrower.Torso.position.z, startZ, 0.7, "position of the fighter who has thrown the chair")
        engine.Scene.Destroy(chair)
        test.RemoveFighter(thrower) test.RemoveFighter(target)
    end
end)

test.RunCase("a jump during a throw doesn't make the thrown object faster", function()
    local thrower = test.CreateFighter(0, 0)
    thrower:SetLookDirection(true)
    wait(1)
    local chair, maxSpeed = engine.Scene.CopyAt(engine.Assets.Load("props/office_chair").root, engine.Vector3(0, -2.9, -0.9)), 0
    for frame = 1, 120 do
        thrower:UserAimForLua(1, 0, true)
        HoldButton(thrower, frame < 80 and "Throw" or nil, 1)
        if frame == 82 then thrower:Jump() end
        maxSpeed = math.max(maxSpeed, chair:GetComponent(engine.Rigidbody).velocity.magnitude)
    end
    test.True(maxSpeed > 15 and maxSpeed < 60, "speed of the chair: " .. maxSpeed)
    engine.Scene.Destroy(chair)
    test.RemoveFighter(thrower)
end)

test.RunCase("a fighter who carries a chair can turn around without falling over", function()
    local fighter = test.CreateFighter(0, 3)
    wait(1)
    local chair = engine.Scene.CopyAt(engine.Assets.Load("props/office_chair").root, Vector3(0, -2.9, 2.1))
    wait(0.4)
    for _, aim in ipairs {{x = 1, y = 0}, {x = 1, y = 5}, {x = -1, y = 0}} do
        fighter:SetLookDirection(aim.x > 0)
        for _ = 1, 40 do
            fighter:UserAimForLua(aim.x, aim.y, true)
            HoldButton(fighter, "Throw", 1)
        end
    end
    test.True(chair.position.y > fighter.info.headTransform.position.y, "the chair is above the head")
    test.True(not fighter.info.isLying, "the fighter stands")
    engine.Scene.Destroy(chair)
end)

test.RunCase("a keyboard player can lift a crate with the key for aiming upwards, which is also the jump key", function()
    local fighter = test.CreateFighter(0, 0)
    fighter:SetLookDirection(true)
    wait(1)
    local crate = engine.Scene.CopyAt(engine.Assets.Load("props/crate").root, engine.Vector3(0, -2.9, -1))
    wait(0.4)
    local keys = {PunchOrFire = {}, Block = {}, Throw = {isHeld = true}, InputType = game.InputType.Any, Movement = {Y = 0}}
    for frame = 1, 90 do
        if frame == 40 then keys.Movement.Y = 1 end
        keys.JumpWasPressed = frame == 40
        fighter:UserAimForLua(1, keys.Movement.Y, true)
        fighters.HandleButtons(fighter, keys)
        waitFrame()
    end
    test.True(crate.position.y > fighter.info.headTransform.position.y, "the crate is above the head")
    engine.Scene.Destroy(crate)
end)

test.RunCase("a dead fighter releases what it holds", function()
    local holder, heldFighter = test.CreateFighter(0, 0.3), test.CreateFighter(1, -0.3)
    wait(1.5)
    holder:UserAimForLua(1, 0.6, true)
    holder.grabHandler:StartNewGrab()
    wait(0.5)
    test.True(heldFighter.info.isBeingGrabbed, "the other fighter is held")
    holder.HeaderHandler:Die(0)
    test.True(not heldFighter.info.isBeingGrabbed, "the other fighter is released")
end)

-- Each row contains the name of an action or effect, the button that starts it, and a function whose result changes
-- while the action or effect lasts.
for _, case in ipairs {
    {"block", "Block", function(fighter) return fighter.Torso:GetComponent(engine.Rigidbody).mass end},
    {"charged punch", "PunchOrFire", function(fighter)
        return fighter.object:Find("physics_bone/hand_right/wind_up").activeSelf
    end},
    {"grab", "Throw", function(_, other) return other.info.isBeingGrabbed end},
    {"effect of ice", nil, function(fighter) return fighter.Torso:GetComponent(game.DragHandler).extraDrag end},
} do
    local name, button, getValue = unpack(case, 1, 3)
    test.RunCase(("the %s ends when all actions and effects are cancelled"):format(name), function()
        local holder, heldFighter = test.CreateFighter(0, 0.3), test.CreateFighter(1, -0.3)
        wait(1.5)
        local usualValue = getValue(holder, heldFighter)
        if not button then holder.Torso:GetComponent(game.DragHandler).extraDrag = 80 end
        holder:UserAimForLua(1, 0.6, true)
        HoldButton(holder, button, 30)
        test.True(getValue(holder, heldFighter) ~= usualValue, "the " .. name .. " has begun")
        fighters.CancelActionsAndEffects(holder)
        test.Equal(getValue(holder, heldFighter), usualValue, "value that the " .. name .. " had changed")
    end)
end

test.RunCase("a click shortly before the end of a block still starts a punch", function()
    local fighter, hasPunched = test.CreateFighter(0, 0), false
    wait(1)
    for frame = 1, 30 do
        local click = {isHeld = frame >= 15 and frame < 18}
        fighters.HandleButtons(fighter, {PunchOrFire = click, Block = {isHeld = frame < 20}})
        waitFrame()
        hasPunched = hasPunched or fighter.fighting.isSwinging
    end
    test.True(hasPunched, "the fighter has punched")
end)

test.RunCase("the rules decide how much health a fighter starts with", function()
    local getHealth = CSharpCallLuaManager.GetCharHP
    CSharpCallLuaManager.GetCharHP = function() return 250 end
    local fighter = test.CreateFighter(0, 0)
    CSharpCallLuaManager.GetCharHP = getHealth
    test.Equal(GetHealth(fighter), 250, "health of a new fighter")
end)

test.RunCase("errors in the scripts don't make a fighter immortal", function()
    local rules = CSharpCallLuaManager
    for _, expectedError in ipairs {"a number above 0", "a finite number", "on purpose"} do
        engine.Log.ExpectError(expectedError)
    end
    for _, case in ipairs {
        {rules, "GetCharHP", function() end},
        {rules, "GetCharAttackDamage", function() return 0 / 0 end},
        {rules, "KillChar", function() error("on purpose", 0) end},
        {CSCallback, "OnFighterHit", function() error("on purpose", 0) end},
    } do
        local functions, name, faultyFunction = unpack(case)
        local originalFunction = functions[name]
        functions[name] = faultyFunction
        local fighter = test.CreateFighter(0, 0)
        wait(0.6)
        fighter.HeaderHandler:TakeDamage(500, nil, "Other", false)
        functions[name] = originalFunction
        test.True(fighter.info.isDead, "the fighter dies although " .. name .. " fails")
        test.RemoveFighter(fighter)
    end
end)

test.RunCase("mods with an old copy of rules.lua can store the cause of a hit", function()
    local hitReactions = require "match/hit_reactions"
    hitReactions.SetNextHitCause(3, "throwWeapon")
    require("match/achievements").SetNextHitCause(3, "throwWeapon", "head")
    test.Equal(hitReactions.lastHit.cause .. " " .. hitReactions.lastHit.bodyPart, "throwWeapon head", "last hit")
end)

test.RunCase("regeneration heals living fighters, but not dead ones", function()
    local fighter, dead = test.CreateFighter(0, 0), test.CreateFighter(1, 5)
    game.OptionsHolder.NetworkOptionsChanged({0, 0, 1, 0}) -- the options for maps, health, regeneration and weapons
    wait(1)
    fighter.HeaderHandler.health = 50
    dead.HeaderHandler:TakeDamage(200, nil, game.DamageType.Other, false)
    wait(1)
    game.OptionsHolder.NetworkOptionsChanged({0, 0, 0, 0})
    test.Near(GetHealth(fighter), 60, 1, "health of the living fighter after a second")
    test.True(dead.info.isDead, "the dead fighter stays dead")
    test.True(GetHealth(dead) <= 0, "the dead fighter has no health, not " .. GetHealth(dead))
end)

test.RunCase("the health option doesn't change how easily a fighter is knocked down", function()
    local fighter, other = test.CreateFighter(0, 0), test.CreateFighter(1, 5)
    wait(1)
    -- Health option 0 stands for the normal health, option 2 for three times as much, and option 4 for a quarter of it.
    for healthOption, damage in pairs {[0] = 20, [2] = 20, [4] = 10} do
        game.OptionsHolder.NetworkOptionsChanged({0, healthOption, 0, 0})
        fighter.HeaderHandler.health, fighter.info.sinceFallen = 100, 1
        CSharpCallLuaManager:RecordAttack(-1, "none", false, "")
        fighter.HeaderHandler:TakeDamage(damage, other, game.DamageType.Punch, false)
        game.OptionsHolder.NetworkOptionsChanged({0, 0, 0, 0})
        test.Equal(fighter.info.sinceFallen < 0, damage == 20,
                   ("whether a damage of %d knocks a fighter down with health option %d"):format(damage, healthOption))
    end
end)

test.RunCase("a bot gives up on a weapon that it can't reach", function()
    test.CreateFighter(0, 0)
    local ai = test.CreateFighter(1, 3):GetComponent(game.AI)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 0, 80), 1, nil)
    waitFrame()
    ai.enabled, ai.rangeHandler = true, function() return false end -- prevents the bot from moving
    local function DoesBotWantWeapon()
        while not ai.target do waitFrame() end -- the AI chooses a target from time to time
        return ai.target:GetComponent(game.WeaponPickUp) ~= nil
    end
    wait(2)
    test.Equal(DoesBotWantWeapon(), true, "whether the bot wants the weapon after two seconds")
    wait(6)
    test.Equal(DoesBotWantWeapon(), false, "whether the bot wants the weapon after eight seconds")
end)

test.RunCase("a bot jumps at other fighters", function()
    local fighter, opponent = test.CreateFighter(0, 0), test.CreateFighter(1, 5)
    wait(1)
    require("match/bots").Activate(opponent)
    local maxHeight = 0
    for _ = 1, 500 do
        fighter.HeaderHandler.health = 100
        waitFrame()
        maxHeight = math.max(maxHeight, opponent.Torso.position.y - ground)
    end
    test.True(maxHeight > 2.5, "the bot jumps higher than 2.5 units, not only " .. maxHeight)
end)

test.RunCase("a fighter with wings flies", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    fighter:GetComponent(game.SetMovementAbility):SetAbility(0)
    test.Equal(fighter.HeaderHandler.bossHealthZ, 100, "value of bossHealthZ, which only bosses change")
    local startHeight = fighter.Torso.position.y
    for _ = 1, 75 do
        fighter:FlyForLua(0, 1)
        waitFrame()
    end
    local rise = fighter.Torso.position.y - startHeight
    test.True(rise > 2, "the fighter rises by more than 2 units, not by " .. rise)
    fighter:GetComponent(game.SetMovementAbility):Reset()
    wait(3)
    test.Near(fighter.Torso.position.y, startHeight, 0.2, "height after landing")
end)

test.RunCase("a fighter stops grabbing when the button is released", function()
    local fighter = test.CreateFighter(0, 0)
    wait(1)
    HoldButton(fighter, "Throw", 5)
    test.True(fighter.grabHandler.isGrabbing, "the fighter grabs while the button is held")
    HoldButton(fighter, nil, 5)
    test.True(not fighter.grabHandler.isGrabbing, "the fighter doesn't grab after the button was released")
end)

test.RunCase("a charged punch does more damage than a quick one", function()
    local fighter, other = test.CreateFighter(0, 0.6), test.CreateFighter(1, -9)
    --- Calls `executePunch`, and returns how much damage this has done to the other fighter.
    local function MeasurePunchDamage(executePunch)
        fighters.PlaceOnGround(fighter, Vector3(0, ground, 0.6))
        fighter:UserAimForLua(1, 0, true)
        HoldButton(fighter, nil, 50)
        other.HeaderHandler.health = 100
        executePunch()
        HoldButton(fighter, nil, 40)
        return 100 - other.HeaderHandler.health
    end
    local function PlaceOtherFighterInReach() fighters.PlaceOnGround(other, Vector3(0, ground, -0.5)) end
    wait(1)
    local quickDamage = MeasurePunchDamage(function()
        PlaceOtherFighterInReach()
        HoldButton(fighter, nil, 10)
        HoldButton(fighter, "PunchOrFire", 2)
    end)
    fighters.PlaceOnGround(other, Vector3(0, ground, -9))
    local chargedDamage = MeasurePunchDamage(function()
        HoldButton(fighter, "PunchOrFire", 25)
        PlaceOtherFighterInReach()
        HoldButton(fighter, "PunchOrFire", 10)
    end)
    test.True(quickDamage > 0, "a quick punch does damage")
    test.True(chargedDamage > quickDamage * 1.2,
              ("a charged punch does at least 1.2 times the damage; %g and %g"):format(chargedDamage, quickDamage))
end)

test.RunCase("a kill restores some of the attacker's health", function()
    local fighter, other = test.CreateFighter(0, 1), test.CreateFighter(1, -1)
    wait(1)
    fighter.HeaderHandler.health = 50
    other.HeaderHandler:TakeDamage(1000, fighter, game.DamageType.Other, false)
    wait(3)
    test.True(fighter.HeaderHandler.health > 60, "the attacker has more than 60 health, not " .. fighter.HeaderHandler.health)
end)

quit(test.GetExitCode())
