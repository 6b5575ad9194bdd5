local wall, lamp = engine.Scene.Find("wall"), engine.Scene.Find("wall/lamp")
local function CountLoose()
    local count = 0
    for _, brick in ipairs(wall:GetComponentsInChildren(engine.Rigidbody)) do
        if not brick.isKinematic then count = count + 1 end
    end
    return count
end
wait(0.1)
assert(CountLoose() == 0, "bricks fall before the ram has come")
wait(1)
assert(CountLoose() > 9, "only " .. CountLoose() .. " bricks are loose")
assert(engine.Object.IsNull(lamp), "the lamp hangs in the air")
