-- A team of the lobby meets in a match. Whoever comes into one reads who else is in it, and which way leads to them.
local hud = require "match/hud"
local players = require "match/players"
local team = {}
local known, telling = "", false -- whom the player was told of; whether that is about to happen

--- Who else is in the own team, or only who of them is here, by name. No name may bring markup along.
function team.Mates(onlyHere)
    local lobby, names = game.UmboManager.Instance, {}
    for _, mate in ipairs(lobby.UmboTeam:GetTeammates()) do
        local profile = mate.userProfile
        if mate.ID ~= lobby:GetMyAid() and (profile.is_online or not onlyHere) then names[#names + 1] = profile.name end
    end
    return (table.concat(names, ", "):gsub("<", "‹"))
end

--- Behind the lobby and the pause menu nobody would read it, and the editor has no place for it. Online, one plays with others
-- already, and hears of it at home, after the words that stand there: why one came home, for example.
local function IsCovered()
    local isBusy = players.isOnline or game.UmboUIManager.Instance.IsMainPanelEnabled or game.PauseManager.isPaused
    local canvas = engine.Scene.Find "Hud"
    return isBusy or not canvas or canvas:Find("banner").activeSelf
end

--- Comes before the change, and again whenever the lobby repeats it.
function CSCallback.UmboTeamChangeCallback()
    if telling then return end
    telling = true
    startRoutine(function()
        repeat waitReal(1) until not IsCovered() -- by then the names are known
        telling = false
        local mates = team.Mates(true)
        if mates ~= known and mates ~= "" then
            hud.ShowBanner("In a team with " .. mates, 4, {isLow = true, small = "“Play together” in the menu leads to them"})
        end
        known = mates
    end)
end

return team
