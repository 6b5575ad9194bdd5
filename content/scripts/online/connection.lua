-- Connects this game to the other games of an online match, through a server that is called the relay. This module
-- sends messages for the game and the scripts, and passes received messages to their listeners. messages.lua lists all
-- messages.

local messages = require "online/messages"
local serverAddress = require "online/server_address"
local ClyExport = game.Lua.ClyExport

local connection = {
    myId = 0, -- the id of this player's fighter; 0 = in no match
    isTakingPart = false, -- whether this player takes part in the match; false while waiting for the next round
    hostId = 0, -- the id of the host's fighter
    matchName = "", -- the name of the match that the player has joined last
    relayComputer = "", -- the name or IP address of the relay's computer; "" for this computer
    returnKey = 0, -- the key that the relay has sent when the player last joined a match; 0 = never
    lastReceived = {}, -- for each fighter id: real time of the last message about it
    traffic = {}, -- for each message: how many were sent and received
}

local listeners = {}

--- Calls `listener(fighterId, arguments...)` for each received message with this name. Two more names report the state
-- of the connection: "Connected" and "Lost". Listeners for "Refused" are also called if the relay doesn't answer.
function connection.On(messageName, listener)
    listeners[messageName] = listeners[messageName] or {}
    table.insert(listeners[messageName], listener)
end

--- Returns all arguments except the last one, which is the number of the round. Only the relay needs this number.
local function RemoveLastArgument(...)
    local arguments, count = {...}, select("#", ...) - 1
    return unpack(arguments, 1, count)
end

local routines = setmetatable({}, {__mode = "k"}) -- routines that are stopped when the connection ends

--- Starts a routine that is stopped when the connection ends. Otherwise a message from a match could still have an
-- effect after the player has left it.
function connection.RunUntilDisconnect(routineFunction, ...) routines[startRoutine(routineFunction, ...)] = true end

-- The messages on hold, in the order in which they arrived: {name, number of arguments, arguments...}. The table also
-- contains the last message with each name, under this name. It is nil while no messages are on hold.
local heldMessages

--- Calls all listeners for a message. While messages are on hold, the message is stored instead.
local function CallListeners(messageName, ...)
    if heldMessages then
        heldMessages[messageName] = {messageName, select("#", ...), ...}
        heldMessages[#heldMessages + 1] = heldMessages[messageName]
        return
    end
    for _, listener in ipairs(listeners[messageName] or {}) do connection.RunUntilDisconnect(listener, ...) end
end

local holdReasons = {} -- why messages are on hold

--- Puts received messages on hold, until their delivery is resumed for the same reason. This is necessary while a scene
-- loads, because new fighters and objects would be destroyed together with the old scene. There are two reasons:
--   "scene"   the home scene is loading
--   "map"     a new map was announced, but this game hasn't loaded it yet
function connection.PauseMessageDelivery(reason) holdReasons[reason], heldMessages = true, heldMessages or {} end

--- Passes the messages on hold to their listeners, unless there is another reason to hold them.
function connection.ResumeMessageDelivery(reason)
    holdReasons[reason] = nil
    if next(holdReasons) then return end
    local released = heldMessages or {}
    heldMessages = nil
    for _, message in ipairs(released) do CallListeners(message[1], unpack(message, 3, 2 + message[2])) end
end

--- Returns whether a message with this name was received, but is on hold.
function connection.IsMessageOnHold(messageName) return heldMessages ~= nil and heldMessages[messageName] ~= nil end

-- --- Registering the messages

-- The C++ class `CLuaRpcDispatcher` adds a function for each message to the table `Game2Relay`. This function sends the
-- message. When a message is received, the class calls the function with the same name in the table `Relay2Game`.
-- Messages are registered in the same order for sending and receiving, because a message has the same number in both
-- directions.
ClyExport.SetSendRpcTable("Game2Relay")
ClyExport.SetRecvRpcTable("Relay2Game")
for _, message in ipairs(messages) do
    local name = message[1]
    local count = {sent = 0, received = 0}
    connection.traffic[name] = count
    ClyExport.AddSendRpcLuaFunc(name, "H" .. message[2])
    ClyExport.AddRecvRpcLuaFunc(name, "H" .. message[2])
    Relay2Game[name] = function(_, fighter, ...)
        count.received, connection.lastReceived[fighter] = count.received + 1, engine.Time.unscaledTime
        if message.round == true then
            CallListeners(name, fighter, RemoveLastArgument(...))
        else
            CallListeners(name, fighter, ...)
        end
    end
end

function connection.IsMessageDeliveryPaused() return heldMessages ~= nil end

--- Sends a message about a fighter that this device controls.
function connection.Send(messageName, fighterId, ...)
    connection.traffic[messageName].sent = connection.traffic[messageName].sent + 1
    Game2Relay[messageName](0, fighterId, ...)
end

--- Contains a function for each message. The game calls this function to send the message. The first argument is the id
-- of a fighter, or 0 for the fighter of this player.
cly2svo = {}
for _, message in ipairs(messages) do
    local name = message[1]
    cly2svo[name] = function(_, fighter, ...)
        if connection.myId == 0 or message.needsMap and connection.IsMessageDeliveryPaused() then return end
        connection.Send(name, fighter ~= 0 and fighter or connection.myId, ...)
    end
end
ClyExport.InitCSharpLuaRpc()

local maxCharacters = 80 -- the input field of the chat has the same limit

--- Cleans a text that another player has typed. The result is a single line of at most 80 characters, with at most two
-- accents per letter.
function connection.SanitizePlayerText(playerText)
    playerText = playerText:gsub("%c", " "):gsub("([\204\205][\128-\191][\204\205][\128-\191])[\204\205\128-\191]+", "%1")
    local letters = {} -- each has up to four bytes
    for letter in playerText:gmatch "[^\128-\191][\128-\191]?[\128-\191]?[\128-\191]?" do letters[#letters + 1] = letter end
    return table.concat(letters, "", 1, math.min(#letters, maxCharacters))
end

--- Cleans a text that another player has typed, and prevents tags such as "<b>" from having an effect.
function connection.EscapeTags(playerText) return game.UmboText.EscapeMarkup(connection.SanitizePlayerText(playerText)) end

--- Returns a text with the names and types of all messages. The relay sends the same text. If the two texts differ, the
-- game and the relay have different versions.
function connection.GetProtocolDescription()
    local lines = {}
    for i, message in ipairs(messages) do lines[i] = message[1] .. " " .. message[2] .. "\n" end
    return table.concat(lines)
end

-- --- Joining and leaving

connection.On("Welcome", function(me, _, _, returnKey) connection.myId, connection.returnKey = me, returnKey end)
connection.On("HostIs", function(id) connection.hostId = id end)

--- Returns an error text for a server that doesn't answer. The text suggests what to check.
function connection.GetConnectionErrorText(serverAddress)
    if serverAddress == "" or serverAddress:find "^127%." then
        return Language.Translate "No server on this computer. Connect to a friend's server, or run “servers/start” here"
    end
    return Language.Translate("No answer from %s. Is “servers/start open” running there?", serverAddress)
end

local currentAddress = "" -- the address to which we connect
local connectionResult -- "yes" or "no" as soon as we know whether the connection works

Cly2SvoConnection = {}
function Cly2SvoConnection:OnConnected()
    connectionResult = "yes"
    CallListeners("Connected")
end
function Cly2SvoConnection:OnConnectFailed()
    connectionResult = "no"
    CallListeners("Refused", 0, connection.GetConnectionErrorText(currentAddress))
end
function Cly2SvoConnection:OnDisConnected()
    connection.myId, connection.hostId, connection.isTakingPart = 0, 0, false
    for routine in pairs(routines) do routine:Stop() end
    holdReasons, heldMessages = {}, nil
    CallListeners("Lost")
end

--- Joins a match, or creates it if it doesn't exist yet. The first player is the host. `address` looks like "1.2.3.4",
-- "1.2.3.4:5012" or "annas-pc". This function returns when the server has answered, or after some seconds.
function connection.Join(matchName, playerName, address)
    local correctedAddress = serverAddress.CorrectTypedAddress(address or "127.0.0.1")
    local ip = serverAddress.FindIpAddress(correctedAddress)
    if not ip then error("Can't find '" .. address .. "'. Example of an address: 192.168.0.7", 0) end
    currentAddress, connectionResult, connection.matchName = address or ip, nil, matchName
    connection.relayComputer = engine.Device.IsOwnAddress(ip) and "" or correctedAddress:match "^[^:]*"
    ClyExport.StartConnecting(ip, tonumber(correctedAddress:match ":(%d+)$") or 5012)
    while not connectionResult do waitFrame() end
    if connectionResult == "yes" then connection.Send("Join", 0, matchName, playerName) end
end

function connection.Disconnect() ClyExport.ShutDown() end

return connection
