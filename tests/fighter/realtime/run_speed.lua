-- Makes a fighter run for five seconds, and prints its speed in real time and the number of game frames per second.

local test = require "test"
local fighters = require "match/fighters"
local Time = engine.Time

test.CreateEmptyArena()
local actions = game.CharacterActions.CreateWithKeyBoardMouseBindings()
local fighter = test.CreateFighter(0, 40, actions)
startRoutine(function()
    while true do
        fighters.HandleInput(fighter, actions)
        waitFrame()
    end
end)
wait(1)
engine.Input.SendKey("D", true)
wait(1)
local startZ, startTime, startFrame = fighter.Torso.position.z, Time.realtimeSinceStartup, Time.frameCount
wait(5)
local seconds = Time.realtimeSinceStartup - startTime
local speed, frameRate = (startZ - fighter.Torso.position.z) / seconds, (Time.frameCount - startFrame) / seconds
print(("run speed %.3f %.1f"):format(speed, frameRate)) -- the script run_speed reads this line
quit(0)
