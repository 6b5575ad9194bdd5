-- Determines how strong punches are. Pressing the button makes a quick punch. Holding it charges a stronger one, which
-- follows when the button is released, or when the charge is complete.

local Time = engine.Time
local punches = {
    -- Factors for the damage, the knock-back, the size of the fist and the force of the arm. With the factor 1, a
    -- punch takes 15 health.
    jab = {damage = 0.7, impact_force = 2.2},
    kick = {damage = 0.8, impact_force = 3.6},
}

local chargeStart, chargeEnd = 0.3, 0.75 -- seconds after which charging begins and is complete
local states = setmetatable({}, {__mode = "k"}) -- for each fighter: since when the button is held, and the requested punch
local currentCharges = {} -- for each fighter id: how far the current punch was charged

--- Returns the factors of a charged punch. `share` is the charge from 0 to 1.
local function GetChargedFactors(share)
    return {damage = 0.7 + 0.8 * share, impact_force = 2.2 + 3 * share, bullet_scale = 1 + 0.4 * share,
            forward_force = 1 + 0.5 * share}
end

--- Returns the factors of the punch that a fighter is making. In the air, it is a kick.
function punches.GetFactors(fighter)
    if fighter.info.sinceGrounded > 0.3 then return punches.kick end
    local share = currentCharges[fighter.global_id] or 0
    return share > 0 and GetChargedFactors(share) or punches.jab
end

--- Called when a punch has been started.
function punches.OnPunchStarted(fighterId) currentCharges[fighterId] = nil end

local function ShowCharge(fighter, share)
    for _, hand in ipairs {"hand_left", "hand_right"} do
        local glow = fighter.object:Find("physics_bone/" .. hand .. "/wind_up")
        glow:SetActive(share > 0)
        glow.localScale = engine.Vector3(1, 1, 1) * (0.4 + 0.6 * share)
    end
end

local function RequestPunch(state, share)
    -- The request stays valid for 0.2 seconds, because players often press slightly too early.
    state.requestedCharge, state.requestedUntil = share, Time.time + 0.2
end

--- Stops charging and forgets a requested punch.
function punches.Cancel(fighter)
    currentCharges[fighter.global_id] = nil
    if not states[fighter] then return end
    states[fighter] = nil
    ShowCharge(fighter, 0)
end

--- Returns how far the next punch is charged, from 0 to 1. Requests a punch when the button is pressed, when it is
-- released, and when the charge is complete.
local function UpdateCharge(state, isHeld)
    local held = state.heldSince and Time.time - state.heldSince or 0
    if not isHeld then
        if held > chargeStart then RequestPunch(state, math.min(held / chargeEnd, 1)) end
        state.heldSince = nil
        return 0
    end
    if not state.heldSince or held > chargeEnd then
        RequestPunch(state, state.heldSince and 1 or 0)
        state.heldSince = Time.time
        return 0
    end
    return math.max(0, (held - chargeStart) / (chargeEnd - chargeStart))
end

--- Handles the attack button of a fighter without a weapon. `button` belongs to an action set, or is a table with the
-- same fields.
function punches.HandleButton(fighter, button)
    if fighter.fighting.HasWeapon then return punches.Cancel(fighter) end
    local state = states[fighter]
    if not state then
        if not button.isHeld then return end
        state = {share = 0}
        states[fighter] = state
    end
    local share = UpdateCharge(state, button.isHeld)
    if share ~= state.share then ShowCharge(fighter, share) end
    state.share = share
    if not state.requestedCharge then return end
    local fighting, hasBegun = fighter.fighting, false
    if fighting.punchCD > 0 then
        currentCharges[fighter.global_id] = state.requestedCharge
        fighter:Attack() -- does nothing while the fighter blocks
        hasBegun = fighting.punchCD < 0
    end
    if hasBegun or Time.time > state.requestedUntil then state.requestedCharge = nil end
end

return punches
