-- Tests every key, button and stick that controls a fighter, including those that the README doesn't mention.

local test = require "test"
local fighters = require "match/fighters"
local Input, Vector2, CharacterActions = engine.Input, engine.Vector2, game.CharacterActions
test.CreateEmptyArena()
local gamepad = engine.VirtualGamepad()

--- Presses a control for 19 frames, and observes the fighter for 40 frames. Returns a table in which the effects that
-- were visible are true. `press` is called with true to press the control, and with false to release it.
local function FindEffects(actions, press)
    local fighter = test.CreateFighter(0, 0, actions)
    wait(1)
    local start, headHeight, effects = fighter.Torso.position, fighter.info.headTransform.position.y, {}
    for frame = 1, 40 do
        if frame == 1 then press(true) elseif frame == 20 then press(false) end
        fighters.HandleInput(fighter, actions)
        waitFrame()
        local distance, aim, state = fighter.Torso.position - start, fighter.Aimer.forward, fighter.fighting.FightState
        for effect, isVisible in pairs {
            ["runs left"] = distance.z > 0.5, ["runs right"] = distance.z < -0.5, jumps = distance.y > 0.8,
            grabs = fighter.grabHandler.isGrabbing, ducks = fighter.info.headTransform.position.y < headHeight - 0.3,
            punches = state == 1, blocks = state == 2,
            -- Aiming left isn't tested, because the fighter aims left at first.
            ["aims up"] = aim.y > 0.8, ["aims down"] = aim.y < -0.8, ["aims right"] = aim.z < -0.8,
        } do effects[effect] = effects[effect] or isVisible end
    end
    test.RemoveFighter(fighter)
    return effects
end

-- Each of these functions returns a description of a control: its name, a function that creates the input of a player
-- with this device, and a function that presses or releases the control.
local createKeyboard, createGamepad = CharacterActions.CreateWithAnyBindings, CharacterActions.CreateWithControllerBindings
local function Key(name)
    return {"the key " .. name, createKeyboard, function(isDown) Input.SendKey(name, isDown) end}
end
local function Mouse(button)
    return {"mouse button " .. button, createKeyboard, function(isDown) Input.SendMouseButton(button, isDown) end}
end
local function Button(name)
    return {"the gamepad button " .. name, createGamepad, function(isDown) gamepad:Push(name, isDown and 1 or 0) end}
end
local function Stick(name, x, y)
    return {name, createGamepad, function(isDown)
        gamepad["Set" .. name](gamepad, isDown and Vector2(x, y) or Vector2(0, 0))
    end}
end

for effect, controls in pairs {
    ["runs left"] = {Key "A", Key "LeftArrow", Stick("LeftStick", -1, 0), Button "PadLeft"},
    ["runs right"] = {Key "D", Key "RightArrow", Stick("LeftStick", 1, 0), Button "PadRight"},
    jumps = {Key "W", Key "Space", Button "BottomFace", Button "LeftBumper"},
    ducks = {Key "S", Key "DownArrow", Stick("LeftStick", 0, -1), Button "PadDown"},
    punches = {Key "C", Mouse(0), Button "LeftFace", Button "RightTrigger"},
    blocks = {Key "V", Mouse(1), Button "LeftTrigger", Button "RightFace"},
    grabs = {Key "F", Key "B", Button "TopFace", Button "RightBumper"},
    ["aims up"] = {Stick("RightStick", 0, 1), Stick("LeftStick", 0, 1), Button "PadUp"},
    ["aims down"] = {Stick("RightStick", 0, -1)},
    ["aims right"] = {Stick("RightStick", 1, 0), Key "D"},
} do
    test.RunCase("a fighter " .. effect .. " when one of the right controls is pressed", function()
        for _, control in ipairs(controls) do
            local name, createActions, press = unpack(control)
            test.True(FindEffects(createActions(), press)[effect], "the fighter " .. effect .. " by " .. name)
        end
    end)
end

quit(test.GetExitCode())
