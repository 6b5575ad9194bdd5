-- Determines how strong punches are. Pressing the button starts a quick punch. Holding the button charges a stronger
-- punch, which starts when the button is released or the charge is complete.

local Time = engine.Time
local punches = {
    -- Factors for the damage, the knockback, the size of the fist and the force of the arm. With the factor 1, a punch
    -- takes 15 health.
    jab = {damage = 0.7, impact_force = 2.2},
    kick = {damage = 0.8, impact_force = 3.6},
}

local chargeStart, chargeEnd = 0.3, 0.75 -- seconds after which charging begins and is complete
local states = setmetatable({}, {__mode = "k"}) -- for each fighter: since when the button is held, and the requested punch
local currentCharges = {} -- for each fighter id: how far the current punch was charged

--- Returns the strength factors of a charged punch. `charge` is between 0 and 1.
local function GetChargedStrength(charge)
    return {damage = 0.7 + 0.8 * charge, impact_force = 2.2 + 3 * charge, bullet_scale = 1 + 0.4 * charge,
            forward_force = 1 + 0.5 * charge}
end

--- Returns the strength factors of a fighter's current attack, which is a kick in the air and otherwise a punch.
function punches.GetStrength(fighter)
    if fighter.info.sinceGrounded > 0.3 then return punches.kick end
    local charge = currentCharges[fighter.global_id] or 0
    return charge > 0 and GetChargedStrength(charge) or punches.jab
end

--- Called when a punch begins to strike, after the arm was pulled back. Resets the charge for the next punch.
function punches.ResetCharge(fighterId) currentCharges[fighterId] = nil end

local function ShowCharge(fighter, charge)
    for _, hand in ipairs {"hand_left", "hand_right"} do
        local glow = fighter.object:Find("physics_bone/" .. hand .. "/wind_up")
        glow:SetActive(charge > 0)
        glow.localScale = engine.Vector3(1, 1, 1) * (0.4 + 0.6 * charge)
    end
end

local function RequestPunch(punchState, charge)
    -- The request is valid for 0.2 seconds, because players often press the button slightly too early.
    punchState.requestedCharge, punchState.requestedUntil = charge, Time.time + 0.2
end

--- Stops charging a punch, and cancels a requested punch that hasn't started.
function punches.Cancel(fighter)
    currentCharges[fighter.global_id] = nil
    if not states[fighter] then return end
    states[fighter] = nil
    ShowCharge(fighter, 0)
end

--- Returns how far the next punch is charged, from 0 to 1. Requests a quick punch when the button is pressed. Requests
-- a charged punch when the button is released or the charge is complete.
local function UpdateCharge(punchState, isButtonHeld)
    local held = punchState.heldSince and Time.time - punchState.heldSince or 0
    if not isButtonHeld then
        if held > chargeStart then RequestPunch(punchState, math.min(held / chargeEnd, 1)) end
        punchState.heldSince = nil
        return 0
    end
    if not punchState.heldSince or held > chargeEnd then
        RequestPunch(punchState, punchState.heldSince and 1 or 0)
        punchState.heldSince = Time.time
        return 0
    end
    return math.max(0, (held - chargeStart) / (chargeEnd - chargeStart))
end

--- Makes a fighter without a weapon punch when the attack button is pressed. `button` belongs to the input of a player,
-- or is a table with the same fields.
function punches.HandleAttackButton(fighter, button)
    if fighter.fighting.HasWeapon then return punches.Cancel(fighter) end
    local state = states[fighter]
    if not state then
        if not button.isHeld then return end
        state = {charge = 0}
        states[fighter] = state
    end
    local charge = UpdateCharge(state, button.isHeld)
    if charge ~= state.charge then ShowCharge(fighter, charge) end
    state.charge = charge
    if not state.requestedCharge then return end
    local fighting, hasBegun = fighter.fighting, false
    if fighting.punchCD > 0 then -- the pause after the last punch is over
        currentCharges[fighter.global_id] = state.requestedCharge
        fighter:Attack() -- does nothing while the fighter blocks
        hasBegun = fighting.punchCD < 0
    end
    if hasBegun or Time.time > state.requestedUntil then state.requestedCharge = nil end
end

return punches
