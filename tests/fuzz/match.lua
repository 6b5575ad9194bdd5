-- Starts an online match without a relay. FuzzMatch.cpp then sends messages to the game as if it were the relay. If these
-- messages end the fight, starts the next one.

local connection = require "online/connection"
local players = require "match/players"
local rounds = require "match/rounds"
require "online/match"

function connection.Send() end
function Relay2Game.Refused() end -- ignores the relay's message that it has refused this player, which would end the match
function connection.Disconnect() Cly2SvoConnection:OnDisConnected() end -- a real connection also calls this

while true do
    waitReal(2)
    Relay2Game:Welcome(2, 2, 3, 4)
    Relay2Game:FighterCame(1, 0, false, "Ada", 2, "home")
    Relay2Game:FighterCame(3, 1, true, "Bonk", 0, "home")
    Relay2Game:FighterCame(2, 2, false, "Bo", 0, "home")
    Relay2Game:HostIs(1)
    waitReal(2)
    Relay2Game:MapChange(1, 0, 0, 1, "arenas/island", "", 0, false, 4)
    waitReal(3)
    Relay2Game:MatchStarts(1, 4)
    repeat waitReal(10) until not players.isOnline or rounds.phase ~= "fight"
    connection.Disconnect()
end
