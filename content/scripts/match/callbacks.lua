-- Functions that the game calls for certain events. All of them are optional.

local bots = require "match/bots"
local hitReactions = require "match/hit_reactions"
local inputDevices = require "match/input_devices"
local punches = require "match/punches"
local wardrobe = require "match/wardrobe"
local weapons = require "match/weapons"

CSCallback = CSCallback or {}

--- Returns factors for the strength of a punch, for example {damage = 2, impact_force = 3, bullet_scale = 1.5,
-- forward_force = 1}, or nil for a normal punch. The values are in punches.lua.
function CSCallback.GetPunchChargeCfg(fighterId)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(fighterId)
    return fighter and bots.ReduceKnockbackAgainstPlayers(fighter, punches.GetStrength(fighter))
end

--- Called when a punch begins to strike, after the arm was pulled back. Resets the charge for the next punch.
function CSCallback.OnSetPunch(fighterId) punches.ResetCharge(fighterId) end

--- Called when a fighter has started a punch. Makes bots wait before the next one. `pause` is a negative number: -0.3
-- means that the fighter can punch again after 0.3 seconds.
function CSCallback.OnSetPunchCD(fighterId, pause)
    local fighter = game.MultiplayerManager.Instance:GetPlayerController(fighterId)
    if fighter then bots.DelayNextPunch(fighter) end
end

--- Called in every frame in which a bot holds a weapon. Returns whether the scripts decide when the bot uses it.
function CSCallback.UseBotWeapon(fighter) return weapons.UseBotWeapon(fighter) end

--- Called when a hit damages a fighter, before `damage` is subtracted from the fighter's health. Knocks the fighter down
-- if the hit is hard enough. `attackerId` is -1 if the damage has no attacker. In online matches, the attacker's device
-- calls this function first. The target's device calls it when it receives the hit.
function CSCallback.OnFighterHit(attackerId, targetId, damage)
    hitReactions.OnHit(attackerId, targetId, damage)
    inputDevices.VibrateOnHit(targetId, damage)
end

--- Called when a fighter puts on a piece of clothing. `slot` is the piece's slot on the body, and `itemId` the id of
-- the item to which the piece belongs.
function CSCallback.OnSkinManagerAddSkinPart(fighter, slot, itemId)
    wardrobe.OnClothingPieceAdded(fighter:GetComponent(game.SkinManager), slot, itemId)
end

--- Called when a fighter takes off a piece of clothing.
function CSCallback.ONSkinManagerRemoveSkinPart(fighter, slot)
    wardrobe.OnClothingPieceRemoved(fighter:GetComponent(game.SkinManager))
end

--- Makes the camera show a width of at least 16:9. Otherwise, fighters could leave the picture on narrow screens.
function CSCallback.FixScreenCamera(camera) camera.minAspectRatio = 16 / 9 end
