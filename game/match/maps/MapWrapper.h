#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

/// Where a map comes from.
enum class SCRIPT MapType : uint8_t {
    Osterhavn,     ///< built in; "mapId" is the index of its scene
    CustomLocal,   ///< made on this device; in the folder "path"
    CustomOnline,  ///< downloaded; identified by "mapId"
    CustomFolder,  ///< in the folder "path"
};

/// The worlds by which maps are grouped.
enum class SCRIPT MapWorldsEnum : uint8_t {
    Woods,
    Desert,
    Factory,
    Castle,
    Winter,
    Western,
    Laser,
    Lava,
    Halloween,
    Boss,
    CustomLocal,
    CustomOnline,
    Max,
};

/// Identifies a map. Type 0 with mapId 0 is the home map, where players meet before a match.
class SCRIPT MapWrapper {
public:
    SCRIPT MapWrapper();
    /// Returns a name for the log. This is virtual, so that scripts get the map itself instead of a copy.
    SCRIPT virtual std::string ToString() const;

    SCRIPT uint8_t MapType = 0;
    SCRIPT int mapId = 0;
    SCRIPT std::string mapName;
    SCRIPT std::string path;
    SCRIPT int charId = 0;  ///< the player who owns the map
};

}  // namespace brawl
