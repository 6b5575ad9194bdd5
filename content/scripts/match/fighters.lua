-- Makes fighters, and turns what players do into commands.

local Vector3, Time = engine.Vector3, engine.Time
local fighters = {}

local colors = {[0] = "yellow", "blue", "red", "green"}
local template

--- Is there anything to stand on to that side, a gap further at most?
local function HasGround(from, aside)
    for _, step in ipairs {0.8, 2, 3.2} do
        local above = Vector3(0, from.y, from.z + aside * step)
        for _, hit in ipairs(engine.Physics.RaycastAll(above, Vector3(0, -1, 0), 9)) do
            if not hit.rigidbody then return true end
        end
    end
    return false
end

--- Opponents keep their distance, and follow nobody over an edge.
local function IsTooFar(head, target)
    return target.y > -6 and (target - head).magnitude > 1.1 and HasGround(head, target.z > head.z and 1 or -1)
end

--- A fighter in player slot 0 to 3. Without `actions`, the computer drives it.
function fighters.Create(slot, position, actions)
    template = template or engine.Assets.Load("fighter/fighter")
    local fighter = engine.Scene.CopyAt(template.root, position):GetComponent(game.Controller)
    fighter.playerID = slot
    fighter.global_id = slot + 1
    fighter:SetCollision(true)
    fighter.isAI = actions == nil
    fighter:SetLookDirection(position.z > 0)
    fighter.info:SetCharMaterial(engine.Assets.Load("materials/" .. colors[slot]))
    if actions then
        fighter:TakeLocalControl(actions)
    else
        fighter.HasControl = true
    end
    game.MultiplayerManager.Instance:AddPlayer(fighter)
    return fighter
end

--- Lets the computer loose on a fighter that nobody drives.
function fighters.Wake(fighter)
    local ai = fighter:GetComponent(game.AI)
    ai.rangeHandler = IsTooFar
    ai.onDie = function() ai.enabled = false end -- the body stays until the round is over
    ai.enabled = true
end

--- Towards the pointer, or where the stick points.
local function Aim(fighter, actions)
    local camera = engine.Camera.main
    if actions.InputType == game.InputType.Keyboard and camera then
        local pointer = engine.Input.mousePosition
        local at = camera:ScreenToWorldPoint(Vector3(pointer.x, pointer.y, 0))
        local from = fighter.Torso.position
        fighter:UserAimForLua(from.z - at.z, at.y - from.y, true)
        return from.z - at.z
    end
    fighter:UserAim()
    return -fighter.Aimer.forward.z
end

local function IsUpright(fighter)
    return fighter.Torso.up.y > 0.5 -- who lies against a wall would only be held there
end

--- One game frame of a player's commands.
function fighters.Drive(fighter, actions)
    if fighter.info.isDead then return end
    local aside = Aim(fighter, actions)
    local stick = actions.Movement.X
    if math.abs(stick) > 0.2 and Time.frameHasFixedStep and IsUpright(fighter) then
        if stick < 0 then fighter:Left() else fighter:Right() end
    elseif math.abs(stick) <= 0.2 then
        fighter.info.paceState = 0
        if math.abs(aside) > 0.3 then fighter:SetLookDirection(aside > 0) end
    end
    if actions.JumpWasPressed then fighter:Jump() end
    if actions.PunchOrFire.wasPressed then fighter:Attack() end
    if actions.Block.isHeld then fighter:StartBlock() end
    if actions.Block.wasReleased then fighter:EndBlock() end
end

return fighters
