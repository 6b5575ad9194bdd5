/*
 * Sends a direction, scaled by the multiplier, to the screen shake handler. Update counts down the
 * waiting time; until it has run out, Shake does nothing, even when called from Start.
 */
#include "game/presentation/camera/AddShake.h"

#include "engine/render/Camera.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

void AddShake::Start() {
    if (auto_) Shake();
}

void AddShake::Update() { secondsRequired -= Time::get_deltaTime(); }

void AddShake::Shake() {
    if (secondsRequired <= 0) ScreenshakeHandler::Shake(GetDirection() * multiplier);
}

Vector3 AddShake::GetDirection() {
    Vector3 direction = worldDirection + get_object()->TransformDirection(localDirection);
    if (Ref<Camera> camera = Camera::get_main())
        direction +=
            (camera->get_object()->get_position() - get_object()->get_position()).get_normalized() * directionToCamera;
    // Only shortens: length 3 becomes 1, but 0.5 stays.
    return direction.get_magnitude() > 1 ? direction.get_normalized() : direction;
}

}  // namespace brawl
