-- Tests every key, button and stick that controls a fighter, including those that the README doesn't mention.

local test = require "test"
local fighters = require "match/fighters"
local Input, Vector2, CharacterActions = engine.Input, engine.Vector2, game.CharacterActions
test.Arena()
local pad = engine.VirtualGamepad()

--- What a fighter does while `Push` holds something down, and after it has let go.
local function Deeds(actions, Push)
    local one = test.Fighter(0, 0, actions)
    wait(1)
    local from, head, deeds = one.Torso.position, one.info.headTransform.position.y, {}
    for frame = 1, 40 do
        if frame == 1 then Push(true) elseif frame == 20 then Push(false) end
        fighters.HandleInput(one, actions)
        waitFrame()
        local way, aim, state = one.Torso.position - from, one.Aimer.forward, one.fighting.FightState
        for deed, isSeen in pairs {
            left = way.z > 0.5, right = way.z < -0.5, jump = way.y > 0.8, grab = one.grabHandler.isGrabbing,
            duck = one.info.headTransform.position.y < head - 0.3, punch = state == 1, block = state == 2,
            ["aim up"] = aim.y > 0.8, ["aim down"] = aim.y < -0.8, ["aim right"] = aim.z < -0.8, -- left at first
        } do deeds[deed] = deeds[deed] or isSeen end
    end
    test.Remove(one)
    return deeds
end

local keyboard, controller = CharacterActions.CreateWithAnyBindings, CharacterActions.CreateWithControllerBindings
local function Key(name) return {name, keyboard, function(isDown) Input.SendKey(name, isDown) end} end
local function Mouse(button) return {"mouse " .. button, keyboard, function(isDown) Input.SendMouseButton(button, isDown) end} end
local function Button(name) return {name, controller, function(isDown) pad:Push(name, isDown and 1 or 0) end} end
local function Stick(name, x, y)
    return {name, controller, function(isDown) pad["Set" .. name](pad, isDown and Vector2(x, y) or Vector2(0, 0)) end}
end

for deed, controls in pairs {
    left = {Key "A", Key "LeftArrow", Stick("LeftStick", -1, 0), Button "PadLeft"},
    right = {Key "D", Key "RightArrow", Stick("LeftStick", 1, 0), Button "PadRight"},
    jump = {Key "W", Key "Space", Button "BottomFace", Button "LeftBumper"},
    duck = {Key "S", Key "DownArrow", Stick("LeftStick", 0, -1), Button "PadDown"},
    punch = {Key "C", Mouse(0), Button "LeftFace", Button "RightTrigger"},
    block = {Key "V", Mouse(1), Button "LeftTrigger", Button "RightFace"},
    grab = {Key "F", Key "B", Button "TopFace", Button "RightBumper"},
    ["aim up"] = {Stick("RightStick", 0, 1), Stick("LeftStick", 0, 1), Button "PadUp"},
    ["aim down"] = {Stick("RightStick", 0, -1)},
    ["aim right"] = {Stick("RightStick", 1, 0), Key "D"},
} do
    test.Case(deed, function()
        for _, control in ipairs(controls) do test.True(Deeds(control[2](), control[3])[deed], "by " .. control[1]) end
    end)
end

quit(test.Result())
