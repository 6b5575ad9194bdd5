-- Shows the menu "Play online", where players enter the name of a match, their own name and the address of the relay.
-- The last entries are saved.

local fighters = require "match/fighters"
local panels = require "match/panels"
local players = require "match/players"
local account = require "sdk/account"
local team = require "sdk/team"
local Settings, Scene = engine.Settings, engine.Scene
local joinMenu = {}
local fields = {"Match", "Player", "Address"}
local panel

local function FindInputField(fieldName) return panels.FindInputField(panel, fieldName) end

--- Returns the values that are used for empty fields. The members of a team have a match of their own. Players who are
-- logged in to the lobby use their name from the lobby.
function joinMenu.GetDefaultValues()
    local sdk = game.SDKManager.Instance
    local id, name = sdk and sdk:UmboUserTeamId() or "", sdk and sdk:UmboUserName() or ""
    return {
        Match = id ~= "" and "team " .. id or "brawl",
        Player = name ~= "" and name or "Noodle",
        -- The relay runs on the friends' computer. The port in this setting belongs to the account service.
        Address = Settings.GetString("Friends Address", "127.0.0.1"):match "^[^:]*",
    }
end

--- Shows the default values in the empty fields. If another member of the player's team is online, the name of the last
-- match is removed, because the team has a match of its own.
local function ShowDefaultValues(openedPanel)
    panel = openedPanel
    local defaults, mates = joinMenu.GetDefaultValues(), team.GetTeammateNames()
    if team.GetTeammateNames(true) ~= "" then FindInputField("Match").text = "" end
    local function Write(name, text)
        panel:Find("content/" .. name .. "/placeholder"):GetComponent(engine.Text).text = text
    end
    local match = defaults.Match ~= "brawl" and defaults.Match or "Match name (empty: brawl)"
    panel:Find("content/advice"):SetActive(mates == "") -- a team has a match of its own
    Write("Match", mates ~= "" and "In a team with " .. mates or match)
    Write("Player", defaults.Player ~= "Noodle" and defaults.Player or "Your name")
    Write("Address", defaults.Address ~= "127.0.0.1" and defaults.Address or "Server address (empty: this computer)")
end

--- Saves the entries, closes the menus, and joins the match.
local function JoinMatch()
    local values = {}
    for _, name in ipairs(fields) do
        values[name] = FindInputField(name).text:match "^%s*(.-)%s*$"
        Settings.SetString("Online " .. name, values[name])
    end
    panels.Show(panel, false)
    Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu()
    local address = values.Address ~= "" and values.Address or joinMenu.GetDefaultValues().Address
    account.UseLobbyOfMatch(address)
    require("online/match").Join(values.Match, values.Player, address)
end

local function SetUpPanel(newPanel)
    local joinButton = newPanel:Find("content/Go"):GetComponent(engine.Button)
    joinButton.onClick:AddListener(JoinMatch)
    for _, name in ipairs(fields) do
        local field = panels.FindInputField(newPanel, name)
        field.text = Settings.GetString("Online " .. name)
        -- Return joins immediately. On a gamepad, A only selects the button "Join match". Otherwise, pressing A twice on
        -- "Play online" would end the current match.
        field.onSubmit:Add(function()
            local isKeyboard = engine.Input.WasPressed "Return" or engine.Input.WasPressed "KeypadEnter"
            if isKeyboard then JoinMatch() else joinButton:Select() end
        end)
    end
end

function joinMenu.Open() panels.Open("online", SetUpPanel, ShowDefaultValues, "Match") end

--- Sets up the button "Play online" in the pause menu, which opens this menu. Called when a match scene was loaded.
function joinMenu.SetUpPauseMenuButton()
    -- Load the menu in advance, so that it opens without a delay.
    game.GameEntry.Lua:StartRoutine(game.BundleManager.LoadUI("online", function() end))
    Scene.Find("Menus"):Find("pause/content/buttons/PlayOnline"):GetComponent(engine.Button).onClick:AddListener(joinMenu.Open)
end

--- Called when the player wants to start a match from the lobby. The members of a team join their match immediately,
-- because they don't have to enter anything. For other players, the menu opens.
function CSCallback.OnMatchRequested(isForTeam)
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    if not isForTeam then return joinMenu.Open() end
    -- Don't join again if the player is already in this match. Otherwise, their fighter would die, and a host would lose
    -- this role.
    if players.isOnline and require("online/connection").matchName == joinMenu.GetDefaultValues().Match then
        return Scene.FindAll(game.PauseManager)[1]:ClosePauseMenu()
    end
    startRoutine(function()
        ShowDefaultValues(panels.GetOrLoad("online", SetUpPanel))
        FindInputField("Address").text = "" -- the match runs on the same computer as the lobby of the team
        JoinMatch()
    end)
end

local function HasPlayerClimbedIntoBox()
    for _, fighter in ipairs(game.GameManager.Instance.playersAlive) do
        if fighter and fighters.WasJustRunning(fighter) then return true end
    end
end

--- Called when the box in the home scene opens or closes. Opens the menu for players who have climbed into the box, but
-- not for players who were thrown into it.
function CSCallback.OnlineBoxStateChange(isOpen)
    if not isOpen and game.GameManager.stillInMenu and HasPlayerClimbedIntoBox() then joinMenu.Open() end
end

return joinMenu
