-- The way to other games: connects to the relay, says what the program and the scripts want to say, and tells them what
-- others said. `messages.lua` lists all messages.

local messages = require "online/messages"
local ClyExport = game.Lua.ClyExport

local link = {
    me = 0, -- the id of this player's fighter; 0 = in no match
    isHere = false, -- where one hears the others; `people.lua` knows where that is
    host = 0, -- the id of the host's fighter
    heard = {}, -- by the fighter's id: when somebody last spoke of it, in real seconds
    isLast = false, -- the next change of map leads to the podium
    traffic = {}, -- by message: {sent, received}
}

local listeners = {}

--- Calls `listener(fighter's id, arguments...)` for every message of that name. "Connected", "Refused" and "Lost" come
-- from the connection itself.
function link.On(name, listener)
    listeners[name] = listeners[name] or {}
    table.insert(listeners[name], listener)
end

--- The relay has looked at the number of the round, which is the last argument.
local function WithoutRound(...)
    local arguments, count = {...}, select("#", ...) - 1
    return unpack(arguments, 1, count)
end

local begun = setmetatable({}, {__mode = "k"}) -- routines that end with the connection

--- For what takes its time in a match: whoever has left isn't led anywhere by what was said there before.
function link.Start(work, ...) begun[startRoutine(work, ...)] = true end

local waiting -- for somebody who listens: {name, number of arguments, arguments...}

local function Tell(name, ...)
    if waiting then
        waiting[#waiting + 1] = {name, select("#", ...), ...}
        return
    end
    for _, listener in ipairs(listeners[name] or {}) do link.Start(listener, ...) end
end

local reasons = {} -- to wait

--- Until something new is there, what others say has to wait: fighters and things that came now would go with the old
-- scene. That is "scene" while home loads, and "map" from the word that all set out until this game has arrived.
function link.Hold(reason) reasons[reason], waiting = true, waiting or {} end

function link.GoOn(reason)
    reasons[reason] = nil
    if next(reasons) then return end
    local heard = waiting or {}
    waiting = nil
    for _, message in ipairs(heard) do Tell(message[1], unpack(message, 3, 2 + message[2])) end
end

-- --- Both directions use the same list, so a message has one number

ClyExport.SetSendRpcTable("Game2Relay")
ClyExport.SetRecvRpcTable("Relay2Game")
for _, message in ipairs(messages) do
    local name = message[1]
    local count = {sent = 0, received = 0}
    link.traffic[name] = count
    ClyExport.AddSendRpcLuaFunc(name, "H" .. message[2])
    ClyExport.AddRecvRpcLuaFunc(name, "H" .. message[2])
    Relay2Game[name] = function(_, fighter, ...)
        count.received, link.heard[fighter] = count.received + 1, engine.Time.unscaledTime
        if message.round == true then Tell(name, fighter, WithoutRound(...)) else Tell(name, fighter, ...) end
    end
end

function link.IsOnHold() return waiting ~= nil end

--- Says something about a fighter that plays on this device.
function link.Say(name, fighter, ...)
    link.traffic[name].sent = link.traffic[name].sent + 1
    Game2Relay[name](0, fighter, ...)
end

--- What the program says comes through here. Its first argument names the fighter, or is 0 for this player's own.
cly2svo = {}
for _, message in ipairs(messages) do
    local name = message[1]
    cly2svo[name] = function(_, fighter, ...)
        if link.me ~= 0 then link.Say(name, fighter ~= 0 and fighter or link.me, ...) end
    end
end
function cly2svo:MapChange(fighter, winner, kind, id, path, name, owner)
    local round = game.MultiplayerManager.CurBattleCount
    if kind == game.MapType.Osterhavn then path = engine.Scene.GetSceneName(id) end -- its number may differ elsewhere
    if link.me ~= 0 then link.Say("MapChange", link.me, winner, kind, id, path, name, owner, link.isLast, round) end
end
ClyExport.InitCSharpLuaRpc()

local longest = 80 -- letters, as in the field where one types

--- What others typed, on one line that covers no more of the fight than what one can type here, and has no towers of
-- accents.
function link.Tidy(line)
    line = line:gsub("%c", " "):gsub("([\204\205][\128-\191][\204\205][\128-\191])[\204\205\128-\191]+", "%1")
    local letters = {}
    for letter in line:gmatch "[^\128-\191][\128-\191]*" do letters[#letters + 1] = letter end
    return table.concat(letters, "", 1, math.min(#letters, longest))
end

--- The same where texts are read for tags: with a mark in it that nobody sees, "<b>" is none.
function link.AsTyped(text) return (link.Tidy(text):gsub("<", "<\u{2060}")) end

--- All messages as the relay describes its own. If they differ, the two don't understand each other.
function link.Describe()
    local lines = {}
    for i, message in ipairs(messages) do lines[i] = message[1] .. " " .. message[2] .. "\n" end
    return table.concat(lines)
end

-- --- Coming and going

link.On("Welcome", function(me) link.me = me end)
link.On("HostIs", function(id) link.host = id end)

--- What a player reads when nobody answers there: what to look after.
function link.WhyNobodyAnswers(address)
    if address == "" or address:find "^127%." then
        return Language.Say "Nobody answers. Does “servers/start” run on this machine?"
    end
    return Language.Say("Nobody answers at %s. Does “servers/start open” run there?", address)
end

local asked = "" -- the address where we wanted in
local answer -- from there: "yes" or "no"

Cly2SvoConnection = {}
function Cly2SvoConnection:OnConnected()
    answer = "yes"
    Tell("Connected")
end
function Cly2SvoConnection:OnConnectFailed()
    answer = "no"
    Tell("Refused", 0, link.WhyNobodyAnswers(asked))
end
function Cly2SvoConnection:OnDisConnected()
    link.me, link.host, link.isHere = 0, 0, false
    for routine in pairs(begun) do routine:Stop() end
    reasons, waiting = {}, nil
    Tell("Lost")
end

--- Whoever comes first is the host. An address is "1.2.3.4" or "1.2.3.4:5012". Returns once somebody has answered, or nobody
-- for five seconds: that machine may be off.
function link.Join(match, name, address)
    local ip, port = (address or "127.0.0.1"):match("^([%d.]+):?(%d*)$")
    if not ip then error("'" .. address .. "' is no address like 192.168.0.7", 0) end
    asked, answer = address or ip, nil
    ClyExport.ConnectMeanwhile(ip, tonumber(port) or 5012)
    while not answer do waitFrame() end
    if answer == "yes" then link.Say("Join", 0, match, name) end
end

function link.Leave() ClyExport.ShutDown() end

return link
