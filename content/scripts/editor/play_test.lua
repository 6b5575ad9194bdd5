-- Play tests in the level editor: a fighter appears, and the player can try out the map. The C++ code creates the map
-- for the test, and restores the edited level afterwards.

local maps = require "editor/maps"
local fighters = require "match/fighters"
local touch = require "match/touch"
local State = game.LevelEditor.WorkshopStateHandler

CSCallback = CSCallback or {}
local playTest = {}
local panels, frame, showHint, onTestEnded, testFighter
local cameraSize, cameraPosition -- size and position of the camera before the test
local isGridOn -- whether the grid was on before the test

--- Called when the editor opens. `showHintFunction` shows a hint, and `onTestEndedFunction` is called after each test.
function playTest.SetUp(panelRoot, showHintFunction, onTestEndedFunction)
    panels, frame, showHint, onTestEnded, testFighter = panelRoot, engine.Scene.Find("LevelEditor/MapSize"), showHintFunction, onTestEndedFunction, nil
    panels:Find("back"):GetComponent(engine.Button).onClick:AddListener(State.ExitPlayMode)
end

local function SetTestMode(isTesting)
    panels:Find("desk"):SetActive(not isTesting)
    panels:Find("back"):SetActive(isTesting)
    frame:SetActive(not isTesting) -- the frame around the map would be visible on wide screens
    showHint("")
end

function CSCallback.OnEditorEnter()
    maps.StoreDraft() -- before the test changes the map
    cameraSize, cameraPosition = engine.Camera.main.orthographicSize, engine.Camera.main.object.position
    local creator = game.LevelEditor.LevelCreator.Instance
    isGridOn = creator:IsUsingGrid()
    creator:SetGridUsing(false)
    SetTestMode(true)
    game.GameManager.inFight = true -- like in a match, because some objects only work during a fight
end

function CSCallback.OnEditorExit()
    game.GameManager.inFight = false
    testFighter = nil
    touch.HideControls()
    engine.Camera.main.orthographicSize, engine.Camera.main.object.position = cameraSize, cameraPosition
    game.LevelEditor.LevelCreator.Instance:SetGridUsing(isGridOn)
    SetTestMode(false)
    onTestEnded()
end

--- Called by the game when it has created the fighter for the test.
function CSCallback.CreateStandaloneChar(object)
    testFighter = object:GetComponent(game.Controller)
    testFighter.playerID, testFighter.global_id = 0, 1
    testFighter:SetCollision(true)
    testFighter.info:SetCharMaterial(engine.Assets.Load("materials/yellow"))
end

function CSCallback.OnControlCharDie()
    if not State.IsPlayTestingMode then return end
    local deadFighter = testFighter
    startRoutine(function()
        wait(1.2)
        if State.IsPlayTestingMode and testFighter == deadFighter then State.RePlay(1) end -- not if another test has begun
    end)
end

--- Returns whether a player has pressed the menu button of a gamepad, which ends the test. The C++ code handles the
-- Escape key.
local function IsMenuButtonPressed()
    for _, pad in ipairs(engine.Input.gamepads) do
        if pad:Get("Menu").wasPressed then return true end
    end
end

--- Called in every frame. Passes the input to the fighter. Returns whether a test is running.
function playTest.Update()
    if not State.IsPlayTestingMode or not testFighter then return false end
    if IsMenuButtonPressed() then
        State.ExitPlayMode()
    elseif touch.IsInUse() then
        touch.HandleInput(testFighter)
    else
        fighters.HandleInput(testFighter, testFighter.PlayerActions)
    end
    return true
end

return playTest
