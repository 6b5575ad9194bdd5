#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl::engine {
class Toggle;
}

namespace brawl {

/// One map that can be chosen.
class SCRIPT SingleMapUI {
public:
    /// A built-in map: the scene with that number.
    SingleMapUI(std::string mapName, std::string category, int loadIndex, bool isOn, std::vector<uint8_t> imageData);
    /// A map made here, in the folder `mapIndex`.
    SCRIPT SingleMapUI(std::string mapName, std::string category, std::string mapIndex, bool isOn,
                       std::vector<uint8_t> imageData, int charId);

    SCRIPT bool IsLocallyActive = true;  ///< the player wants to meet it
    SCRIPT std::string MapName;
    SCRIPT std::string CategoryName;  ///< empty for maps made here
    SCRIPT std::string MapIndex;      ///< the scene's number, or the folder
    SCRIPT std::string Description;
    SCRIPT std::string DateTime;
    SCRIPT int CharId = 0;
    SCRIPT MapType MapTypeEnum = MapType::Osterhavn;

    Ref<engine::Toggle> get_MapToggle();
    void AddToggle(Ref<engine::Toggle> toggle);
    std::vector<uint8_t> GetImageData();

private:
    std::vector<uint8_t> m_ImageData;
    Ref<engine::Toggle> mapToggle;
};

}  // namespace brawl
