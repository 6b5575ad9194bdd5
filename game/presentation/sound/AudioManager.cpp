#include "game/presentation/sound/AudioManager.h"

#include <cmath>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/GameEntry.h"
#include "game/match/menus/OptionsHolder.h"

namespace brawl {

using engine::AudioMixer;

void AudioManager::SetMixers() {
    targetMaster = curve.Evaluate(static_cast<float>(OptionsHolder::masterVolume));
    targetMusic = curve.Evaluate(static_cast<float>(OptionsHolder::musicVolume));
    targetSFX = curve.Evaluate(static_cast<float>(OptionsHolder::SFXVolume));
}

/// Applies the volume settings immediately instead of gradually. Otherwise, players who have turned off the music would
/// hear its beginning.
void AudioManager::Start() {
    OptionsHolder::CheckOptions();
    SetMixers();
    MoveMixerLevelsToTargets(1);
}

void AudioManager::Update() { MoveMixerLevelsToTargets(10 * Time::get_unscaledDeltaTime()); }

void AudioManager::MoveMixerLevelsToTargets(float fraction) {
    auto approach = [&](const char* group, float target) {
        AudioMixer::SetVolumeInDecibels(group, Lerp(AudioMixer::GetVolumeInDecibels(group), target, fraction));
    };
    approach("master", targetMaster);
    approach("music", targetMusic);
    approach("sfx", targetSFX);
    AudioMixer::SetVolumeInDecibels("blackHole", AudioMixer::GetVolumeInDecibels("sfx"));
}

Ref<AudioSource> AudioManager::GetFihgtAu() { return fight_au; }

/// Returns a slightly different pitch at each call, so that repeated sounds don't sound the same.
static float GetNextPitch() {
    constexpr float kStep = 0.618f;  // golden ratio, so that successive values are never close to each other
    static float position = 0;
    position = std::fmod(position + kStep, 1.0f);
    return Lerp(0.93f, 1.07f, position);
}

/// Returns the stereo position of an object on the screen. For fighters, this is the position of the torso, because the
/// root object doesn't move with the body.
static float GetStereoPosition(const Ref<SceneObject>& object) {
    constexpr float kWidth = 20, kMaxPan = 0.7f;  // limits the stereo position, so that both speakers play each sound
    Ref<Camera> camera = Camera::get_main();
    if (!object || !camera) return 0;
    Ref<Controller> fighter = object->get_root()->GetComponent<Controller>();
    Ref<SceneObject> torso = fighter ? fighter->get_Torso() : nullptr;
    float distance = camera->get_object()->get_position().z - (torso ? torso : object)->get_position().z;
    return Clamp(distance / kWidth, -kMaxPan, kMaxPan);
}

void AudioManager::PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume, float pitch) {
    PlayFrom(nullptr, clips, volume, pitch);
}

void AudioManager::PlayFrom(Ref<SceneObject> object, const std::vector<Ref<AudioClip>>& clips, float volume,
                            float pitch) {
    if (clips.empty() || !GameEntry::audioManager) return;
    Ref<AudioSource> source = GameEntry::audioManager->GetFihgtAu();
    if (!source) return;
    float usualPitch = std::exchange(source->pitch, pitch ? pitch : GetNextPitch());
    float usualPan = std::exchange(source->pan, GetStereoPosition(object));
    source->PlayOneShot(clips[Random::RangeInt(0, static_cast<int>(clips.size()))], volume);
    source->pitch = usualPitch;
    source->pan = usualPan;
}

}  // namespace brawl
