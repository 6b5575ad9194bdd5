#include "game/presentation/sound/SoundComponents.h"

#include <cmath>

#include "engine/audio/AudioSource.h"
#include "engine/physics/Rigidbody.h"

namespace brawl {

static float remainingFireSeconds = -1;  // seconds for which the sound of fire continues

void FlameAudioHandler::Start() {
    au = GetComponent<AudioSource>();
    remainingFireSeconds = -1;
}

void FlameAudioHandler::Update() {
    remainingFireSeconds -= Time::get_deltaTime();
    au->volume = Lerp(au->volume, remainingFireSeconds > 0 ? 1 : 0, 30 * Time::get_deltaTime());
}

void FlameAudioHandler::AddFire(float seconds) { remainingFireSeconds = seconds; }
void AddFire::Start() { FlameAudioHandler::AddFire(3); }

void SoundPan::Start() {
    au = GetComponent<AudioSource>();
    Update();  // a sound that was started without a loop keeps its initial stereo position
}
void SoundPan::Update() { au->pan = get_object()->get_localPosition().z / -20; }

void ChainSounds::Start() {
    au = GetComponent<AudioSource>();
    rig = GetComponent<Rigidbody>();
    if (au) au->volume = 0;
}

void ChainSounds::Update() {
    if (!au || !rig) return;
    float target = std::pow(rig->get_velocity().get_magnitude(), 1.5f) * 0.01f * multiplier;
    au->volume = lerpSpeed != 0 ? Lerp(au->volume, target, Time::get_deltaTime() * lerpSpeed) : target;
}

void PlayRandomClip::Start() {
    if (!clips.empty())
        GetComponent<AudioSource>()->PlayOneShot(clips[Random::RangeInt(0, static_cast<int>(clips.size()))]);
}

void RandomPitch::Created() { usual = GetComponent<AudioSource>()->pitch; }
void RandomPitch::Enabled() { GetComponent<AudioSource>()->pitch = usual * Random::Range(min, max); }

}  // namespace brawl
