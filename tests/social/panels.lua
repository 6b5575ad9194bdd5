-- Tests that the lobby's panels show the same as the data of the lobby client: friends, conversations, hints, the team
-- and settings. panels_test.py plays the other users. It reacts when this script prints "WANTED" and a word.
local test = require "test"
local Scene = engine.Scene
local API, lobby = game.Umbo.Interface.UmboAPI, game.UmboManager.Instance
local friends, chat, team = lobby.UmboFriend, lobby.UmboChat, lobby.UmboTeam

local MIDDLE, CONVERSATION = "MainPanel/tween/bg/middle/", "MessagePanel/tween/mid/talk_scrollview"

local function GetText(object) return object:GetComponent(engine.Text).text end
local function WaitUntil(description, condition)
    local timeout = engine.Time.unscaledTime + 120
    while not condition() do
        test.True(engine.Time.unscaledTime < timeout, description)
        waitFrame()
    end
end
--- Returns the object at this path if it exists and is visible, and otherwise nil or false.
local function FindVisibleObject(objectPath)
    local object = Scene.Find(objectPath)
    return object and object.activeInHierarchy and object
end
local function ClickButton(buttonPath)
    WaitUntil(buttonPath .. " is visible", function() return FindVisibleObject(buttonPath) end)
    FindVisibleObject(buttonPath):GetComponent(engine.Button):Click()
end
local function SwitchToggleOn(togglePath)
    WaitUntil(togglePath .. " is visible", function() return FindVisibleObject(togglePath) end)
    FindVisibleObject(togglePath):GetComponent(engine.Toggle).isOn = true
end
local function CountUnreadMessages(senderAid) return chat:GetConversation(senderAid):GetUnreadMessageNum() end

-- --- Comparing the panels with the data

local shownValues, expectedValues -- values of this frame, by description
local function RecordValues(description, shownValue, expectedValue)
    shownValues[description], expectedValues[description] = shownValue, expectedValue
end

local function GetVisibleRows(listPath)
    local rows, cells = {}, Scene.Find(listPath)
    for i = 0, cells.childCount - 1 do
        if cells:GetChild(i).activeSelf then rows[#rows + 1] = cells:GetChild(i) end
    end
    return rows
end

local function RecordUserListValues(panelPath, profiles)
    local rows = GetVisibleRows(panelPath .. "/list_Scroll View/Viewport/Content")
    RecordValues("rows in " .. panelPath, #rows, #profiles)
    for i, profile in ipairs(profiles) do
        local row, name = rows[i], profile.name .. " in " .. panelPath
        if row then
            RecordValues("name of " .. name, GetText(row:Find "name"), profile:GetViewName())
            RecordValues("icon of mutual friends at " .. name, row:Find("head_bg/ico_followeach").activeSelf, profile.is_friend)
        end
    end
    return rows
end

local function GetUserProfiles(userList)
    local profiles = {}
    for i, entry in ipairs(userList) do profiles[i] = entry:GetUserProfile() end
    return profiles
end

local function RecordFriendsPanelValues()
    local frame = MIDDLE .. "friendlist_group"
    local areFans = Scene.Find(frame .. "/togglegroup/toggle_fans"):GetComponent(engine.Toggle).isOn
    local profiles = GetUserProfiles(areFans and friends:GetFansList() or friends:GetFollowsList())
    for i, row in ipairs(RecordUserListValues(frame, profiles)) do
        local profile = profiles[i]
        if not profile then return end
        local unread, dot = CountUnreadMessages(profile.Aid), row:Find "amount_msg"
        RecordValues("number of unread messages from " .. profile.name,
            dot.activeSelf and GetText(dot:Find "Text") or "0", tostring(unread))
        RecordValues("pale row of the offline user " .. profile.name,
            row:GetComponent(engine.CanvasGroup).alpha < 1, not profile.is_online)
        RecordValues("button to invite " .. profile.name, row:Find("btn_invite").activeSelf,
            not areFans and profile.is_online and not team:HasTeam())
        RecordValues("button to follow " .. profile.name, row:Find("btn_follow").activeSelf, areFans and not profile.is_follow)
    end
    RecordValues("number of online friends", GetText(Scene.Find(frame .. "/togglegroup/toggle_following/Background/Label")),
        ("(%d/%d)"):format(friends:GetFollowOnlineCount(), lobby:GetMyProfile().followsCount))
end

local function RecordTeamPanelValues()
    local profiles = {}
    for i, mate in ipairs(team:GetTeammates()) do profiles[i] = mate.userProfile end
    local frame = MIDDLE .. "team_group"
    RecordUserListValues(frame, profiles)
    RecordValues("size of the team", GetText(Scene.Find(frame .. "/teamtitle/Label")),
        #profiles > 0 and ("(%d/4)"):format(#profiles) or "")
end

local function RecordConversationPanelValues()
    local aid = chat.CurrentMessageChatPlayerID
    local rows, messages = GetVisibleRows(CONVERSATION .. "/Viewport/Content"), chat:GetConversation(aid):GetMessageList()
    RecordValues("number of messages", #rows, #messages)
    RecordValues("unread messages in the open conversation", CountUnreadMessages(aid), 0)
    for i, message in ipairs(messages) do
        local text = rows[i] and rows[i]:Find "name_message/popo_bg/message"
        if text then
            RecordValues("text of message " .. i, GetText(text), message.content)
            RecordValues("pale text of the unsent message " .. i, text:GetComponent(engine.Text).color.a < 0.6, message.isUnsent)
            RecordValues("sender of message " .. i, GetText(rows[i]:Find "name_message/name"),
                friends:GetUserProfile(message.fromPlayerId).name)
        end
    end
end

local function RecordSettingsPanelValues()
    local profile, content = lobby:GetMyProfile(), "PersonalPanel/tween/setting/setting_panel/Scroll View/Viewport/Content/"
    local toggles = {["row1/set_panel1"] = "IsReceiveOnlineNotify", ["row1/set_panel2"] = "IsReceiveOtherInvite",
                     ["row2/set_panel4"] = "IsReceiveStrangerMessage"}
    for path, key in pairs(toggles) do
        RecordValues(key, Scene.Find(content .. "settinggroup/" .. path .. "/Toggle"):GetComponent(engine.Toggle).isOn, profile[key])
    end
    RecordValues("own name",
        Scene.Find(content .. "info_panel/nickname/InputField"):GetComponent(engine.InputField).text, profile.name)
end

local wrongFrames = {} -- for how many frames each value has been wrong; the answer of the server may take some frames

--- Compares all visible panels with the data for some seconds.
local function ComparePanelsWithData(seconds)
    for _ = 1, seconds * 50 do
        waitFrame()
        shownValues, expectedValues = {}, {}
        if FindVisibleObject(MIDDLE .. "friendlist_group") then RecordFriendsPanelValues() end
        if FindVisibleObject(MIDDLE .. "team_group") then RecordTeamPanelValues() end
        if FindVisibleObject(CONVERSATION) then RecordConversationPanelValues() end
        if FindVisibleObject "PersonalPanel/tween/setting" then RecordSettingsPanelValues() end
        for description, value in pairs(shownValues) do
            wrongFrames[description] = value ~= expectedValues[description] and (wrongFrames[description] or 0) + 1 or 0
            if wrongFrames[description] > 10 then test.Equal(value, expectedValues[description], description) end
        end
    end
end

-- --- Test cases

API.Start(engine.Settings.GetString("SocialServer"), "1", "t", "", 0, false)
WaitUntil("the player is logged in", API.UmboHasAuth)
WaitUntil("all friends and fans are known", function() return #friends:GetFollowsList() == 2 and #friends:GetFansList() == 2 end)

test.RunCase("a received message appears above the game for three seconds", function()
    print "WANTED hello"
    WaitUntil("a hint is visible", function() return FindVisibleObject "TalkMsg_0" end)
    test.Equal(GetText(Scene.Find "TalkMsg_0/bg/text"), "Bo : hello", "text of the hint")
    wait(2.5)
    test.True(FindVisibleObject "TalkMsg_0", "the hint is still visible after 2.5 seconds")
    wait(1.5)
    test.True(not FindVisibleObject "TalkMsg_0", "the hint has disappeared after 4 seconds")
    test.Equal(CountUnreadMessages "2", 2, "number of unread messages: one about following, and one with the text hello")
end)

test.RunCase("the lists show all friends and fans", function()
    API.OpenMainPanel()
    ComparePanelsWithData(1)
    SwitchToggleOn(MIDDLE .. "friendlist_group/togglegroup/toggle_fans")
    ComparePanelsWithData(1)
    SwitchToggleOn(MIDDLE .. "friendlist_group/togglegroup/toggle_following")
end)

test.RunCase("new messages don't move the conversation while the player reads older ones", function()
    SwitchToggleOn(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/0")
    ComparePanelsWithData(1)
    print "WANTED more"
    WaitUntil("all messages have arrived", function() return #chat:GetConversation("2"):GetMessageList() == 32 end)
    Scene.Find("MessagePanel/tween/btm/InputField"):GetComponent(engine.InputField).text = "so much?"
    ClickButton "MessagePanel/tween/btm/btn_send"
    ComparePanelsWithData(2)
    local view = Scene.Find(CONVERSATION):GetComponent(engine.ScrollView)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "scroll position after sending a message")
    view.verticalNormalizedPosition = 0.5
    print "WANTED last"
    WaitUntil("the button for new messages is visible", function() return FindVisibleObject "MessagePanel/tween/btm/new message" end)
    test.Equal(GetText(Scene.Find "MessagePanel/tween/btm/new message/txt"), "You have 1 new messages", "text of the button for new messages")
    test.True(view.verticalNormalizedPosition > 0.3, "the visible messages stay at their position")
    ClickButton "MessagePanel/tween/btm/new message"
    ComparePanelsWithData(1)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "scroll position after a click on the button")
end)

test.RunCase("typed text, the menu and the button for new messages belong to one conversation", function()
    local input = Scene.Find("MessagePanel/tween/btm/InputField"):GetComponent(engine.InputField)
    Scene.Find(CONVERSATION):GetComponent(engine.ScrollView).verticalNormalizedPosition = 0.5
    print "WANTED another"
    WaitUntil("the button for new messages is visible", function() return FindVisibleObject "MessagePanel/tween/btm/new message" end)
    input.text = "only for Bo"
    ClickButton "MessagePanel/tween/top/btn_more"
    SwitchToggleOn(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/1")
    ComparePanelsWithData(0.5)
    test.Equal(input.text, "", "text in the conversation with Cleo")
    test.True(not FindVisibleObject "MessagePanel/tween/btm/new message", "Cleo has sent no new messages")
    test.True(not FindVisibleObject "MessagePanel/tween/more_opt", "the menu is closed")
    SwitchToggleOn(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/0")
    test.Equal(input.text, "only for Bo", "text in the conversation with Bo")
    input.text = "still only for Bo"
    ClickButton "MessagePanel/tween/btn_close"
    WaitUntil("the conversation is closed", function() return not Scene.Find "MessagePanel" end)
    SwitchToggleOn(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/0")
    WaitUntil("the conversation is open again", function() return FindVisibleObject "MessagePanel/tween/btm/InputField" end)
    input = Scene.Find("MessagePanel/tween/btm/InputField"):GetComponent(engine.InputField)
    test.Equal(input.text, "still only for Bo", "text after closing and opening the conversation with Bo")
end)

test.RunCase("an unread message of a fan is marked at the list of fans", function()
    print "WANTED fan"
    WaitUntil("the message has arrived", function() return CountUnreadMessages "4" == 2 end)
    ComparePanelsWithData(0.5)
    test.True(FindVisibleObject(MIDDLE .. "friendlist_group/togglegroup/toggle_fans/reddot"), "the list of fans has a red dot")
    test.True(not FindVisibleObject(MIDDLE .. "friendlist_group/togglegroup/toggle_following/reddot"),
        "the list of followed users has no red dot")
end)

test.RunCase("a changed setting is stored in the player's profile", function()
    ClickButton "MainPanel/tween/bg/upper/btn_setting"
    WaitUntil("the settings are visible", function() return FindVisibleObject "PersonalPanel/tween/setting" end)
    ComparePanelsWithData(1)
    local toggle = Scene.Find("settinggroup/row1/set_panel1/Toggle"):GetComponent(engine.Toggle)
    toggle.isOn = not toggle.isOn
    ComparePanelsWithData(1)
    test.True(not lobby:GetMyProfile().IsReceiveOnlineNotify, "the profile contains the changed setting")

    local nameField = Scene.Find "info_panel/nickname/InputField"
    local function EnterName(name)
        engine.EventSystem.current.selected = nameField
        nameField:GetComponent(engine.InputField).text = name
        engine.EventSystem.current.selected = nil
    end
    EnterName "\u{3164}" -- an invisible character, which the lobby refuses
    test.Equal(lobby:GetMyProfile().name, "Ada", "the name after the player has entered an invisible one")
    EnterName "Ada, Countess of Lovelace"
    test.Equal(nameField:GetComponent(engine.InputField).text, "Ada Countess of Lovelace",
        "text in the input field after the player has entered a name that is too long")
    EnterName " Ada L "
    test.Equal(lobby:GetMyProfile().name, "Ada L", "the name after the player has entered one with spaces around it")
end)

test.RunCase("accepting an invitation adds the player to the team", function()
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    WaitUntil("the main panel is closed", function() return not Scene.Find "MainPanel" end)
    print "WANTED invitation"
    WaitUntil("the invitation is visible", function() return FindVisibleObject "InviteMsg_0" end)
    test.True(GetText(Scene.Find "InviteMsg_0/bg/text"):find "Bo", "the invitation contains the name of the sender")
    ClickButton "InviteMsg_0/bg/btn_yes"
    WaitUntil("the team has two members", function() return #team:GetTeammates() == 2 end)
    API.OpenMainPanel()
    SwitchToggleOn "MainPanel/tween/bg/bottom/toggle_team"
    ComparePanelsWithData(1)
    SwitchToggleOn "MainPanel/tween/bg/bottom/toggle_friendlist"
    ComparePanelsWithData(1)
end)

quit(test.GetExitCode())
