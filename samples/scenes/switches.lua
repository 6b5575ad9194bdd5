wait(0.5)
for _, light in ipairs {"always/marked", "listed/late", "after_a_frame/late"} do
    assert(engine.Scene.Find(light).activeSelf, "the light " .. light .. " must be on")
end
local lowestRow, count = engine.Scene.Find("up_to_three"), 0
for i = 0, lowestRow.childCount - 1 do
    if lowestRow:GetChild(i).activeSelf then count = count + 1 end
end
assert(count >= 1 and count <= 3, "one to three lights must be on in the lowest row, not " .. count)
