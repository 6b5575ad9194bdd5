-- Runs in two games whose players meet in the lobby. Uses the panels with the pointer and the keyboard, like a real
-- player. See two_friends_test.py.
local Scene, Input = engine.Scene, engine.Input
local API = game.Umbo.Interface.UmboAPI
local ui = {} -- functions that use the panels like a player

function ui.WaitUntil(description, condition)
    local timeout = engine.Time.unscaledTime + 120
    while not condition() do
        if engine.Time.unscaledTime > timeout then error("expected: " .. description, 0) end
        waitFrame()
    end
end

function ui.IsVisible(objectPath)
    local object = Scene.Find(objectPath)
    return object ~= nil and object.activeInHierarchy
end

local function GetScreenCenter(object)
    local rectangle, scale = object:GetComponent(engine.Rectangle), object.lossyScale.x
    return engine.Vector2(object.position.x + (0.5 - rectangle.pivot.x) * rectangle.width * scale,
                          object.position.y + (0.5 - rectangle.pivot.y) * rectangle.height * scale)
end

function ui.Click(objectPath)
    ui.WaitUntil(objectPath .. " is visible", function() return ui.IsVisible(objectPath) end)
    waitReal(0.4) -- until the panel has stopped moving
    local object = Scene.Find(objectPath)
    Input.SendMousePosition(GetScreenCenter(object))
    waitReal(0.1)
    local events = engine.EventSystem.current -- texts don't receive the pointer, so it hits their parent
    assert(events:IsHovered(object) or events:IsHovered(object.parent), "expected: nothing covers " .. objectPath)
    Input.SendMouseButton(0, true)
    waitReal(0.1)
    Input.SendMouseButton(0, false)
    waitReal(0.1)
end

function ui.TypeInto(fieldPath, text)
    ui.Click(fieldPath)
    Input.SendText(text)
    waitReal(0.1)
end

--- Returns the path of the list row with this name.
function ui.FindUserRow(panelPath, userName)
    local cells = Scene.Find(panelPath .. "/list_Scroll View/Viewport/Content")
    for i = 0, cells and cells.childCount - 1 or -1 do
        local cell = cells:GetChild(i)
        if cell:Find("name"):GetComponent(engine.Text).text:find(userName, 1, true) == 1 then
            return panelPath .. "/list_Scroll View/Viewport/Content/" .. cell.name
        end
    end
end

function ui.WaitForUserRow(panelPath, userName)
    local row
    ui.WaitUntil(userName .. " is listed in " .. panelPath, function() row = ui.FindUserRow(panelPath, userName) return row end)
    return row
end

--- Returns whether the object at `objectPath` or an object below it shows this text.
function ui.ContainsText(objectPath, text)
    local object = Scene.Find(objectPath)
    for _, component in ipairs(object and object:GetComponentsInChildren(engine.Text) or {}) do
        if component.text:find(text, 1, true) then return true end
    end
    return false
end

function ui.WaitForText(objectPath, text)
    ui.WaitUntil(objectPath .. " contains '" .. text .. "'", function() return ui.ContainsText(objectPath, text) end)
end

--- Waits for a message from two_friends_test.py about something that the player can't see. The message is an empty file
-- in a content folder.
local function WaitForNotification(notification)
    ui.WaitUntil("notification: " .. notification, function() return engine.Assets.Has(notification) end)
end

-- --- The actions of the two players

local FRIENDS, TEAM, FIND = "MainPanel/tween/bg/middle/friendlist_group", "MainPanel/tween/bg/middle/team_group",
                            "MainPanel/tween/bg/middle/search_group"
local TABS = "MainPanel/tween/bg/bottom/"

local function SearchUser(userName)
    ui.Click(TABS .. "toggle_discover")
    waitReal(2) -- the panel first shows recommendations
    ui.TypeInto(FIND .. "/title/InputField", userName)
    for _ = 1, 12 do -- search repeatedly, because the other user may not be online yet, or change the name
        ui.Click(FIND .. "/title/btn_search")
        local nextSearch = engine.Time.unscaledTime + 5
        while engine.Time.unscaledTime < nextSearch do
            if ui.FindUserRow(FIND, userName) then return ui.FindUserRow(FIND, userName) end
            waitFrame()
        end
    end
    error("expected: the search finds " .. userName, 0)
end

local function ClosePanels()
    Input.SendMousePosition(engine.Vector2(engine.Window.width - 100, 200)) -- outside of all panels
    for _ = 1, 2 do
        waitReal(0.3)
        Input.SendMouseButton(0, true)
        waitReal(0.1)
        Input.SendMouseButton(0, false)
    end
    ui.WaitUntil("all panels are closed", function() return not ui.IsVisible("MainPanel") and not ui.IsVisible("BlankPanel") end)
end

local function WaitForTeamSize(memberCount)
    ui.Click(TABS .. "toggle_team")
    ui.WaitForText(TEAM, memberCount > 0 and ("(%d/4)"):format(memberCount) or "No team")
end

local function PlayAsAda()
    API.OpenMainPanel()
    ui.Click(FRIENDS .. "/Empty/btn_setting") -- the list is still empty, and this button opens the search
    ui.Click(SearchUser("Bo") .. "/btn_follow")
    ui.WaitUntil("Ada follows Bo", function() return API.IsFollow("2") end)

    ui.Click(TABS .. "toggle_friendlist")
    assert(not ui.IsVisible(ui.WaitForUserRow(FRIENDS, "Bo") .. "/amount_msg"),
        "expected: no red dot, because Bo hasn't written anything")
    ui.Click(ui.WaitForUserRow(FRIENDS, "Bo") .. "/name")
    ui.TypeInto("MessagePanel/tween/btm/InputField", "hello 你好")
    ui.Click("MessagePanel/tween/btm/btn_send")
    ui.WaitForText("MessagePanel/tween/mid", "hello 你好")

    ui.WaitUntil("Bo follows Ada", function() return ui.IsVisible(ui.WaitForUserRow(FRIENDS, "Bo") .. "/head_bg/ico_followeach") end)
    local row = engine.Scene.Find(ui.WaitForUserRow(FRIENDS, "Bo"))
    assert(row:GetComponent(engine.CanvasGroup).alpha == 1, "expected: Bo's row isn't pale, because he is online")
    WaitForNotification("Bo has closed the panels") -- no hints are shown while the main panel is open
    ui.Click(ui.WaitForUserRow(FRIENDS, "Bo") .. "/btn_invite")
    ui.WaitForText("MessagePanel/tween/mid", "You have accepted") -- the automatic answer when Bo accepts
    WaitForTeamSize(2)
    ui.WaitUntil("the button for a match is visible", function() return ui.IsVisible(TEAM .. "/btn_together") end)
    print("IN A TEAM")

    -- At this point, two_friends_test.py kills and restarts the server.
    ui.WaitForText("MessagePanel/tween/mid", "still here")
    ui.WaitForText(TEAM, "(1/4)") -- Bo has left

    ui.Click(TABS .. "toggle_friendlist")
    WaitForNotification("Bo refuses invitations")
    local bo = ui.WaitForUserRow(FRIENDS, "Bobo") -- Bo has changed his name
    ui.Click(bo .. "/btn_invite")
    ui.WaitForText("TipsPanel", "The other party blocked the game invitation!")
    assert(ui.IsVisible(bo .. "/btn_invite"), "expected: the button is still visible, so that Ada can try again later")
    ui.TypeInto("MessagePanel/tween/btm/InputField", "coming?")
    ui.Click("MessagePanel/tween/btm/btn_send")
    SearchUser("Bobo")
end

local function PlayAsBo()
    ui.WaitForText("HintPanel", "Ada : hello 你好")
    API.OpenMainPanel()
    ui.Click(FRIENDS .. "/togglegroup/toggle_fans")
    ui.Click(ui.WaitForUserRow(FRIENDS, "Ada") .. "/btn_follow")
    ui.WaitUntil("Bo follows Ada", function() return API.IsFollow("1") end)
    ClosePanels()
    print("PANELS CLOSED")

    ui.WaitForText("HintPanel/invite_msg_content", "Ada")
    ui.Click("InviteMsg_0/bg/btn_yes")
    ui.WaitUntil("Bo is in a team", API.HasTeam)
    local function CountUnreadMessages() return game.UmboManager.Instance.UmboChat:GetConversation("1"):GetUnreadMessageNum() end
    local before = CountUnreadMessages()
    API.Logout()
    waitReal(1.5)
    ui.SignIn()
    ui.WaitUntil("the lobby has sent all unread messages again", function() return CountUnreadMessages() >= before end)
    waitReal(0.1)
    assert(not ui.IsVisible("InviteMsg_1"), "expected: an accepted invitation isn't shown again")
    print("IN A TEAM")

    ui.WaitForText("HintPanel/talk_msg_content", "Cleo : Request to join your team")
    print("REQUEST RECEIVED")

    WaitForNotification("the server has restarted")
    API.OpenMainPanel()
    ui.Click(ui.WaitForUserRow(FRIENDS, "Ada") .. "/name")
    ui.TypeInto("MessagePanel/tween/btm/InputField", "still here")
    ui.Click("MessagePanel/tween/btm/btn_send")
    WaitForTeamSize(2)
    ui.Click(ui.WaitForUserRow(TEAM, "Bo") .. "/btn_leave")
    WaitForTeamSize(0)

    ui.Click("MainPanel/tween/bg/upper/btn_setting")
    ui.Click("settinggroup/row1/set_panel2/Toggle") -- switches invitations off
    ui.TypeInto("info_panel/nickname/InputField", "bo")
    Input.SendKey(engine.Key.Return, true)
    waitReal(0.1)
    Input.SendKey(engine.Key.Return, false)
    ui.WaitForText("MainPanel/tween/bg/upper", "Bobo")
    ClosePanels()
    print("INVITATIONS REFUSED")
    ui.WaitForText("HintPanel", "coming?")
end

local name = engine.Settings.GetString("SocialPlayer")
function ui.SignIn()
    API.Start(engine.Settings.GetString("SocialServer"), name == "Ada" and "1" or "2", name == "Ada" and "one" or "two", "", 0, false)
    ui.WaitUntil("the player is logged in", API.UmboHasAuth)
end
ui.SignIn()
if name == "Ada" then PlayAsAda() else PlayAsBo() end
quit(0)
