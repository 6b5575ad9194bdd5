wait(3)
for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
    local hazard = fighter.Torso.position.z > 0 and "saw" or "prickly pear"
    assert(fighter.HeaderHandler.health < 100, "the " .. hazard .. " must hurt the fighter who falls on it")
end
