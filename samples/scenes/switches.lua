wait(0.5)
for _, light in ipairs {"always/marked", "listed/late", "after_a_frame/late"} do
    assert(engine.Scene.Find(light).activeSelf, light .. " stays dark")
end
local lowest, count = engine.Scene.Find("up_to_three"), 0
for i = 0, lowest.childCount - 1 do count = count + (lowest:GetChild(i).activeSelf and 1 or 0) end
assert(count >= 1 and count <= 3, count .. " lights in the lowest row")
