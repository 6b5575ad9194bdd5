wait(3)
for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
    assert(fighter.HeaderHandler.health < 100, "who falls on the " .. (fighter.Torso.position.z > 0 and "saw" or "pear") .. " isn't hurt")
end
