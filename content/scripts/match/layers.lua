-- Which layers of objects touch each other. All do, except these.

local players, opponents, nothing, offScreen = {8, 9, 10, 11}, 12, 18, 24
local function Part(a, b) engine.Physics.SetLayersMeet(a, b, false) end

for layer = 0, 31 do Part(nothing, layer) end
for _, player in ipairs(players) do
    Part(player, player) -- a fighter and what belongs to it
    Part(player, offScreen)
end
Part(opponents, opponents)
Part(opponents, offScreen)
