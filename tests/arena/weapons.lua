-- Tests how fighters pick up, aim, fire, throw and drop weapons.

local fighters = require "match/fighters"
local test = require "test"
local weapons = require "match/weapons"
test.CreateEmptyArena()

-- Weapon ids
local pistol, sniper, sword, spear, rocketLauncher, bow, blinkDagger = 0, 2, 3, 4, 6, 12, 13

local function GetHealth(fighter) return fighter.HeaderHandler.health end
local function CountWeaponPickUps() return #engine.Scene.FindAll(game.WeaponPickUp) end

--- Creates two fighters who face each other. The first one gets the weapon.
local function CreateOpponents(attackerWeaponId, distance)
    distance = distance or 6
    local attacker, opponent = test.CreateFighter(0, distance / 2), test.CreateFighter(1, -distance / 2)
    attacker:SetLookDirection(true) opponent:SetLookDirection(false)
    wait(1)
    attacker:UserAimForLua(1, 0, true) opponent:UserAimForLua(-1, 0, true)
    if attackerWeaponId then attacker.fighting:PickUpWeapon(attackerWeaponId) end
    wait(0.7)
    return attacker, opponent
end

local function PressAttackButton(fighter) weapons.HandleAttackButton(fighter, {wasPressed = true, isHeld = true}) end

local function AimInDirection(fighter, directionX, directionY, frameCount)
    for _ = 1, frameCount do
        fighter:UserAimForLua(directionX, directionY, true)
        waitFrame()
    end
end

test.RunCase("a fighter picks up a falling weapon by touching it", function()
    local fighter = CreateOpponents()
    local drop = engine.Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(pistol)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 4, 3), pistol, drop)
    wait(3)
    test.Equal(fighter.fighting.WeaponId, pistol, "weapon in hand")
    test.Equal(CountWeaponPickUps(), 0, "weapons on the ground")
end)

test.RunCase("a fighter who punches beside a weapon on the ground can still pick it up", function()
    local fighter = CreateOpponents(nil, 12)
    local pickUp = engine.Assets.Load("weapons/pistol").root:Find("drop")
    engine.Scene.CopyAt(pickUp, engine.Vector3(0, -2.7, 4.2)):SetActive(true)
    for _ = 1, 3 do -- the weapon hovers up and down, so the first punch may miss it
        fighter:Attack()
        wait(0.9)
    end
    for _ = 1, 50 do fighter:Right() waitFrame() end
    test.Equal(fighter.fighting.WeaponId, pistol, "weapon in hand")
end)

test.RunCase("a weapon on the ground keeps its material", function()
    local selection, blue = engine.Scene.FindAll(game.WeaponSelectionHandler)[1], engine.Assets.Load "materials/blue"
    local drop = engine.Scene.CopyAt(selection:GetWeaponById(pistol), engine.Vector3(0, 0, 3))
    drop:SetActive(true)
    local part = drop:GetComponentInChildren(engine.Visual)
    part.sharedMaterial = blue
    wait(0.5)
    test.True(part.sharedMaterial ~= blue, "the weapon looks different while nobody can pick it up")
    wait(1)
    test.Equal(part.sharedMaterial, blue, "material of the weapon")
    engine.Scene.Destroy(drop)
end)

test.RunCase("a weapon points in the direction of the aim, even after quick changes", function()
    for _, weaponId in ipairs {pistol, sword, spear} do
        local fighter, opponent = CreateOpponents(weaponId)
        for _, aim in ipairs {{1, 0.7}, {1, -0.7}, {-1, 0}} do
            AimInDirection(fighter, aim[1], aim[2], 30)
            local difference = (fighter.fighting.weapon.object.forward - fighter.Aimer.forward).magnitude
            test.Near(difference, 0, 0.1, -- a difference of 0.1 is an angle of 6 degrees
                ("difference between weapon %d and the aim (%g, %g)"):format(weaponId, aim[1], aim[2]))
        end
        test.RemoveFighter(fighter) test.RemoveFighter(opponent)
    end
end)

test.RunCase("a sword that got stuck on an edge can hit again when its holder stands on the ground", function()
    local fighter = CreateOpponents(sword)
    local swordObject = fighter.fighting.weapon.object
    swordObject.layer = game.Layer.Untouchable -- the game sets this layer when a fighter hangs on an edge by the weapon
    wait(0.2)
    test.Equal(swordObject.layer, game.Layer.HeldWeapons, "layer of the sword")
end)

test.RunCase("a held weapon only collides if its holder does, even if it is picked up later", function()
    local fighter = CreateOpponents(sword)
    fighter:SetCollision(false)
    test.Equal(fighter.fighting.weapon.object.layer, game.Layer.Untouchable, "layer of the sword")
    fighter.fighting:PickUpWeapon(pistol)
    test.Equal(fighter.fighting.weapon.object.layer, game.Layer.Untouchable, "layer of the new pistol")
    wait(3)
    test.True(fighter.Torso.position.y < -6, "the fighter has fallen through the ground")
    fighter:SetCollision(true)
    test.Equal(fighter.fighting.weapon.object.layer, game.Layer.HeldWeapons, "layer of the pistol with collisions")
end)

test.RunCase("a heavy rifle can be aimed in all directions", function()
    local fighter = CreateOpponents(sniper)
    for _, degrees in ipairs {170, 20, -150, 60, -100, 100} do
        local up, forward = math.sin(math.rad(degrees)), math.cos(math.rad(degrees))
        AimInDirection(fighter, forward, up, 60)
        test.Near((fighter.Aimer.forward - engine.Vector3(0, up, -forward)).magnitude, 0, 0.02,
            "difference from the aim at " .. degrees .. " degrees")
    end
end)

test.RunCase("the aim of a heavy rifle follows the stick without trembling", function()
    local actions = game.CharacterActions.CreateWithControllerBindings()
    local fighter, lastHeight = test.CreateFighter(0, 0, actions), nil
    wait(1)
    fighter.fighting:PickUpWeapon(sniper)
    for frame = 1, 120 do
        actions.Aiming.Value = engine.Vector2(1, 0.3)
        fighter:UserAim()
        if frame > 110 then test.Near(fighter.Aimer.forward.y, lastHeight, 0.001, "height of the aim, compared with the last frame") end
        lastHeight = fighter.Aimer.forward.y
        waitFrame()
    end
    test.Near(lastHeight, 0.287, 0.01, "height of the aim")
end)

test.RunCase("a shot hurts the opponent, and its recoil pushes the shooter back", function()
    local shooter, opponent = CreateOpponents(pistol)
    local startZ = shooter.Torso.position.z
    PressAttackButton(shooter)
    wait(0.3)
    test.Equal(GetHealth(opponent), 82, "health of the opponent")
    test.Equal(opponent.damager, shooter, "attacker that is stored by the opponent")
    local recoil = shooter.Torso.position.z - startZ
    test.True(recoil > 0.02, "the recoil moves the shooter by more than 0.02 units, got " .. recoil)
end)

test.RunCase("a fighter who turns round and shoots at the same moment doesn't shoot backwards", function()
    local shooter, opponent = CreateOpponents(pistol, 3)
    AimInDirection(shooter, -1, 0, 30)
    for frame = 1, 20 do
        shooter:UserAimForLua(1, 0, true)
        weapons.HandleAttackButton(shooter, {wasPressed = frame == 1, isHeld = frame == 1})
        waitFrame()
    end
    test.Equal(GetHealth(opponent), 82, "health of the opponent")
end)

test.RunCase("a gun that can't turn between two walls shoots nevertheless", function()
    local shooter, walls = CreateOpponents(sniper), {}
    for i, z in ipairs {-0.6, 0.6} do
        walls[i] = engine.Scene.New("wall")
        walls[i].position = engine.Vector3(0, 0, shooter.Torso.position.z + z)
        walls[i]:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 10, 0.4)
    end
    local left = shooter.fighting.bulletsLeft
    for frame = 1, 60 do
        shooter:UserAimForLua(frame < 30 and 1 or -1, 0, true)
        weapons.HandleAttackButton(shooter, {wasPressed = frame == 50, isHeld = frame == 50})
        waitFrame()
    end
    for _, wall in ipairs(walls) do engine.Scene.Destroy(wall) end
    test.Equal(shooter.fighting.bulletsLeft, left - 1, "bullets left")
end)

test.RunCase("a weapon can be fired half a second after it was picked up, even right after a punch", function()
    local fighter = CreateOpponents()
    fighter:Attack()
    wait(0.3)
    fighter.fighting:PickUpWeapon(sniper)
    wait(0.5)
    local bulletsBefore = fighter.fighting.bulletsLeft
    PressAttackButton(fighter)
    wait(0.1)
    test.Equal(fighter.fighting.bulletsLeft, bulletsBefore - 1, "bullets left")
end)

test.RunCase("a single shot doesn't kill a fighter with full health", function()
    for _, weaponName in ipairs {"sniper", "rocket_launcher", "laser"} do
        local shooter, opponent = CreateOpponents(weapons.FindNumber(weaponName))
        PressAttackButton(shooter)
        for _ = 1, 75 do -- the laser fires after a delay
            local direction = opponent.Torso.position - shooter.Aimer.position
            AimInDirection(shooter, -direction.z, direction.y, 1)
        end
        local health = GetHealth(opponent)
        test.True(health > 0 and health < 50, ("the health is between 0 and 50 after a shot with a %s, got %g"):format(weaponName, health))
        test.RemoveFighter(shooter) test.RemoveFighter(opponent)
    end
end)

test.RunCase("a gun hits an opponent who is directly at the muzzle", function()
    for weaponName, maxHealth in pairs {shotgun = 50, laser = 50, heat_ray = 90} do
        local shooter, opponent = CreateOpponents(weapons.FindNumber(weaponName), 1)
        for frame = 1, 70 do -- the laser fires after a delay
            weapons.HandleAttackButton(shooter, {wasPressed = frame == 1, isHeld = frame < 25})
            waitFrame()
        end
        test.True(GetHealth(opponent) < maxHealth, ("the opponent's health is below %d after the use of a %s, got %g")
            :format(maxHealth, weaponName, GetHealth(opponent)))
        test.RemoveFighter(shooter) test.RemoveFighter(opponent)
    end
end)

test.RunCase("the red beam of a sniper rifle isn't blocked by the rifle", function()
    local shooter = test.CreateFighter(0, 0)
    wait(1)
    shooter.fighting:PickUpWeapon(sniper)
    AimInDirection(shooter, 0.2, 1, 40)
    test.Equal(shooter.fighting.weapon.object:Find("hold/beam").localScale.z, 50, "length of the beam")
    test.RemoveFighter(shooter)
end)

test.RunCase("a shot that is blocked just in time hits the shooter", function()
    local shooter, opponent = CreateOpponents(pistol)
    opponent:StartBlock()
    wait(0.1)
    PressAttackButton(shooter)
    wait(0.4)
    test.Equal(GetHealth(opponent), 100, "health of the fighter who blocks")
    test.Equal(GetHealth(shooter), 82, "health of the shooter")
    opponent:EndBlock()
end)

test.RunCase("a fighter releases another fighter's weapon when it is put away", function()
    local holder, grabber = CreateOpponents(rocketLauncher, 1.4)
    for _ = 1, 60 do
        grabber.grabHandler:StartNewGrab()
        waitFrame()
    end
    test.True(grabber.grabHandler.isHoldingSomething, "the second fighter holds the weapon")
    holder.fighting:Dissarm()
    waitFrame()
    fighters.PlaceOnGround(holder, engine.Vector3(0, -3.4, 8))
    holder.fighting:PickUpWeapon(rocketLauncher)
    local start = grabber.Torso.position
    wait(0.5)
    test.Near((grabber.Torso.position - start).magnitude, 0, 0.1, "distance that the second fighter is dragged")
end)

-- Fighters grab and throw weapons with the same button. If a fighter picked up a weapon during a grab, releasing the
-- button wouldn't end the grab.
test.RunCase("picking up a weapon ends a grab", function()
    local fighter = CreateOpponents()
    local function SimulateThrowButton(isHeld)
        local released = {}
        for _ = 1, 30 do
            fighters.HandleButtons(fighter, {PunchOrFire = released, Block = released, Throw = {isHeld = isHeld}})
            waitFrame()
        end
    end
    SimulateThrowButton(true)
    fighter.fighting:PickUpWeapon(pistol)
    SimulateThrowButton(false)
    test.Equal(fighter.grabHandler.isGrabbing, false, "isGrabbing")
end)

test.RunCase("an empty pistol is thrown at the opponent", function()
    local shooter, opponent = CreateOpponents(pistol)
    shooter.fighting.bulletsLeft = 1
    PressAttackButton(shooter)
    wait(0.6)
    test.Equal(shooter.fighting.HasWeapon, false, "HasWeapon after the last shot")
    test.Equal(GetHealth(opponent), 70, "health of the opponent")
    wait(4)
    test.Equal(CountWeaponPickUps(), 0, "empty weapons on the ground")
end)

test.RunCase("a thrown pistol hurts nobody after it has touched the ground", function()
    local thrower, opponent = CreateOpponents(pistol, 3.5)
    AimInDirection(thrower, 1, -0.75, 10)
    thrower:Throw()
    wait(1)
    test.Equal(GetHealth(opponent), 100, "health of the opponent")
    engine.Scene.Destroy(engine.Scene.FindAll(game.WeaponPickUp)[1].object)
end)

test.RunCase("a fighter loses the sword after its last swing", function()
    local fighter = CreateOpponents(sword)
    fighter.fighting.bulletsLeft = 1
    fighter:Attack()
    wait(2)
    test.Equal(fighter.fighting.HasWeapon, false, "HasWeapon after the last swing")
end)

test.RunCase("a blade hurts an opponent whom it already touches when the swing begins", function()
    for _, weaponId in ipairs {sword, spear, blinkDagger} do
        for _, isOpponentArmed in ipairs {false, true} do
            local fighter, opponent = CreateOpponents(weaponId, isOpponentArmed and 1.2 or 0.4)
            if isOpponentArmed then opponent.fighting:PickUpWeapon(weaponId) end
            wait(0.5)
            fighter:Attack()
            wait(0.5)
            test.True(GetHealth(opponent) < 100, ("weapon %d has hurt the opponent, who is %s")
                :format(weaponId, isOpponentArmed and "armed" or "unarmed"))
            test.RemoveFighter(fighter) test.RemoveFighter(opponent)
        end
    end
end)

test.RunCase("a fighter who takes a sword right after a punch doesn't hurt the opponent", function()
    local fighter, opponent = CreateOpponents(nil, 1.4)
    AimInDirection(fighter, -1, 0, 10)
    fighter.fighting.lockPunchDist = 0 -- otherwise the punch would turn towards the opponent
    fighter:Attack()
    wait(0.1)
    fighter.fighting:PickUpWeapon(sword)
    AimInDirection(fighter, 1, 0, 30)
    test.Equal(GetHealth(opponent), 100, "health of the opponent")
end)

test.RunCase("a sword that is pulled back doesn't hurt an opponent behind the fighter", function()
    local fighter, opponent = CreateOpponents(sword, 0.3)
    AimInDirection(fighter, -1, 0, 25)
    fighter:Attack()
    wait(0.5)
    test.Equal(GetHealth(opponent), 100, "health of the opponent")
end)

test.RunCase("a bow shoots when the button is released, and a longer draw causes more damage", function()
    local damage = {}
    for i, seconds in ipairs {0.2, 1} do
        local shooter, opponent = CreateOpponents(bow)
        for _ = 1, seconds * 50 do
            weapons.HandleAttackButton(shooter, {isHeld = true})
            waitFrame()
        end
        test.Equal(GetHealth(opponent), 100, "health before the button is released")
        weapons.HandleAttackButton(shooter, {isHeld = false})
        wait(0.5)
        damage[i] = 100 - GetHealth(opponent)
        test.RemoveFighter(shooter) test.RemoveFighter(opponent)
    end
    test.True(damage[1] > 0 and damage[2] > 2 * damage[1],
        ("the longer draw causes more than twice the damage, got %g and %g"):format(damage[1], damage[2]))
end)

test.RunCase("a bot without a player slot can use the bow", function()
    local bot, multiplayer = CreateOpponents(), game.MultiplayerManager.Instance
    multiplayer:RemovePlayer(bot)
    bot.isAI, bot:GetComponent(game.AI).enabled = true, true
    bot.fighting:PickUpWeapon(weapons.FindNumber "bow")
    local maxCharge = 0
    for _ = 1, 100 do
        waitFrame()
        maxCharge = math.max(maxCharge, bot.fighting.weapon.currentCharge)
    end
    multiplayer:AddPlayer(bot)
    test.True(maxCharge > 0.1, "the bot charges the bow for more than 0.1 seconds, got " .. maxCharge)
end)

test.RunCase("a bot doesn't use its weapon if it isn't allowed to attack", function()
    local bot = CreateOpponents(pistol)
    local ai, bulletsBefore = bot:GetComponent(game.AI), bot.fighting.bulletsLeft
    ai.enabled, ai.canAttack = true, false
    wait(3)
    test.Equal(bot.fighting.bulletsLeft, bulletsBefore, "bullets left")
end)

test.RunCase("a bot runs away from its own bomb and black hole, but not from those of others", function()
    for _, weaponName in ipairs {"bomb", "black_hole_gun"} do
        for _, isOwn in ipairs {true, false} do
            local bot, opponent = test.CreateFighter(0, -2), test.CreateFighter(1, -16)
            wait(1)
            local shooter = isOwn and bot or opponent
            shooter.fighting:PickUpWeapon(weapons.FindNumber(weaponName))
            AimInDirection(shooter, isOwn and 1 or -1, -0.15, 30) -- at the ground between the fighters
            PressAttackButton(shooter)
            for _, fighter in ipairs {bot, opponent} do
                fighters.AssignInput(fighter, nil)
                require("match/bots").Activate(fighter)
                fighter:GetComponent(game.AI).canAttack = false -- a punch could move the bomb
            end
            opponent:GetComponent(game.AI).rangeHandler = function() return false end -- prevents it from moving
            wait(5)
            test.Equal(bot.info.isDead, not isOwn,
                       ("whether the %s of the %s kills the bot"):format(weaponName, isOwn and "bot" or "opponent"))
            test.RemoveFighter(bot) test.RemoveFighter(opponent)
        end
    end
    for _, pickUp in ipairs(engine.Scene.FindAll(game.WeaponPickUp)) do engine.Scene.Destroy(pickUp.object) end
end)

test.RunCase("a bot throws an empty sniper rifle at its target, and other devices receive its aim", function()
    for _, side in ipairs {1, -1} do
        local bot, target = test.CreateFighter(0, 0), test.CreateFighter(1, 9 * side)
        wait(1)
        local ai = bot:GetComponent(game.AI)
        ai.enabled, ai.rangeHandler = true, function() return false end -- prevents the bot from moving
        wait(0.2) -- until the bot aims at its target
        bot.fighting:PickUpWeapon(sniper)
        bot.fighting.bulletsLeft = 1
        for _ = 1, 200 do
            if bot.fighting.HasWeapon then waitFrame() end
        end
        local thrownRifle = engine.Scene.FindAll(game.WeaponPickUp)[1]
        test.True(thrownRifle, "the bot has thrown the rifle")
        local speed = thrownRifle:GetComponent(engine.Rigidbody).velocity.z * side
        engine.Scene.Destroy(thrownRifle.object)
        test.True(speed > 10, "the rifle flies towards the target, got a speed of " .. speed)
        test.Near(bot.LookRotation.y, side, 0.1, "z component of the sent aim")
        test.RemoveFighter(bot) test.RemoveFighter(target)
    end
end)

test.RunCase("a thrown spear sticks in the ground, and can be picked up again", function()
    local thrower = CreateOpponents(spear)
    AimInDirection(thrower, 1, -0.3, 10)
    thrower:Throw()
    wait(1.5)
    local stuckSpear = engine.Scene.FindAll(game.WeaponPickUp)[1]
    test.Equal(stuckSpear:GetComponent(engine.Rigidbody).isKinematic, true, "isKinematic of the spear in the ground")
    test.Equal(thrower.fighting.HasWeapon, false, "HasWeapon after the throw")
    fighters.PlaceOnGround(thrower, engine.Vector3(0, -3.4, stuckSpear.object.position.z))
    wait(1)
    test.Equal(thrower.fighting.WeaponId, spear, "weapon in hand")
end)

test.RunCase("a spear doesn't fly through a wall at which the thrower stands", function()
    local thrower, wall = test.CreateFighter(0, 0), engine.Scene.New("wall")
    wall.position = engine.Vector3(0, 0, -0.7)
    wall:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 10, 0.5)
    wait(1)
    thrower.fighting:PickUpWeapon(spear)
    for _ = 1, 30 do
        thrower:Right()
        AimInDirection(thrower, 1, 0.2, 1)
    end
    thrower:Throw()
    wait(0.1)
    local thrownSpear = engine.Scene.FindAll(game.WeaponPickUp)[1].object
    local z = thrownSpear.position.z
    engine.Scene.Destroy(thrownSpear) engine.Scene.Destroy(wall)
    test.True(z > -1, "the spear sticks in the wall, and isn't behind it at " .. z)
end)

test.RunCase("a spear that sticks in a moving platform moves with it, and can be picked up again", function()
    local thrower, object = CreateOpponents(spear), engine.Scene.New("platform")
    object.position = engine.Vector3(0, -3, -1)
    object:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.4, 3)
    local platform = game.Mover.GetOrAdd(object)
    AimInDirection(thrower, 1, -0.25, 10)
    thrower:Throw()
    wait(0.5)
    local stuckSpear = engine.Scene.FindAll(game.WeaponPickUp)[1].object
    local start = stuckSpear.position
    for _ = 1, 50 do
        platform:Move(engine.Vector3(0, 0.04, 0))
        waitFrame()
    end
    test.Near(stuckSpear.position.y - start.y, 2, 0.1, "distance that the spear has moved up")
    fighters.PlaceOnGround(thrower, stuckSpear.position)
    wait(0.5)
    test.Equal(thrower.fighting.WeaponId, spear, "weapon in hand")
    engine.Scene.Destroy(object)
end)

test.RunCase("a spear that sticks in a seesaw doesn't stop it, and can be picked up again", function()
    local thrower, seesaw = CreateOpponents(spear), engine.Scene.New("seesaw")
    seesaw.position = engine.Vector3(0, -2.6, -1)
    seesaw:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.6, 1)
    local body = seesaw:AddComponent(engine.Rigidbody)
    body.mass = 200
    seesaw:AddComponent(engine.HingeJoint)
    thrower:Throw()
    wait(0.5)
    local stuckSpear = engine.Scene.FindAll(game.WeaponPickUp)[1].object
    body.angularVelocity = engine.Vector3(1, 0, 0)
    wait(0.2)
    test.True(body.angularVelocity.x > 0.8, "the seesaw still turns, got a speed of " .. body.angularVelocity.x)
    fighters.PlaceOnGround(thrower, stuckSpear.position)
    wait(0.5)
    test.Equal(thrower.fighting.WeaponId, spear, "weapon in hand")
    engine.Scene.Destroy(seesaw)
end)

test.RunCase("a spear pushes a hanging board", function()
    local thrower, board = CreateOpponents(spear), engine.Scene.New("board")
    board:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 6, 0.5)
    local body = board:AddComponent(engine.Rigidbody)
    body.mass = 200
    board:AddComponent(engine.HingeJoint).anchor = engine.Vector3(0, 3, 0)
    thrower:Throw()
    wait(0.2)
    test.True(body.angularVelocity.magnitude > 0.3, "the board swings, got a speed of " .. body.angularVelocity.magnitude)
    engine.Scene.Destroy(board)
end)

test.RunCase("a fighter who blocks a thrown spear catches it; otherwise the spear hurts the fighter", function()
    for _, isBlocking in ipairs {true, false} do
        local thrower, opponent = CreateOpponents(spear)
        if isBlocking then opponent:StartBlock() end
        wait(0.1)
        thrower:Throw()
        wait(0.5)
        local situation = isBlocking and " (blocking)" or " (not blocking)"
        test.Equal(opponent.fighting.WeaponId == spear, isBlocking, "the opponent has caught the spear" .. situation)
        test.Equal(GetHealth(opponent) == 100, isBlocking, "the opponent is unhurt" .. situation)
        local stuckSpear = engine.Scene.FindAll("ThrownWeapon")[1]
        fighters.PlaceOnGround(opponent, engine.Vector3(0, -3.4, -9))
        wait(0.1)
        test.True(not stuckSpear or (stuckSpear.object.position - opponent.Torso.position).magnitude < 3,
            "the spear in the fighter's body moves with the fighter")
        test.RemoveFighter(thrower) test.RemoveFighter(opponent)
    end
end)

test.RunCase("a spear that sticks in a ghost platform disappears with the platform", function()
    local thrower = CreateOpponents(spear)
    local platform = engine.Scene.New("platform")
    platform.position = engine.Vector3(0, thrower.Torso.position.y, 0)
    local collider = platform:AddComponent(engine.BoxCollider)
    collider.size = engine.Vector3(2, 3, 0.5)
    thrower:Throw()
    wait(0.6)
    test.Equal(CountWeaponPickUps(), 1, "spears in the platform")
    collider.enabled = false
    waitFrame() waitFrame()
    test.Equal(CountWeaponPickUps(), 0, "spears after the platform has disappeared")
    engine.Scene.Destroy(platform)
end)

test.RunCase("throwing a blink dagger teleports the thrower to the target", function()
    local thrower, opponent = CreateOpponents(blinkDagger, 7)
    thrower:Throw()
    wait(0.3)
    local distance = (thrower.Torso.position - opponent.Torso.position).magnitude
    test.True(distance < 3, "the thrower is less than 3 units away from the opponent, got " .. distance)
    test.True(#engine.Scene.FindAll("FadeSprite") > 0, "a fading image of the thrower stays behind")
end)

test.RunCase("a fighter who throws a blink dagger at the ceiling doesn't get stuck in it", function()
    local fighter, ceiling = CreateOpponents(blinkDagger), engine.Scene.New("ceiling")
    local start = fighter.Torso.position
    ceiling.position = start + engine.Vector3(0, 4, 0)
    ceiling:AddComponent(engine.BoxCollider).size = engine.Vector3(2, 0.4, 8)
    AimInDirection(fighter, 0, 1, 30)
    fighter:Throw()
    wait(1.5)
    test.Near(fighter.Torso.position.y, start.y, 0.1, "height of the torso after the fall")
    engine.Scene.Destroy(ceiling)
end)

test.RunCase("a fighter who holds on to a beam lets go before being teleported", function()
    local fighter = CreateOpponents(blinkDagger, 14)
    local beam = engine.Scene.New("beam")
    beam.position = fighter.Torso.position + engine.Vector3(0, 1, -0.1)
    beam:AddComponent(engine.BoxCollider).size = engine.Vector3(1, 0.4, 2)
    fighter:Throw()
    local hasHeldBeam = false
    for _ = 1, 60 do
        fighter:UserAimForLua(0.1, 1, true) -- grabs the beam while the dagger is still flying
        fighter.grabHandler:StartNewGrab()
        hasHeldBeam = hasHeldBeam or fighter.grabHandler.isHoldingSomethingAnchored
        waitFrame()
        for _, joint in ipairs(fighter.object:GetComponentsInChildren(engine.HingeJoint)) do
            test.Near(joint.anchorDistance, 0, 0.1, "gap in the joint of " .. joint.object.name)
        end
    end
    engine.Scene.Destroy(beam)
    test.True(hasHeldBeam, "the fighter has held on to the beam")
    test.True(fighter.Torso.position.z < 0, "the fighter was teleported")
end)

test.RunCase("a boss changes its weapon after some time, and its timer shows this time", function()
    local boss = engine.Scene.CopyAt(engine.Assets.Load("fighter/boss").root, engine.Vector3(0, -3, 0))
    local fighting = boss:GetComponent(game.Fighting)
    local timer = boss:Find("Effects/BossTimer"):GetComponent(game.BossTimer)
    wait(3)
    test.Equal(fighting.WeaponId, 30, "first weapon")
    test.Equal(timer.text.text, "MEMOS", "text of the timer for the first weapon")
    local fillAmount = timer.phaseRing.fillAmount
    test.True(fillAmount > 0.2 and fillAmount < 0.32, "the ring is about 30 % full after 3 of 5 seconds, got " .. fillAmount)
    wait(3)
    test.Equal(fighting.WeaponId, 31, "second weapon")
    test.Equal(timer.text.text, "WAIT...", "text of the timer between two weapons")
    local function LetBossTryToShoot()
        boss:GetComponent(game.Controller):Attack()
        wait(0.1)
        return fighting.counter > 0
    end
    test.True(not LetBossTryToShoot(), "the boss doesn't shoot between two weapons")
    wait(1.5)
    test.True(LetBossTryToShoot(), "the boss shoots with the next weapon")
    engine.Scene.Destroy(boss)
end)

test.RunCase("only the weapons and categories that the player has disabled are disabled after a change of mods", function()
    local function GetWeaponSelection() return engine.Scene.FindAll(game.WeaponSelectionHandler)[1] end
    GetWeaponSelection():ToggleWeaponActive("bomb", false)
    GetWeaponSelection():ToggleCategoryActive("1", false)
    local savedWithoutPistol = engine.Settings.GetString("SavedWeapons"):gsub("true", "false", 1)
    for _, savedSelection in ipairs {'{"Actives":[true]}', savedWithoutPistol} do -- the first one has fewer weapons
        engine.Settings.SetString("SavedWeapons", savedSelection)
        require("match/rounds").ReturnHome()
        wait(1)
        for _, weapon in ipairs(GetWeaponSelection().m_Weapons) do
            test.Equal(weapon.IsLocallyActive, weapon.WeaponName ~= "bomb", "selection of " .. weapon.WeaponName)
        end
        for _, category in ipairs(GetWeaponSelection().m_Categories) do
            test.Equal(category.IsActive, category.Category ~= "1", "selection of category " .. category.Category)
        end
    end
end)

test.RunCase("the line of a weapon can contain the names of an early version", function()
    local sword = weapons.all[4]
    sword.attackDistance, sword.reach = nil, 3
    require("match/rounds").ReturnHome()
    wait(1)
    test.Equal(sword.attackDistance, 3, "distance from which bots attack")
end)

test.RunCase("a weapon has its new number after a developer has changed its file and returned home", function()
    engine.Assets.Load("weapons/bomb").root:GetComponentInChildren(game.WeaponPickUp, true).id = 99
    require("match/rounds").ReturnHome()
    wait(1)
    test.Equal(weapons.FindNumber("bomb"), 99, "number of the weapon")
end)

quit(test.GetExitCode())
