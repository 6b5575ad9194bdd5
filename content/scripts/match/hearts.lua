-- Whoever knocks somebody out gets some strength back: a heart flies over.

local hearts = {worth = 25} -- health

local function Give(fighter)
    local health = fighter.HeaderHandler
    health.health = math.min(health.health + hearts.worth, health.maxHealth)
    game.MusicHandler.Instance:PlayerUISoundEffect(0)
end

--- Fighters by their global ids, as the rules name them.
function hearts.Drop(killer, dead)
    local fighters = game.MultiplayerManager.Instance
    killer, dead = fighters:GetPlayerController(killer), fighters:GetPlayerController(dead)
    if not killer or not dead or killer == dead or killer.info.isDead then return end
    local heart = engine.Scene.CopyAt(engine.Assets.Load("props/heart").root, dead.Torso.position)
    local item = heart:GetComponent(game.ItemPickUp)
    item.maxDrop, item.maxPickup, item.autoPickupTarget = 0.5, 0.4, killer.Torso
    item.collisionEnterCB = function(fighter)
        if not fighter.info or fighter.info.isDead then return end -- snakes have no use for it
        Give(fighter)
        engine.Scene.Destroy(heart)
    end
end

return hearts
