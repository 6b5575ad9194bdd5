-- Tests the keys, buttons and sticks that control a fighter, including those that the README doesn't mention.

local test = require "test"
local fighters = require "match/fighters"
local Input, Vector2, CharacterActions = engine.Input, engine.Vector2, game.CharacterActions
test.CreateEmptyArena()
local gamepad = engine.VirtualGamepad()

--- Presses a control for 19 frames, and observes the fighter for 40 frames. Returns a table in which the reactions that
-- were visible are true. `pressOrRelease` is called with true to press the control, and with false to release it.
local function ObserveFighterReactions(inputActions, pressOrRelease)
    local fighter = test.CreateFighter(0, 0, inputActions)
    wait(1)
    local start, headHeight, reactions = fighter.Torso.position, fighter.info.headTransform.position.y, {}
    for frame = 1, 40 do
        if frame == 1 then pressOrRelease(true) elseif frame == 20 then pressOrRelease(false) end
        fighters.HandleInput(fighter, inputActions)
        waitFrame()
        local distance, aim, state = fighter.Torso.position - start, fighter.Aimer.forward, fighter.fighting.FightState
        for reaction, isVisible in pairs {
            ["runs left"] = distance.z > 0.5, ["runs right"] = distance.z < -0.5, jumps = distance.y > 0.8,
            grabs = fighter.grabHandler.isGrabbing, ducks = fighter.info.headTransform.position.y < headHeight - 0.3,
            punches = state == 1, blocks = state == 2,
            -- Aiming left isn't tested, because the fighter aims left at first.
            ["aims up"] = aim.y > 0.8, ["aims down"] = aim.y < -0.8, ["aims right"] = aim.z < -0.8,
        } do reactions[reaction] = reactions[reaction] or isVisible end
    end
    test.RemoveFighter(fighter)
    return reactions
end

-- Each of these functions returns a description of a control: its name, a function that creates the input of a player
-- with this device, and a function that presses or releases the control.
local createKeyboard, createGamepad = CharacterActions.CreateWithAnyBindings, CharacterActions.CreateWithControllerBindings
local function GetKey(keyName)
    return {"the key " .. keyName, createKeyboard, function(isDown) Input.SendKey(keyName, isDown) end}
end
local function GetMouseButton(buttonNumber)
    return {"mouse button " .. buttonNumber, createKeyboard, function(isDown) Input.SendMouseButton(buttonNumber, isDown) end}
end
local function GetGamepadButton(buttonName)
    return {"the gamepad button " .. buttonName, createGamepad, function(isDown) gamepad:Push(buttonName, isDown and 1 or 0) end}
end
local function GetStick(stickName, directionX, directionY)
    return {stickName, createGamepad, function(isDown)
        gamepad["Set" .. stickName](gamepad, isDown and Vector2(directionX, directionY) or Vector2(0, 0))
    end}
end

for reaction, controls in pairs {
    ["runs left"] = {GetKey "A", GetKey "LeftArrow", GetStick("LeftStick", -1, 0), GetGamepadButton "PadLeft"},
    ["runs right"] = {GetKey "D", GetKey "RightArrow", GetStick("LeftStick", 1, 0), GetGamepadButton "PadRight"},
    jumps = {GetKey "W", GetKey "Space", GetGamepadButton "BottomFace", GetGamepadButton "LeftBumper"},
    ducks = {GetKey "S", GetKey "DownArrow", GetStick("LeftStick", 0, -1), GetGamepadButton "PadDown"},
    punches = {GetKey "C", GetMouseButton(0), GetGamepadButton "LeftFace", GetGamepadButton "RightTrigger"},
    blocks = {GetKey "V", GetMouseButton(1), GetGamepadButton "LeftTrigger", GetGamepadButton "RightFace"},
    grabs = {GetKey "F", GetKey "B", GetGamepadButton "TopFace", GetGamepadButton "RightBumper"},
    ["aims up"] = {GetStick("RightStick", 0, 1), GetStick("LeftStick", 0, 1), GetGamepadButton "PadUp"},
    ["aims down"] = {GetStick("RightStick", 0, -1)},
    ["aims right"] = {GetStick("RightStick", 1, 0), GetKey "D"},
} do
    test.RunCase("a fighter " .. reaction .. " when one of the right controls is pressed", function()
        for _, control in ipairs(controls) do
            local name, createActions, press = unpack(control)
            test.True(ObserveFighterReactions(createActions(), press)[reaction], "the fighter " .. reaction .. " by " .. name)
        end
    end)
end

quit(test.GetExitCode())
