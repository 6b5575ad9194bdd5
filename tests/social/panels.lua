-- Tests that the lobby's panels show the same as the data of the lobby client: friends, conversations, hints, the team
-- and settings. panels_test.py plays the other users. It reacts when this script prints "WANTED" and a word.
local test = require "test"
local Scene = engine.Scene
local API, lobby = game.Umbo.Interface.UmboAPI, game.UmboManager.Instance
local friends, chat, team = lobby.UmboFriend, lobby.UmboChat, lobby.UmboTeam

local MIDDLE, TALK = "MainPanel/tween/bg/middle/", "MessagePanel/tween/mid/talk_scrollview"

local function Text(object) return object:GetComponent(engine.Text).text end
local function Wait(what, condition)
    local last = engine.Time.unscaledTime + 120
    while not condition() do
        test.True(engine.Time.unscaledTime < last, "in vain: " .. what)
        waitFrame()
    end
end
local function Seen(path)
    local object = Scene.Find(path)
    return object and object.activeInHierarchy and object
end
local function Press(path)
    Wait(path, function() return Seen(path) end)
    Seen(path):GetComponent(engine.Button):Click()
end
local function Choose(path)
    Wait(path, function() return Seen(path) end)
    Seen(path):GetComponent(engine.Toggle).isOn = true
end
local function Unread(aid) return chat:GetConversation(aid):GetUnreadMessageNum() end

-- Comparing the panels with the data

local shown, known -- values of this frame, by description
local function Claim(what, isShown, isKnown) shown[what], known[what] = isShown, isKnown end

--- Returns the visible rows of a list.
local function Rows(path)
    local rows, cells = {}, Scene.Find(path)
    for i = 0, cells.childCount - 1 do
        if cells:GetChild(i).activeSelf then rows[#rows + 1] = cells:GetChild(i) end
    end
    return rows
end

local function ClaimPeople(frame, people)
    local rows = Rows(frame .. "/list_Scroll View/Viewport/Content")
    Claim("rows in " .. frame, #rows, #people)
    for i, profile in ipairs(people) do
        local row, name = rows[i], profile.name .. " in " .. frame
        if row then
            Claim("name of " .. name, Text(row:Find "name"), profile:GetViewName())
            Claim("heart of " .. name, row:Find("head_bg/ico_followeach").activeSelf, profile.is_friend)
        end
    end
    return rows
end

local function Profiles(list)
    local people = {}
    for i, entry in ipairs(list) do people[i] = entry:GetUserProfile() end
    return people
end

local function ClaimFriends()
    local frame = MIDDLE .. "friendlist_group"
    local areFans = Scene.Find(frame .. "/togglegroup/toggle_fans"):GetComponent(engine.Toggle).isOn
    local people = Profiles(areFans and friends:GetFansList() or friends:GetFollowsList())
    for i, row in ipairs(ClaimPeople(frame, people)) do
        local profile = people[i]
        if not profile then return end
        local unread, dot = Unread(profile.Aid), row:Find "amount_msg"
        Claim("dot of " .. profile.name, dot.activeSelf and Text(dot:Find "Text") or "0", tostring(unread))
        Claim("paleness of " .. profile.name, row:GetComponent(engine.CanvasGroup).alpha < 1, not profile.is_online)
        Claim("way to invite " .. profile.name, row:Find("btn_invite").activeSelf,
            not areFans and profile.is_online and not team:HasTeam())
        Claim("way to follow " .. profile.name, row:Find("btn_follow").activeSelf, areFans and not profile.is_follow)
    end
    Claim("how many are here", Text(Scene.Find(frame .. "/togglegroup/toggle_following/Background/Label")),
        ("(%d/%d)"):format(friends:GetFollowOnlineCount(), lobby:GetMyProfile().followsCount))
end

local function ClaimTeam()
    local people = {}
    for i, mate in ipairs(team:GetTeammates()) do people[i] = mate.userProfile end
    local frame = MIDDLE .. "team_group"
    ClaimPeople(frame, people)
    Claim("size of the team", Text(Scene.Find(frame .. "/teamtitle/Label")), #people > 0 and ("(%d/4)"):format(#people) or "")
end

local function ClaimTalk()
    local aid = chat.CurrentMessageChatPlayerID
    local rows, lines = Rows(TALK .. "/Viewport/Content"), chat:GetConversation(aid):GetMessageList()
    Claim("lines", #rows, #lines)
    Claim("lines unread in the open talk", Unread(aid), 0)
    for i, line in ipairs(lines) do
        local words = rows[i] and rows[i]:Find "name_message/popo_bg/message"
        if words then
            Claim("line " .. i, Text(words), line.content)
            Claim("paleness of line " .. i, words:GetComponent(engine.Text).color.a < 0.6, line.isUnsent)
            Claim("who wrote line " .. i, Text(rows[i]:Find "name_message/name"), friends:GetUserProfile(line.fromPlayerId).name)
        end
    end
end

local function ClaimSettings()
    local profile, all = lobby:GetMyProfile(), "PersonalPanel/tween/setting/setting_panel/Scroll View/Viewport/Content/"
    local rows = {["row1/set_panel1"] = "IsReceiveOnlineNotify", ["row1/set_panel2"] = "IsReceiveOtherInvite",
                  ["row2/set_panel4"] = "IsReceiveStrangerMessage"}
    for path, key in pairs(rows) do
        Claim(key, Scene.Find(all .. "settinggroup/" .. path .. "/Toggle"):GetComponent(engine.Toggle).isOn, profile[key])
    end
    Claim("own name", Scene.Find(all .. "info_panel/nickname/InputField"):GetComponent(engine.InputField).text, profile.name)
end

local wrong = {} -- number of frames for which a value has been wrong; the answer of the server may take some frames

local function Watch(seconds)
    for _ = 1, seconds * 50 do
        waitFrame()
        shown, known = {}, {}
        if Seen(MIDDLE .. "friendlist_group") then ClaimFriends() end
        if Seen(MIDDLE .. "team_group") then ClaimTeam() end
        if Seen(TALK) then ClaimTalk() end
        if Seen "PersonalPanel/tween/setting" then ClaimSettings() end
        for what, value in pairs(shown) do
            wrong[what] = value ~= known[what] and (wrong[what] or 0) + 1 or 0
            if wrong[what] > 10 then test.Equal(value, known[what], what) end
        end
    end
end

-- The tests

API.Start(engine.Settings.GetString("SocialServer"), "1", "t", "", 0, false)
Wait("a login", API.UmboHasAuth)
Wait("everybody", function() return #friends:GetFollowsList() == 2 and #friends:GetFansList() == 2 end)

test.Case("who writes is heard over the game, for a moment", function()
    print "WANTED hello"
    Wait("a hint", function() return Seen "TalkMsg_0" end)
    test.Equal(Text(Scene.Find "TalkMsg_0/bg/text"), "Bo : hello", "hint")
    wait(2.5)
    test.True(Seen "TalkMsg_0", "it can be read")
    wait(1.5)
    test.True(not Seen "TalkMsg_0", "it goes again")
    test.Equal(Unread "2", 2, "unread: that Bo follows, and hello")
end)

test.Case("friends and fans", function()
    API.OpenMainPanel()
    Watch(1)
    Choose(MIDDLE .. "friendlist_group/togglegroup/toggle_fans")
    Watch(1)
    Choose(MIDDLE .. "friendlist_group/togglegroup/toggle_following")
end)

test.Case("a talk: what is read, what is written, and what comes while one reads further up", function()
    Choose(MIDDLE .. "friendlist_group/list_Scroll View/Viewport/Content/0")
    Watch(1)
    print "WANTED more"
    Wait("lines", function() return #chat:GetConversation("2"):GetMessageList() == 32 end)
    Scene.Find("MessagePanel/tween/btm/InputField"):GetComponent(engine.InputField).text = "so much?"
    Press "MessagePanel/tween/btm/btn_send"
    Watch(2)
    local view = Scene.Find(TALK):GetComponent(engine.ScrollView)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "it stands at the end")
    view.verticalNormalizedPosition = 0.5
    print "WANTED last"
    Wait("the news", function() return Seen "MessagePanel/tween/btm/new message" end)
    test.Equal(Text(Scene.Find "MessagePanel/tween/btm/new message/txt"), "You have 1 new messages", "what it says")
    test.True(view.verticalNormalizedPosition > 0.3, "what is read stands still")
    Press "MessagePanel/tween/btm/new message"
    Watch(1)
    test.Near(view.verticalNormalizedPosition, 0, 0.01, "it leads to the end")
end)

test.Case("a fan's line makes a dot where the fans are", function()
    print "WANTED fan"
    Wait("a line", function() return Unread "4" == 2 end)
    Watch(0.5)
    test.True(Seen(MIDDLE .. "friendlist_group/togglegroup/toggle_fans/reddot"), "the dot")
    test.True(not Seen(MIDDLE .. "friendlist_group/togglegroup/toggle_following/reddot"), "no other one")
end)

test.Case("settings", function()
    Press "MainPanel/tween/bg/upper/btn_setting"
    Wait("settings", function() return Seen "PersonalPanel/tween/setting" end)
    Watch(1)
    local toggle = Scene.Find("settinggroup/row1/set_panel1/Toggle"):GetComponent(engine.Toggle)
    toggle.isOn = not toggle.isOn
    Watch(1)
    test.True(not lobby:GetMyProfile().IsReceiveOnlineNotify, "the choice is known")
end)

test.Case("an invitation leads into the team", function()
    game.UmboUIManager.Instance:ClosePanel "MainPanel"
    Wait("an empty screen", function() return not Scene.Find "MainPanel" end)
    print "WANTED invitation"
    Wait("the invitation", function() return Seen "InviteMsg_0" end)
    test.True(Text(Scene.Find "InviteMsg_0/bg/text"):find "Bo", "who invites")
    Press "InviteMsg_0/bg/btn_yes"
    Wait("a team", function() return #team:GetTeammates() == 2 end)
    API.OpenMainPanel()
    Choose "MainPanel/tween/bg/bottom/toggle_team"
    Watch(1)
    Choose "MainPanel/tween/bg/bottom/toggle_friendlist"
    Watch(1)
end)

quit(test.Result())
