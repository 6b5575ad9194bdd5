/*
 * Filters contacts by height, kind, speed and time since the last accepted one, then plays a
 * random clip and shakes the camera against the relative velocity.
 */
#include "game/arena/triggers/ShakeOnImpact.h"

#include "engine/audio/AudioSource.h"
#include "engine/physics/Collider.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

void ShakeOnImpact::Start() {
    if (!au) au = GetComponent<AudioSource>();
}

void ShakeOnImpact::Update() { counter += Time::get_deltaTime(); }

void ShakeOnImpact::ContactBegin(const Contact& contact) {
    float speed = contact.relativeVelocity.get_magnitude();
    if (get_object()->get_position().y < -15 || (ignoreRigidbodies && contact.rigidbody)) return;
    // The counter starts at 0, so impacts in the first half second are ignored too; rejected
    // contacts don't restart the wait.
    if (speed < threshold || counter < 0.5f) return;
    counter = 0;
    float scale = contact.collider->get_object()->get_root()->GetComponent<Controller>() ? 0.1f : 1;
    if (au && !impactClips.empty()) {
        // With a threshold of 10, a speed of 15 gives 0.5, and 20 or more gives 1.
        if (scaleWithImpact) scale = threshold > 0 ? Clamp01((speed - threshold) / threshold) : 1;
        au->PlayOneShot(impactClips[Random::RangeInt(0, static_cast<int>(impactClips.size()))], scale);
    }
    ScreenshakeHandler::Shake(-contact.relativeVelocity.get_normalized() * (scale * amount));
}

}  // namespace brawl
