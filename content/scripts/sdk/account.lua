-- Signs the player in to their account, and then to the lobby, where players meet their friends. Players who stayed
-- signed in are signed in automatically when the game starts. Playing without an account is possible, too.

local panels = require "match/panels"
local serverAddress = require "online/server_address"
local sharing = require "editor/sharing"
local sdk = game.SDKManager.Instance
local Settings = engine.Settings
local account = {
    -- Products for trying out the shop. They cost nothing.
    products = {hat = "A paper hat", moustache = "A moustache of distinction", moon = "The moon"},
    isReady = nil, -- whether the account service has answered; nil until then, false after an error
    signsInWhenReady = false, -- whether the player is signed in as soon as the account service has answered
    opensLobby = false, -- whether the lobby opens as soon as the player is signed in
}

-- Error codes of the account service: it doesn't answer, or its certificate is a different one than before.
local noAnswer, otherCertificate = 1, 3

--- Shows a text in the developer console. Further arguments replace each "%s". Without them, the text can contain "%",
-- for example in the name of a player.
local function Print(text, ...) reply(select("#", ...) > 0 and text:format(...) or text) end

--- Shows a short message to the player.
local function ShowTip(text)
    game.UmboManager.Instance.UmboChat:ShowTips(Language.Translate((text:gsub("^%l", string.upper))))
end

--- Saves the address of the computer that runs the lobby and the account service. If this is the player's own computer,
-- deletes the saved address instead, because the default address already leads to this computer. With two different
-- addresses for the same computer, the player would get a second account. An address with a port is always saved, because
-- another service may use this port. `address` can contain the name of a computer. Then `ip` is its IP address, which
-- isn't saved, because it may change.
local function SaveFriendsAddress(address, ip)
    sharing.AdoptOldToken()
    local isDefault = address == "" or not address:find ":" and engine.Device.IsOwnAddress(ip or address)
    if isDefault then return Settings.DeleteKey("Friends Address") end
    Settings.SetString("Friends Address", address)
end

--- Closes all panels of the lobby, because they would still show the data of the old account.
local function CloseLobbyPanels() game.UmboUIManager.Instance:CloseOtherPanel {} end

local requestMenu -- the menu in which the player opened the lobby; nil in the home scene
local addressSearch -- the routine that looks for the computer that the player has entered last

--- Connects to the lobby on another computer, and uses that computer from now on, also for matches. An empty address
-- stands for this computer.
function account.ConnectToLobbyAt(address)
    if addressSearch then addressSearch:Stop() end -- a mistyped name must not replace the corrected one later
    addressSearch = startRoutine(function()
        CloseLobbyPanels()
        local menu = engine.Menu.current
        address = serverAddress.CorrectTypedAddress(address)
        local ip = serverAddress.FindIpAddress(address)
        if sdk:UmboHasAuth() then sdk:UmboLogout() end
        SaveFriendsAddress(address, ip)
        Settings.DeleteKey("Online Address") -- the last address in the menu "Play online"
        Settings.DeleteKey("Friends Certificate") -- trusts the certificate that the computer has now
        account.isReady, account.opensLobby = false, true
        CSCallback.OnLobbyButtonPressed()
        requestMenu = menu -- the player may have opened another one during the search for the IP address
    end)
end

local addressBeforeMatch -- the saved address while the game tries that of a match; nil otherwise

--- Called when the player joins a match. If the account service couldn't be reached before, looks for it on the match's
-- computer. If it answers there, the game also uses the lobby and the map server of that computer from now on.
function account.UseLobbyOfMatch(address)
    startRoutine(function()
        while account.isReady == nil do waitFrame() end
        if account.isReady then return end
        account.isReady = nil
        address = serverAddress.CorrectTypedAddress(address)
        local ip = serverAddress.FindIpAddress(address)
        addressBeforeMatch = Settings.GetString("Friends Address")
        if ip and not ip:find "^127%." then SaveFriendsAddress(address:match "^[^:]*", ip) end
        sdk:InitSDK()
    end)
end

--- Waits until the player is signed in to the lobby, which knows the player's team. Players without an account don't
-- have to wait. The function returns after five seconds at the latest, because matches also work without the lobby.
function account.WaitForSignIn()
    local deadline = engine.Time.unscaledTime + 5
    local function IsSigningIn()
        if sdk:UmboHasAuth() or account.isReady == false then return false end
        return account.isReady == nil or not sdk:IsGetAutoLoginValue() or sdk:GetAutoLoginValue()
    end
    while IsSigningIn() and engine.Time.unscaledTime < deadline do waitFrame() end
end

local savedAddress -- the saved address; nil if the player has to type it again

--- Sets up the panel in which the player enters the address of the computer that runs the lobby.
local function SetUpAddressPanel(panel)
    local addressField = panels.FindInputField(panel, "Address")
    local function Connect()
        panels.Show(panel, false)
        local typedAddress = addressField.text:gsub("%s", "")
        if typedAddress ~= savedAddress then return account.ConnectToLobbyAt(typedAddress) end
        account.opensLobby = true
        CSCallback.OnLobbyButtonPressed()
    end
    addressField.onSubmit:Add(Connect)
    panel:Find("content/Go"):GetComponent(engine.Button).onClick:AddListener(Connect)
end

--- Returns whether the player is still in the same menu, or in the home scene, where they opened the lobby. Otherwise
-- the lobby stays closed, because it would cover a fight or another menu.
local function IsPlayerStillWaiting()
    local menu = engine.Menu.current
    return menu == requestMenu and (menu ~= nil or game.GameManager.stillInMenu)
end

--- Opens a panel that asks for the address of the lobby, because the account service couldn't be reached. If its
-- certificate has changed, the player can confirm that by typing the same address again.
local function AskForAddress(errorCode)
    account.signsInWhenReady, account.opensLobby = false, false
    local address = Settings.GetString("Friends Address")
    local reason = errorCode == otherCertificate
        and Language.Translate("A different server answers at %s now. If you expected that, enter the address again", address)
        or require("online/connection").GetConnectionErrorText(address)
    if not IsPlayerStillWaiting() then return game.UmboManager.Instance.UmboChat:ShowTips(reason) end
    panels.Open("friends", SetUpAddressPanel, function(panel)
        panel:Find("content/why"):GetComponent(engine.Text).text = reason
        savedAddress = errorCode ~= otherCertificate and address or nil
        -- If no address is saved, show that of the last match without its port. The lobby usually runs there, too.
        local matchAddress = Settings.GetString("Online Address"):gsub(":%d*$", "")
        panels.FindInputField(panel, "Address").text = savedAddress == "" and matchAddress or savedAddress or ""
    end, "Address")
end

--- Shows a message every two seconds until the lobby has answered. After twenty seconds, shows an error.
local function ShowLobbyProgress()
    startRoutine(function()
        for _ = 1, 10 do
            waitReal(2)
            if not account.opensLobby then return end
            ShowTip "Connecting to the server"
        end
        account.opensLobby = false -- a lobby that answers later must not cover a fight
        local noConnectionText = game.UmboUIManager.GetTextFormatByKey(106)
        game.UmboManager.Instance.UmboChat:ShowTips(noConnectionText)
    end)
end

SDKCallbackManager = SDKCallbackManager or {}
CSCallback = CSCallback or {}

--- Starts the SDK. Called when the game starts.
function account.Start()
    for id, name in pairs(account.products) do sdk:SdkV3dRegProduct(id, name, 1, 1) end
    game.CSCall.FaultwrenSetVersion(game.CSCall.getAppVersion(), game.CSCall.GetOperatingSystem())
    SaveFriendsAddress(Settings.GetString("Friends Address"))
    sdk:InitSDK()
end

--- Signs the player in. If they have no account yet, a new one is created. Both arguments are optional: the player's
-- name, and the kind of account. The default is "guest", which needs no password.
function account.SignIn(playerName, channel)
    if playerName then sdk:SdkV3dSetPropStr("USR_NAME", playerName) end
    sdk:ChannelLogin(channel or "guest")
end

local isRenewing -- whether the player is being signed in again, because the session in the lobby has expired

function account.SignOut()
    isRenewing = false
    CloseLobbyPanels()
    sdk:UmboLogout()
    sdk:SDKLogout()
end

--- Tries to renew the session again after 20 seconds, because the account service didn't answer.
local function RetryRenewal()
    startRoutine(function()
        waitReal(20)
        if isRenewing then account.SignIn() end
    end)
end

-- --- Callbacks of the SDK

--- Called when the account service has answered, or can't be reached.
function SDKCallbackManager:SDKCallback_FinishInit(code, message)
    account.isReady = code == 0
    if addressBeforeMatch and not account.isReady then SaveFriendsAddress(addressBeforeMatch) end
    addressBeforeMatch = nil
    if account.isReady then sdk:InitSuccess() else sdk:InitFailed() end
    if not account.signsInWhenReady then return end
    if account.isReady then account.SignIn() else AskForAddress(code) end
end

--- Called when the SDK knows whether the player has stayed signed in. In this case, or if the player has asked for it
-- in the meantime, `SDKLogin` signs them in.
function SDKCallbackManager:SDKCallback_GetAutoLoginValue() sdk:SDKLogin() end

--- Called when the player is signed in to their account, or after an error. Continues with signing in to the lobby.
function SDKCallbackManager:SDKCallback_LoginDone(code, message)
    if isRenewing and code == noAnswer and not account.signsInWhenReady then return RetryRenewal() end
    isRenewing = false
    Print(message)
    if (code == noAnswer or code == otherCertificate) and account.signsInWhenReady then return AskForAddress(code) end
    account.signsInWhenReady = false
    if code ~= 0 then return ShowTip(message) end
    sdk:qoGameLoginSuccess()
    local function GetProperty(name) return sdk:SdkV3dGetPropStr(name) end
    game.CSCall.FaultwrenSetUserInfo("", GetProperty("UIN"), GetProperty("USR_NAME"))
    local usesTls = GetProperty("LOBBY_TLS") ~= ""
    sdk:UmboLoginStart(GetProperty("LOBBY_URL"), GetProperty("UIN"), GetProperty("SESSION"), "", 0, usesTls)
    if account.opensLobby then ShowLobbyProgress() end
end

function SDKCallbackManager:SDKCallback_LoginOutDone(code, message) Print(message) end

--- Called when the player presses the button of the lobby. Signs them in first. If the account service didn't answer
-- before, this function tries to connect again.
function CSCallback.OnLobbyButtonPressed()
    account.signsInWhenReady, requestMenu = true, engine.Menu.current
    if account.isReady then account.SignIn() else sdk:InitSDK() end
end

--- Called when the session in the lobby has expired, which happens after a day. Signs the player in again.
function CSCallback.OnLobbySessionEnded()
    isRenewing = true
    account.SignIn()
end

--- Called when the player is signed in to the lobby. Opens it if the player is still waiting for it.
function CSCallback.UmboUserLoginCallback()
    Print("in the lobby as %s", sdk:UmboUserName())
    if account.opensLobby and IsPlayerStillWaiting() then sdk:OpenUmboMainPanel() end
    account.opensLobby = false
end
function CSCallback.UmboUserProfileUpdateCallback() end
CSCallback.UmboTeamChangeCallback = CSCallback.UmboTeamChangeCallback or function() end

--- Called when the shop has checked an order. The player only gets the product if `status` says that the check is
-- complete.
function CSCallback.OnOrderCheckResultCall(code, status, reason)
    require "online/connection" -- defines `cly2svo`, which the game uses next to report the purchase to the relay
    Print(status == game.Tovakit.Ventrel3d.ConstProp.S_SDK_CHECK_OK and "it is yours" or "not bought: " .. reason)
end

function CSCallback.OnQuerySkuDetailsFinished(json) Print(json) end
function CSCallback.OnQuerySkuDetailsFail() Print("there is no shop") end
function CSCallback.OnShareResultCall(code, isShared)
    Print(isShared and "copied: paste it to a friend" or "nothing was shared")
end
function CSCallback.OnProtocolFinishCall(code, state) end

function CSCallback.OnQueryMyAccountCall(code, info) Print("you are %s (%s)", info.nickname, info.accountId) end

function CSCallback.OnQueryFriendListCall(code, infos)
    for _, info in ipairs(infos) do Print("%s (%s)", info.nickname, info.accountId) end
end
CSCallback.OnQueryFriendListInGameCall = CSCallback.OnQueryFriendListCall
CSCallback.OnQueryAvailablesInviteesCall = CSCallback.OnQueryFriendListCall

function CSCallback.OnAdEvent(json) end
--- Called when the player opens the help page, which needs the session to identify them.
function CSCallback.genToken(json) sdk:qoSetGenTokenResponse(sdk:SdkV3dGetPropStr("SESSION")) end
function CSCallback.gmDestroy(json) end
function CSCallback.OnQuitGame() engine.Application.Quit() end

-- --- Console commands

--- Adds the commands for accounts to the developer console. console/commands.lua explains the function `AddCommand`.
function account.AddConsoleCommands(AddCommand)
    local function GetConnectedSdk()
        if not account.isReady then
            error("can't reach the account service. Start it with servers/start; docs/hosting.md explains more", 0)
        end
        return sdk
    end
    AddCommand("meet", "meet [ADDRESS = this computer]: connects to the servers of your friends",
        function(address) account.ConnectToLobbyAt(address or "") end)
    AddCommand("signin", "signin [your name] [channel = guest]: signs in to your account and the lobby",
        function(name, channel)
            GetConnectedSdk()
            account.SignIn(name, channel)
        end)
    AddCommand("signout", "signout: signs out of your account and the lobby", function()
        GetConnectedSdk()
        account.SignOut()
    end)
    AddCommand("shop", "shop: lists the products", function() GetConnectedSdk():SDKQuerySkuDetails("", "") end)
    AddCommand("buy", "buy PRODUCT: buys a product for testing, which costs nothing",
        function(id) GetConnectedSdk():SDKSendOrder(id, "", "") end)
    AddCommand("players", "players: lists all players who have an account",
        function() GetConnectedSdk():SDKQueryFriendList() end)
    AddCommand("share", "share TEXT: copies a text, so that you can send it to friends", function(...)
        local info = game.Tovakit.Ventrel3d.ShareInfo()
        info.text = table.concat({...}, " ")
        GetConnectedSdk():SDKShare(info)
    end)
end

return account
