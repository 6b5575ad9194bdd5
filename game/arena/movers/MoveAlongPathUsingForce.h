#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

/// Moves a body along a path by pushing it from point to point. Because only forces are used, other bodies can stop it.
class MoveAlongPathUsingForce : public MapInfoSyncableBase {
public:
    bool canPlay = false;  ///< true: moves along the path once, and then stops
    bool auto_ = true;     ///< true: repeats the path forever
    /// 50 accelerates the body by 1 unit/s² for each unit of distance to the next point.
    float forceAmount = 0;
    /// Seconds for which the body stays at each point before the next point is selected. After that, it waits for the
    /// same time again.
    float changeDirectionDelay = 0;
    float speedUpTime = 1;  ///< seconds until the full force is reached
    /// The points of the path; if empty, "positions" is used. The local positions of these objects are used as
    /// positions in the world, so their parent must be at (0, 0, 0).
    std::vector<Ref<SceneObject>> targets;
    std::vector<Vector3> positions;       ///< the points of the path, relative to the object's initial position
    std::vector<float> forceMultipliers;  ///< factor for the force towards each point; 1 if it is missing
    float startCounter = 0;               ///< seconds until the movement starts

    void Start() override;
    void Update() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;

    uint8_t GetCurrentPositionIndexWithLatency(float latencyInMS);
    void SetNewPositionIndex(uint8_t newIndex);

private:
    void PushTowardsNextPoint();
    void SelectNextPointOnArrival();

    Ref<Rigidbody> rig;
    int currentTargetId = 0;
    float counter = 0;         // seconds since the current point was selected
    float inRangeCounter = 0;  // seconds spent near the current point
};

}  // namespace brawl
