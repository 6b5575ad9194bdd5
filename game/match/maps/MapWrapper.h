#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

/// Kinds of maps.
enum class SCRIPT MapType : uint8_t {
    Osterhavn,     ///< built in: the scene whose place in the index is `mapId`
    CustomLocal,   ///< made here, in the folder `path`
    CustomOnline,  ///< downloaded, found by `mapId`
    CustomFolder,  ///< in the folder `path`
};

/// The names of worlds that maps belong to.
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

/// Names a map to play. Map 0 of type 0 is home, where everybody meets before a match.
class SCRIPT MapWrapper {
public:
    SCRIPT MapWrapper();
    /// For the log. Virtual, so that scripts hold the map itself and no copy.
    SCRIPT virtual std::string ToString() const;

    SCRIPT uint8_t MapType = 0;
    SCRIPT int mapId = 0;
    SCRIPT std::string mapName;
    SCRIPT std::string path;
    SCRIPT int charId = 0;  ///< whose map it is
};

}  // namespace brawl
