-- Runs in two games whose players meet in the lobby. Uses only the pointer and the keyboard, like a real player. See
-- two_friends_test.py.
local Scene, Input = engine.Scene, engine.Input
local API = game.Umbo.Interface.UmboAPI
local hand = {}

function hand.Wait(what, condition)
    local last = engine.Time.unscaledTime + 120
    while not condition() do
        if engine.Time.unscaledTime > last then error("in vain: " .. what, 0) end
        waitFrame()
    end
end

function hand.IsSeen(path)
    local object = Scene.Find(path)
    return object ~= nil and object.activeInHierarchy
end

local function Middle(object)
    local place, size = object:GetComponent(engine.Rectangle), object.lossyScale.x
    return engine.Vector2(object.position.x + (0.5 - place.pivot.x) * place.width * size,
                          object.position.y + (0.5 - place.pivot.y) * place.height * size)
end

function hand.Press(path)
    hand.Wait(path, function() return hand.IsSeen(path) end)
    waitReal(0.4) -- until the panel has stopped moving
    local object = Scene.Find(path)
    Input.SendMousePosition(Middle(object))
    waitReal(0.1)
    local events = engine.EventSystem.current -- texts don't receive the pointer, so it hits their parent
    assert(events:IsHovered(object) or events:IsHovered(object.parent), "something covers " .. path)
    Input.SendMouseButton(0, true)
    waitReal(0.1)
    Input.SendMouseButton(0, false)
    waitReal(0.1)
end

function hand.Write(path, text)
    hand.Press(path)
    Input.SendText(text)
    waitReal(0.1)
end

--- Returns the path of the list row with this name.
function hand.FindRow(frame, name)
    local cells = Scene.Find(frame .. "/list_Scroll View/Viewport/Content")
    for i = 0, cells and cells.childCount - 1 or -1 do
        local cell = cells:GetChild(i)
        if cell:Find("name"):GetComponent(engine.Text).text:find(name, 1, true) == 1 then
            return frame .. "/list_Scroll View/Viewport/Content/" .. cell.name
        end
    end
end

function hand.WaitForRow(frame, name)
    local row
    hand.Wait(name .. " in " .. frame, function() row = hand.FindRow(frame, name) return row end)
    return row
end

--- Returns whether a text below this object contains these words.
function hand.Reads(path, words)
    local object = Scene.Find(path)
    for _, text in ipairs(object and object:GetComponentsInChildren(engine.Text) or {}) do
        if text.text:find(words, 1, true) then return true end
    end
    return false
end

function hand.WaitToRead(path, words)
    hand.Wait("'" .. words .. "' in " .. path, function() return hand.Reads(path, words) end)
end

--- Waits for a message from two_friends_test.py about something that the player can't see. The message is an empty file
--- in a content folder.
local function WaitForNews(news)
    hand.Wait(news, function() return engine.Assets.Has(news) end)
end

-- The two players

local FRIENDS, TEAM, FIND = "MainPanel/tween/bg/middle/friendlist_group", "MainPanel/tween/bg/middle/team_group",
                            "MainPanel/tween/bg/middle/search_group"
local TABS = "MainPanel/tween/bg/bottom/"

local function Search(name)
    hand.Press(TABS .. "toggle_discover")
    waitReal(2) -- the panel first shows recommendations
    hand.Write(FIND .. "/title/InputField", name)
    for _ = 1, 12 do -- search repeatedly, because the other user may not be online yet, or change the name
        hand.Press(FIND .. "/title/btn_search")
        local last = engine.Time.unscaledTime + 5
        while engine.Time.unscaledTime < last do
            if hand.FindRow(FIND, name) then return hand.FindRow(FIND, name) end
            waitFrame()
        end
    end
    error("nobody is called " .. name, 0)
end

local function Leave()
    Input.SendMousePosition(engine.Vector2(engine.Window.width - 100, 200)) -- outside of all panels
    for _ = 1, 2 do
        waitReal(0.3)
        Input.SendMouseButton(0, true)
        waitReal(0.1)
        Input.SendMouseButton(0, false)
    end
    hand.Wait("an empty screen", function() return not hand.IsSeen("MainPanel") and not hand.IsSeen("BlankPanel") end)
end

local function WaitForTeam(count)
    hand.Press(TABS .. "toggle_team")
    hand.WaitToRead(TEAM, count > 0 and ("(%d/4)"):format(count) or "No team")
end

local play = {}

function play.Ada()
    API.OpenMainPanel()
    hand.Press(FRIENDS .. "/Empty/btn_setting") -- the list is still empty, and this button opens the search
    hand.Press(Search("Bo") .. "/btn_follow")
    hand.Wait("to follow Bo", function() return API.IsFollow("2") end)

    hand.Press(TABS .. "toggle_friendlist")
    assert(not hand.IsSeen(hand.WaitForRow(FRIENDS, "Bo") .. "/amount_msg"), "a red dot, though Bo has written nothing")
    hand.Press(hand.WaitForRow(FRIENDS, "Bo") .. "/name")
    hand.Write("MessagePanel/tween/btm/InputField", "hello 你好")
    hand.Press("MessagePanel/tween/btm/btn_send")
    hand.WaitToRead("MessagePanel/tween/mid", "hello 你好")

    hand.Wait("Bo to follow back", function() return hand.IsSeen(hand.WaitForRow(FRIENDS, "Bo") .. "/head_bg/ico_followeach") end)
    local row = engine.Scene.Find(hand.WaitForRow(FRIENDS, "Bo"))
    assert(row:GetComponent(engine.CanvasGroup).alpha == 1, "Bo is there, and as pale as who isn't")
    WaitForNews("Bo fights again") -- no hints are shown while the main panel is open
    hand.Press(hand.WaitForRow(FRIENDS, "Bo") .. "/btn_invite")
    hand.WaitToRead("MessagePanel/tween/mid", "You have accepted") -- the automatic answer when Bo accepts
    WaitForTeam(2)
    hand.Wait("a way into a match", function() return hand.IsSeen(TEAM .. "/btn_together") end)
    print("IN A TEAM")

    -- The server is killed and restarted here.
    hand.WaitToRead("MessagePanel/tween/mid", "still here")
    hand.WaitToRead(TEAM, "(1/4)") -- Bo has left

    hand.Press(TABS .. "toggle_friendlist")
    WaitForNews("Bo is alone")
    local bo = hand.WaitForRow(FRIENDS, "Bobo") -- Bo has changed his name
    hand.Wait("Bo to be left alone", function() return not hand.IsSeen(bo .. "/btn_invite") end)
    hand.Write("MessagePanel/tween/btm/InputField", "coming?")
    hand.Press("MessagePanel/tween/btm/btn_send")
    Search("Bobo")
end

function play.Bo()
    hand.WaitToRead("HintPanel", "Ada : hello 你好")
    API.OpenMainPanel()
    hand.Press(FRIENDS .. "/togglegroup/toggle_fans")
    hand.Press(hand.WaitForRow(FRIENDS, "Ada") .. "/btn_follow")
    hand.Wait("to follow Ada", function() return API.IsFollow("1") end)
    Leave()
    print("BACK IN THE FIGHT")

    hand.WaitToRead("HintPanel/invite_msg_content", "Ada")
    hand.Press("InviteMsg_0/bg/btn_yes")
    hand.Wait("a team", API.HasTeam)
    local function Unread() return game.UmboManager.Instance.UmboChat:GetConversation("1"):GetUnreadMessageNum() end
    local before = Unread()
    API.Logout()
    waitReal(1.5)
    hand.SignIn()
    hand.Wait("all that is unread to be told again", function() return Unread() >= before end)
    waitReal(0.1)
    assert(not hand.IsSeen("InviteMsg_1"), "an invitation that was accepted is offered again")
    print("IN A TEAM")

    hand.WaitToRead("HintPanel/talk_msg_content", "Cleo : Request to join your team")
    print("WAS ASKED")

    WaitForNews("the lobby is back") -- the server was restarted
    API.OpenMainPanel()
    hand.Press(hand.WaitForRow(FRIENDS, "Ada") .. "/name")
    hand.Write("MessagePanel/tween/btm/InputField", "still here")
    hand.Press("MessagePanel/tween/btm/btn_send")
    WaitForTeam(2)
    hand.Press(hand.WaitForRow(TEAM, "Bo") .. "/btn_leave")
    WaitForTeam(0)

    hand.Press("MainPanel/tween/bg/upper/btn_setting")
    hand.Press("settinggroup/row1/set_panel2/Toggle") -- switches invitations off
    hand.Write("info_panel/nickname/InputField", "bo")
    Input.SendKey(engine.Key.Return, true)
    waitReal(0.1)
    Input.SendKey(engine.Key.Return, false)
    hand.WaitToRead("MainPanel/tween/bg/upper", "Bobo")
    Leave()
    print("WANTS TO BE ALONE")
    hand.WaitToRead("HintPanel", "coming?")
end

local name = engine.Settings.GetString("SocialPlayer")
function hand.SignIn()
    API.Start(engine.Settings.GetString("SocialServer"), name == "Ada" and "1" or "2", name == "Ada" and "one" or "two", "", 0, false)
    hand.Wait("a login", API.UmboHasAuth)
end
hand.SignIn()
play[name]()
quit(0)
