-- Runs by key for a while, and tells the speed in real time.

local test = require "test"
local fighters = require "match/fighters"
local Time = engine.Time

test.Arena()
local actions = game.CharacterActions.CreateWithKeyBoardMouseBindings()
local one = test.Fighter(0, 40, actions)
startRoutine(function()
    while true do
        fighters.HandleInput(one, actions)
        waitFrame()
    end
end)
wait(1)
engine.Input.SendKey("D", true)
wait(1)
local place, clock, frame = one.Torso.position.z, Time.realtimeSinceStartup, Time.frameCount
wait(5)
local seconds = Time.realtimeSinceStartup - clock
print(("run speed %.3f %.1f"):format((place - one.Torso.position.z) / seconds, (Time.frameCount - frame) / seconds))
quit(0)
