#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

/// A pillar that sinks while a fighter stands on it. It never rises again.
class PillarHandler : public MapInfoSyncableBase {
public:
    float value = 0;              ///< target height, relative to the initial height
    float valueCap = 0;           ///< minimum of "value"; 0 = no limit
    bool isBeingStoodOn = false;  ///< true: sinks even if no fighter stands on the pillar
    float multiplier = 1;         ///< factor for the speed
    float top = 5.5f;  ///< contacts above this height, measured from the center, count as standing on the pillar

    void Start() override;
    void FixedStep() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;

    void MoveTowardsValue();

private:
    void Collide(const Contact& contact);

    float sinceStoodOn = 1;
    float startPosition = 0;  // the initial height
    float velocity = 0;
};

}  // namespace brawl
