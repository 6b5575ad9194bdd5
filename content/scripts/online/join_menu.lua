-- The menu "Play together", where players enter the name of a match, their own name and the address of the relay. The
-- last entries are saved.

local fighters = require "match/fighters"
local panels = require "match/panels"
local account = require "sdk/account"
local team = require "sdk/team"
local Settings, Scene = engine.Settings, engine.Scene
local joinMenu = {}
local fields = {"Match", "Player", "Address"}
local panel

local function FindField(name) return panels.FindField(panel, name) end

--- Returns the values for empty fields. The members of a team meet in a match of their own. Players who are logged in
-- to the lobby keep the name that they have there.
local function GetDefaults()
    local sdk = game.SDKManager.Instance
    local id, name = sdk and sdk:UmboUserTeamId() or "", sdk and sdk:UmboUserName() or ""
    return {
        Match = id ~= "" and "team " .. id or "brawl",
        Player = name ~= "" and name or "Noodle",
        Address = Settings.GetString("Friends Address", "127.0.0.1"), -- the relay runs on the same machine as the lobby
    }
end

--- Fills the empty fields with hints about the default values. If this player is in a team, the name of the last match
-- is removed, because the team has a match of its own.
local function UpdateHints(newPanel)
    panel = newPanel
    local defaults, mates = GetDefaults(), team.Mates()
    if team.Mates(true) ~= "" then FindField("Match").text = "" end
    local function Write(name, text)
        panel:Find("content/" .. name .. "/placeholder"):GetComponent(engine.Text).text = text
    end
    local match = defaults.Match ~= "brawl" and defaults.Match or "Name of the match: brawl"
    Write("Match", mates ~= "" and "In a team with " .. mates or match)
    Write("Player", defaults.Player ~= "Noodle" and defaults.Player or "Your name")
    Write("Address", defaults.Address ~= "127.0.0.1" and defaults.Address or "Relay: on this machine")
end

--- Saves the entries, closes the menus and joins the match.
local function JoinMatch()
    local values, defaults = {}, GetDefaults()
    for _, name in ipairs(fields) do
        local text = FindField(name).text:match "^%s*(.-)%s*$"
        values[name] = text ~= "" and text or defaults[name]
        Settings.SetString("Online " .. name, text)
    end
    panels.Show(panel, false)
    Scene.FindAll(game.PauseManager)[1]:LeavePause()
    account.MeetInMatch(values.Address)
    require("online/match").Join(values.Match, values.Player, values.Address)
end

local function ConnectPanel(newPanel)
    newPanel:Find("content/Go"):GetComponent(engine.Button).onClick:AddListener(JoinMatch)
    for _, name in ipairs(fields) do
        panels.FindField(newPanel, name).text = Settings.GetString("Online " .. name)
        panels.FindField(newPanel, name).onSubmit:Add(JoinMatch)
    end
end

function joinMenu.Open() panels.Open("online", ConnectPanel, UpdateHints) end

--- Connects the button of the pause menu in a scene that was just loaded.
function joinMenu.ConnectToScene()
    -- Loads the menu in advance, so that it opens at once.
    game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI("online", function() end))
    Scene.Find("Menus"):Find("pause/content/buttons/Together"):GetComponent(engine.Button).onClick:AddListener(joinMenu.Open)
end

--- Called when the player wants to start a match from the lobby. A team joins its match at once, because nothing has to
-- be entered. Otherwise the menu opens.
function CSCallback.OnWantMatch(withTeam)
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    if not withTeam then return joinMenu.Open() end
    startRoutine(function()
        UpdateHints(panels.GetOrLoad("online", ConnectPanel))
        JoinMatch()
    end)
end

local function HasSomebodyClimbedIn()
    for _, fighter in ipairs(game.GameManager.Instance.playersAlive) do
        if fighter and fighters.MovedByItself(fighter) then return true end
    end
end

--- Called when the box in the home scene opens or closes. The menu appears for players who climbed in, but not for
-- those who were thrown in.
function CSCallback.OnlineBoxStateChange(isOpen)
    if not isOpen and game.GameManager.stillInMenu and HasSomebodyClimbedIn() then joinMenu.Open() end
end

return joinMenu
