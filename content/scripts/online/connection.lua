-- The connection to the other games of an online match, through a server that is called the relay. It sends messages
-- for the game and the scripts, and passes received messages to their listeners. messages.lua lists all of them.

local messages = require "online/messages"
local ClyExport = game.Lua.ClyExport

local connection = {
    myId = 0, -- the id of this player's fighter; 0 = in no match
    isWithOthers = false, -- whether this player is in the same location as the others; see participants.lua
    hostId = 0, -- the id of the host's fighter
    lastReceived = {}, -- for each fighter id: real time of the last message about it
    isLastRound = false, -- whether the next change of map leads to the podium
    traffic = {}, -- for each message: how many were sent and received
}

local listeners = {}

--- Calls `listener(fighter's id, arguments...)` for each received message with this name. There are three more names
-- for the connection itself: "Connected", "Refused" and "Lost".
function connection.On(name, listener)
    listeners[name] = listeners[name] or {}
    table.insert(listeners[name], listener)
end

--- Removes the last argument, which is the number of the round. Only the relay needs it.
local function RemoveRound(...)
    local arguments, count = {...}, select("#", ...) - 1
    return unpack(arguments, 1, count)
end

local routines = setmetatable({}, {__mode = "k"}) -- routines that are stopped when the connection ends

--- Starts a routine that is stopped when the connection ends. Otherwise a message from a match could still have an
-- effect after the player has left it.
function connection.StartRoutine(work, ...) routines[startRoutine(work, ...)] = true end

local heldMessages -- messages on hold: {name, number of arguments, arguments...}; nil if there is no need to wait

--- Calls all listeners for a message, or puts the message on hold.
local function CallListeners(name, ...)
    if heldMessages then
        heldMessages[#heldMessages + 1] = {name, select("#", ...), ...}
        return
    end
    for _, listener in ipairs(listeners[name] or {}) do connection.StartRoutine(listener, ...) end
end

local holdReasons = {} -- why messages are on hold

--- Puts received messages on hold until `ReleaseMessages` is called for the same reason. That is necessary while a
-- scene loads, because fighters and objects that were created now would be destroyed together with the old scene. The
-- reasons are "scene" while the home scene loads, and "map" from the announcement of a new map until this game has
-- loaded it.
function connection.HoldMessages(reason) holdReasons[reason], heldMessages = true, heldMessages or {} end

--- Handles the messages on hold, unless there is another reason to wait.
function connection.ReleaseMessages(reason)
    holdReasons[reason] = nil
    if next(holdReasons) then return end
    local released = heldMessages or {}
    heldMessages = nil
    for _, message in ipairs(released) do CallListeners(message[1], unpack(message, 3, 2 + message[2])) end
end

-- --- Registering the messages. A message has the same number in both directions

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
            CallListeners(name, fighter, RemoveRound(...))
        else
            CallListeners(name, fighter, ...)
        end
    end
end

function connection.AreMessagesOnHold() return heldMessages ~= nil end

--- Sends a message about a fighter that this device controls.
function connection.Send(name, fighter, ...)
    connection.traffic[name].sent = connection.traffic[name].sent + 1
    Game2Relay[name](0, fighter, ...)
end

--- The game calls these functions to send its messages. The first argument is the id of a fighter, or 0 for this
-- player's own.
cly2svo = {}
for _, message in ipairs(messages) do
    local name = message[1]
    cly2svo[name] = function(_, fighter, ...)
        if connection.myId ~= 0 then connection.Send(name, fighter ~= 0 and fighter or connection.myId, ...) end
    end
end
function cly2svo:MapChange(fighter, winner, kind, id, path, name, owner)
    local round = game.MultiplayerManager.CurBattleCount
    -- The number of the scene may be different on other devices.
    if kind == game.MapType.Osterhavn then path = engine.Scene.GetSceneName(id) end
    if connection.myId == 0 then return end
    local isLast = connection.isLastRound
    connection.Send("MapChange", connection.myId, winner, kind, id, path, name, owner, isLast, round)
end
ClyExport.InitCSharpLuaRpc()

local maxCharacters = 80 -- characters, as many as fit into the input field

--- Cleans a text that another player typed. The result is a single line that isn't longer than the input field allows,
-- with at most two accents per letter.
function connection.CleanText(line)
    line = line:gsub("%c", " "):gsub("([\204\205][\128-\191][\204\205][\128-\191])[\204\205\128-\191]+", "%1")
    local letters = {}
    for letter in line:gmatch "[^\128-\191][\128-\191]*" do letters[#letters + 1] = letter end
    return table.concat(letters, "", 1, math.min(#letters, maxCharacters))
end

--- Does the same for texts in which tags such as "<b>" have an effect. An invisible character after each "<" prevents
-- that.
function connection.EscapeTags(text) return (connection.CleanText(text):gsub("<", "<\u{2060}")) end

--- Describes all messages in the same format as the relay. If the two descriptions differ, the versions don't fit
-- together.
function connection.DescribeMessages()
    local lines = {}
    for i, message in ipairs(messages) do lines[i] = message[1] .. " " .. message[2] .. "\n" end
    return table.concat(lines)
end

-- --- Joining and leaving

connection.On("Welcome", function(me) connection.myId = me end)
connection.On("HostIs", function(id) connection.hostId = id end)

--- Returns the error text for a server that doesn't answer, with advice what to check.
function connection.ExplainNoAnswer(address)
    if address == "" or address:find "^127%." then
        return Language.Translate "Nobody answers. Does “servers/start” run on this machine?"
    end
    return Language.Translate("Nobody answers at %s. Does “servers/start open” run there?", address)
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
    CallListeners("Refused", 0, connection.ExplainNoAnswer(currentAddress))
end
function Cly2SvoConnection:OnDisConnected()
    connection.myId, connection.hostId, connection.isWithOthers = 0, 0, false
    for routine in pairs(routines) do routine:Stop() end
    holdReasons, heldMessages = {}, nil
    CallListeners("Lost")
end

--- Joins a match, or creates it if it doesn't exist yet. The first player is the host. The address looks like "1.2.3.4"
-- or "1.2.3.4:5012". The function waits until the server has answered, or for five seconds at most.
function connection.Join(match, name, address)
    local ip, port = (address or "127.0.0.1"):match("^([%d.]+):?(%d*)$")
    if not ip then error("'" .. address .. "' is no address like 192.168.0.7", 0) end
    currentAddress, connectionResult = address or ip, nil
    ClyExport.ConnectMeanwhile(ip, tonumber(port) or 5012)
    while not connectionResult do waitFrame() end
    if connectionResult == "yes" then connection.Send("Join", 0, match, name) end
end

function connection.Disconnect() ClyExport.ShutDown() end

return connection
