-- Three players press random buttons, join, leave, pause and open menus. The test fails if any of this causes an error.

local Input, Random, Scene, Time = engine.Input, engine.Random, engine.Scene, engine.Time
local rounds = require "match/rounds"
local frameCount, minRounds = 20000, 2

local keys = {"A", "D", "W", "S", "Space", "C", "V", "F", "Escape", "Return", "Tab"}
local buttons = {"BottomFace", "RightFace", "LeftFace", "TopFace", "LeftBumper", "RightBumper", "PadUp", "PadDown", "PadLeft",
    "PadRight", "LeftTrigger", "RightTrigger", "Menu", "View"}
require("online/match").Join = function() end -- without a server, joining a match would log an error
local gamepads = {engine.VirtualGamepad(), engine.VirtualGamepad()}

local function GetRandomBool(probability) return Random.Range(0, 1) < probability end
local function GetRandomElement(list) return list[Random.RangeInt(1, #list + 1)] end

--- Hides the buttons of the pause menu that end the game or open the level editor. Otherwise the test would end early.
local function HideExitButtons()
    local buttonList = Scene.Find("Match") and Scene.Find("Match"):Find("Menus/pause/content/buttons")
    for i = 0, buttonList and buttonList.childCount - 1 or -1 do
        local button = buttonList:GetChild(i)
        if button.name == "Quit" or button.name == "Editor" then button:SetActive(false) end
    end
end

local roundCount, lastPhase = 0, nil
for frame = 1, frameCount do
    if frame % 50 == 1 then HideExitButtons() end
    if rounds.phase == "fight" and lastPhase ~= "fight" then roundCount = roundCount + 1 end
    lastPhase = rounds.phase
    Input.SendKey(GetRandomElement(keys), GetRandomBool(0.5))
    for _, gamepad in ipairs(gamepads) do
        if GetRandomBool(0.3) then gamepad:Push(GetRandomElement(buttons), Random.RangeInt(0, 2)) end
        if GetRandomBool(0.1) then gamepad:SetLeftStick(engine.Vector2(Random.RangeInt(-1, 2), Random.RangeInt(-1, 2))) end
    end
    if rounds.phase == "home" and frame % 250 == 0 and Time.timeScale == 1 then -- starts a match if no player did
        local manager = game.GameManager.Instance
        manager:StartMatch(manager:GetNextLevel(), true, false, 0)
    end
    waitFrame()
end
print(("played %d rounds; there must be at least %d"):format(roundCount, minRounds))
quit(roundCount >= minRounds and 0 or 1)
