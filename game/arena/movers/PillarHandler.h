#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

/// Sinks while somebody stands on it, and never rises again.
class PillarHandler : public MapInfoSyncableBase {
public:
    float value = 0;              ///< how far above its first height it wants to be
    float valueCap = 0;           ///< the lowest `value`; 0 = it sinks for ever
    bool isBeingStoodOn = false;  ///< always sinks
    float multiplier = 1;         ///< speed
    float top = 5.5f;             ///< touches higher than this above its middle are feet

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
    float startPosition = 0;  // its first height
    float velocity = 0;
};

}  // namespace brawl
