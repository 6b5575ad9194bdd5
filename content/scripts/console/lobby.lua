-- The lobby on the command line: who is there, what they say, and who teams up.
local UmboAPI = game.Umbo.Interface.UmboAPI

local function Lobby()
    if not UmboAPI.UmboHasAuth() then error("nobody is logged in; see login", 0) end
    return UmboAPI.Instance
end

--- Somebody known, by name or by account.
local function Find(who)
    local friends = Lobby().UmboFriend
    for _, list in ipairs {friends:GetFollowsList(), friends:GetFansList()} do
        for _, known in ipairs(list) do if known.Name == who then return known.ID end end
    end
    return who or error("whom? Say a name or an account", 0)
end

local function Describe(user)
    local state = user.IsOnline and "online" or "offline"
    if user.isFriend then state = state .. ", a friend" end
    return ("%s (%s): %s"):format(user.Name, user.ID, state)
end

local function DescribeTeam()
    local team, names = Lobby().UmboTeam, {}
    for _, mate in ipairs(team:GetTeammates()) do names[#names + 1] = mate.userProfile.name end
    return team:HasTeam() and "your team: " .. table.concat(names, ", ") or "you are in no team"
end

return function(Command)
    UmboAPI.SetNoticeCallback(function(text) reply(text) end)

    Command("login", "login ACCOUNT TOKEN [SERVER = 127.0.0.1:5011]: into the lobby", function(account, token, server)
        if not token then error("login needs an account and its token", 0) end
        UmboAPI.SetAuthCallback(function() reply("logged in as " .. UmboAPI.GetMyProfile():GetViewName()) end)
        UmboAPI.SetTeamChangeCallback(function() startRoutine(function()
            waitFrame() -- the team itself changes after this
            if UmboAPI.UmboHasAuth() then reply(DescribeTeam()) end
        end) end)
        UmboAPI.Start(server or "127.0.0.1:5011", account, token, "", 0, false)
        return "connecting"
    end)

    Command("logout", "logout", function()
        Lobby()
        UmboAPI.Logout()
        return "logged out"
    end)

    Command("friends", "friends: whom you follow, and who follows you", function()
        local friends, lines = Lobby().UmboFriend, {}
        for _, user in ipairs(friends:GetFollowsList()) do lines[#lines + 1] = Describe(user) end
        for _, fan in ipairs(friends:GetFansList()) do
            if not fan.isFollow then lines[#lines + 1] = ("%s (%s) follows you"):format(fan.Name, fan.ID) end
        end
        return #lines > 0 and table.concat(lines, "\n") or "nobody yet; see follow"
    end)

    Command("follow", "follow WHOM", function(who) UmboAPI.AddFollow(Find(who)) end)
    Command("unfollow", "unfollow WHOM", function(who) UmboAPI.UnFollow(Find(who)) end)

    Command("say", "say WHOM TEXT", function(who, ...)
        Lobby().UmboChat:SendMsg(Find(who), table.concat({...}, " "))
    end)

    Command("talk", "talk WHOM: what was said", function(who)
        local talk, lines = Lobby().UmboChat:GetConversation(Find(who)), {}
        for _, line in ipairs(talk:GetMessageList()) do
            lines[#lines + 1] = (line.isUnsent and "(unsent) " or "") .. line.senderName .. ": " .. line.content
        end
        talk:ClearUnreadMessageNum()
        return #lines > 0 and table.concat(lines, "\n") or "not a word"
    end)

    Command("team", "team: who is in yours", DescribeTeam)
    Command("invite", "invite WHOM: into your team", function(who) Lobby().UmboTeam:RpcTeamInvite(Find(who)) end)
    Command("accept", "accept WHOM: joins the team of somebody who invited you", function(who)
        if not Lobby().UmboTeam:RpcTeamJoin(Find(who)) then return "there is no invitation, or it has expired" end
    end)
    Command("leaveteam", "leaveteam", function() UmboAPI.TeamLeave() end)
end
