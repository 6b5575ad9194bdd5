-- All messages of an online match. The games, the relay and the console command `traffic` read this table. The number
-- of a message is its position in the table.
--
--   name, types     the name of the message and the types of its arguments, one letter each:
--                   b boolean · C H I unsigned integer with 1, 2, 4 bytes · h i signed integer with 2, 4 bytes
--                   d number · s S text with up to 255 and 65,535 bytes
--   to              who receives it: "all" including the sender, "others", "host", or only the "relay"; if this is
--                   missing, only the relay sends the message
--   by              "host": only the host may send it
--   perSecond       how often players other than the host may send it; further messages are ignored
--   round           true: the last argument is the round, and the relay ignores messages from earlier rounds;
--                   "next": the message also begins the next round
--   needsMap        true: games don't send it while they load or download a map. The others may already fight there, and
--                   the message would move or hurt their fighters
--
-- The first argument of every message is the id of a fighter ("H"), which isn't listed here. The sender has to control
-- this fighter, except in messages that only the host may send.

return {
    -- These three messages must never change, so that a game and a relay of different versions can still understand
    -- them.
    {"Join", "ss", to = "relay"}, -- name of the match, name of the player
    {"Refused", "s"},
    {"RelaySpeaks", "S"}, -- names and types of all messages, so that a game notices a relay of another version

    -- Fighters
    {"SendPlayerFightingState", "hhhhhCCC", to = "others", perSecond = 60, needsMap = true},
    {"SendProjectilePackage", "iiiiC", to = "others", needsMap = true},
    {"ShotMoved", "Hiidddd", to = "others", needsMap = true}, -- shooter, start, position and velocity of a rolling shot
    {"SendAddedForce", "HChhC", to = "others", needsMap = true},
    {"SendAddedLavaForce", "HChhC", to = "others", needsMap = true},
    {"SendAddedForceAndPlayBlock", "HCdddCC", to = "others", needsMap = true},
    {"WonWithRicochet", "H", to = "others"},
    {"UnitWasDamaged", "hhdCddCi", to = "others", round = true, needsMap = true},
    {"FallOut", "dddddddi", to = "others", round = true},

    -- The match
    {"EnterReadyRoom", "", to = "relay"},
    {"CancelEnterReadyRoom", "", to = "relay"},
    {"SendReadyUp", "i", to = "relay"},

    -- Weapons
    {"WeaponPickUp", "CHi", to = "all", by = "host", round = true},
    {"ClientRequestingWeaponPickUp", "CHi", to = "host", round = true},
    {"RequestingWeaponThrow", "CChhhhhhi", to = "host", perSecond = 3, round = true},
    {"ThrowWeapon", "CChhhhhhHHi", to = "all", by = "host", round = true},

    {"MapChange", "hCiSSibi", to = "all", by = "host", round = "next"},

    {"WeaponSpawned", "HddHHi", to = "all", by = "host", round = true},
    {"WeaponDropped", "HhhhhHHi", to = "all", perSecond = 1, round = true},

    -- Other objects on the map
    {"ObjectDestructionCollision", "Cddddddi", to = "all", round = true},
    {"ObjectSpawned", "HdddddCHHHi", to = "all", perSecond = 1, round = true},
    {"GroundWeapoinInit", "ddHHi", to = "all", by = "host", round = true},
    {"ObjectUpdate", "Hdddd", to = "others", by = "host"},
    {"SnakeUpdate", "Hh", to = "others", by = "host"},
    {"SyncalbeOjbAddedForce", "HChhCi", to = "others", round = true},
    {"MapInfoSync", "ddSi", to = "others", by = "host", round = true},
    {"ObjectHello", "Hh", to = "others"},
    {"OnPaySuccess", "", to = "relay"},

    -- Joining and leaving
    -- The answer to "RelaySpeaks". The player only joins after this message. It contains the key from the last "Welcome",
    -- or 0. If an earlier connection with this key is still open, the relay closes it.
    {"VersionMatches", "I", to = "relay"},
    {"AddFighter", "s", to = "relay", by = "host"}, -- adds a bot, which the host controls
    {"Welcome", "CiI"}, -- the slot of this player, the number of the round, and a secret key for "VersionMatches"
    {"FighterCame", "CbsCs"}, -- slot, whether it is a bot, name, won rounds, and location (see participants.lua)
    {"CameHome", "i", to = "others", round = true}, -- from the podium, or because the map can't be loaded
    {"FighterLeft", ""},
    {"HostIs", ""},
    {"MatchStarts", "i"}, -- all players are ready for this round
    {"OptionsChanged", "CCCC", to = "all", by = "host"}, -- maps, health, regeneration, weapons
    {"Die", "h"}, -- the id of the killer
    {"LooksShown", "s", to = "others", perSecond = 2}, -- ids of the clothes, and the country
    {"HealthShown", "di", to = "others", perSecond = 2, round = true}, -- health of a hurt fighter, from 0 to 1
    {"CrownShown", "i", to = "others", by = "host", round = true}, -- this fighter wears the crown at the start of a round
    {"LineSaid", "S", to = "all", perSecond = 1}, -- a chat message
}
