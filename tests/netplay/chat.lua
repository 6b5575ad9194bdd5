-- Tests the chat in online matches: the input field and the speech bubbles.

local test = require "test"
local ChatManager = game.ChatManager

wait(1)
local me = require("match/players").GetLocalPlayer().fighter
local chat = me.NetworkPlayer.object:GetComponentInChildren(ChatManager)
local bubble = chat:GetComponent(game.CodeStateAnimation)

local function PressKey(key)
    engine.Input.SendKey(key, true)
    waitFrame()
    waitFrame()
    engine.Input.SendKey(key, false)
    waitFrame()
end
local function PressReturnKey() PressKey "Return" end

test.RunCase("outside of an online match, Return doesn't open the input field", function()
    PressReturnKey()
    test.Equal(ChatManager.isTyping, false, "whether the player is typing")
end)

test.RunCase("long messages are shown longer, and each message restarts the time", function()
    chat.enabled = true
    chat:Talk(("x"):rep(20))
    wait(2.9)
    test.Equal(bubble.state1, true, "whether the speech bubble is visible")
    wait(0.2)
    test.Equal(bubble.state1, false, "whether the speech bubble is visible")
    chat:Talk(("x"):rep(20))
    wait(1)
    chat:Talk("four")
    wait(1.7)
    test.Equal(bubble.state1, true, "whether the speech bubble is visible")
    wait(0.2)
    test.Equal(bubble.state1, false, "whether the speech bubble is visible")
end)

test.RunCase("only messages with rude words are replaced", function()
    test.Equal(chat:ReplaceUnacceptableWords("h3ll0 You"), "h3ll0 You", "harmless message")
    test.Equal(chat:ReplaceUnacceptableWords("a B1tch!"), "I should call my mother and apologize", "rude message")
end)

test.RunCase("Return opens and closes the input field", function()
    PressReturnKey()
    test.Equal(ChatManager.isTyping, true, "whether the player is typing")
    PressReturnKey()
    test.Equal(ChatManager.isTyping, false, "whether the player is typing")
end)

test.RunCase("Escape closes the input field without pausing the game", function()
    PressReturnKey()
    PressKey "Escape"
    test.Equal(ChatManager.isTyping, false, "whether the player is typing")
    test.Equal(game.PauseManager.isPaused, false, "whether the game is paused")
end)

test.RunCase("typed messages are sent, and received messages are shown in one line of up to 80 characters", function()
    local connection, sentMessage = require "online/connection", nil
    require("online/chat").SetUpInputField()
    connection.myId, connection.isTakingPart = me.global_id, true
    function connection.Send(...) sentMessage = {...} end
    PressReturnKey()
    game.GameManager.Instance.chatInputField.text = "h3ll0"
    PressReturnKey()
    test.Equal(table.concat(sentMessage or {}, " "), "LineSaid " .. connection.myId .. " h3ll0", "sent message")
    chat.enabled = false
    Relay2Game.LineSaid(0, connection.myId, "<b>two\nlines")
    waitFrame()
    test.Equal(bubble.object:GetComponentInChildren(engine.TextRenderer).text, "<b>two lines", "text in the speech bubble")
    test.Equal(bubble.state1, true, "whether the speech bubble is visible")
    Relay2Game.LineSaid(0, connection.myId, ("☺"):rep(5000))
    waitFrame()
    test.Equal(bubble.object:GetComponentInChildren(engine.TextRenderer).text, ("☺"):rep(80), "text in the speech bubble")
    -- A modified game can send a letter that never ends.
    Relay2Game.LineSaid(0, connection.myId, "☺" .. ("\128"):rep(60000))
    waitFrame()
    test.Equal(bubble.object:GetComponentInChildren(engine.TextRenderer).text, "☺\128", "text in the speech bubble")
    wait(8)
    test.Equal(bubble.state1, false, "whether the speech bubble is visible")
end)

test.RunCase("messages of other players appear above their fighters", function()
    local other = test.CreateFighter(2, 4)
    wait(1)
    Relay2Game.LineSaid(0, other.global_id, "over here")
    wait(0.3)
    test.Equal(bubble.state1, false, "whether the own speech bubble is visible")
    local otherBubble = other.NetworkPlayer.object:GetComponentInChildren(ChatManager).object
    local text = otherBubble:GetComponentInChildren(engine.TextRenderer)
    test.Equal(text.text, "over here", "text in the speech bubble of the other player")
    test.Near((text.object.position - other.info.headTransform.position).magnitude, 2.6, 0.5, "distance of the text from the head")
end)

quit(test.GetExitCode())
