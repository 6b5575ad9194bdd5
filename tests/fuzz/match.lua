-- Leads the game into a fight online, before the fuzzer speaks as the relay.

local link = require "online/link"
require "online/match"

function link.Say() end

wait(2)
Relay2Game:Welcome(2, 2, 3)
Relay2Game:FighterCame(1, 0, false, "Ada", 2, "home")
Relay2Game:FighterCame(3, 1, true, "Bonk", 0, "home")
Relay2Game:FighterCame(2, 2, false, "Bo", 0, "home")
Relay2Game:HostIs(1)
wait(2)
Relay2Game:MapChange(1, 0, 0, 1, "arenas/island", "", 0, false, 4)
wait(3)
Relay2Game:MatchStarts(1, 4)
