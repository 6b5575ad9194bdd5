#include "game/netplay/props/NetworkShot.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/core/Controller.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/CompactValues.h"

namespace brawl {

constexpr double kControlSeconds = 0.3;  // time for which a device determines the movement after a hit

void NetworkShot::Start() { startPosition = ToTenThousandths(get_object()->get_position()); }

void NetworkShot::TakeControl() { localControlEnd = Time::get_time() + kControlSeconds; }

void NetworkShot::FixedStep() {
    constexpr double kSecondsBetweenMessages = 0.1;
    double now = Time::get_time();
    if (!shooter || now < nextSendTime) return;
    if (now >= localControlEnd && (now < remoteControlEnd || !shooter->IsLocalFighter())) return;
    nextSendTime = now + kSecondsBetweenMessages;
    Vector3 position = get_object()->get_position(), velocity = GetComponent<Rigidbody>()->get_velocity();
    SendToMatch([&](auto& rpc, int connection) {
        rpc.ShotMoved(connection, shooter->global_id, startPosition.x, startPosition.y, position.y, position.z,
                      velocity.y, velocity.z);
    });
}

void NetworkShot::SyncState(const Ref<Controller>& shotBy, Vector2 start, Vector3 position, Vector3 velocity) {
    // Smaller differences come from messages that arrive a little earlier or later than others. The shot would jump
    // back and forth if it followed them. The faster the shot is, the larger these differences are.
    constexpr float kMinDifference = 0.5f, kMaxDelaySeconds = 0.1f;
    double now = Time::get_time();
    if (shooter != shotBy || startPosition != start || now < localControlEnd) return;
    remoteControlEnd = now + kControlSeconds;
    float difference = Distance(get_object()->get_position(), position);
    if (difference < kMinDifference + velocity.get_magnitude() * kMaxDelaySeconds) return;
    get_object()->set_position(position);
    GetComponent<Rigidbody>()->set_velocity(velocity);
}

}  // namespace brawl
