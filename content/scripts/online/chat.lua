-- The chat of a match. Return opens an input field, and the text appears in a speech bubble above the fighter.

local players = require "match/players"
local connection = require "online/connection"
local participants = require "online/participants"
local chat = {}

local function GetSpeechBubble(fighter) return fighter.NetworkPlayer.object:GetComponentInChildren(game.ChatManager) end

local function SendLine(line)
    local fighter = players.GetLocalPlayer().fighter
    if connection.myId == 0 or not fighter or line == "" then return end
    connection.Send("LineSaid", connection.myId, GetSpeechBubble(fighter):ReplaceUnacceptableWords(line))
end

connection.On("LineSaid", function(id, line)
    local fighter = participants.FindFighter(id)
    if not fighter then return end
    GetSpeechBubble(fighter).enabled = true -- the bubble also hides itself after a while
    fighter.NetworkPlayer:SyncClientChat {connection.CleanText(line):byte(1, -1)}
end)

--- Connects the input field of a scene that was just loaded. The field closes by itself when a text is submitted.
function chat.ConnectToScene()
    local field = game.GameManager.Instance.chatInputField
    field.onSubmit:Add(function()
        -- Other ways to leave the field don't send the text.
        if engine.Input.WasPressed "Return" then SendLine(field.text) end
    end)
end

return chat
