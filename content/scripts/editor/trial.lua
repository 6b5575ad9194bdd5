-- Play tests in the level editor: a fighter appears, and the player can try out the map. The C++ code creates the map
-- for the test, and restores the edited level afterwards.

local maps = require "editor/maps"
local fighters = require "match/fighters"
local touch = require "match/touch"
local State = game.LevelEditor.WorkshopStateHandler

CSCallback = CSCallback or {}
local trial = {}
local panels, frame, say, onEnd, tester
local height, place -- size and position of the camera before the test

--- Called when the editor opens. `tell` shows a hint, and `after` is called after each test.
function trial.Open(to, tell, after)
    panels, frame, say, onEnd, tester = to, engine.Scene.Find("LevelEditor/MapSize"), tell, after, nil
    panels:Find("back"):GetComponent(engine.Button).onClick:AddListener(State.ExitPlayMode)
end

local function Show(isTrial)
    panels:Find("desk"):SetActive(not isTrial)
    panels:Find("back"):SetActive(isTrial)
    frame:SetActive(not isTrial) -- the frame around the map would be visible on wide screens
    say("")
end

function CSCallback.OnEditorEnter()
    maps.KeepDraft() -- before the test changes the map
    height, place = engine.Camera.main.orthographicSize, engine.Camera.main.object.position
    Show(true)
end

function CSCallback.OnEditorExit()
    tester = nil
    touch.Hide()
    engine.Camera.main.orthographicSize, engine.Camera.main.object.position = height, place
    Show(false)
    onEnd()
end

--- Called by the game when it has created the fighter for the test.
function CSCallback.CreateStandaloneChar(object)
    tester = object:GetComponent(game.Controller)
    tester.playerID, tester.global_id = 0, 1
    tester:SetCollision(true)
    tester.info:SetCharMaterial(engine.Assets.Load("materials/yellow"))
end

function CSCallback.OnControlCharDie()
    if not State.IsPlayTestingMode then return end
    local dead = tester
    startRoutine(function()
        wait(1.2)
        if State.IsPlayTestingMode and tester == dead then State.RePlay(1) end -- not if another test has begun
    end)
end

--- Returns whether a player has pressed the menu button of a gamepad, which ends the test. The C++ code handles the
-- Escape key.
local function LeadsBack()
    for _, pad in ipairs(engine.Input.gamepads) do
        if pad:Get("Menu").wasPressed then return true end
    end
end

--- Called in every frame. Passes the input to the fighter. Returns whether a test is running.
function trial.Update()
    if not State.IsPlayTestingMode or not tester then return false end
    if LeadsBack() then
        State.ExitPlayMode()
    elseif touch.IsInUse() then
        touch.HandleInput(tester)
    else
        fighters.HandleInput(tester, tester.PlayerActions)
    end
    return true
end

return trial
