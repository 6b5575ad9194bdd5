/*
 * Makes a map's name for the log: its folder, or its number if the folder is empty.
 */
#include "game/match/maps/MapWrapper.h"

namespace brawl {

MapWrapper::MapWrapper() {}

std::string MapWrapper::ToString() const { return path.empty() ? std::to_string(mapId) : path; }

}  // namespace brawl
