-- Started by account_service_test.py. In the second run of the game, the player must be signed in automatically.
local lines = {}
local originalReply = reply
function _G.reply(text) -- replaces the function for all scripts
    lines[#lines + 1] = text
    originalReply(text)
end

--- Waits until the game has shown a line that contains this text. Removes this line and all lines before it from
-- `lines`.
local function WaitForLine(text)
    for _ = 1, 400 do
        while #lines > 0 do if table.remove(lines, 1):find(text, 1, true) then return end end
        waitReal(0.05)
    end
    error("the line '" .. text .. "' wasn't shown", 0)
end

local function RunCommand(line) GMConsole:OnReceiveMsg(line) end

if engine.Settings.HasKey "Friends Certificate" then -- the test has stored the certificate of another machine
    CSCallback.OnLobbyButtonPressed()
    repeat waitReal(0.1) until engine.Menu.current
    local panel = engine.Menu.current.object
    local message, field = panel:Find("content/why"), panel:Find("content/Address")
    assert(message:GetComponent(engine.Text).text:find "^A different server answers")
    assert(field:GetComponent(engine.InputField).text == "",
        "the address must be empty, so that the player has to confirm it")
    require("editor/sharing").DeleteFromStore("hill", function() end)
    quit(0)
end
if engine.Settings.HasKey "Friends Address" then
    repeat waitReal(0.05) until require("sdk/account").isReady
    RunCommand("signin Bo")
    WaitForLine("in the lobby as Bo")
    quit(0)
end
if engine.Settings.GetInt("IsSecondRun") == 0 then
    repeat waitReal(0.05) until require("sdk/account").isReady
    RunCommand("buy hat") -- ignored, because nobody is signed in
    RunCommand("signin Ada google")
    WaitForLine("support accounts of google")
    RunCommand("signin Ada")
    engine.Settings.SetInt("IsSecondRun", 1)
end
WaitForLine("signed in as Ada")
WaitForLine("in the lobby as Ada")
RunCommand("friends")
WaitForLine("nobody yet")
RunCommand("buy hat")
WaitForLine("it is yours")
RunCommand("buy moon")
WaitForLine("your card laughed")
RunCommand("buy sun")
WaitForLine("no such product")
quit(0)
