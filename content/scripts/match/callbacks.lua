-- Functions that the game calls when something happens. Each of them may be missing.

local bots = require "match/bots"
local punches = require "match/punches"
local wardrobe = require "match/wardrobe"

CSCallback = CSCallback or {}

--- Returns factors for the strength of a punch, for example {damage = 2, impact_force = 3, bullet_scale = 1.5,
-- forward_force = 1}, or nil for a normal punch. The values are in punches.lua.
function CSCallback.GetPunchChargeCfg(fighterId)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(fighterId)
    return fighter and bots.ReduceKnockback(fighter, punches.GetFactors(fighter))
end

--- Called when a punch has been started.
function CSCallback.OnSetPunch(fighterId) punches.OnPunchStarted(fighterId) end

--- Called after a punch. `pause` is the time until the fighter can punch again.
function CSCallback.OnSetPunchCD(fighterId, pause)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(fighterId)
    if fighter then bots.DelayNextPunch(fighter) end
end

--- Called when a fighter puts on a piece of clothing. `slot` is the slot on the body and `itemId` the id of the item.
function CSCallback.OnSkinManagerAddSkinPart(fighter, slot, itemId)
    wardrobe.OnPieceAdded(fighter:GetComponent(game.SkinManager), slot, itemId)
end

--- Called when a fighter takes off a piece of clothing.
function CSCallback.ONSkinManagerRemoveSkinPart(fighter, slot)
    wardrobe.OnPieceRemoved(fighter:GetComponent(game.SkinManager))
end

--- Makes the camera show at least a width of 16:9. On narrower screens, fighters would leave the picture at the sides.
function CSCallback.FixScreenCamera(camera) camera.leastAspect = 16 / 9 end
