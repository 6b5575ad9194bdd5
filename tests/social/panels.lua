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
local function FindVisible(path)
    local object = Scene.Find(path)
    return object and object.activeInHierarchy and object
end
local function Click(path)
    WaitUntil(path .. " is visible", function() return FindVisible(path) end)
    FindVisible(path):GetComponent(engine.Button):Click()
end
local function SwitchOn(path)
    WaitUntil(path .. " is visible", function() return FindVisible(path) end)
    FindVisible(path):GetComponent(engine.Toggle).isOn = true
end
local function CountUnread(aid) return chat:GetConversation(aid):GetUnreadMessageNum() end

-- --- Comparing the panels with the data

local shownValues, expectedValues -- values of this frame, by description
local function Expect(description, shown, expected)
    shownValues[description], expectedValues[description] = shown, expected
end

--- Returns the visible rows of a list.
local function GetVisibleRows(path)
    local rows, cells = {}, Scene.Find(path)
    for i = 0, cells.childCount - 1 do
        if cells:GetChild(i).activeSelf then rows[#rows + 1] = cells:GetChild(i) end
    end
    return rows
end

local function ExpectUsers(frame, profiles)
    local rows = GetVisibleRows(frame .. "/list_Scroll View/Viewport/Content")
    Expect("rows in " .. frame, #rows, #profiles)
    for i, profile in ipairs(profiles) do
        local row, name = rows[i], profile.name .. " in " .. frame
        if row then
            Expect("name of " .. name, GetText(row:Find "name"), profile:GetViewName())
            Expect("icon of mutual friends at " .. name, row:Find("head_bg/ico_followeach").activeSelf, profile.is_friend)
        end
    end
    return rows
end

local function GetProfiles(list)
    local profiles = {}
    for i, entry in ipairs(list) do profiles[i] = entry:GetUserProfile() end
    return profiles
end

local function ExpectFriends()
    local frame = MIDDLE .. "friendlist_group"
    local areFans = Scene.Find(frame .. "/togglegroup/toggle_fans"):GetComponent(engine.Toggle).isOn
    local profiles = GetProfiles(areFans and friends:GetFansList() or friends:GetFollowsList())
    for i, row in ipairs(ExpectUsers(frame, profiles)) do
        local profile = profiles[i]
        if not profile then return end
        local unread, dot = CountUnread(profile.Aid), row:Find "amount_msg"
        Expect("number of unread messages from " .. profile.name, dot.activeSelf and GetText(dot:Find "Text") or "0", tostring(unread))
        Expect("pale row of the offline user " .. profile.name, row:GetComponent(engine.CanvasGroup).alpha < 1, not profile.is_online)
        Expect("button to invite " .. profile.name, row:Find("btn_invite").activeSelf,
            not areFans and profile.is_online and not team:HasTeam())
        Expect("button to follow " .. profile.name, row:Find("btn_follow").activeSelf, areFans and not profile.is_follow)
    end
    Expect("number of online friends", GetText(Scene.Find(frame .. "/togglegroup/toggle_following/Background/Label")),
        ("(%d/%d)"):format(friends:GetFollowOnlineCount(), lobby:GetMyProfile().followsCount))
end

local function ExpectTeam()
    local profiles = {}
    for i, mate in ipairs(team:GetTeammates()) do profiles[i] = mate.userProfile end
    local frame = MIDDLE .. "team_group"
    ExpectUsers(frame, profiles)
    Expect("size of the team", GetText(Scene.Find(frame .. "/teamtitle/Label")), #profiles > 0 and ("(%d/4)"):format(#profiles) or "")
end

local function ExpectConversation()
    local aid = chat.CurrentMessageChatPlayerID
    local rows, messages = GetVisibleRows(CONVERSATION .. "/Viewport/Content"), chat:GetConversation(aid):GetMessageList()
    Expect("number of messages", #rows, #messages)
    Expect("unread messages in the open conversation", CountUnread(aid), 0)
    for i, message in ipairs(messages) do
        local text = rows[i] and rows[i]:Find "name_message/popo_bg/message"
        if text then
            Expect("text of message " .. i, GetText(text), message.content)
            Expect("pale text of the unsent message " .. i, text:GetComponent(engine.Text).color.a < 0.6, message.isUnsent)
            Expect("sender of message " .. i, GetText(rows[i]:Find "name_message/name"), friends:GetUserProfile(message.fromPlayerId).name)
        end
    end
end

local function ExpectSettings()
    local profile, content = lobby:GetMyProfile(), "PersonalPanel/tween/setting/setting_panel/Scroll View/Viewport/Content/"
    local toggles = {["row1/set_panel1"] = "IsReceiveOnlineNotify", ["row1/set_panel2"] = "IsReceiveOtherInvite",
                     ["row2/set_panel4"] = "IsReceiveStrangerMessage"}
    for path, key in pairs(toggles) do
        Expect(key, Scene.Find(content .. "settinggroup/" .. path .. "/Toggle"):GetComponent(engine.Toggle).isOn, profile[key])
    end
    Expect("own name", Scene.Find(content .. "info_panel/nickname/InputField"):GetComponent(engine.InputField).text, profile.name)
end

local wrongFrames = {} -- for how many frames each value has been wrong; the answer of the server may take some frames

--- Compares all visible panels with the data for some seconds.
local function CheckPanels(seconds)
    for _ = 1, seconds * 50 do
        waitFrame()
        shownValues, expectedValues = {}, {}
        if FindVisible(MIDDLE .. "friendlist_group") then ExpectFriends() end
        if FindVisible(MIDDLE .. "team_group") then ExpectTeam() end
        if FindVisible(CONVERSATION) then ExpectConversation() end
        if FindVisible "PersonalPanel/tween/setting" then ExpectSettings() end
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
    WaitUntil("a hint is visible", function() return FindVisible "TalkMsg_0" end)
    test.Equal(GetText(Scene.Find "TalkMsg_0/bg/text"), "Bo : hello", "text of the hint")
    wait(2.5)
    test.True(FindVisible "TalkMsg_0", "the hint is still visible after 2.5 seconds")
    wait(1.5)
    test.True(not FindVisible "TalkMsg_0", "the hint has disappeared after 4 seconds")
    test.Equal(CountUnread "2", 2, "number of unread messages: one about following, and one with the text hello")
end)

test.RunCase("the lists show all friends and fans", function()
    API.OpenMainPanel()
    CheckPanels(1)
    SwitchOn(MIDDLE .. "friendlist_group/togglegroup/toggle_fans")
    CheckPanels(1)
    SwitchOn(MIDDLE .. "friendlist_group/togglegroup/toggle_following")
end)

test.RunCase("new messages don't move the conversation while the player reads older ones", function()
    SwitchOn(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/0")
    CheckPanels(1)
    print "WANTED more"
    WaitUntil("all messages have arrived", function() return #chat:GetConversation("2"):GetMessageList() == 32 end)
    Scene.Find("MessagePanel/tween/btm/InputField"):GetComponent(engine.InputField).text = "so much?"
    Click "MessagePanel/tween/btm/btn_send"
    CheckPanels(2)
    local view = Scene.Find(CONVERSATION):GetComponent(engine.ScrollView)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "scroll position after sending a message")
    view.verticalNormalizedPosition = 0.5
    print "WANTED last"
    WaitUntil("the button for new messages is visible", function() return FindVisible "MessagePanel/tween/btm/new message" end)
    test.Equal(GetText(Scene.Find "MessagePanel/tween/btm/new message/txt"), "You have 1 new messages", "text of the button for new messages")
    test.True(view.verticalNormalizedPosition > 0.3, "the visible messages stay at their position")
    Click "MessagePanel/tween/btm/new message"
    CheckPanels(1)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "scroll position after a click on the button")
end)

test.RunCase("an unread message of a fan is marked at the list of fans", function()
    print "WANTED fan"
    WaitUntil("the message has arrived", function() return CountUnread "4" == 2 end)
    CheckPanels(0.5)
    test.True(FindVisible(MIDDLE .. "friendlist_group/togglegroup/toggle_fans/reddot"), "the list of fans has a red dot")
    test.True(not FindVisible(MIDDLE .. "friendlist_group/togglegroup/toggle_following/reddot"), "the list of followed users has no red dot")
end)

test.RunCase("a changed setting is stored in the player's profile", function()
    Click "MainPanel/tween/bg/upper/btn_setting"
    WaitUntil("the settings are visible", function() return FindVisible "PersonalPanel/tween/setting" end)
    CheckPanels(1)
    local toggle = Scene.Find("settinggroup/row1/set_panel1/Toggle"):GetComponent(engine.Toggle)
    toggle.isOn = not toggle.isOn
    CheckPanels(1)
    test.True(not lobby:GetMyProfile().IsReceiveOnlineNotify, "the profile contains the changed setting")
end)

test.RunCase("accepting an invitation adds the player to the team", function()
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    WaitUntil("the main panel is closed", function() return not Scene.Find "MainPanel" end)
    print "WANTED invitation"
    WaitUntil("the invitation is visible", function() return FindVisible "InviteMsg_0" end)
    test.True(GetText(Scene.Find "InviteMsg_0/bg/text"):find "Bo", "the invitation contains the name of the sender")
    Click "InviteMsg_0/bg/btn_yes"
    WaitUntil("the team has two members", function() return #team:GetTeammates() == 2 end)
    API.OpenMainPanel()
    SwitchOn "MainPanel/tween/bg/bottom/toggle_team"
    CheckPanels(1)
    SwitchOn "MainPanel/tween/bg/bottom/toggle_friendlist"
    CheckPanels(1)
end)

quit(test.GetExitCode())
