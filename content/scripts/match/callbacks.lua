-- Functions that the game calls when something happened. All of them may be missing.

local bots = require "match/bots"
local punches = require "match/punches"
local wardrobe = require "match/wardrobe"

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

--- A fighter put on a piece of clothing, in one of its places.
function CSCallback.OnSkinManagerAddSkinPart(fighter, place, thing)
    wardrobe.Fasten(fighter:GetComponent(game.SkinManager), place, thing)
end

--- A fighter has nothing in that place any more.
function CSCallback.ONSkinManagerRemoveSkinPart(fighter, place)
    wardrobe.Unfasten(fighter:GetComponent(game.SkinManager))
end

--- On a screen that is higher than usual, fights would leave it at the sides.
function CSCallback.FixScreenCamera(camera) camera.leastAspect = 16 / 9 end
