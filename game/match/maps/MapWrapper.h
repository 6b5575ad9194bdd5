#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

/// The origin of a map: built in, made on this device, or downloaded.
enum class SCRIPT MapType : uint8_t {
    Osterhavn,     ///< built in; "mapId" is the index of its scene
    CustomLocal,   ///< made on this device; in the folder "path"
    CustomOnline,  ///< downloaded; identified by "mapId"
    CustomFolder,  ///< in the folder "path"
};

/// The worlds into which the maps are divided.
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

/// Identifies a map. The home map, in which players meet before a match, has type 0 and mapId 0.
class SCRIPT MapWrapper {
public:
    SCRIPT MapWrapper();
    /// Returns a name for log messages. The function is virtual, because scripts would otherwise get a copy of the map
    /// instead of the map itself.
    SCRIPT virtual std::string ToString() const;

    SCRIPT uint8_t MapType = 0;
    SCRIPT int mapId = 0;
    SCRIPT std::string mapName;
    SCRIPT std::string path;
    SCRIPT int charId = 0;  ///< the player who owns the map
};

}  // namespace brawl
