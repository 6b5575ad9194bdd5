/*
 * Simulates a damped spring whose offset becomes the local position of the object. AddShake only
 * changes the velocity; FixedStep turns it into movement and lets it decay. Scripts and the static
 * Shake reach the one registered instance.
 */
#include "game/presentation/camera/ScreenshakeHandler.h"

#include <cmath>
#include <stdexcept>

#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "game/match/menus/OptionsHolder.h"

namespace brawl {

Ref<ScreenshakeHandler> ScreenshakeHandler::instance;

Ref<ScreenshakeHandler> ScreenshakeHandler::get_Instance() { return instance; }

void ScreenshakeHandler::Shake(Vector3 direction) {
    if (instance) instance->AddShake(direction);
}

void ScreenshakeHandler::Created() {
    // The first handler stays registered, and later ones remove their whole object.
    if (instance)
        Scene::Destroy(get_object());
    else
        instance = this;
}

void ScreenshakeHandler::AddShake(Vector3 direction) {
    // A value that isn't finite would remain in velocity and offset in all later steps.
    if (!std::isfinite(direction.get_magnitude())) throw std::invalid_argument("a shake must have a finite strength");
    PhoneShake();
    if (!isScreenOnShake) return;
    Vector3 change = direction * (static_cast<float>(OptionsHolder::shake) * 0.01f * 5);
    float strength = change.get_magnitude();
    // Drops the x part but keeps the full strength: with the option at 100, (3, 4, 0) becomes (15,
    // 20, 0) with length 25, and then (0, 25, 0).
    change = Vector3(0, change.y, change.z).get_normalized() * strength;
    float currentStrength = 10 * velocity.get_magnitude();  // the stronger the current shake, the less is added
    velocity += currentStrength > 1 ? change / currentStrength : change;
}

void ScreenshakeHandler::PhoneShake() {
    if (!isPhoneOnShake) return;
    for (const auto& pad : engine::Input::get_gamepads()) pad->Rumble(0.4f, 0.1f, 0.1f);
}

void ScreenshakeHandler::TurnOnScreenShake(bool isOn) { isScreenOnShake = isOn; }
void ScreenshakeHandler::TurnOnPhoneShake(bool isOn) { isPhoneOnShake = isOn; }

void ScreenshakeHandler::FixedStep() {
    float step = Time::get_fixedDeltaTime();
    // Slow motion brakes the shake by a further 5 percent per step.
    if (Time::get_timeScale() < 1) velocity *= 0.95f;
    velocity += (-offset * stiffness - velocity * damping) * step;
    offset += velocity * step;
    get_object()->set_localPosition(offset);
}

}  // namespace brawl
