#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Synchronizes a shot that rolls, such as a bomb, in an online match. Every device simulates the shot, so that it
/// moves smoothly. The shooter's device sends its position and velocity ten times a second. The other devices correct
/// their copies if a collision had another result there.
///
/// The messages identify the shot by the shooter and the start position, which are the same on all devices.
class NetworkShot : public Component {
public:
    Ref<Controller> shooter;

    void Start() override;
    void FixedStep() override;
    /// Must be called when a local fighter hits the shot, and in every fixed step while a local fighter holds it. For a
    /// moment, this device then determines how the shot moves, instead of the shooter's device.
    void TakeControl();
    /// Applies a received state, unless it belongs to another shot.
    void SyncState(const Ref<Controller>& shotBy, Vector2 start, Vector3 position, Vector3 velocity);

private:
    // In ten-thousandths, like in the messages. `Start` sets this position, so messages that arrive earlier are
    // ignored. They would make the shot too fast, because AddForce then adds the speed of the throw to the received
    // one.
    Vector2 startPosition;
    // Points in game time, in seconds
    double localControlEnd = 0, remoteControlEnd = 0, nextSendTime = 0;
};

}  // namespace brawl
