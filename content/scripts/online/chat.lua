-- Sends and shows the chat messages of a match. The Return key opens an input field, and the text appears in a speech
-- bubble above the fighter.

local players = require "match/players"
local connection = require "online/connection"
local participants = require "online/participants"
local chat = {}

local function GetSpeechBubble(fighter) return fighter.NetworkPlayer.object:GetComponentInChildren(game.ChatManager) end

local function SendChatMessage(text)
    local fighter = players.GetLocalPlayer().fighter
    if connection.myId == 0 or not fighter or text == "" then return end
    connection.Send("LineSaid", connection.myId, GetSpeechBubble(fighter):ReplaceUnacceptableWords(text))
end

connection.On("LineSaid", function(id, line)
    local fighter = participants.FindVisibleFighter(id)
    if not fighter then return end
    GetSpeechBubble(fighter).enabled = true -- the bubble hides itself after a while
    fighter.NetworkPlayer:SyncClientChat {connection.SanitizePlayerText(line):byte(1, -1)}
end)

--- Sets up the input field of a scene that was just loaded. When the player presses Return, the text is sent.
function chat.SetUpInputField()
    local field = game.GameManager.Instance.chatInputField
    field.onSubmit:Add(function()
        -- Enter on the number pad also calls `onSubmit`, but only Return closes the field and sends the text.
        if engine.Input.WasPressed "Return" then SendChatMessage(field.text) end
    end)
end

return chat
