-- Makes fighters, and turns what players do into commands.

local punches = require "match/punches"
local weapons = require "match/weapons"
local wardrobe = require "match/wardrobe"
local Vector3, Time = engine.Vector3, engine.Time
local fighters = {}

local template

--- In the colour that it has chosen.
function fighters.Paint(fighter)
    fighter.info:SetCharMaterial(engine.Assets.Load("materials/" .. wardrobe.Color(fighter)))
end

--- A fighter in player slot 0 to 3, who lasts for the whole match. Without `actions`, the computer drives it: it is a
-- player like others, whose `AI` is switched on. (`isAI` marks the horde.)
--
-- In an online match `online` says who it is: {id, isRemote}. Others' fighters only follow what their device tells.
function fighters.Create(slot, position, actions, online)
    template = template or engine.Assets.Load("fighter/fighter")
    game.CharacterPrefab.Prefab = template.root -- whoever else makes fighters takes them from there
    local fighter = engine.Scene.CopyAt(template.root, position):GetComponent(game.Controller)
    fighter.playerID = slot
    fighter.global_id = online and online.id or slot + 1
    fighter:SetCollision(true)
    fighter:SetLookDirection(position.z > 0)
    wardrobe.Dress(fighter, actions ~= nil, online)
    if actions then
        fighter:TakeLocalControl(actions)
        fighter:GetComponent(engine.SortingGroup).sortingOrder = 1 -- people see themselves in any heap
    else
        fighter.HasControl = not (online and online.isRemote)
    end
    fighter.NetworkPlayer:InitNetworkSpawnID(slot)
    if fighter.HasControl then fighter.NetworkPlayer:TakeLocalControl() end
    game.MultiplayerManager.Instance:AddPlayer(fighter)
    fighter.HeaderHandler:RestoreHealth() -- its rule may ask who that is
    return fighter
end

--- Puts a fighter elsewhere as it is, by its torso.
function fighters.Carry(fighter, place)
    fighter.object.position = fighter.object.position + place - fighter.Torso.position
end

--- Puts a fighter on its feet, on that ground, as straight as it was made. Bent as it came, one in a hundred would still lie
-- there when the fight begins: knees that are bent for the other direction throw it over. A weapon comes along.
function fighters.Move(fighter, ground)
    local made, weapon = template.root:Find("physics_bone"), fighter.fighting.weapon
    local inHand = weapon and weapon.object.position - fighter.Torso.position
    fighter.object.position = ground
    for _, part in ipairs(fighter.Rigidbodies) do
        local bone = made:Find(part.object.name)
        if bone then -- not what sticks in somebody
            part.object.localPosition, part.object.localRotation = bone.localPosition, bone.localRotation
        end
        part.velocity, part.angularVelocity = Vector3(0, 0, 0), Vector3(0, 0, 0)
    end
    if weapon then weapon.object.position = fighter.Torso.position + inHand end -- or it would fly after it
    fighter:SetLookDirection(ground.z > 0)
end

local aimsWithMouse = setmetatable({}, {__mode = "k"}) -- action sets

--- From when the mouse is touched until the keyboard punches.
local function AimsWithMouse(actions)
    if actions.lastInput == engine.InputKind.Mouse then aimsWithMouse[actions] = true end
    if actions.PunchOrFireWithKeyBoard.wasPressed then aimsWithMouse[actions] = nil end
    return aimsWithMouse[actions]
end

--- Towards the pointer, or where stick or keys point. Returns how far to the right that is.
local function Aim(fighter, actions)
    if actions.InputType == game.InputType.Controller then
        fighter:UserAim()
        return -fighter.Aimer.forward.z
    end
    local aside, up = actions.Movement.X, actions.Movement.Y
    if aside == 0 then aside = fighter:GetLookDirection() and 1 or -1 end
    if AimsWithMouse(actions) then
        local pointer, from = engine.Input.mousePosition, fighter.Torso.position
        local at = engine.Camera.main:ScreenToWorldPoint(Vector3(pointer.x, pointer.y, 0))
        aside, up = from.z - at.z, at.y - from.y
    end
    fighter:UserAimForLua(aside, up, true)
    return aside
end

local function IsUpright(fighter)
    return fighter.Torso.up.y > 0.5 -- who lies against a wall would only be held there
end

--- Hands hold on to what they touch while the button is down. A load is carried over the head; letting go throws it.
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

local hasThrown = setmetatable({}, {__mode = "k"}) -- with this press of the button

--- Armed hands throw their weapon. They grab with the next press, not with the same.
local function Throw(fighter, button)
    if fighter.fighting.HasWeapon then
        weapons.Throw(fighter, button)
        hasThrown[fighter] = true
    elseif not hasThrown[fighter] then
        Grab(fighter, button)
    end
    hasThrown[fighter] = hasThrown[fighter] and button.isHeld
end

local walked = setmetatable({}, {__mode = "k"}) -- when somebody last made them
local touched = setmetatable({}, {__mode = "k"}) -- when somebody last pressed a key for them

--- Has somebody touched a key for this one? Of those on other devices nobody here knows better.
function fighters.HasBegun(fighter) return touched[fighter] ~= nil or not fighter.HasControl end

--- Does somebody play this one, or has nobody touched a key since that moment, nor for ten seconds?
function fighters.IsPlayed(fighter, since)
    return not fighter.HasControl or Time.time - math.max(touched[fighter] or since, since) < 10
end

--- On their own feet, not by the last blow.
function fighters.CameByThemselves(fighter)
    return Time.time - (walked[fighter] or -math.huge) < math.min(2, fighter.HeaderHandler.sinceDamage)
end

--- Runs when the stick is pushed aside, by one of the two commands given. Who stands looks where the aim is.
function fighters.Run(fighter, stick, aside, left, right)
    if math.abs(stick) > 0.2 then walked[fighter], touched[fighter] = Time.time, Time.time end
    if math.abs(stick) <= 0.2 then
        fighter.info.paceState = 0
        if math.abs(aside) > 0.3 then fighter:SetLookDirection(aside > 0) end
    elseif Time.frameHasFixedStep and IsUpright(fighter) then
        if stick < 0 then left(fighter) else right(fighter) end
    end
end

local patience = 0.12 -- seconds; a button pressed a little early still counts
local jumpWanted = setmetatable({}, {__mode = "k"})

--- Who lies gets up before he jumps, or he would come down on his head again. Above an abyss any jump is a good one.
function fighters.MayJump(fighter)
    local others = bit.bnot(bit.lshift(1, fighter.Torso.layer))
    return IsUpright(fighter) or not engine.Physics.Raycast(fighter.Torso.position, Vector3(0, -1, 0), 8, others)
end

--- The key that aims up also jumps, and a jump lets go of the load.
local function IsLifting(fighter, buttons)
    local isKeyboard = buttons.Movement and buttons.InputType ~= game.InputType.Controller
    return isKeyboard and fighter.grabHandler.heldRig and buttons.Movement.Y > 0.5
end

--- What hands do on buttons: those of an action set, or others that answer alike.
function fighters.Act(fighter, buttons)
    if buttons.JumpWasPressed or buttons.PunchOrFire.wasPressed then touched[fighter] = Time.time end
    if buttons.JumpWasPressed and not IsLifting(fighter, buttons) then jumpWanted[fighter] = Time.time + patience end
    if Time.time < (jumpWanted[fighter] or 0) then
        if fighters.MayJump(fighter) then fighter:Jump() else jumpWanted[fighter] = Time.time + patience end
    end
    punches.Use(fighter, buttons.PunchOrFire)
    weapons.Use(fighter, buttons.PunchOrFire)
    if buttons.Block.isHeld then fighter:StartBlock() else fighter:EndBlock() end
    if buttons.Throw then Throw(fighter, buttons.Throw) end
end

--- One game frame of a player's commands.
function fighters.Drive(fighter, actions)
    if fighter.info.isDead then return end
    local aside = Aim(fighter, actions)
    local stick = actions.Movement.Value
    if fighter.canFly and stick.magnitude > 0 then fighter:FlyForLua(stick.x, stick.y) end -- it also turns the fighter
    fighters.Run(fighter, stick.x, aside, fighter.Left, fighter.Right)
    fighters.Act(fighter, actions)
end

--- Nobody holds a button any more.
local function LetGoOfButtons(fighter)
    jumpWanted[fighter], hasThrown[fighter] = nil, nil
    punches.Stop(fighter)
    weapons.Stop(fighter)
    fighter:EndBlock()
    fighter.grabHandler:EndGrab()
    fighter.info.paceState = 0
end

--- Whatever buttons and blows began ends here. The end of a round and leaving pass through this: what a fighter can hold, do
-- or suffer belongs into it, or into the half of the program, `Controller::CancelActions`.
function fighters.LetGo(fighter)
    LetGoOfButtons(fighter)
    fighter:CancelActions()
end

--- From now on somebody drives this fighter, or without `actions` the computer. Whatever others did to it stays: ice and grips
-- would end by the view button.
function fighters.HandOver(fighter, actions)
    LetGoOfButtons(fighter)
    fighter:GetComponent(game.AI).enabled = false
    fighter:TakeLocalControl(actions)
    fighter:GetComponent(engine.SortingGroup).sortingOrder = actions and 1 or 0
end

--- Until the next fight, which all begin with empty hands.
function fighters.Rest(fighter)
    fighters.LetGo(fighter)
    fighter:GetComponent(game.AI).enabled = false
    if fighter.fighting.HasWeapon then fighter.fighting:Dissarm() end
end

return fighters
