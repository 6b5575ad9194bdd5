#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl {

class SingleMapUI;

/// A downloaded or home-made map of a rotation.
struct PlayableWorkshopLevel {
    std::string Path;
    uint64_t MapID = 0;
};

/// Says which map is next, by what the scripts and the player chose.
class SCRIPT LevelSelection : public Component {
public:
    int currentMap = 0;  ///< where the ordered rotation stands
    int currentWorld = 0;
    std::vector<int> forestLevels, desertLevels, factoryLevels, castleLevels, winterLevels, westernLevels, laserLevels,
        lavaLevels, halloweenLevels;

    SCRIPT std::shared_ptr<MapWrapper> GetNextLevel();
    SCRIPT std::shared_ptr<MapWrapper> GetLevelByBattleCount(int battleCount, bool use_backup_map);
    std::shared_ptr<MapWrapper> MakeMapWrapperOf(const SingleMapUI& map);
    /// Builds a home-made map into the scene; false when there was none to build. Throws for a built-in one.
    bool LoadCustomLevel(std::shared_ptr<MapWrapper> index, bool is_home);
    SCRIPT std::vector<int> GetLevelsWithWorld(MapWorldsEnum world);
    std::vector<uint8_t> GetImageDataForMapWithIndex(int index);
    /// World by world, map by map, and from the beginning again.
    int GetOrderedLevel();
    std::vector<PlayableWorkshopLevel> GetAllCustomMapsActive(bool includeLocalMaps);
    void RemoveAllLocalMapsFromWorkshopCycle();
    void SetNewCustomMapCycle(std::vector<uint64_t> maps);
};

}  // namespace brawl
