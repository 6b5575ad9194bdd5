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

/// Before the first sound: who chose silence hears nothing of the music, however long the first picture takes.
void AudioManager::Start() {
    OptionsHolder::CheckOptions();
    SetMixers();
    ApproachTargets(1);
}

void AudioManager::Update() { ApproachTargets(10 * Time::get_unscaledDeltaTime()); }

void AudioManager::ApproachTargets(float share) {
    auto approach = [&](const char* group, float target) {
        AudioMixer::SetLevel(group, Lerp(AudioMixer::GetLevel(group), target, share));
    };
    approach("master", targetMaster);
    approach("music", targetMusic);
    approach("sfx", targetSFX);
    AudioMixer::SetLevel("blackHole", AudioMixer::GetLevel("sfx"));
}

Ref<AudioSource> AudioManager::GetFihgtAu() { return fight_au; }

/// Each a little higher or lower than the one before: nobody jumps twice with the same squeak.
static float NextPitch() {
    constexpr float kStep = 0.618f;  // goes round without coming near the places it was at before
    static float turn = 0;
    turn = std::fmod(turn + kStep, 1.0f);
    return Lerp(0.93f, 1.07f, turn);
}

/// Left and right on the screen; a fighter's root stays behind while the body moves.
static float PanOf(const Ref<SceneObject>& from) {
    constexpr float kWidth = 20, kFurthest = 0.7f;  // nothing is so far off that one ear misses it
    Ref<Camera> camera = Camera::get_main();
    if (!from || !camera) return 0;
    Ref<Controller> fighter = from->get_root()->GetComponent<Controller>();
    Ref<SceneObject> torso = fighter ? fighter->get_Torso() : nullptr;
    float aside = camera->get_object()->get_position().z - (torso ? torso : from)->get_position().z;
    return Clamp(aside / kWidth, -kFurthest, kFurthest);
}

void AudioManager::PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume, float pitch) {
    PlayFrom(nullptr, clips, volume, pitch);
}

void AudioManager::PlayFrom(Ref<SceneObject> from, const std::vector<Ref<AudioClip>>& clips, float volume,
                            float pitch) {
    if (clips.empty() || !GameEntry::audioManager) return;
    Ref<AudioSource> source = GameEntry::audioManager->GetFihgtAu();
    if (!source) return;
    float usualPitch = std::exchange(source->pitch, pitch ? pitch : NextPitch());
    float usualPan = std::exchange(source->pan, PanOf(from));
    source->PlayOneShot(clips[Random::RangeInt(0, static_cast<int>(clips.size()))], volume);
    source->pitch = usualPitch;
    source->pan = usualPan;
}

}  // namespace brawl
