-- How hard punches are. A tap is a jab. Who keeps the button down winds up, and strikes when letting go, or when the arm
-- can't wait any longer.

local Time = engine.Time
local punches = {
    -- Factors of damage, knock-back, the fist's size and the arm's own push. A plain punch is 1, and hurts by 15.
    jab = {damage = 0.7, impact_force = 2.2},
    kick = {damage = 0.8, impact_force = 3.6},
}

local shortest, longest = 0.3, 0.75 -- seconds of a wind-up
local arms = setmetatable({}, {__mode = "k"}) -- fighter → since when the button is down, and the punch to come
local charges = {}                            -- global id → wind-up of the punch on its way

--- The same punch after a wind-up of that share.
local function Charged(share)
    return {damage = 0.7 + 0.8 * share, impact_force = 2.2 + 3 * share, bullet_scale = 1 + 0.4 * share,
            forward_force = 1 + 0.5 * share}
end

--- What the game asks for each punch.
function punches.Factors(fighter)
    if fighter.info.sinceGrounded > 0.3 then return punches.kick end
    local share = charges[fighter.global_id] or 0
    return share > 0 and Charged(share) or punches.jab
end

--- The punch has left the shoulder.
function punches.Done(fighter) charges[fighter] = nil end

local function Glow(fighter, share)
    for _, hand in ipairs {"hand_left", "hand_right"} do
        local glow = fighter.object:Find("physics_bone/" .. hand .. "/wind_up")
        glow:SetActive(share > 0)
        glow.localScale = engine.Vector3(1, 1, 1) * (0.4 + 0.6 * share)
    end
end

local function Strike(arm, share)
    arm.wanted, arm.patience = share, Time.time + 0.2 -- a button pressed a little early still counts
end

--- The arm hangs down again.
function punches.Stop(fighter)
    charges[fighter.global_id] = nil
    if not arms[fighter] then return end
    arms[fighter] = nil
    Glow(fighter, 0)
end

--- How long the button has been down, as a share of the whole wind-up. Says when to strike, too.
local function WindUp(arm, isHeld)
    local held = arm.since and Time.time - arm.since or 0
    if not isHeld then
        if held > shortest then Strike(arm, math.min(held / longest, 1)) end
        arm.since = nil
        return 0
    end
    if not arm.since or held > longest then
        Strike(arm, arm.since and 1 or 0)
        arm.since = Time.time
        return 0
    end
    return math.max(0, (held - shortest) / (longest - shortest))
end

--- What the punch button of an action set does to empty hands, or another one that answers alike.
function punches.Use(fighter, button)
    if fighter.fighting.HasWeapon then return punches.Stop(fighter) end
    local arm = arms[fighter]
    if not arm then
        if not button.isHeld then return end
        arm = {share = 0}
        arms[fighter] = arm
    end
    local share = WindUp(arm, button.isHeld)
    if share ~= arm.share then Glow(fighter, share) end
    arm.share = share
    if not arm.wanted then return end
    local fighting, hasBegun = fighter.fighting, false
    if fighting.punchCD > 0 then
        charges[fighter.global_id] = arm.wanted
        fighter:Attack() -- which a block refuses
        hasBegun = fighting.punchCD < 0
    end
    if hasBegun or Time.time > arm.patience then arm.wanted = nil end
end

return punches
