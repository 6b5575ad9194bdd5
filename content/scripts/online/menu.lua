-- The panel "Play together": which match, on which relay, and under which name. What one types is remembered.

local fighters = require "match/fighters"
local panels = require "match/panels"
local account = require "sdk/account"
local team = require "sdk/team"
local Settings, Scene = engine.Settings, engine.Scene
local menu = {}
local fields = {"Match", "Player", "Address"}
local panel

local function Field(name) return panels.Field(panel, name) end

--- What holds where nothing is typed. Who is in a team of the lobby meets there, and friends know each other by the names
-- that they have in it.
local function Usual()
    local sdk = game.SDKManager.Instance
    local id, name = sdk and sdk:UmboUserTeamId() or "", sdk and sdk:UmboUserName() or ""
    return {
        Match = id ~= "" and "team " .. id or "brawl",
        Player = name ~= "" and name or "Noodle",
        Address = Settings.GetString("Friends Address", "127.0.0.1"), -- where the lobby is, there is the relay
    }
end

--- Shows in the empty fields who will be met, and as whom. A team that is here comes before any match once typed.
local function Foretell(found)
    panel = found
    local usual, mates = Usual(), team.Mates()
    if team.Mates(true) ~= "" then Field("Match").text = "" end
    local function Write(name, text)
        panel:Find("content/" .. name .. "/placeholder"):GetComponent(engine.Text).text = text
    end
    local match = usual.Match ~= "brawl" and usual.Match or "Name of the match: brawl"
    Write("Match", mates ~= "" and "In a team with " .. mates or match)
    Write("Player", usual.Player ~= "Noodle" and usual.Player or "Your name")
    Write("Address", usual.Address ~= "127.0.0.1" and usual.Address or "Relay: on this machine")
end

local function Go()
    local answers, usual = {}, Usual()
    for _, name in ipairs(fields) do
        local text = Field(name).text:match "^%s*(.-)%s*$"
        answers[name] = text ~= "" and text or usual[name]
        Settings.SetString("Online " .. name, text)
    end
    panels.Show(panel, false)
    Scene.FindAll(game.PauseManager)[1]:LeavePause()
    account.MeetInMatch(answers.Address)
    require("online/match").Join(answers.Match, answers.Player, answers.Address)
end

local function Prepare(new)
    new:Find("content/Go"):GetComponent(engine.Button).onClick:AddListener(Go)
    for _, name in ipairs(fields) do
        panels.Field(new, name).text = Settings.GetString("Online " .. name)
        panels.Field(new, name).onSubmit:Add(Go)
    end
end

function menu.Open() panels.Open("online", Prepare, Foretell) end

--- The pause menu's way here; for each new scene.
function menu.Attach()
    game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI("online", function() end)) -- so that nobody waits for it later
    Scene.Find("Menus"):Find("pause/content/buttons/Together"):GetComponent(engine.Button).onClick:AddListener(menu.Open)
end

--- The lobby's way here, which closes with all that led to it. For a team there is nothing left to ask.
function CSCallback.OnWantMatch(withTeam)
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    if not withTeam then return menu.Open() end
    startRoutine(function()
        Foretell(panels.Get("online", Prepare))
        Go()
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
