-- The panel "Play together": which match, on which relay, and under which name. What one types is remembered.

local fighters = require "match/fighters"
local Settings, Scene = engine.Settings, engine.Scene
local menu = {}
local fields = {Match = "brawl", Player = "Noodle", Address = "127.0.0.1"}
local panel

local function Show(isShown)
    panel:GetComponent(game.CodeStateAnimation).state1 = not isShown
    panel:GetComponent(engine.Menu).enabled = isShown
end

local function Field(name) return panel:Find("content/" .. name):GetComponent(engine.InputField) end

--- Who is in a team of the lobby meets there.
local function Team()
    local team = game.SDKManager.Instance and game.SDKManager.Instance:UmboUserTeamId() or ""
    return team ~= "" and "team " .. team or nil
end

local function Go()
    local answers = {}
    fields.Address = Settings.GetString("Friends Address", "127.0.0.1") -- where the lobby is, there is the relay
    for name, usual in pairs(fields) do
        local text = Field(name).text
        answers[name] = text ~= "" and text or name == "Match" and Team() or usual
        Settings.SetString("Online " .. name, text)
    end
    Show(false)
    require("online/match").Join(answers.Match, answers.Player, answers.Address)
end

--- `use` gets its template: at once, when it has come before.
local function Load(use) return game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI("online", use)) end

local function Make(_, template)
    panel = Scene.Copy(template.root, Scene.Find("Menus"))
    panel:Find("content/Go"):GetComponent(engine.Button).onClick:AddListener(Go)
    panel:Find("content/Back"):GetComponent(engine.Button).onClick:AddListener(function() Show(false) end)
    panel:GetComponent(engine.Menu).onBack:AddListener(function() Show(false) end)
    for name in pairs(fields) do Field(name).text = Settings.GetString("Online " .. name) end
end

function menu.Open()
    startRoutine(function()
        if not panel or engine.Object.IsNull(panel) then wait(Load(Make)) end
        waitFrame() -- a new one finds its place below the screen
        Show(true)
    end)
end

--- For who doesn't go there after all: a match begins.
function menu.Close()
    if panel and not engine.Object.IsNull(panel) then Show(false) end
end

--- The pause menu's way here; for each new scene.
function menu.Attach()
    Load(function() end) -- so that nobody waits for it later
    local button = Scene.Find("Menus"):Find("pause/content/buttons/Together")
    button:GetComponent(engine.Button).onClick:AddListener(function()
        Scene.FindAll(game.PauseManager)[1]:Resume()
        menu.Open()
    end)
end

local function SomebodyClimbedIn()
    for _, fighter in ipairs(game.GameManager.Instance.playersAlive) do
        if fighter and fighters.CameByThemselves(fighter) then return true end
    end
end

--- Whoever climbs into the box at home wants to see friends. Whoever was thrown in doesn't.
function CSCallback.OnlineBoxStateChange(isOpen)
    if not isOpen and game.GameManager.stillInMenu and SomebodyClimbedIn() then menu.Open() end
end

return menu
