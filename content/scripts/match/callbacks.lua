-- Functions that the game calls when something happened. All of them may be missing.

local fighters = require "match/fighters"
local punches = require "match/punches"

CSCallback = CSCallback or {}

--- Factors of a punch, such as {damage = 2, impact_force = 3, bullet_scale = 1.5, forward_force = 1}; nil = a plain one.
-- They stand in punches.lua.
function CSCallback.GetPunchChargeCfg(fighter) return punches.Factors(fighter) end

--- After the fist has left.
function CSCallback.OnSetPunch(fighter) punches.Done(fighter) end

--- After a punch. Computer opponents take a breath, so that people get a word in.
function CSCallback.OnSetPunchCD(fighter, pause)
    local puncher = game.MultiplayerManager.Instance:GetPlayerController(fighter)
    local ai = puncher and puncher:GetComponent(game.AI)
    if ai and ai.enabled then ai.startAttackDelay = engine.Random.Range(0.2, 1.1) * fighters.mercy end
end
