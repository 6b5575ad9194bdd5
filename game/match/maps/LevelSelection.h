#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl::engine {
class Texture;
}

namespace brawl {

class SingleMapUI;

/// A custom map that was downloaded or made on this device.
struct PlayableWorkshopLevel {
    std::string Path;
    uint64_t MapID = 0;
};

/// Determines the next map of a match. The scripts choose it from the maps that the player has selected.
class SCRIPT LevelSelection : public Component {
public:
    int currentMap = 0;  ///< index in the current world, for GetOrderedLevel
    int currentWorld = 0;
    std::vector<int> forestLevels, desertLevels, factoryLevels, castleLevels, winterLevels, westernLevels, laserLevels,
        lavaLevels, halloweenLevels;

    SCRIPT std::shared_ptr<MapWrapper> GetNextLevel();
    std::shared_ptr<MapWrapper> MakeMapWrapperOf(const SingleMapUI& map);
    /// Builds a custom map in the current scene. Returns false if there is nothing to build. Throws for built-in maps.
    bool LoadCustomLevel(std::shared_ptr<MapWrapper> index, bool is_home);
    SCRIPT std::vector<int> GetLevelsWithWorld(MapWorldsEnum world);
    std::vector<uint8_t> GetImageDataForMapWithIndex(int index);  ///< always returns an empty list

    // --- Only for external scripts and patches
    SCRIPT std::shared_ptr<MapWrapper> GetLevelByBattleCount(int battleCount, bool use_backup_map);
    /// Returns the next map in a fixed order: all maps of one world, then those of the next world.
    int GetOrderedLevel();
    std::vector<PlayableWorkshopLevel> GetAllCustomMapsActive(bool includeLocalMaps);
    void RemoveAllLocalMapsFromWorkshopCycle();
    void SetNewCustomMapCycle(std::vector<uint64_t> maps);
    void MakeNewWorkshopLevelCycle();                         ///< does nothing
    void AddMapImage(int index, Ref<engine::Texture> image);  ///< does nothing
};

}  // namespace brawl
