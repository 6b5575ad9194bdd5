-- Shows a message when the player joins a team in the lobby. The message lists the other members, and explains how to
-- start a match with them.
local hud = require "match/hud"
local players = require "match/players"
local team = {}
local shownMates = "" -- the names that the last message contained
local isMessagePending = false

--- Returns the names of the other members of the player's team as a text. If `onlyOnline` is true, members who are
-- offline are left out.
function team.GetTeammateNames(onlyOnline)
    local lobby, names = game.UmboManager.Instance, {}
    for _, mate in ipairs(lobby.UmboTeam:GetTeammates()) do
        local profile = mate.userProfile
        if mate.ID ~= lobby:GetMyAid() and (profile.is_online or not onlyOnline) then names[#names + 1] = profile.name end
    end
    return game.UmboText.EscapeMarkup(table.concat(names, ", "))
end

--- Returns whether the message about the team has to wait, because the player couldn't read it now. This is the case in
-- online matches, in the level editor, behind a menu, while another message is shown, and while the home scene loads.
local function IsMessageBlocked()
    local isBusy = players.isOnline or game.UmboUIManager.Instance.IsMainPanelEnabled or game.PauseManager.isPaused
        or require("match/rounds").phase == "none"
    local canvas = engine.Scene.Find "Hud"
    return isBusy or not canvas or canvas:Find("banner").activeSelf
end

--- Called when the player's team is about to change. Can be called several times for the same change.
function CSCallback.UmboTeamChangeCallback()
    if isMessagePending then return end
    isMessagePending = true
    startRoutine(function()
        repeat waitReal(1) until not IsMessageBlocked() -- after this second, the names of the members are known
        isMessagePending = false
        local mates = team.GetTeammateNames(true)
        if mates ~= shownMates and mates ~= "" then
            local advice = "Choose “Play online” in the menu to join them"
            hud.ShowBanner("In a team with " .. mates, 4, {small = advice})
        end
        shownMates = mates
    end)
end

-- All scripts start again when the player leaves the level editor. Show the message then, because the team may have
-- changed in the editor, and the player has to join the team's match again.
CSCallback.UmboTeamChangeCallback()

return team
