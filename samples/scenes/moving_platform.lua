local raft, fighter = engine.Scene.Find("raft"), engine.Scene.FindAll(game.Controller)[1]
local function GetPlaceOnRaft() return fighter.Torso.position.z - raft.position.z end
wait(1)
local start = GetPlaceOnRaft()
wait(3)
local distance = GetPlaceOnRaft() - start
assert(distance > 0.3 and distance < 1, "the wind must move the fighter by 0.6 units, not by " .. distance)
