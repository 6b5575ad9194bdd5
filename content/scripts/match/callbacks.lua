-- Functions that the game calls when something happened. All of them may be missing.

local bots = require "match/bots"
local punches = require "match/punches"

CSCallback = CSCallback or {}

--- Factors of a punch, such as {damage = 2, impact_force = 3, bullet_scale = 1.5, forward_force = 1}; nil = a plain one.
-- They stand in punches.lua.
function CSCallback.GetPunchChargeCfg(fighter)
    local one = game.MultiplayerManager.Instance:GetPlayerController(fighter)
    return one and bots.Temper(one, punches.Factors(one))
end

--- After the fist has left.
function CSCallback.OnSetPunch(fighter) punches.Done(fighter) end

--- After a punch.
function CSCallback.OnSetPunchCD(fighter, pause)
    local puncher = game.MultiplayerManager.Instance:GetPlayerController(fighter)
    if puncher then bots.Breathe(puncher) end
end
