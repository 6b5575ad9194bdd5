#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

/// A body that is pushed from point to point: it can be held up, and swings about a little.
class MoveAlongPathUsingForce : public MapInfoSyncableBase {
public:
    bool canPlay = false;  ///< runs through its points once
    bool auto_ = true;     ///< runs for ever, from the beginning
    float forceAmount = 0;
    float changeDirectionDelay = 0;         ///< seconds of rest at each point
    float speedUpTime = 1;                  ///< seconds from rest to full force
    std::vector<Ref<SceneObject>> targets;  ///< the points, or else
    std::vector<Vector3> positions;         ///< these, as seen from the object at the start
    std::vector<float> forceMultipliers;    ///< for the way to each point; none = 1
    float startCounter = 0;                 ///< seconds until it begins

    void Start() override;
    void Update() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;

    uint8_t GetCurrentPositionIndexWithLatency(float latencyInMS);
    void SetNewPositionIndex(uint8_t newIndex);

private:
    void PushOn();
    void LookForArrival();

    Ref<Rigidbody> rig;
    int currentTargetId = 0;
    float counter = 0;         // seconds on the way to the current point
    float inRangeCounter = 0;  // seconds near it
};

}  // namespace brawl
