-- Tests the chat in online matches: the input field and the speech bubbles.

local test = require "test"
local ChatManager = game.ChatManager

wait(1)
local me = require("match/players").GetLocalPlayer().fighter
local chat = me.NetworkPlayer.object:GetComponentInChildren(ChatManager)
local bubble = chat:GetComponent(game.CodeStateAnimation)

local function Press(key)
    engine.Input.SendKey(key, true)
    waitFrame()
    waitFrame()
    engine.Input.SendKey(key, false)
    waitFrame()
end
local function PressReturn() Press "Return" end

test.Case("outside an online match nobody types", function()
    PressReturn()
    test.Equal(ChatManager.isTyping, false)
end)

test.Case("a long line stays longer, and the next one counts anew", function()
    chat.enabled = true
    chat:Talk(("x"):rep(20))
    wait(2.9)
    test.Equal(bubble.state1, true)
    wait(0.2)
    test.Equal(bubble.state1, false)
    chat:Talk(("x"):rep(20))
    wait(1)
    chat:Talk("four")
    wait(1.7)
    test.Equal(bubble.state1, true)
    wait(0.2)
    test.Equal(bubble.state1, false)
end)

test.Case("only rude words are replaced", function()
    test.Equal(chat:ReplaceUnacceptableWords("h3ll0 You"), "h3ll0 You")
    test.Equal(chat:ReplaceUnacceptableWords("a B1tch!"), "I should call my mother and apologize")
end)

test.Case("Return opens the line and closes it", function()
    PressReturn()
    test.Equal(ChatManager.isTyping, true)
    PressReturn()
    test.Equal(ChatManager.isTyping, false)
end)

test.Case("Escape leaves the line, and nothing else", function()
    PressReturn()
    Press "Escape"
    test.Equal(ChatManager.isTyping, false)
    test.Equal(game.PauseManager.isPaused, false)
end)

test.Case("everybody reads what one types", function()
    local connection, said = require "online/connection", nil
    require("online/chat").SetUpInputField()
    connection.myId, connection.isWithOthers = me.global_id, true
    function connection.Send(...) said = {...} end
    PressReturn()
    game.GameManager.Instance.chatInputField.text = "h3ll0"
    PressReturn()
    test.Equal(table.concat(said or {}, " "), "LineSaid " .. connection.myId .. " h3ll0")
    chat.enabled = false
    Relay2Game.LineSaid(0, connection.myId, "<b>two\nlines")
    waitFrame()
    test.Equal(bubble.object:GetComponentInChildren(engine.TextRenderer).text, "<b>two lines")
    test.Equal(bubble.state1, true)
    Relay2Game.LineSaid(0, connection.myId, ("☺"):rep(5000))
    waitFrame()
    test.Equal(bubble.object:GetComponentInChildren(engine.TextRenderer).text, ("☺"):rep(80))
    wait(8)
    test.Equal(bubble.state1, false)
end)

test.Case("what somebody else says stands over their head", function()
    local other = test.Fighter(2, 4)
    wait(1)
    Relay2Game.LineSaid(0, other.global_id, "over here")
    wait(0.3)
    test.Equal(bubble.state1, false, "my own bubble")
    local theirs = other.NetworkPlayer.object:GetComponentInChildren(ChatManager).object
    local words = theirs:GetComponentInChildren(engine.TextRenderer)
    test.Equal(words.text, "over here", "their bubble")
    test.Near((words.object.position - other.info.headTransform.position).magnitude, 1, 0.5, "from their head")
end)

quit(test.Result())
