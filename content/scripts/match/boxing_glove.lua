-- Only for mods with an old copy of match/rounds.lua, which calls `HitInactiveFighters` at the beginning of each fight.
return {HitInactiveFighters = require("match/stuck_fighters").FreeUntilFightEnds}
