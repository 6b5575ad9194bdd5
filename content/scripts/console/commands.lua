-- What a developer can type into the debugger's GM page: one of these commands, or any piece of Lua.
--
-- A command is a function below. It gets the words behind its name, and what it returns is shown.

local weapons = require "match/weapons"
local Scene, IsNull = engine.Scene, engine.Object.IsNull
local commands, help, order = {}, {}, {}

local function Command(name, usage, run)
    if commands[name] then error("there are two commands " .. name, 2) end
    commands[name], help[name] = run, usage
    order[#order + 1] = name
end

GMConsole = GMConsole or {switched = {}}
local switched = GMConsole.switched -- stays when this script is saved and runs again

--- Does something in every frame from now on, or no more. Returns whether it does.
local function Switch(name, work)
    if switched[name] then
        switched[name] = switched[name]:Stop()
        return false
    end
    switched[name] = startRoutine(function()
        while true do
            work()
            waitFrame()
        end
    end)
    return true
end

-- --- Whom a command means

local function All()
    local all = {}
    for _, fighter in ipairs(Scene.FindAll(game.Controller)) do
        if fighter.info and not fighter.info.isDead then all[#all + 1] = fighter end -- snakes have none
    end
    return all
end

local function IsMine(fighter) return not fighter:GetComponent(game.AI).enabled end

--- "me", "bots", "all", or the number that `who` shows.
local function Find(who)
    local found = {}
    for _, fighter in ipairs(All()) do
        local fits = who == "all" or who == "me" and IsMine(fighter) or who == "bots" and not IsMine(fighter) or
                         tonumber(who) == fighter.global_id
        if fits then found[#found + 1] = fighter end
    end
    if #found == 0 then error("nobody alive is '" .. who .. "'; see who", 0) end
    return found
end

local function Name(fighter) return (IsMine(fighter) and "you" or "bot") .. " " .. fighter.global_id end

local function ForEach(who, what, act)
    local names = {}
    for _, fighter in ipairs(Find(who)) do
        act(fighter)
        names[#names + 1] = Name(fighter)
    end
    return what .. ": " .. table.concat(names, ", ")
end

-- --- Commands

Command("help", "help", function()
    local lines = {"who is meant: me, bots, all, or a number"}
    for _, name in ipairs(order) do lines[#lines + 1] = help[name] end
    lines[#lines + 1] = "anything else runs as Lua: you(), bots() and reply(text) are there to help"
    return table.concat(lines, "\n")
end)

local function Weapon(name)
    local number, names = name and weapons.FindNumber(name), {}
    for i, weapon in ipairs(weapons.all) do names[i] = weapon[1]:match "[^/]+$" end
    return number or error("which weapon? There are " .. table.concat(names, ", "), 0)
end

Command("take", "take pistol [who = me]: puts a weapon into somebody's hand", function(name, who)
    local number = Weapon(name)
    return ForEach(who or "me", "take " .. name, function(fighter) fighter.fighting:PickUpWeapon(number) end)
end)

Command("drop", "drop pistol: lets a weapon fall from the sky", function(name)
    local number = Weapon(name)
    local drop = Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(number)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 9, engine.Random.Range(-4, 4)), number, drop)
end)

Command("who", "who: lists the fighters", function()
    local lines = {}
    for _, fighter in ipairs(All()) do
        lines[#lines + 1] = ("%s: health %d"):format(Name(fighter), fighter.HeaderHandler.health)
    end
    return #lines > 0 and table.concat(lines, "\n") or "nobody is alive"
end)

Command("heal", "heal [who = me] [health = 100]", function(who, health)
    return ForEach(who or "me", "healed", function(fighter)
        fighter.HeaderHandler.health = tonumber(health) or 100
    end)
end)

Command("kill", "kill [who = bots]", function(who)
    return ForEach(who or "bots", "killed", function(fighter) fighter.HeaderHandler:Die(-1) end)
end)

Command("fly", "fly [who = me]: on and off", function(who)
    return ForEach(who or "me", "flying changed", function(fighter) fighter.canFly = not fighter.canFly end)
end)

Command("god", "god [who = me]: can't be hurt, on and off", function(who)
    return ForEach(who or "me", "immortality changed", function(fighter)
        local id = fighter.global_id -- the same in the next round
        Switch("god " .. id, function()
            local now = game.MultiplayerManager.Instance:GetPlayerController(id)
            if now then now.HeaderHandler.sinceSpawn = 0 end -- nobody is hurt on arrival
        end)
    end)
end)

Command("spawn", "spawn: one more opponent, as long as a place is free", function()
    local newcomer = require("match/players").AddBot()
    return newcomer and "here comes " .. newcomer.name or "all four places are taken"
end)

Command("speed", "speed [factor = 1]: 0.2 is slow motion, 0 a pause", function(factor)
    local speed = tonumber(factor or 1) or error("'" .. factor .. "' is no number", 0)
    if not (speed >= 0 and speed <= 100) then error("speed goes from 0 to 100", 0) end -- time never recovers from nan
    game.GameEntry.Base.GameSpeed = speed
    return "game speed " .. speed
end)

Command("next", "next [arena]: goes on to the next one, or to one by a part of its name, such as ice", function(name)
    if require("match/players").isOnline then error("the others wouldn't come along", 0) end
    local manager = game.GameManager.Instance
    local map = name and require("match/maps").FindArena(name) or manager:GetNextLevel()
    manager.LastWinner = nil
    manager:StartMatch(map, true, false, 0)
    return "on to " .. Scene.GetSceneName(map.mapId)
end)

Command("home", "home [map = home]: one of your own maps in place of home, until the match begins", function(...)
    local CSCall, manager, name = game.CSCall, game.GameManager.Instance, select("#", ...) > 0 and table.concat({...}, " ") or "home"
    if not game.GameManager.stillInMenu then error("that is for home", 0) end
    CSCall.SetDefaultHome(false)
    if not CSCall.CheckHome(name) then error("you have no map called " .. name, 0) end
    startRoutine(function()
        CSCall.ClearLevel()
        CSCall.LoadLevel(name)
        waitFrame()
        local map = game.LevelEditor.WorkshopLevelManager.current_map_parent
        manager.currentMapInfo = map:GetComponent(game.MapInfo)
        Scene.Find("Match/Map"):SetActive(false)
        for i, player in ipairs(require("match/players").all) do
            require("match/fighters").PlaceOnGround(player.fighter, require("match/map_change").GetSpawnPoint(i))
        end
        while game.GameManager.stillInMenu do waitFrame() end
        if not IsNull(map) then CSCall.ClearLevel() end
    end)
end)

Command("repair", "repair: looks for damaged content, and loads it again from the server", function()
    game.GameEntry.Procedure:CheckResourceFix()
    return "looking"
end)

Command("photo", "photo [name = photo]: a picture of the fight alone, without names and cards", function(name)
    local studio = game.ScreenCaptureBehaviour.Create()
    studio:SetSize(1920, 1080)
    studio:TalkScreenCapture()
    local file = "photos/" .. (name or "photo") .. ".png"
    studio:SaveTo(file)
    studio:Destroy()
    return "it is in " .. engine.Application.persistentPath .. "/" .. file
end)

Command("machine", "machine: what a report about a fault should say of this computer", function()
    local CSCall = game.CSCall
    return table.concat({
        CSCall.GetOperatingSystem(),
        ("%s, %s with %s cores at %s MHz"):format(CSCall.GetDeviceModel(), CSCall.GetProcessorType(), CSCall.GetProcessorCount(), CSCall.GetProcessorFrequency()),
        CSCall.GetGraphicsDeviceName(),
        "address " .. CSCall.GetIp(),
    }, "\n")
end)

local function DrawBoxes()
    engine.Physics.Draw()
    local creator = game.LevelEditor.LevelCreator.Instance
    if creator then creator:DrawBrushBox() end
end

Command("boxes", "boxes: shows what is solid and how it hangs together, on and off", function()
    return Switch("boxes", DrawBoxes) and "boxes on" or "boxes off"
end)

-- --- Other games

local connection

local function Link()
    if connection then return connection end
    connection = require "online/connection"
    require "online/match" -- plays it
    local participants = require "online/participants"
    connection.On("FighterCame", function(id, place, isComputer, name)
        if id ~= connection.myId then reply(name .. " says hello from place " .. place + 1) end
    end)
    connection.On("FighterLeft", function() reply("somebody left") end)
    connection.On("HostIs", function(id) reply(id == connection.myId and "you are the host" or participants.all[id].name .. " is the host") end)
    connection.On("Refused", function(_, why) reply(why) end)
    connection.On("Lost", function() reply("the connection is closed") end)
    return connection
end

Command("host", "host [match = brawl] [your name]: opens a match on this machine's relay (servers/match/start)",
    function(match, name) Link().Join(match or "brawl", name or "Host") end)

Command("join", "join [address = 127.0.0.1] [match = brawl] [your name]: joins somebody's match",
    function(address, match, name) Link().Join(match or "brawl", name or "Guest", address) end)

Command("fail", "fail [reason = Kicked]: what players see when an online match ends that way", function(reason)
    game.LoadingScreenManager.Instance:LoadThenFail(reason or "Kicked", "")
end)
Command("leave", "leave: ends the connection", function() Link().Disconnect() end)

Command("bubble", "bubble TEXT...: over your fighter", function(...)
    local chat = you().NetworkPlayer.object:GetComponentInChildren(game.ChatManager)
    chat.enabled = true
    chat:Talk(chat:ReplaceUnacceptableWords(table.concat({...}, " ")))
end)

Command("smile", "smile [sign = ☺] [place = 1]: a sign over somebody's head, for three seconds", function(sign, place)
    local slot = (tonumber(place) or 1) - 1
    if game.CSCall.isShowingEmoticon(slot) then return "one at a time" end
    require("match/hud").ShowPlayerNames(3)
    local emoticon = Scene.Copy(engine.Assets.Load("hud/emoticon").root)
    emoticon:Find("sign"):GetComponent(engine.TextRenderer).text = sign or "☺"
    game.CSCall.SetEmoticonNode(slot, emoticon)
end)

--- The log gets a line a second, and the sum at the end.
local function Record(seconds)
    local statistics = game.MultiplayerManager.Instance:GetComponent(game.P2PStatistics)
    statistics.StartRecording()
    for _ = 1, seconds do
        wait(1)
        statistics:PrintSentBytes()
    end
    statistics.StopRecording()
end

Command("traffic", "traffic [seconds]: the messages between the games so far, or how much goes out from now on", function(seconds)
    if tonumber(seconds) then
        startRoutine(Record, tonumber(seconds))
        return "recording"
    end
    local lines = {}
    for name, count in pairs(Link().traffic) do
        if count.sent + count.received > 0 then
            lines[#lines + 1] = ("%s: %d sent, %d received"):format(name, count.sent, count.received)
        end
    end
    table.sort(lines)
    return #lines > 0 and table.concat(lines, "\n") or "nothing yet"
end)

require "console/lobby"(Command)
require("sdk/account").AddCommands(Command)

-- --- Carrying them out

local function Show(color, text)
    game.game_runtime.SendGMMsg("<color=" .. color .. ">" .. tostring(text) .. "</color>")
end

function reply(text) Show("#9fd4ff", text) end
function you() return Find("me")[1] end
function bots() return Find("bots") end

local function Run(line)
    local words = {}
    for word in line:gmatch("%S+") do words[#words + 1] = word end
    local command = commands[words[1]:lower()]
    if command then return command(unpack(words, 2)) end
    local script, problem = loadstring("return " .. line, "=command")
    if not script then script, problem = loadstring(line, "=command") end
    if not script then error(problem, 0) end
    return script()
end

function GMConsole:OnReceiveMsg(line)
    local fine, answer = pcall(Run, line)
    if not fine then
        Show("#ff8a7a", answer)
    elseif answer ~= nil then
        reply(answer)
    end
end
