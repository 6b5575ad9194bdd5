-- Creates fighters, and translates the input of players into actions of their fighters.

local punches = require "match/punches"
local wardrobe = require "match/wardrobe"
local weapons = require "match/weapons"
local Vector3, Time = engine.Vector3, engine.Time
local fighters = {}

local template

-- When a developer changes the file of the fighters, the old template is destroyed. Copy new fighters from the new one.
engine.Assets.refreshed:Add(function(asset)
    if asset.name == "fighter/fighter" then game.CharacterPrefab.Prefab = asset.root end
end)

--- Gives a fighter the color that was chosen in the wardrobe.
function fighters.UpdateColor(fighter)
    fighter.info:SetCharMaterial(engine.Assets.Load("materials/" .. wardrobe.GetColor(fighter)))
end

--- Creates a fighter in the active scene.
--   slot         the player slot, from 0 to 3
--   position     where the fighter appears
--   inputActions the input of the player who controls the fighter; nil for bots and remote fighters
--   onlineData   nil, or data from an online match: the fighter's `id`, its `clothes`, and `isRemote` if another device
--                controls the fighter
-- The field `isAI` of a fighter doesn't mean that it is a bot. It marks bosses, and the additional opponents of the
-- horde.
function fighters.Create(slot, position, inputActions, onlineData)
    template = template or engine.Assets.Load("fighter/fighter")
    game.CharacterPrefab.Prefab = template.root -- the game uses this template when it creates fighters itself
    local fighter = engine.Scene.CopyAt(template.root, position):GetComponent(game.Controller)
    fighter.playerID = slot
    fighter.global_id = onlineData and onlineData.id or slot + 1
    fighter:SetCollision(true)
    fighter:SetLookDirection(position.z > 0)
    wardrobe.DressNewFighter(fighter, inputActions ~= nil, onlineData)
    if inputActions then
        fighter:TakeLocalControl(inputActions)
        fighter:GetComponent(engine.SortingGroup).sortingOrder = 1 -- fighters of players are drawn in front of bots
    else
        fighter.HasControl = not (onlineData and onlineData.isRemote)
    end
    fighter.NetworkPlayer:InitNetworkSpawnID(slot)
    if fighter.HasControl then fighter.NetworkPlayer:TakeLocalControl() end
    game.MultiplayerManager.Instance:AddPlayer(fighter)
    fighter.HeaderHandler:RestoreHealth() -- comes last, because the rule for the starting health may look up the fighter
    return fighter
end

--- Moves a fighter so that its torso is at `position`. The pose of the fighter doesn't change.
function fighters.SetTorsoPosition(fighter, position)
    fighter.object.position = fighter.object.position + position - fighter.Torso.position
end

--- Changes the pose of a fighter towards the upright pose of a new fighter, without moving the torso. `progress` says how
-- far: 0 keeps the pose, and 1 completes the change.
function fighters.StraightenUp(fighter, progress)
    local Slerp, templateBones, torso = engine.Quaternion.Slerp, template.root:Find("physics_bone"), fighter.Torso
    local center, tilt = torso.localPosition, torso.localRotation
    local newTilt, templateCenter = Slerp(tilt, engine.Quaternion(), progress), templateBones:Find("torso").localPosition
    for _, part in ipairs(fighter.Rigidbodies) do
        local bone = templateBones:Find(part.object.name)
        if bone then -- skips objects that are stuck in the body, such as arrows
            -- Turn the body as a whole. Otherwise, a fighter who stands on the head would shrink on the way.
            local offset, rotation = tilt.inverse * (part.object.localPosition - center), tilt.inverse * part.object.localRotation
            offset = offset + (bone.localPosition - templateCenter - offset) * progress
            part.object.localPosition = center + newTilt * offset
            part.object.localRotation = newTilt * Slerp(rotation, bone.localRotation, progress)
        end
    end
end

--- Places a fighter on the ground, in the upright pose of a new fighter and with its weapon in the hand. The pose has
-- to be reset, because bent knees make a fighter fall over when it turns round. Otherwise, one fighter in a hundred
-- would lie on the ground when the fight begins.
function fighters.PlaceOnGround(fighter, groundPosition)
    local templateBones, weapon = template.root:Find("physics_bone"), fighter.fighting.weapon
    local weaponOffset = weapon and weapon.object.position - fighter.Torso.position
    fighter.object.position = groundPosition
    for _, part in ipairs(fighter.Rigidbodies) do
        local bone = templateBones:Find(part.object.name)
        if bone then -- skips objects that are stuck in the body, such as arrows
            part.object.localPosition, part.object.localRotation = bone.localPosition, bone.localRotation
        end
        part.velocity, part.angularVelocity = Vector3(0, 0, 0), Vector3(0, 0, 0)
    end
    -- The weapon has to move together with the fighter. Otherwise it would be pulled across the map.
    if weapon then weapon.object.position = fighter.Torso.position + weaponOffset end
    fighter:SetLookDirection(groundPosition.z > 0)
    fighter.NetworkPlayer.isLerping = false -- a remote fighter must not continue to its position on the last map
end

local aimsWithMouse = setmetatable({}, {__mode = "k"}) -- for each player's input: whether the player aims with the mouse

--- Returns whether a player aims with the mouse. This is true from the first use of the mouse until the player punches
-- with the keyboard.
local function AimsWithMouse(inputActions)
    if inputActions.lastInput == engine.InputKind.Mouse then aimsWithMouse[inputActions] = true end
    if inputActions.PunchOrFireWithKeyBoard.wasPressed then aimsWithMouse[inputActions] = nil end
    return aimsWithMouse[inputActions]
end

--- Makes a fighter aim at the mouse pointer, or in the direction of the stick or keys. Returns the horizontal part of
-- the direction, which is above 0 if the fighter aims to the right.
local function Aim(fighter, inputActions)
    if inputActions.InputType == game.InputType.Controller then
        fighter:UserAim()
        return -fighter.Aimer.forward.z
    end
    local right, up = inputActions.Movement.X, inputActions.Movement.Y
    if right == 0 then right = fighter:GetLookDirection() and 1 or -1 end
    if AimsWithMouse(inputActions) then
        local pointer, from = engine.Input.mousePosition, fighter.Torso.position
        local at = engine.Camera.main:ScreenToWorldPoint(Vector3(pointer.x, pointer.y, 0))
        right, up = from.z - at.z, at.y - from.y
    end
    fighter:UserAimForLua(right, up, true)
    return right
end

local function IsUpright(fighter)
    return fighter.Torso.up.y > 0.5
end

--- Makes a fighter grab the object that its hands touch, while the button is held. The fighter carries the object over
-- its head, and throws it when the button is released.
local function GrabOrThrowObject(fighter, button)
    local grab = fighter.grabHandler
    if not button.isHeld then
        if grab.heldRig then grab:Throw() elseif grab.isGrabbing then grab:StopGrabbing() end
    elseif not grab.isGrabbing then
        grab:StartNewGrab()
    elseif grab.isHoldingSomething and not grab.isHoldingSomethingAnchored and not grab.heldRig then
        for _, hand in ipairs(grab.grabbers) do grab.heldRig = grab.heldRig or hand.held end
        grab.isCarryingSomething = true
    end
end

local hasThrown = setmetatable({}, {__mode = "k"}) -- fighters that have thrown a weapon since the button was pressed

--- Makes a fighter throw its weapon, or grab an object if it has no weapon. After throwing a weapon, the fighter only
-- grabs when the button is pressed again.
local function ThrowOrGrab(fighter, button)
    if fighter.fighting.HasWeapon then
        weapons.ThrowWeaponIfPressed(fighter, button)
        hasThrown[fighter] = true
    elseif not hasThrown[fighter] then
        GrabOrThrowObject(fighter, button)
    end
    hasThrown[fighter] = hasThrown[fighter] and button.isHeld
end

local lastRunTime = setmetatable({}, {__mode = "k"}) -- for each fighter: when a player last made it run
local lastInputTime = setmetatable({}, {__mode = "k"}) -- when a player last made each fighter run, jump or attack

--- Returns whether a player has ever made this fighter run, jump or attack. Always returns true for remote fighters.
function fighters.HasReceivedInput(fighter) return lastInputTime[fighter] ~= nil or not fighter.HasControl end

--- Returns whether a player has made this fighter run, jump or attack within the last ten seconds. Also returns true in
-- the first ten seconds after `fightStartTime`, and for remote fighters.
function fighters.IsPlayerActive(fighter, fightStartTime)
    return not fighter.HasControl or Time.time - math.max(lastInputTime[fighter] or fightStartTime, fightStartTime) < 10
end

--- Returns whether a fighter came to its current place by running. Returns false if a hit threw it there.
function fighters.WasJustRunning(fighter)
    return Time.time - (lastRunTime[fighter] or -math.huge) < math.min(2, fighter.HeaderHandler.sinceDamage)
end

--- Makes a fighter run while the stick is pushed to the side, by calling `runLeft` or `runRight`. Otherwise, the
-- fighter turns in the direction in which it aims. `stickX` and `aimX` are above 0 for the right side. A fighter that
-- lies on the ground can't run, because it would be pressed against a wall.
function fighters.RunOrTurn(fighter, stickX, aimX, runLeft, runRight)
    if math.abs(stickX) > 0.2 then lastRunTime[fighter], lastInputTime[fighter] = Time.time, Time.time end
    if math.abs(stickX) <= 0.2 then
        fighter.info.paceState = 0
        if math.abs(aimX) > 0.3 then fighter:SetLookDirection(aimX > 0) end
    elseif Time.frameHasFixedStep and IsUpright(fighter) then
        if stickX < 0 then runLeft(fighter) else runRight(fighter) end
    end
end

local buttonSeconds = 0.12 -- seconds for which a button press stays valid, because players often press slightly too early
local jumpRequestedUntil = setmetatable({}, {__mode = "k"})

--- Returns whether a fighter may jump. A fighter that lies on the ground has to get up first. Otherwise it would land
-- on its head. Above an abyss, every fighter may jump.
function fighters.CanJump(fighter)
    local otherLayers = bit.bnot(bit.lshift(1, fighter.Torso.layer))
    return IsUpright(fighter) or not engine.Physics.Raycast(fighter.Torso.position, Vector3(0, -1, 0), 8, otherLayers)
end

--- Returns whether a keyboard player is aiming upwards with a carried object. The key for this is also the key for
-- jumping, but a jump would drop the object.
local function IsAimingCarriedObjectUpwards(fighter, buttons)
    local isKeyboard = buttons.Movement and buttons.InputType ~= game.InputType.Controller
    return isKeyboard and fighter.grabHandler.heldRig and buttons.Movement.Y > 0.5
end

--- Makes a fighter jump, attack, block and throw when the buttons are pressed. `buttons` is the input of a player, or a
-- table with the same fields.
function fighters.HandleButtons(fighter, buttons)
    if buttons.JumpWasPressed or buttons.PunchOrFire.wasPressed then lastInputTime[fighter] = Time.time end
    if buttons.JumpWasPressed and not IsAimingCarriedObjectUpwards(fighter, buttons) then
        jumpRequestedUntil[fighter] = Time.time + buttonSeconds
    end
    if Time.time < (jumpRequestedUntil[fighter] or 0) then
        -- A fighter that lies on the ground jumps as soon as it has got up.
        if fighters.CanJump(fighter) then fighter:Jump() else jumpRequestedUntil[fighter] = Time.time + buttonSeconds end
    end
    punches.HandleAttackButton(fighter, buttons.PunchOrFire)
    weapons.HandleAttackButton(fighter, buttons.PunchOrFire)
    if buttons.Block.isHeld then fighter:StartBlock() else fighter:EndBlock() end
    if buttons.Throw then ThrowOrGrab(fighter, buttons.Throw) end
end

--- Applies the input of a player to a fighter. Called in every frame.
function fighters.HandleInput(fighter, inputActions)
    if fighter.info.isDead then return end
    local aim = Aim(fighter, inputActions)
    local stick = inputActions.Movement.Value
    if fighter.canFly and stick.magnitude > 0 then fighter:FlyForLua(stick.x, stick.y) end -- also turns the fighter round
    fighters.RunOrTurn(fighter, stick.x, aim, fighter.Left, fighter.Right)
    fighters.HandleButtons(fighter, inputActions)
end

--- Ends all actions that continue while a button is held, such as blocking and grabbing.
local function StopOngoingActions(fighter)
    jumpRequestedUntil[fighter], hasThrown[fighter] = nil, nil
    punches.Cancel(fighter)
    weapons.CancelAttack(fighter)
    fighter:EndBlock()
    fighter.grabHandler:EndGrab()
    fighter.info.paceState = 0
end

--- Ends all actions of a fighter, and all effects of hits such as ice. Called at the end of a round, and before a
-- fighter is removed. If you add an ability or an effect, end it here or in the C++ method `Controller::CancelActions`.
function fighters.CancelActionsAndEffects(fighter)
    StopOngoingActions(fighter)
    fighter:CancelActions()
end

--- Gives the control of a fighter to a player. If `inputActions` is nil, the fighter stands still until `bots.Activate`
-- is called. The effects of hits remain. Otherwise players could get rid of ice, or of an opponent's grip, by leaving
-- the game.
function fighters.AssignInput(fighter, inputActions)
    StopOngoingActions(fighter)
    fighter:GetComponent(game.AI).enabled = false
    fighter:TakeLocalControl(inputActions)
    fighter:GetComponent(engine.SortingGroup).sortingOrder = inputActions and 1 or 0
end

--- Stops a fighter until the next fight, and removes its weapon, because every fight begins without weapons.
function fighters.StopAndDisarm(fighter)
    fighters.CancelActionsAndEffects(fighter)
    fighter:GetComponent(game.AI).enabled = false
    if fighter.fighting.HasWeapon then fighter.fighting:Dissarm() end
end

return fighters
