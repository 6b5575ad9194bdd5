#include "game/match/maps/MapWrapper.h"

namespace brawl {

MapWrapper::MapWrapper() {}

}  // namespace brawl
