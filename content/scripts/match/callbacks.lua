-- Functions that the game calls when something happened. All of them may be missing.

CSCallback = CSCallback or {}

--- Factors of a punch, such as {damage = 2, impact_force = 3, bullet_scale = 1.5, forward_force = 1}; nil = a plain one.
function CSCallback.GetPunchChargeCfg(fighter) return nil end
