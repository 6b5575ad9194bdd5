-- Creates fighters, and translates the input of players into actions of their fighter.

local punches = require "match/punches"
local wardrobe = require "match/wardrobe"
local weapons = require "match/weapons"
local Vector3, Time = engine.Vector3, engine.Time
local fighters = {}

local template

--- Gives the body the colour that was chosen in the wardrobe.
function fighters.ApplyColor(fighter)
    fighter.info:SetCharMaterial(engine.Assets.Load("materials/" .. wardrobe.GetColor(fighter)))
end

--- Creates a fighter in player slot 0 to 3. It exists until the match ends. `actions` is the input of the player who
-- controls it. Without `actions` it is a bot, which the component `AI` controls. (`isAI` means something else: it
-- marks the additional opponents of the horde.)
-- In an online match, `online` is a table with the fighter's `id` and `isRemote`. Remote fighters only repeat what
-- their own device reports.
function fighters.Create(slot, position, actions, online)
    template = template or engine.Assets.Load("fighter/fighter")
    game.CharacterPrefab.Prefab = template.root -- the game uses this template when it creates fighters itself
    local fighter = engine.Scene.CopyAt(template.root, position):GetComponent(game.Controller)
    fighter.playerID = slot
    fighter.global_id = online and online.id or slot + 1
    fighter:SetCollision(true)
    fighter:SetLookDirection(position.z > 0)
    wardrobe.DressNewFighter(fighter, actions ~= nil, online)
    if actions then
        fighter:TakeLocalControl(actions)
        fighter:GetComponent(engine.SortingGroup).sortingOrder = 1 -- fighters of players are drawn in front of bots
    else
        fighter.HasControl = not (online and online.isRemote)
    end
    fighter.NetworkPlayer:InitNetworkSpawnID(slot)
    if fighter.HasControl then fighter.NetworkPlayer:TakeLocalControl() end
    game.MultiplayerManager.Instance:AddPlayer(fighter)
    fighter.HeaderHandler:RestoreHealth() -- comes last, because the rule for the starting health may look up the fighter
    return fighter
end

--- Moves a fighter so that its torso is at `place`. Its pose doesn't change.
function fighters.SetTorsoPosition(fighter, place)
    fighter.object.position = fighter.object.position + place - fighter.Torso.position
end

--- Places a fighter upright on the ground, in the same pose as a new one, with its weapon in the hand. If it kept its
-- old pose, one fighter in a hundred would still lie on the ground when the fight begins, because its bent knees make
-- it fall over when it turns round.
function fighters.PlaceOnGround(fighter, ground)
    local templateBones, weapon = template.root:Find("physics_bone"), fighter.fighting.weapon
    local weaponOffset = weapon and weapon.object.position - fighter.Torso.position
    fighter.object.position = ground
    for _, part in ipairs(fighter.Rigidbodies) do
        local bone = templateBones:Find(part.object.name)
        if bone then -- skips objects that are stuck in the body, such as arrows
            part.object.localPosition, part.object.localRotation = bone.localPosition, bone.localRotation
        end
        part.velocity, part.angularVelocity = Vector3(0, 0, 0), Vector3(0, 0, 0)
    end
    -- Otherwise it would be pulled across the map.
    if weapon then weapon.object.position = fighter.Torso.position + weaponOffset end
    fighter:SetLookDirection(ground.z > 0)
end

local aimsWithMouse = setmetatable({}, {__mode = "k"}) -- action sets of players who aim with the mouse

--- Returns whether a player aims with the mouse. That begins when the mouse is used and ends with a punch by keyboard.
local function AimsWithMouse(actions)
    if actions.lastInput == engine.InputKind.Mouse then aimsWithMouse[actions] = true end
    if actions.PunchOrFireWithKeyBoard.wasPressed then aimsWithMouse[actions] = nil end
    return aimsWithMouse[actions]
end

--- Aims at the mouse pointer, or in the direction of the stick or the keys. Returns how far to the right it points.
local function Aim(fighter, actions)
    if actions.InputType == game.InputType.Controller then
        fighter:UserAim()
        return -fighter.Aimer.forward.z
    end
    local right, up = actions.Movement.X, actions.Movement.Y
    if right == 0 then right = fighter:GetLookDirection() and 1 or -1 end
    if AimsWithMouse(actions) then
        local pointer, from = engine.Input.mousePosition, fighter.Torso.position
        local at = engine.Camera.main:ScreenToWorldPoint(Vector3(pointer.x, pointer.y, 0))
        right, up = from.z - at.z, at.y - from.y
    end
    fighter:UserAimForLua(right, up, true)
    return right
end

local function IsUpright(fighter)
    return fighter.Torso.up.y > 0.5 -- running would press a fighter that lies on the ground against a wall
end

--- Grabs what the hands touch while the button is held. The fighter carries the object over its head, and throws it
-- when the button is released.
local function Grab(fighter, button)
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

local hasThrown = setmetatable({}, {__mode = "k"}) -- fighters that threw a weapon with the current press of the button

--- Throws the weapon if the fighter has one, otherwise grabs. After a throw, only the next press of the button grabs.
local function Throw(fighter, button)
    if fighter.fighting.HasWeapon then
        weapons.ThrowWhenPressed(fighter, button)
        hasThrown[fighter] = true
    elseif not hasThrown[fighter] then
        Grab(fighter, button)
    end
    hasThrown[fighter] = hasThrown[fighter] and button.isHeld
end

local lastRunTime = setmetatable({}, {__mode = "k"}) -- for each fighter: when a player last made it run
local lastInputTime = setmetatable({}, {__mode = "k"}) -- for each fighter: when a player last pressed a key

--- Returns whether a player has pressed a key for this fighter. For remote fighters, the answer is always yes.
function fighters.HasPressedKey(fighter) return lastInputTime[fighter] ~= nil or not fighter.HasControl end

--- Returns whether somebody still plays this fighter. After ten seconds without a key press, the answer is no. `since`
-- is when the fight began, because the seconds before that don't count.
function fighters.IsPlayed(fighter, since)
    return not fighter.HasControl or Time.time - math.max(lastInputTime[fighter] or since, since) < 10
end

--- Returns whether a fighter has just been running. The result is false if it was thrown here by a hit.
function fighters.MovedByItself(fighter)
    return Time.time - (lastRunTime[fighter] or -math.huge) < math.min(2, fighter.HeaderHandler.sinceDamage)
end

--- Runs if the stick is pushed to the side, by calling `left` or `right`. Otherwise the fighter turns to where it aims.
-- `aim` is how far that is to the right.
function fighters.Run(fighter, stick, aim, left, right)
    if math.abs(stick) > 0.2 then lastRunTime[fighter], lastInputTime[fighter] = Time.time, Time.time end
    if math.abs(stick) <= 0.2 then
        fighter.info.paceState = 0
        if math.abs(aim) > 0.3 then fighter:SetLookDirection(aim > 0) end
    elseif Time.frameHasFixedStep and IsUpright(fighter) then
        if stick < 0 then left(fighter) else right(fighter) end
    end
end

local buttonSeconds = 0.12 -- seconds for which a button press stays valid, because players often press slightly too early
local jumpRequestedUntil = setmetatable({}, {__mode = "k"})

--- Returns whether a fighter may jump. One that lies on the ground has to get up first, or it would land on its head
-- again. Above an abyss, every jump is allowed.
function fighters.CanJump(fighter)
    local others = bit.bnot(bit.lshift(1, fighter.Torso.layer))
    return IsUpright(fighter) or not engine.Physics.Raycast(fighter.Torso.position, Vector3(0, -1, 0), 8, others)
end

--- Returns whether a keyboard player is aiming upwards with a carried object. The same key jumps, and a jump would drop
-- the object.
local function IsAimingUpWithObject(fighter, buttons)
    local isKeyboard = buttons.Movement and buttons.InputType ~= game.InputType.Controller
    return isKeyboard and fighter.grabHandler.heldRig and buttons.Movement.Y > 0.5
end

--- Makes the fighter jump, attack, block and throw when the buttons are pressed. `buttons` is an action set, or a table
-- with the same fields.
function fighters.HandleButtons(fighter, buttons)
    if buttons.JumpWasPressed or buttons.PunchOrFire.wasPressed then lastInputTime[fighter] = Time.time end
    if buttons.JumpWasPressed and not IsAimingUpWithObject(fighter, buttons) then
        jumpRequestedUntil[fighter] = Time.time + buttonSeconds
    end
    if Time.time < (jumpRequestedUntil[fighter] or 0) then
        if fighters.CanJump(fighter) then fighter:Jump() else jumpRequestedUntil[fighter] = Time.time + buttonSeconds end
    end
    punches.HandleButton(fighter, buttons.PunchOrFire)
    weapons.HandleButton(fighter, buttons.PunchOrFire)
    if buttons.Block.isHeld then fighter:StartBlock() else fighter:EndBlock() end
    if buttons.Throw then Throw(fighter, buttons.Throw) end
end

--- Applies the input of a player for one frame.
function fighters.HandleInput(fighter, actions)
    if fighter.info.isDead then return end
    local aim = Aim(fighter, actions)
    local stick = actions.Movement.Value
    if fighter.canFly and stick.magnitude > 0 then fighter:FlyForLua(stick.x, stick.y) end -- also turns the fighter round
    fighters.Run(fighter, stick.x, aim, fighter.Left, fighter.Right)
    fighters.HandleButtons(fighter, actions)
end

--- Ends everything that a held button does.
local function ReleaseButtons(fighter)
    jumpRequestedUntil[fighter], hasThrown[fighter] = nil, nil
    punches.Cancel(fighter)
    weapons.StopUsing(fighter)
    fighter:EndBlock()
    fighter.grabHandler:EndGrab()
    fighter.info.paceState = 0
end

--- Ends everything that a fighter does, and everything that hits have done to it. Called at the end of a round and when
-- a player leaves. New abilities and effects must be ended here or in the C++ method `Controller::CancelActions`.
function fighters.ResetState(fighter)
    ReleaseButtons(fighter)
    fighter:CancelActions()
end

--- Gives the control of a fighter to a player, or to the computer if `actions` is nil. Effects of hits remain.
-- Otherwise a player could get rid of ice, or of an opponent's grip, by leaving the game.
function fighters.AssignInput(fighter, actions)
    ReleaseButtons(fighter)
    fighter:GetComponent(game.AI).enabled = false
    fighter:TakeLocalControl(actions)
    fighter:GetComponent(engine.SortingGroup).sortingOrder = actions and 1 or 0
end

--- Stops a fighter and removes its weapon until the next fight, because every fight begins without weapons.
function fighters.StopAndDisarm(fighter)
    fighters.ResetState(fighter)
    fighter:GetComponent(game.AI).enabled = false
    if fighter.fighting.HasWeapon then fighter.fighting:Dissarm() end
end

return fighters
