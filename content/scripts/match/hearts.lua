-- Whoever knocks somebody out gets some strength back: a heart flies over.

local sounds = require "match/sounds"
local hearts = {worth = 25} -- health

local function Give(fighter)
    if not fighter.HasControl then return end -- it gets it on the device that plays it
    local health, nowhere = fighter.HeaderHandler, engine.Vector3(0, 0, 0)
    local gain = math.min(hearts.worth, health.maxHealth - health.health)
    health.health = health.health + gain
    game.MusicHandler.Instance:PlayerUISoundEffect(sounds.click)
    if game.MatchmakingHandler.IsNetworkMatch then
        fighter.NetworkPlayer:UnitWasDamaged(-gain, false, "Other", false, nowhere, nowhere)
    end
end

--- Fighters by their global ids, as the rules name them.
function hearts.Drop(killer, dead)
    local fighters = game.MultiplayerManager.Instance
    killer, dead = fighters:GetPlayerController(killer), fighters:GetPlayerController(dead)
    local haveHearts = killer and dead and killer.info and dead.info -- snakes have none
    if not haveHearts or killer == dead or killer.info.isDead or dead.info.isDead then return end
    local heart = engine.Scene.CopyAt(engine.Assets.Load("props/heart").root, dead.Torso.position)
    local item = heart:GetComponent(game.ItemPickUp)
    item.maxDrop, item.maxPickup, item.autoPickupTarget = 0.5, 0.4, killer.Torso
    item.collisionEnterCB = function(fighter)
        if fighter ~= killer or killer.HeaderHandler.health <= 0 then return end -- others are in its way on some screens
        Give(killer)
        engine.Scene.Destroy(heart)
    end
end

return hearts
