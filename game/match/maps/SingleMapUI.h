#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl::engine {
class Toggle;
}

namespace brawl {

/// An entry for one map in the list from which players choose.
class SCRIPT SingleMapUI {
public:
    /// Creates an entry for a built-in map. "loadIndex" is the index of the map's scene.
    SingleMapUI(std::string mapName, std::string category, int loadIndex, bool isOn, std::vector<uint8_t> imageData);
    /// Creates an entry for a map that was made on this device. "mapIndex" is the map's folder.
    SCRIPT SingleMapUI(std::string mapName, std::string category, std::string mapIndex, bool isOn,
                       std::vector<uint8_t> imageData, int charId);

    SCRIPT bool IsLocallyActive = true;  ///< true if the player wants to play this map
    SCRIPT std::string MapName;
    SCRIPT std::string CategoryName;  ///< empty for custom maps
    SCRIPT std::string MapIndex;      ///< index of the scene, or the folder of a custom map
    SCRIPT std::string Description;
    SCRIPT std::string DateTime;
    SCRIPT int CharId = 0;
    SCRIPT MapType MapTypeEnum = MapType::Osterhavn;

    // --- Only for external scripts and patches
    Ref<engine::Toggle> get_MapToggle();
    void AddToggle(Ref<engine::Toggle> toggle);
    std::vector<uint8_t> GetImageData();

private:
    std::vector<uint8_t> m_ImageData;
    Ref<engine::Toggle> mapToggle;
};

}  // namespace brawl
