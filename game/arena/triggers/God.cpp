/*
 * Runs the opening sequence as a coroutine and crossfades two music tracks around it.
 * PlayDialogues shows each line through ShowSpokenLine and Burst, then calls Spawn, which sets
 * hasSpanwedWeapon. Update reads that flag to decide which track gets louder, and fades out the
 * text that Burst has made visible.
 */
#include "game/arena/triggers/God.h"

#include <limits>

#include "engine/audio/AudioSource.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/TextRenderer.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

void God::Start() {
    au = GetComponent<AudioSource>();
    if (text) textStartColor = text->color;
    StartRoutine(PlayDialogues(godText1, item1));
}

// The parameters are copies because the coroutine continues after its caller has returned. With
// two names and one line with a delay of 1, the names appear after 3 and 4 seconds, the line after
// 5 and the weapon after 8.15.
Routine God::PlayDialogues(std::vector<GodText> lines, engine::Original weapon) {
    co_await Seconds{2};
    for (const std::string& name : playerNames) {
        co_await Seconds{1};
        ShowSpokenLine(name, 1);
    }
    for (const GodText& line : lines) {
        co_await Seconds{line.delay};
        ShowSpokenLine(line.texts, line.importance);
    }
    co_await Seconds{3};
    if (weaponSpawnPart) weaponSpawnPart->Play();
    co_await Seconds{0.15f};
    Spawn(weapon);
}

void God::ShowSpokenLine(const std::string& line, float burstStrength) {
    if (text) text->text = line;
    Burst(burstStrength);
}

void God::Burst(float strength) {
    if (au && !voices.empty()) au->PlayOneShot(voices[Random::RangeInt(0, static_cast<int>(voices.size()))]);
    // Restores the alpha that Update has reduced since the previous line.
    if (text) text->color = textStartColor;
    ScreenshakeHandler::Shake(Random::GetPointInUnitSphere() * (strength * 0.6f));
    if (burst) {
        // A strength of 1 gives size 0.15, 200 particles and 2 for each ring; below 0.5, the rings
        // emit none.
        burst->size.min = burst->size.max = strength * 0.1f + 0.05f;
        burst->Emit(static_cast<int>(strength * 200));
    }
    for (const Ref<ParticleSystem>& ring : {ringBurst, ringBurstSmall})
        if (ring) ring->Emit(static_cast<int>(2 * strength));
    if (anim) anim->Play();
}

void God::Spawn(const engine::Original& weapon) {
    const SceneObject& self = *get_object();
    Ref<SceneObject> copy = Scene::CopyAt(weapon, self.get_position(), self.get_rotation());
    copy->SetActive(true);
    if (Ref<WeaponPickUp> pickUp = copy->GetComponent<WeaponPickUp>()) {
        pickUp->flyUpAfter = std::numeric_limits<float>::infinity();
        pickUp->InitGroundWeapon();
    }
    if (Ref<Rigidbody> body = copy->GetComponent<Rigidbody>()) body->useGravity = false;
    // A constant force replaces gravity, so a heavier weapon accelerates more slowly.
    ObjectExtensions::FetchComponent<ConstantForce>(copy)->force += Vector3::down * 200;
    hasSpanwedWeapon = true;
    for (const Ref<ParticleSystem>& particles : GetComponentsInChildren<ParticleSystem>()) particles->Stop();
    startLevelEvent.Invoke();
}

void God::Update() {
    // A full crossfade takes about 3.3 seconds. Until the weapon appears, the step is negative and
    // favors the calm track.
    float dt = Time::get_deltaTime(), volumeStep = (hasSpanwedWeapon ? 1 : -1) * 0.3f * dt;
    if (text) text->color.a = std::max(text->color.a - 0.5f * dt, 0.0f);
    if (battleAu) battleAu->volume = Clamp01(battleAu->volume + volumeStep);
    if (calmAu) calmAu->volume = Clamp01(calmAu->volume - volumeStep);
}

}  // namespace brawl
