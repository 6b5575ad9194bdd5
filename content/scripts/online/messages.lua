-- Every message between the games of an online match. The games, the relay and the traffic printer all read this table;
-- a message's number is its place here.
--
--   name, letters   the function and its arguments, a letter each:
--                   b boolean · C H I whole numbers of 1, 2, 4 bytes · h i the same with sign, 2 and 4 bytes · d number ·
--                   s S text up to 255 and 65,535 bytes
--   to              who hears it: "all" with the sender, "others", "host", or only the "relay"
--   by              "host": nobody else may say it
--   perSecond       how often a guest may say it; what is beyond that is forgotten
--   round           it ends with the number of the round and is forgotten once that is over; "next" ends the round
--
-- Each begins with the id of the fighter it is about ("H", not written here), who must belong to whoever sends it.

return {
    -- Between a game and a relay of any two versions: these three keep their places and letters for ever
    {"Join", "ss", to = "relay"}, -- the match's name and the player's
    {"Refused", "s"},
    {"RelaySpeaks", "S"}, -- names and letters of all messages, so that a game of another version notices

    -- Fighters
    {"SendPlayerFightingState", "hhhhhCCC", to = "others", perSecond = 60},
    {"SendProjectilePackage", "iiiiC", to = "others"},
    {"SendAddedForce", "HChhC", to = "others"},
    {"SendAddedLavaForce", "HChhC", to = "others"},
    {"SendAddedForceAndPlayBlock", "HCdddCC", to = "others"},
    {"WonWithRicochet", "H", to = "others"},
    {"UnitWasDamaged", "hhdCddCi", to = "others", round = true},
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

    -- Other things of the arena
    {"ObjectDestructionCollision", "Cddddddi", to = "all", round = true},
    {"ObjectSpawned", "HdddddCHHHi", to = "all", perSecond = 1, round = true},
    {"GroundWeapoinInit", "ddHHi", to = "all", by = "host", round = true},
    {"ObjectUpdate", "Hdddd", to = "others", by = "host"},
    {"SnakeUpdate", "Hh", to = "others", by = "host"},
    {"SyncalbeOjbAddedForce", "HChhCi", to = "others", round = true},
    {"MapInfoSync", "ddSi", to = "others", by = "host", round = true},
    {"ObjectHello", "Hh", to = "others"},
    {"OnPaySuccess", "", to = "relay"},

    -- Coming and going, between a game and the relay
    {"AddFighter", "s", to = "relay", by = "host"}, -- a computer opponent that the host drives
    {"Welcome", "Ci"}, -- yours: place, and the number of the round
    {"FighterCame", "CbsCs"}, -- place, whether the computer drives it, name, rounds won, and where: see people.lua
    {"CameHome", "i", to = "others", round = true}, -- from the podium, or from a fight whose map can't be had
    {"FighterLeft", ""},
    {"HostIs", ""},
    {"MatchStarts", "i"}, -- everybody is ready for this round
    {"OptionsChanged", "CCCC", to = "all", by = "host"}, -- which maps, health, regeneration, weapons
    {"Die", "h"}, -- at whose hands
    {"LooksShown", "s", to = "others", perSecond = 2}, -- clothes by number, and the flag
    {"LineSaid", "S", to = "all", perSecond = 1}, -- what somebody typed
}
