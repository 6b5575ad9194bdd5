#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl::LevelEditor {

/// The clock of the moving objects in custom maps. Normally, it runs like the game time. In an online match, it runs
/// faster or slower until it agrees with the clock of the host. Otherwise, players whose device has loaded the map
/// later would see all platforms at other positions than the host.
class MapClock : public MapInfoSyncableBase {
public:
    static float get_deltaTime();

    void Update() override;
    void Destroyed() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;

private:
    float GetFightSeconds() const;

    float mCorrection = 0;  // seconds that were added since the fight began
    float mDelay = 0;       // seconds that must still be added; negative if the host is behind
};

}  // namespace brawl::LevelEditor
