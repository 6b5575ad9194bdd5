-- Console commands for the lobby, with which developers can test friends, chat and teams without the menus.
local UmboAPI = game.Umbo.Interface.UmboAPI

--- Returns the lobby client. Raises an error if the player isn't logged in.
local function GetLobby()
    if not UmboAPI.UmboHasAuth() then
        error('not logged in to the lobby; use the command "login" or "signin" first', 0)
    end
    return UmboAPI.Instance
end

--- Returns the account id of a player. `nameOrId` is the name of a player that the user follows or that follows the
-- user, or the id of any account.
local function GetAccountId(nameOrId)
    local friends = GetLobby().UmboFriend
    for _, list in ipairs {friends:GetFollowsList(), friends:GetFansList()} do
        for _, user in ipairs(list) do if user.Name == nameOrId then return user.ID end end
    end
    return nameOrId or error("type the name or the account id of a player after the command", 0)
end

local function DescribeUser(user)
    local state = user.IsOnline and "online" or "offline"
    if user.isFriend then state = state .. ", a friend" end
    return ("%s (%s): %s"):format(user.Name, user.ID, state)
end

local function DescribeTeam()
    local team, names = GetLobby().UmboTeam, {}
    for _, mate in ipairs(team:GetTeammates()) do names[#names + 1] = mate.userProfile.name end
    return team:HasTeam() and "your team: " .. table.concat(names, ", ") or "you are in no team"
end

--- Adds the commands. console/commands.lua explains the function `AddCommand`.
return function(AddCommand)
    UmboAPI.SetNoticeCallback(function(text) reply(text) end)

    local loginUsage = "login ACCOUNT TOKEN [SERVER = 127.0.0.1:5011]: logs in to the lobby"
    AddCommand("login", loginUsage, function(accountId, token, server)
        if not token then error("login needs an account and its token", 0) end
        UmboAPI.SetAuthCallback(function() reply("logged in as " .. UmboAPI.GetMyProfile():GetViewName()) end)
        UmboAPI.SetTeamChangeCallback(function() startRoutine(function()
            waitFrame() -- the list of members is only updated after this callback
            if UmboAPI.UmboHasAuth() then reply(DescribeTeam()) end
        end) end)
        UmboAPI.Start(server or "127.0.0.1:5011", accountId, token, "", 0, false)
        return "connecting"
    end)

    AddCommand("logout", "logout: logs out of the lobby", function()
        GetLobby()
        UmboAPI.Logout()
        return "logged out"
    end)

    AddCommand("friends", "friends: lists the players whom you follow, and those who follow you", function()
        local friends, lines = GetLobby().UmboFriend, {}
        for _, user in ipairs(friends:GetFollowsList()) do lines[#lines + 1] = DescribeUser(user) end
        for _, fan in ipairs(friends:GetFansList()) do
            if not fan.isFollow then lines[#lines + 1] = ("%s (%s) follows you"):format(fan.Name, fan.ID) end
        end
        return #lines > 0 and table.concat(lines, "\n") or 'you follow nobody yet; use the command "follow"'
    end)

    AddCommand("follow", "follow PLAYER: follows a player, given by name or account id",
        function(player) UmboAPI.AddFollow(GetAccountId(player)) end)
    AddCommand("unfollow", "unfollow PLAYER", function(player) UmboAPI.UnFollow(GetAccountId(player)) end)

    AddCommand("say", "say PLAYER TEXT: sends a chat message", function(player, ...)
        GetLobby().UmboChat:SendMsg(GetAccountId(player), table.concat({...}, " "))
    end)

    AddCommand("talk", "talk PLAYER: shows the chat messages", function(player)
        local conversation, lines = GetLobby().UmboChat:GetConversation(GetAccountId(player)), {}
        for _, message in ipairs(conversation:GetMessageList()) do
            local prefix = message.isUnsent and "(unsent) " or ""
            lines[#lines + 1] = prefix .. message.senderName .. ": " .. message.content
        end
        conversation:ClearUnreadMessageNum()
        return #lines > 0 and table.concat(lines, "\n") or "no messages yet"
    end)

    AddCommand("team", "team: lists the members of your team", DescribeTeam)
    AddCommand("invite", "invite PLAYER: invites a player to your team",
        function(player) GetLobby().UmboTeam:RpcTeamInvite(GetAccountId(player)) end)
    AddCommand("accept", "accept PLAYER: joins the team of a player who has invited you", function(player)
        local hasInvitation = GetLobby().UmboTeam:RpcTeamJoin(GetAccountId(player))
        if not hasInvitation then return "this player hasn't invited you, or the invitation has expired" end
    end)
    AddCommand("leaveteam", "leaveteam: leaves your team", function() UmboAPI.TeamLeave() end)
end
