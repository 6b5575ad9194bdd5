-- After a kill, a heart flies to the killer and restores some health.

local uiSounds = require "match/ui_sounds"
local hearts = {healthGain = 25} -- health that a heart restores

local function RestoreHealth(fighter)
    if not fighter.HasControl then return end -- remote fighters get the health on their own device
    local health, zero = fighter.HeaderHandler, engine.Vector3(0, 0, 0)
    local gain = math.min(hearts.healthGain, health.maxHealth - health.health)
    health.health = health.health + gain
    game.MusicHandler.Instance:PlayerUISoundEffect(uiSounds.click)
    if game.MatchmakingHandler.IsNetworkMatch then
        fighter.NetworkPlayer:UnitWasDamaged(-gain, false, "Other", false, zero, zero)
    end
end

--- Creates a heart that flies from the dead fighter to the killer.
function hearts.SendHeartToKiller(killerId, deadFighterId)
    local manager = game.MultiplayerManager.Instance
    local killer, dead = manager:GetPlayerController(killerId), manager:GetPlayerController(deadFighterId)
    local areFighters = killer and dead and killer.info and dead.info -- snakes have no `info` and get no hearts
    if not areFighters or killer == dead or killer.info.isDead or dead.info.isDead then return end
    local heart = engine.Scene.CopyAt(engine.Assets.Load("props/heart").root, dead.Torso.position)
    local item = heart:GetComponent(game.ItemPickUp)
    item.maxDrop, item.maxPickup, item.autoPickupTarget = 0.5, 0.4, killer.Torso
    item.collisionEnterCB = function(fighter)
        -- Only the killer can take the heart. Other fighters may touch it on its way.
        if fighter ~= killer or killer.HeaderHandler.health <= 0 then return end
        RestoreHealth(killer)
        engine.Scene.Destroy(heart)
    end
end

return hearts
