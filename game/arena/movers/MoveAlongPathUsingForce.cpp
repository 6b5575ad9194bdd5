/*
 * Pushes a body towards the current point of its path. Each device applies the forces itself, but
 * only the host, or an offline game, decides when the next point is due. The host sends the index
 * of the point, and SetData selects it on the receiving device and restarts the acceleration
 * there.
 */
#include "game/arena/movers/MoveAlongPathUsingForce.h"

#include "engine/physics/Rigidbody.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

constexpr float kArrivalDistance = 1;   // at this distance, the object has reached a point
constexpr float kMaxForceDistance = 5;  // the force grows with the distance to the next point, up to this distance

void MoveAlongPathUsingForce::Start() {
    rig = GetComponent<Rigidbody>();
    if (targets.empty()) {
        // The points are converted once, before the body moves. Later conversions would shift the
        // path along with the body.
        for (Vector3& position : positions) position = get_object()->TransformPoint(position);
        return;
    }
    positions.clear();
    for (const Ref<SceneObject>& point : targets) positions.push_back(point->get_localPosition());
}

void MoveAlongPathUsingForce::Update() {
    // "canPlay" only matters at point 0: it lets the body leave, and is cleared when the index
    // returns to 0. In between, the body continues to the end of the path.
    if ((!auto_ && !canPlay && currentTargetId == 0) || positions.empty() || !rig) return;
    startCounter -= Time::get_deltaTime();
    if (startCounter > 0) return;
    counter += Time::get_deltaTime();
    PushTowardsNextPoint();
    if (!MultiplayerManager::IsHostOrOffline()) return;
    SelectNextPointOnArrival();
    MapInfoSyncableBase::Update();
}

void MoveAlongPathUsingForce::PushTowardsNextPoint() {
    // With a delay of 1 and a speed-up time of 2, the factor is 0 until second 1, 0.5 at second 2
    // and 1 from second 3. The lower limit prevents a division by zero.
    float speedChangeMultiplier = Clamp01((counter - changeDirectionDelay) / std::max(speedUpTime, 1e-3f));
    Vector3 offset = positions[currentTargetId] - get_object()->get_position();
    if (offset.get_magnitude() > kMaxForceDistance) offset = offset.get_normalized() * kMaxForceDistance;
    size_t index = static_cast<size_t>(currentTargetId);
    float multiplier = index < forceMultipliers.size() ? forceMultipliers[index] : 1;
    rig->AddForce(offset * (multiplier * speedChangeMultiplier * Time::get_deltaTime() * forceAmount),
                  engine::ForceMode::Acceleration);
}

void MoveAlongPathUsingForce::SelectNextPointOnArrival() {
    if (Distance(positions[currentTargetId], get_object()->get_position()) >= kArrivalDistance) return;
    // The time near the point adds up, even if the body is pushed away in between.
    inRangeCounter += Time::get_deltaTime();
    if (inRangeCounter <= changeDirectionDelay) return;
    counter = inRangeCounter = 0;
    if (++currentTargetId == static_cast<int>(positions.size())) {
        currentTargetId = 0;
        canPlay = false;
    }
    if (get_m_NetworkControl()) SendNewStatePackage();
}

std::vector<uint8_t> MoveAlongPathUsingForce::GetData() { return {static_cast<uint8_t>(currentTargetId)}; }

void MoveAlongPathUsingForce::SetData(const std::vector<uint8_t>& data) {
    // An index outside the path would be used to access "positions" in the next frame. The current
    // index is ignored, because repeated data would restart the acceleration.
    if (data.empty() || data[0] >= positions.size() || data[0] == currentTargetId) return;
    if (data[0] == 0 && !auto_) canPlay = false;  // the object has reached the end of the path on the host
    currentTargetId = data[0];
    counter = inRangeCounter = 0;
}

uint8_t MoveAlongPathUsingForce::GetCurrentPositionIndexWithLatency(float) {
    return static_cast<uint8_t>(currentTargetId);
}

void MoveAlongPathUsingForce::SetNewPositionIndex(uint8_t newIndex) {
    if (newIndex < positions.size()) currentTargetId = newIndex;
}

}  // namespace brawl
