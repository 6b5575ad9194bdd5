-- The player's account: the SDK starts with the game, lets in whoever stayed in, and leads on to the lobby. Nobody has to
-- sign in to play.
local panels = require "match/panels"
local sharing = require "editor/sharing"
local sdk = game.SDKManager.Instance
local Settings = engine.Settings
local account = {products = {hat = "A paper hat", moustache = "A moustache of distinction", moon = "The moon"}}

local isAway, isSomebodyElse = 1, 3 -- what an answer's code says of the service

--- Where the player reads what came of it.
local function Tell(text, ...) reply(text:format(...)) end

local function ShowTip(text)
    game.UmboManager.Instance.UmboChat:ShowTips(Language.Translate((text:gsub("^%l", string.upper))))
end

--- This machine has an address in the network as well, and a player only one account on it.
local function MeetAt(address)
    sharing.KeepFormerToken()
    if address == "" or engine.Device.HasAddress(address) then return Settings.DeleteKey("Friends Address") end
    Settings.SetString("Friends Address", address)
end

--- From now on the player's friends meet at this address; none means this machine.
function account.Meet(address)
    if sdk:UmboHasAuth() then sdk:UmboLogout() end
    MeetAt(address)
    Settings.DeleteKey("Friends Certificate") -- who answers there now is the right one
    account.isReady, account.wasAsked = false, true
    CSCallback.OnWantLobby()
end

--- Whoever knows of no friends yet and joins a match on another machine meets them there from now on, also to get the
-- arenas that they have built.
function account.MeetInMatch(address)
    if account.isReady ~= false or Settings.HasKey "Friends Address" or address:find "^127%." then return end
    MeetAt(address:match "^[^:]*")
    sdk:InitSDK()
end

local shown -- in the field, unless the player types another address

local function PrepareQuestion(panel)
    local address = panels.FindInputField(panel, "Address")
    local function Go()
        panels.Show(panel, false)
        local typed = address.text:gsub("%s", "")
        if typed ~= shown then return account.Meet(typed) end
        account.wasAsked = true
        CSCallback.OnWantLobby()
    end
    address.onSubmit:Add(Go)
    panel:Find("content/Go"):GetComponent(engine.Button).onClick:AddListener(Go)
end

local askedIn -- the menu where the player asked for friends; none at home

--- Whether the player still is where the lobby was asked for. Nothing may open over what is played or done by now.
local function IsAwaited()
    local menu = engine.Menu.current
    return menu == askedIn and (menu ~= nil or game.GameManager.stillInMenu)
end

--- No account service answers where it should: perhaps the player's friends meet on another machine. Another one that
-- answers there is believed once its address was typed again.
local function AskWhere(code)
    account.wantsLobby, account.wasAsked = false, false
    local address = Settings.GetString("Friends Address")
    local why = code == isSomebodyElse
        and Language.Translate("Another machine answers at %s now. If that is right, type it again", address)
        or require("online/connection").GetConnectionErrorText(address)
    if not IsAwaited() then return game.UmboManager.Instance.UmboChat:ShowTips(why) end
    panels.Open("friends", PrepareQuestion, function(panel)
        panel:Find("content/why"):GetComponent(engine.Text).text = why
        shown = code ~= isSomebodyElse and address or nil
        panels.FindInputField(panel, "Address").text = shown or ""
    end, "Address")
end

--- The accounts may answer where the lobby doesn't.
local function WaitForLobby()
    startRoutine(function()
        for _ = 1, 10 do
            waitReal(2)
            if not account.wasAsked then return end
            ShowTip "Looking for your friends"
        end
        account.wasAsked = false -- one that comes much later must not open over whatever is played by then
        game.UmboManager.Instance.UmboChat:ShowTips(game.UmboUIManager.GetTextFormatByKey(106)) -- there is no lobby
    end)
end

SDKCallbackManager = SDKCallbackManager or {}
CSCallback = CSCallback or {}

function account.Start()
    for id, name in pairs(account.products) do sdk:SdkV3dRegProduct(id, name, 1, 1) end
    game.CSCall.FaultwrenSetVersion(game.CSCall.getAppVersion(), game.CSCall.GetOperatingSystem())
    MeetAt(Settings.GetString("Friends Address"))
    sdk:InitSDK()
end

--- Also for whoever has no account yet: the first time makes one.
function account.SignIn(name, channel)
    if name then sdk:SdkV3dSetPropStr("USR_NAME", name) end
    sdk:ChannelLogin(channel or "guest")
end

local isRenewing -- a session in the lobby that has ended by itself

function account.SignOut()
    isRenewing = false
    sdk:UmboLogout()
    sdk:SDKLogout()
end

--- The accounts were away in the moment when they were needed.
local function RenewLater()
    startRoutine(function()
        waitReal(20)
        if isRenewing then account.SignIn() end
    end)
end

-- --- What the SDK answers

function SDKCallbackManager:SDKCallback_FinishInit(code, message)
    account.isReady = code == 0
    if account.isReady then sdk:InitSuccess() else sdk:InitFailed() end
    if not account.wantsLobby then return end
    if account.isReady then account.SignIn() else AskWhere(code) end
end

--- Now somebody may come in: who stayed in, or who has asked for it meanwhile.
function SDKCallbackManager:SDKCallback_GetAutoLoginValue() sdk:SDKLogin() end

function SDKCallbackManager:SDKCallback_LoginDone(code, message)
    if isRenewing and code == isAway and not account.wantsLobby then return RenewLater() end
    isRenewing = false
    Tell(message)
    if (code == isAway or code == isSomebodyElse) and account.wantsLobby then return AskWhere(code) end
    account.wantsLobby = false
    if code ~= 0 then return ShowTip(message) end
    sdk:qoGameLoginSuccess()
    local function Get(property) return sdk:SdkV3dGetPropStr(property) end
    game.CSCall.FaultwrenSetUserInfo("", Get("UIN"), Get("USR_NAME"))
    sdk:UmboLoginStart(Get("LOBBY_URL"), Get("UIN"), Get("SESSION"), "", 0, Get("LOBBY_TLS") ~= "")
    if account.wasAsked then WaitForLobby() end
end

function SDKCallbackManager:SDKCallback_LoginOutDone(code, message) Tell(message) end

--- The player pressed the way into the lobby. The account service may have come back meanwhile.
function CSCallback.OnWantLobby()
    account.wantsLobby, askedIn = true, engine.Menu.current
    if account.isReady then account.SignIn() else sdk:InitSDK() end
end

--- A token lasts a day, a game perhaps longer.
function CSCallback.OnLobbySessionEnded()
    isRenewing = true
    account.SignIn()
end

function CSCallback.UmboUserLoginCallback()
    Tell("in the lobby as %s", sdk:UmboUserName())
    if account.wasAsked and IsAwaited() then sdk:OpenUmboMainPanel() end
    account.wasAsked = false
end
function CSCallback.UmboUserProfileUpdateCallback() end
CSCallback.UmboTeamChangeCallback = CSCallback.UmboTeamChangeCallback or function() end

--- An order that counts as paid may still be under examination: goods are handed over when the shop says so.
function CSCallback.OnOrderCheckResultCall(code, status, reason)
    require "online/connection" -- through which the program tells a match's relay next
    Tell(status == game.Tovakit.Ventrel3d.ConstProp.S_SDK_CHECK_OK and "it is yours" or "not bought: " .. reason)
end

function CSCallback.OnQuerySkuDetailsFinished(json) Tell(json) end
function CSCallback.OnQuerySkuDetailsFail() Tell("there is no shop") end
function CSCallback.OnShareResultCall(code, isShared) Tell(isShared and "copied: paste it to a friend" or "nothing was shared") end
function CSCallback.OnProtocolFinishCall(code, state) end

function CSCallback.OnQueryMyAccountCall(code, info) Tell("you are %s (%s)", info.nickname, info.accountId) end

function CSCallback.OnQueryFriendListCall(code, infos)
    for _, info in ipairs(infos) do Tell("%s (%s)", info.nickname, info.accountId) end
end
CSCallback.OnQueryFriendListInGameCall = CSCallback.OnQueryFriendListCall
CSCallback.OnQueryAvailablesInviteesCall = CSCallback.OnQueryFriendListCall

function CSCallback.OnAdEvent(json) end
--- The help page wants to know who asks.
function CSCallback.genToken(json) sdk:qoSetGenTokenResponse(sdk:SdkV3dGetPropStr("SESSION")) end
function CSCallback.gmDestroy(json) end
function CSCallback.OnQuitGame() engine.Application.Quit() end

-- --- On the command line

function account.AddCommands(Command)
    local function Ready()
        if not account.isReady then error("there is no account service; see docs/friends.md", 0) end
        return sdk
    end
    Command("meet", "meet [ADDRESS = this machine]: where your friends are", function(address) account.Meet(address or "") end)
    Command("signin", "signin [your name] [channel = guest]: an account that the lobby knows as well",
        function(name, channel)
            Ready()
            account.SignIn(name, channel)
        end)
    Command("signout", "signout", function()
        Ready()
        account.SignOut()
    end)
    Command("shop", "shop: what there is to buy", function() Ready():SDKQuerySkuDetails("", "") end)
    Command("buy", "buy PRODUCT: for nothing, it is a test", function(id) Ready():SDKSendOrder(id, "", "") end)
    Command("players", "players: everybody with an account", function() Ready():SDKQueryFriendList() end)
    Command("share", "share TEXT", function(...)
        local info = game.Tovakit.Ventrel3d.ShareInfo()
        info.text = table.concat({...}, " ")
        Ready():SDKShare(info)
    end)
end

return account
