-- Only for mods with an old copy of rounds.lua, which calls this function at the beginning of each fight.
return {HitInactiveFighters = require("match/stuck_fighters").FreeUntilFightEnds}
