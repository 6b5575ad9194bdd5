-- Tests the functions of CSCall and the account scripts in the running game.

local test = require "test"
local CSCall, Scene, Assets = game.CSCall, engine.Scene, engine.Assets
local mapsFolder = game.LevelEditor.Utility.LocalMapsPath

wait(1)

test.RunCase("a map of the player can be loaded as home scene", function()
    CSCall.SetDefaultHome(false)
    test.True(CSCall.CheckHome("home") and CSCall.CheckHome("editor"), "the built-in maps are among the player's maps")
    CSCall.DeleteOnlineMap(mapsFolder .. "editor")
    CSCall.SetDefaultHome()
    test.True(not CSCall.CheckHome("editor"), "the built-in maps are written only once")
    waitFrame()
    local map = game.LevelEditor.WorkshopLevelManager.current_map_parent
    test.Equal(map.name, "Map_Custom " .. mapsFolder .. "home", "name of the loaded map")
    test.Near(map.position.magnitude, 0, 0, "distance of the map from the center")
    CSCall.SetCurLevelState(false)
    test.True(not map.activeSelf, "the map is hidden")
    CSCall.ClearLevel()
    waitFrame()
    test.True(engine.Object.IsNull(map), "the map is destroyed")
end)

test.RunCase("pictures can be loaded from bytes", function()
    local bytes = CSCall.LoadLevelImageData(mapsFolder .. "home")
    local texture = CSCall.LoadImageData(bytes)
    test.Equal(texture.width, 640, "width of the picture")
    CSCall.LoadImage(texture, engine.Renderer.TakeScreenshot(64, 48):EncodePng())
    test.Equal(texture.height, 48, "height after loading another picture into the same texture")
    test.Equal(CSCall.GetSprite(bytes).texture.width, 640, "width of the sprite")
    test.True(not pcall(CSCall.LoadImageData, "no picture"), "a text that isn't a picture is refused")
end)

test.RunCase("scripts can read only files in the game's folder", function()
    test.True(#CSCall.GetImageData("/content/bundles.txt") > 0, "a file of the game can be read")
    for _, path in ipairs {"/../../../README.md", "/content/../../x", "x"} do
        test.True(not pcall(CSCall.GetImageData, path), "the file " .. path .. " can't be read")
    end
    test.True(math.abs(CSCall.LastWriteTime(CSCall.GetBinFilePath(mapsFolder .. "home")) - os.time()) < 60,
        "the file of the map was written less than a minute ago")
end)

test.RunCase("an element can receive all kinds of pointer events", function()
    local eventTypes, receivedEvents = CSCall.EventType, {}
    local button = Scene.Copy(Assets.Load("menus/button").root, Scene.Find("Menus"))
    for _, eventType in ipairs {eventTypes.kPointDown, eventTypes.kPointUp, eventTypes.kPointClick, eventTypes.kPressStart, eventTypes.kPressEnd} do
        CSCall.AddPointEvent(button, function() receivedEvents[#receivedEvents + 1] = eventType end, eventType)
    end
    CSCall.AddPointEvent(button, function() receivedEvents[#receivedEvents + 1] = "usual" end)
    local function HoldMouseOnButton(seconds)
        receivedEvents = {}
        engine.Input.SendMousePosition(engine.Vector2(button.position.x, button.position.y))
        engine.Input.SendMouseButton(0, true)
        waitReal(seconds)
        engine.Input.SendMouseButton(0, false)
        waitReal(0.1)
        return table.concat(receivedEvents, " ")
    end
    waitFrame()
    test.Equal(HoldMouseOnButton(0.06), "0 usual 1 2", "events of a click")
    test.Equal(HoldMouseOnButton(0.5), "0 usual 3 4 1", "events of a long press")
    Scene.Destroy(button)
end)

test.RunCase("the length of a text can be measured", function()
    local label = Scene.Copy(Assets.Load("menus/button").root):Find("label"):GetComponent(engine.Text)
    test.True(CSCall.GetLengthOfText("brawl", label) > CSCall.GetLengthOfText("bra", label),
        "a longer word has a greater length")
    for text, length in pairs {[""] = 0, abc = 3, ["abc漢字"] = 7, ["😂"] = 4, ["é"] = 2} do
        test.Equal(CSCall.GetCharLength(text), length, "length of " .. text)
    end
end)

test.RunCase("only one emoticon at a time is shown above a fighter", function()
    local function CreateEmoticon() return Scene.Copy(Assets.Load("hud/emoticon").root) end
    local first, second = CreateEmoticon(), CreateEmoticon()
    CSCall.OnlinePlayerUIInit()
    CSCall.SetEmoticonNode(2, first)
    CSCall.SetEmoticonNode(2, second)
    test.Equal(first.parent.name, "Player3groud", "parent of the first emoticon")
    test.Equal(second.parent, nil, "parent of the second emoticon")
    test.True(CSCall.isShowingEmoticon(2) and not CSCall.isShowingEmoticon(1),
        "the emoticon is shown only above the third fighter")
    wait(3.1)
    test.True(not CSCall.isShowingEmoticon(2) and engine.Object.IsNull(first),
        "the emoticon is destroyed after three seconds")
    Scene.Destroy(second)
end)

test.RunCase("scripts can read information about the computer", function()
    for _, functionName in ipairs {"GetOperatingSystem", "GetDeviceModel", "GetProcessorType", "GetGraphicsDeviceName", "GetIp"} do
        test.True(CSCall[functionName]() ~= "", functionName .. " returns a text")
    end
    test.True(not CSCall.GetIp():find("^127%."), "the IP address belongs to a network")
    test.True(not CSCall.GetSysVersion():find("Linux"), "the version of the system doesn't contain the word Linux")
    test.True(tonumber(CSCall.GetProcessorCount()) >= 1 and tonumber(CSCall.GetProcessorFrequency()) >= 0,
        "number and frequency of the processors are valid")
end)

test.RunCase("after joining a match, the game uses the account service there if the saved address doesn't work", function()
    local account, Settings = require "sdk/account", engine.Settings
    local function GetAddressAfterJoining(isSavedAddressWorking)
        Settings.SetString("Friends Address", "198.51.100.1")
        account.isReady = isSavedAddressWorking
        account.UseLobbyOfMatch "198.51.100.2"
        return Settings.GetString "Friends Address"
    end
    test.Equal(GetAddressAfterJoining(true), "198.51.100.1", "the saved address works")
    test.Equal(GetAddressAfterJoining(false), "198.51.100.2", "the saved address doesn't work")
    SDKCallbackManager:SDKCallback_FinishInit(1)
    test.Equal(Settings.GetString "Friends Address", "198.51.100.1", "neither address works")

    local serverAddress = require "online/server_address"
    local findIpAddress = serverAddress.FindIpAddress
    function serverAddress.FindIpAddress() return "198.51.100.3" end
    account.UseLobbyOfMatch "annas-pc:6000"
    test.Equal(Settings.GetString "Friends Address", "annas-pc", "a name, because its IP address may change")
    serverAddress.FindIpAddress = findIpAddress
    SDKCallbackManager:SDKCallback_FinishInit(1)
end)

test.RunCase("the search for a mistyped name doesn't replace the corrected address", function()
    local serverAddress = require "online/server_address"
    local findIpAddress = serverAddress.FindIpAddress
    function serverAddress.FindIpAddress(address) if address == "nobodys-pc" then waitFrame() end end
    require("sdk/account").ConnectToLobbyAt "nobodys-pc"
    require("sdk/account").ConnectToLobbyAt "198.51.100.2"
    for _ = 1, 3 do waitFrame() end
    serverAddress.FindIpAddress = findIpAddress
    test.Equal(engine.Settings.GetString "Friends Address", "198.51.100.2")
end)

test.RunCase("players can also use an account service on another port of the same computer", function()
    for address, savedAddress in pairs {["127.0.0.1"] = "", ["127.0.0.1:6000"] = "127.0.0.1:6000"} do
        require("sdk/account").ConnectToLobbyAt(address)
        test.Equal(engine.Settings.GetString "Friends Address", savedAddress, "saved address for " .. address)
    end
end)

test.RunCase("if no address is saved, the friends menu suggests that of the last match", function()
    local Settings = engine.Settings
    Settings.DeleteKey "Friends Address"
    Settings.SetString("Online Address", "198.51.100.2:5012")
    CSCallback.OnLobbyButtonPressed()
    SDKCallbackManager:SDKCallback_FinishInit(1)
    repeat waitFrame() until engine.Menu.current
    test.Equal(require("match/panels").FindInputField(engine.Menu.current.object, "Address").text, "198.51.100.2")
end)

test.RunCase("maps of an online match come from the computer of the match, even if the player uses another server", function()
    local sharing, Settings = require "editor/sharing", engine.Settings
    Settings.SetString("Friends Address", "198.51.100.1")
    test.Equal(sharing.FindMatchServer("").address, "http://127.0.0.1:8090", "a match on this computer")
    test.Equal(sharing.FindMatchServer("198.51.100.1").address, "https://198.51.100.1:8093", "a match on the friends' server")

    local certificate = "certificate" -- the answer of the other computer; "" if no server runs there
    game.CSCall = {TrustServersOn = function(_, onFinished) onFinished(certificate) end}
    test.Equal(sharing.FindMatchServer("198.51.100.2").address, "https://198.51.100.2:8093", "a match on another computer")
    certificate = ""
    test.Equal(sharing.FindMatchServer("198.51.100.2").address, "https://198.51.100.1:8093", "no map server on that computer")
    game.CSCall = CSCall
end)

test.RunCase("players can type the address of a server in different ways", function()
    local serverAddress = require "online/server_address"
    for typed, expected in pairs {
        ["192.168.0.7:5012"] = "192.168.0.7:5012",
        [" http://192.168.0,7/ "] = "192.168.0.7",
        ["１９２．１６８。０．７　"] = "192.168.0.7", -- typed with a Japanese input method
        ["ａｎｎａｓ－ＰＣ"] = "annas-PC",
    } do test.Equal(serverAddress.CorrectTypedAddress(typed), expected, "address for \"" .. typed .. "\"") end
    for address, ip in pairs {["192.168.0.7:5012"] = "192.168.0.7", ["localhost:5012"] = "127.0.0.1"} do
        test.Equal(serverAddress.FindIpAddress(address), ip, "IP address for " .. address)
    end
    test.Equal(serverAddress.FindIpAddress "nobodys-pc.invalid", nil, "IP address for an unknown computer")
    test.Equal(serverAddress.FindIpAddress "fd00::7", nil, "IP address for IPv6, which the servers don't support")
end)

test.RunCase("a player who joins before being signed in still meets the team in its match", function()
    local connection, teamId, joinedMatch = require "online/connection", "", nil
    function connection.Join(matchName) joinedMatch = matchName end
    game.SDKManager = {Instance = {UmboUserTeamId = function() return teamId end, UmboUserName = function() return "" end}}
    function SDKCallbackManager:SDKCallback_FinishInit() end -- ignores answers to the requests of earlier test cases
    require("sdk/account").isReady = nil -- the account service hasn't answered yet
    require("online/join_menu").Open()
    waitReal(1)
    engine.Menu.current.object:Find("content/Go"):GetComponent(engine.Button):Click()
    waitReal(3)
    teamId = "7"
    waitReal(5)
    test.Equal(joinedMatch, "team 7", "name of the match")
end)

quit(test.GetExitCode())
