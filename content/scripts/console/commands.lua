-- Defines the commands of the developer console, which is a page of the debugger. All other texts that a developer
-- types there run as Lua.

local weapons = require "match/weapons"
local Scene = engine.Scene
local commands, usages, commandNames = {}, {}, {}

--- Adds a command. `usage` is the line that the command "help" shows. `run` gets the words behind the command's name as
-- arguments. If it returns a text, the console shows this text.
local function AddCommand(name, usage, run)
    if commands[name] then error("there are two commands " .. name, 2) end
    commands[name], usages[name] = run, usage
    commandNames[#commandNames + 1] = name
end

-- This table is global, so that it keeps its content when the script runs again.
GMConsole = GMConsole or {switched = {}}
local activeRoutines = GMConsole.switched -- routines that were started with `ToggleRoutine`, by name

--- Calls `onFrame` in every frame from now on. If that is already the case for this name, stops the calls instead.
-- Returns whether `onFrame` is called from now on.
local function ToggleRoutine(name, onFrame)
    if activeRoutines[name] then
        activeRoutines[name] = activeRoutines[name]:Stop()
        return false
    end
    activeRoutines[name] = startRoutine(function()
        while true do
            onFrame()
            waitFrame()
        end
    end)
    return true
end

-- --- Finding fighters

local function FindLivingFighters()
    local living = {}
    for _, fighter in ipairs(Scene.FindAll(game.Controller)) do
        -- Leave out snakes, which have no `info`.
        if fighter.info and not fighter.info.isDead then living[#living + 1] = fighter end
    end
    return living
end

local function IsPlayedByPerson(fighter) return not fighter:GetComponent(game.AI).enabled end

--- Returns the living fighters that match `who`: "me", "bots", "all", or a number that the command "who" shows. Raises
-- an error if there are none.
local function FindFighters(who)
    local found = {}
    for _, fighter in ipairs(FindLivingFighters()) do
        local isPerson = IsPlayedByPerson(fighter)
        local isMatch = who == "all" or who == "me" and isPerson or who == "bots" and not isPerson
            or tonumber(who) == fighter.global_id
        if isMatch then found[#found + 1] = fighter end
    end
    if #found == 0 then error(('no living fighter matches "%s"; type "who" for a list'):format(who), 0) end
    return found
end

local function GetLabel(fighter) return (IsPlayedByPerson(fighter) and "you" or "bot") .. " " .. fighter.global_id end

--- Calls `action` for each fighter that matches `who`. Returns one line per fighter: its label, and the text that
-- `action` has returned.
local function ForEachFighter(who, action)
    local lines = {}
    for _, fighter in ipairs(FindFighters(who)) do lines[#lines + 1] = GetLabel(fighter) .. " " .. action(fighter) end
    return table.concat(lines, "\n")
end

-- --- Commands for fights

AddCommand("help", "help: lists all commands", function()
    local lines = {'"who" can be me, bots, all, or a number from the command "who"'}
    for _, name in ipairs(commandNames) do lines[#lines + 1] = usages[name] end
    lines[#lines + 1] = "Any other text runs as Lua. you() returns your fighter, bots() all bots, "
        .. "and reply(text) shows a text"
    return table.concat(lines, "\n")
end)

--- Returns the number of the weapon with this name. Raises an error with a list of all weapons if there is none.
local function GetWeaponNumber(weaponName)
    local number, names = weapons.FindNumber(weaponName), {}
    for i, weapon in ipairs(weapons.all) do names[i] = weapon[1]:match "[^/]+$" end
    if number then return number end
    error(('there is no weapon "%s"; the weapons are %s'):format(weaponName, table.concat(names, ", ")), 0)
end

AddCommand("take", "take pistol [who = me]: gives a weapon to a fighter", function(...)
    local words, who = {...}, "me"
    -- The last word can also belong to the weapon, because names can contain spaces.
    if #words > 1 and not weapons.FindNumber(table.concat(words, " ")) then who = table.remove(words) end
    local weaponName = table.concat(words, " ")
    local number = GetWeaponNumber(weaponName)
    return ForEachFighter(who, function(fighter)
        fighter.fighting:PickUpWeapon(number)
        return "got the weapon " .. weaponName
    end)
end)

AddCommand("drop", "drop pistol: lets a weapon fall from the sky", function(...)
    local number = GetWeaponNumber(table.concat({...}, " "))
    local drop = Scene.FindAll(game.WeaponSelectionHandler)[1]:GetWeaponById(number)
    game.GameManager.Instance:DropOneWeapon(engine.Vector3(0, 9, engine.Random.Range(-4, 4)), number, drop)
end)

AddCommand("who", "who: lists the living fighters", function()
    local lines = {}
    for _, fighter in ipairs(FindLivingFighters()) do
        lines[#lines + 1] = ("%s: health %d"):format(GetLabel(fighter), fighter.HeaderHandler.health)
    end
    return #lines > 0 and table.concat(lines, "\n") or "nobody is alive"
end)

AddCommand("heal", "heal [who = me] [health = 100]: sets the health of a fighter", function(who, newHealth)
    local health = tonumber(newHealth) or 100
    return ForEachFighter(who or "me", function(fighter)
        fighter.HeaderHandler.health = health
        return "has health " .. health
    end)
end)

AddCommand("kill", "kill [who = bots]", function(who)
    return ForEachFighter(who or "bots", function(fighter)
        fighter.HeaderHandler:Die(-1)
        return "was killed"
    end)
end)

AddCommand("fly", "fly [who = me]: switches flying on or off", function(who)
    return ForEachFighter(who or "me", function(fighter)
        fighter.canFly = not fighter.canFly
        return fighter.canFly and "can fly" or "can't fly any more"
    end)
end)

AddCommand("god", "god [who = me]: makes a fighter invulnerable, or vulnerable again", function(who)
    return ForEachFighter(who or "me", function(fighter)
        local id = fighter.global_id -- the fighter of the next round has the same id
        local isInvulnerable = ToggleRoutine("god " .. id, function()
            local currentFighter = game.MultiplayerManager.Instance:GetPlayerController(id)
            -- New fighters can't be hurt for a moment, so this fighter is treated as a new one in every frame.
            if currentFighter then currentFighter.HeaderHandler.sinceSpawn = 0 end
        end)
        return isInvulnerable and "can't be hurt" or "can be hurt again"
    end)
end)

AddCommand("spawn", "spawn: adds a bot, if there are less than four fighters", function()
    local bot = require("match/players").AddBot()
    return bot and "added the bot " .. bot.name or "can't add a bot, because there are already four fighters"
end)

AddCommand("speed", "speed [factor = 1]: changes the speed of the game; 0.2 is slow motion, 0 a pause", function(factor)
    local speed = tonumber(factor or 1)
    if not speed or not (speed >= 0 and speed <= 100) then -- the value can also be "nan"
        error(('the speed must be a number from 0 to 100, not "%s"'):format(factor), 0)
    end
    game.GameEntry.Base.GameSpeed = speed
    return "game speed " .. speed
end)

AddCommand("next", "next [map]: starts the next map, or the first one whose name contains this text", function(...)
    if require("match/players").isOnline then error('"next" doesn\'t work in an online match', 0) end
    if require("match/rounds").phase == "none" then error('"next" doesn\'t work in the level editor', 0) end
    local manager = game.GameManager.Instance
    local partOfName = table.concat({...}, " ")
    local map = partOfName ~= "" and require("match/maps").FindArena(partOfName) or manager:GetNextLevel()
    manager.LastWinner = nil
    manager:StartMatch(map, true, false, 0)
    return "starting " .. Scene.GetSceneName(map.mapId)
end)

AddCommand("home", "home [map = home]: replaces the home scene with one of your maps until a match begins", function(...)
    local CSCall, manager = game.CSCall, game.GameManager.Instance
    local name = select("#", ...) > 0 and table.concat({...}, " ") or "home"
    if require("match/rounds").phase ~= "home" then error('"home" works only before a match begins', 0) end
    CSCall.SetDefaultHome(false)
    if not CSCall.CheckHome(name) then error(('you have no map "%s"'):format(name), 0) end
    startRoutine(function()
        CSCall.ClearLevel()
        CSCall.LoadLevel(name)
        waitFrame()
        manager.currentMapInfo = game.LevelEditor.WorkshopLevelManager.current_map_parent:GetComponent(game.MapInfo)
        Scene.Find("Match/Map"):SetActive(false)
        for i, player in require("match/players").EachPlayerWithFighter() do
            require("match/fighters").PlaceOnGround(player.fighter, require("match/map_change").GetSpawnPoint(i))
        end
    end)
end)

-- --- Other commands

AddCommand("repair", "repair: looks for damaged content files, and downloads them again", function()
    game.GameEntry.Procedure:CheckResourceFix()
    return "looking for damaged files"
end)

AddCommand("photo", "photo [name = photo]: saves a picture of the fight without texts and menus", function(name)
    local studio = game.ScreenCaptureBehaviour.Create()
    studio:SetSize(1920, 1080)
    studio:TalkScreenCapture()
    local file = "photos/" .. (name or "photo") .. ".png"
    studio:SaveTo(file)
    studio:Destroy()
    return "saved as " .. engine.Application.persistentPath .. "/" .. file
end)

AddCommand("machine", "machine: shows the system information for a bug report", function()
    local CSCall = game.CSCall
    return table.concat({
        CSCall.GetOperatingSystem(),
        ("%s, %s with %s cores at %s MHz"):format(CSCall.GetDeviceModel(), CSCall.GetProcessorType(),
            CSCall.GetProcessorCount(), CSCall.GetProcessorFrequency()),
        CSCall.GetGraphicsDeviceName(),
        "address " .. CSCall.GetIp(),
    }, "\n")
end)

local function DrawColliders()
    engine.Physics.Draw()
    local creator = game.LevelEditor.LevelCreator.Instance
    if creator then creator:DrawBrushOutline() end
end

AddCommand("boxes", "boxes: shows or hides colliders and joints", function()
    return ToggleRoutine("boxes", DrawColliders) and "colliders are visible" or "colliders are hidden"
end)

-- --- Online matches

local connection

--- Returns the module online/connection. When this function is called for the first time, it also makes the console
-- show who joins and leaves.
local function GetConnection()
    if connection then return connection end
    connection = require "online/connection"
    require "online/match" -- reacts to the messages of the match
    local participants = require "online/participants"
    -- The relay also sends this message when a player leaves and a bot takes over the fighter.
    connection.On("FighterCame", function(id, slot, isBot, name)
        local text = isBot and "a bot now controls %s in slot %d" or "%s is now in slot %d"
        if id ~= connection.myId then reply(text:format(name, slot + 1)) end
    end)
    connection.On("FighterLeft", function() reply("a fighter has left") end)
    connection.On("HostIs", function(id)
        reply(id == connection.myId and "you are the host" or participants.all[id].name .. " is the host")
    end)
    connection.On("Refused", function(_, reason) reply(reason) end)
    connection.On("Lost", function() reply("the connection is closed") end)
    return connection
end

-- `Join` waits for the answer of the server, so it needs a routine.
AddCommand("host", "host [match = brawl] [your name]: creates a match on this computer; start servers/match/start first",
    function(match, playerName) startRoutine(GetConnection().Join, match or "brawl", playerName or "Host") end)

AddCommand("join", "join [address = 127.0.0.1] [match = brawl] [your name]: joins a match",
    function(address, match, playerName)
        startRoutine(GetConnection().Join, match or "brawl", playerName or "Guest", address)
    end)

AddCommand("fail", "fail [reason = Kicked]: shows the error screen for a lost online match", function(reason)
    game.LoadingScreenManager.Instance:LoadThenFail(reason or "Kicked", "")
end)
AddCommand("leave", "leave: leaves the online match", function() GetConnection().Disconnect() end)

-- --- Texts and signs above fighters

AddCommand("bubble", "bubble TEXT...: shows a speech bubble above your fighter", function(...)
    local chat = you().NetworkPlayer.object:GetComponentInChildren(game.ChatManager)
    chat.enabled = true
    chat:Talk(chat:ReplaceUnacceptableWords(table.concat({...}, " ")))
end)

AddCommand("smile", "smile [sign = ☺] [slot = 1]: shows a sign above a fighter for a moment", function(sign, slotNumber)
    local slot = (tonumber(slotNumber) or 1) - 1
    if game.CSCall.isShowingEmoticon(slot) then return "this fighter already shows a sign; wait until it disappears" end
    require("match/hud").ShowPlayerNames(3)
    local emoticon = Scene.Copy(engine.Assets.Load("hud/emoticon").root)
    emoticon:Find("sign"):GetComponent(engine.TextRenderer).text = sign or "☺"
    game.CSCall.SetEmoticonNode(slot, emoticon)
end)

-- --- Network traffic

--- Logs every second how many kilobits were sent, and the total at the end.
local function LogSentBytes(seconds)
    local statistics = game.MultiplayerManager.Instance:GetComponent(game.P2PStatistics)
    statistics:StartRecording()
    for _ = 1, seconds do
        wait(1)
        statistics:PrintSentBytes()
    end
    statistics:StopRecording()
end

local trafficUsage = "traffic [seconds]: shows how many messages were sent and received, "
    .. "or logs how much data is sent during this time"

AddCommand("traffic", trafficUsage, function(seconds)
    if tonumber(seconds) then
        startRoutine(LogSentBytes, tonumber(seconds))
        return "the log shows the sent data in kilobits"
    end
    local lines = {}
    for name, count in pairs(GetConnection().traffic) do
        if count.sent + count.received > 0 then
            lines[#lines + 1] = ("%s: %d sent, %d received"):format(name, count.sent, count.received)
        end
    end
    table.sort(lines)
    return #lines > 0 and table.concat(lines, "\n") or "no messages yet"
end)

require("sdk/account").AddConsoleCommands(AddCommand)

-- --- Running the commands

local function ShowInConsole(color, text)
    game.game_runtime.SendGMMsg("<color=" .. color .. ">" .. tostring(text) .. "</color>")
end

-- These functions are global, so that developers can use them in the console.

function reply(text) ShowInConsole("#9fd4ff", text) end
--- Returns the first living fighter that a person controls. Raises an error if there is none.
function you() return FindFighters("me")[1] end
--- Returns a list of all living bots. Raises an error if there are none.
function bots() return FindFighters("bots") end

--- Runs a line as a command if it begins with the name of one, and otherwise as Lua. Returns the result.
local function RunLine(line)
    local words = {}
    for word in line:gmatch("%S+") do words[#words + 1] = word end
    local command = commands[words[1]:lower()]
    if command then return command(unpack(words, 2)) end
    local script, errorMessage = loadstring("return " .. line, "=command") -- works for expressions, such as "1 + 2"
    if not script then script, errorMessage = loadstring(line, "=command") end
    if not script then error(errorMessage, 0) end
    return script()
end

--- Called by the game when a developer has typed a line in the console. Shows the result or the error.
function GMConsole:OnReceiveMsg(line)
    local succeeded, result = pcall(RunLine, line)
    if not succeeded then
        ShowInConsole("#ff8a7a", result)
    elseif result ~= nil then
        reply(result)
    end
end
