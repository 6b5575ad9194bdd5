-- Started by account_service_test.py. In the second run of the game, the player must be signed in automatically.
local lines = {}
local originalReply = reply
function _G.reply(text) -- replaces the function for all scripts
    lines[#lines + 1] = text
    originalReply(text)
end

--- Waits until the game has shown a line that contains this text. Removes this line and all lines before it from
-- `lines`.
local function WaitForConsoleLine(text)
    for _ = 1, 400 do
        while #lines > 0 do if table.remove(lines, 1):find(text, 1, true) then return end end
        waitReal(0.05)
    end
    error("the line '" .. text .. "' wasn't shown", 0)
end

local function RunConsoleCommand(command) GMConsole:OnReceiveMsg(command) end

if engine.Settings.HasKey "Friends Certificate" then -- the test has stored the certificate of another computer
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
    RunConsoleCommand("signin 100%Bo")
    WaitForConsoleLine("in the lobby as 100%Bo")
    quit(0)
end
if engine.Settings.GetInt("IsSecondRun") == 0 then
    repeat waitReal(0.05) until require("sdk/account").isReady
    RunConsoleCommand("buy hat") -- ignored, because nobody is signed in
    RunConsoleCommand("signin Ada google")
    WaitForConsoleLine("support accounts of google")
    RunConsoleCommand("signin Ada")
    engine.Settings.SetInt("IsSecondRun", 1)
end
WaitForConsoleLine("signed in as Ada")
WaitForConsoleLine("in the lobby as Ada")
RunConsoleCommand("buy hat")
WaitForConsoleLine("it is yours")
RunConsoleCommand("buy moon")
WaitForConsoleLine("your card laughed")
RunConsoleCommand("buy sun")
WaitForConsoleLine("no such product")
quit(0)
