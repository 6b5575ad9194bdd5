-- Three players press random buttons, join, leave, pause and open menus. None of this may cause an error, which would
-- end the test.

local Input, Random, Scene, Time = engine.Input, engine.Random, engine.Scene, engine.Time
local rounds = require "match/rounds"
local frames, leastRounds = 10000, 2

local keys = {"A", "D", "W", "S", "Space", "C", "V", "F", "Escape", "Return", "Tab"}
local buttons = {"BottomFace", "RightFace", "LeftFace", "TopFace", "LeftBumper", "RightBumper", "PadUp", "PadDown", "PadLeft",
    "PadRight", "LeftTrigger", "RightTrigger", "Menu", "View"}
require("online/match").Join = function() end -- nobody would answer, which is an error in the log
local pads = {engine.VirtualGamepad(), engine.VirtualGamepad()}

local function Chance(share) return Random.Range(0, 1) < share end
local function OneOf(list) return list[Random.RangeInt(1, #list + 1)] end

--- These lead out of the match, and the evening would be over.
local function CloseWaysOut()
    local choices = Scene.Find("Match") and Scene.Find("Match"):Find("Menus/pause/content/buttons")
    for i = 0, choices and choices.childCount - 1 or -1 do
        local choice = choices:GetChild(i)
        if choice.name == "Quit" or choice.name == "Editor" then choice:SetActive(false) end
    end
end

local fights, before = 0, nil
for frame = 1, frames do
    if frame % 50 == 1 then CloseWaysOut() end
    if rounds.phase == "fight" and before ~= "fight" then fights = fights + 1 end
    before = rounds.phase
    Input.SendKey(OneOf(keys), Chance(0.5))
    for _, pad in ipairs(pads) do
        if Chance(0.3) then pad:Push(OneOf(buttons), Random.RangeInt(0, 2)) end
        if Chance(0.1) then pad:SetLeftStick(engine.Vector2(Random.RangeInt(-1, 2), Random.RangeInt(-1, 2))) end
    end
    if rounds.phase == "home" and frame % 1000 == 0 and Time.timeScale == 1 then -- in case nobody finds the door
        local manager = game.GameManager.Instance
        manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    end
    waitFrame()
end
print(fights .. " rounds, where " .. leastRounds .. " are wanted at least")
quit(fights >= leastRounds and 0 or 1)
