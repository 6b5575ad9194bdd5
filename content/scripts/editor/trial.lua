-- Trying the map out: somebody runs about in it until a button leads back. The program builds the map for it, and puts
-- everything back where it stood.

local maps = require "editor/maps"
local fighters = require "match/fighters"
local touch = require "match/touch"
local State = game.LevelEditor.WorkshopStateHandler

CSCallback = CSCallback or {}
local trial = {}
local panels, frame, say, onEnd, tester
local height, place -- the builder's view

--- `after` is called when somebody builds again.
function trial.Open(to, tell, after)
    panels, frame, say, onEnd, tester = to, engine.Scene.Find("LevelEditor/MapSize"), tell, after, nil
    panels:Find("back"):GetComponent(engine.Button).onClick:AddListener(State.ExitPlayMode)
end

local function Show(isTrial)
    panels:Find("desk"):SetActive(not isTrial)
    panels:Find("back"):SetActive(isTrial)
    frame:SetActive(not isTrial) -- wide screens would show it
    say("")
end

function CSCallback.OnEditorEnter()
    maps.KeepDraft() -- as long as it is the map that one builds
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

--- The fighter has come.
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
        if State.IsPlayTestingMode and tester == dead then State.RePlay(1) end -- it may be another test by now
    end)
end

--- The keyboard's way back is the program's.
local function LeadsBack()
    for _, pad in ipairs(engine.Input.gamepads) do
        if pad:Get("Menu").wasPressed then return true end
    end
end

--- Every frame. Whether somebody plays.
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
