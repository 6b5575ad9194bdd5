local wall, lamp = engine.Scene.Find("wall"), engine.Scene.Find("wall/lamp")
local function CountLooseBricks()
    local count = 0
    for _, brick in ipairs(wall:GetComponentsInChildren(engine.Rigidbody)) do
        if not brick.isKinematic then count = count + 1 end
    end
    return count
end
wait(0.1)
assert(CountLooseBricks() == 0, "all bricks must be fixed before the ram hits the wall")
wait(1)
assert(CountLooseBricks() > 9, "the ram must loosen at least 10 bricks, not " .. CountLooseBricks())
assert(engine.Object.IsNull(lamp), "the lamp must be destroyed together with the wall")
