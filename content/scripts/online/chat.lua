-- What people say in a match: Return opens a line to type, and everybody reads it in a bubble over the fighter.

local link = require "online/link"
local people = require "online/people"
local players = require "match/players"
local chat = {}

local function BubbleOf(fighter) return fighter.NetworkPlayer.object:GetComponentInChildren(game.ChatManager) end

local function Say(line)
    local me = players.Me().fighter
    if link.me == 0 or not me or line == "" then return end
    link.Say("LineSaid", link.me, BubbleOf(me):ReplaceUnacceptableWords(line))
end

link.On("LineSaid", function(id, line)
    local fighter = people.FighterOf(id)
    if not fighter then return end
    BubbleOf(fighter).enabled = true -- it also hides what has been read
    fighter.NetworkPlayer:SyncClientChat {link.Tidy(line):byte(1, -1)}
end)

--- For each new scene: the field closes by itself once the line is typed.
function chat.Attach()
    local field = game.GameManager.Instance.chatInputField
    field.onSubmit:Add(function()
        if engine.Input.WasPressed "Return" then Say(field.text) end -- the only key that closes it
    end)
end

return chat
