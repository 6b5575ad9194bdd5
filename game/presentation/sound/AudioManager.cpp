#include "game/presentation/sound/AudioManager.h"

#include <cmath>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "game/framework/boot/GameEntry.h"
#include "game/match/menus/OptionsHolder.h"

namespace brawl {

using engine::AudioMixer;

void AudioManager::SetMixers() {
    targetMaster = curve.Evaluate(static_cast<float>(OptionsHolder::masterVolume));
    targetMusic = curve.Evaluate(static_cast<float>(OptionsHolder::musicVolume));
    targetSFX = curve.Evaluate(static_cast<float>(OptionsHolder::SFXVolume));
}

void AudioManager::Update() {
    float share = 10 * Time::get_unscaledDeltaTime();
    auto approach = [&](const char* group, float target) {
        AudioMixer::SetLevel(group, Lerp(AudioMixer::GetLevel(group), target, share));
    };
    approach("master", targetMaster);
    approach("music", targetMusic);
    approach("sfx", targetSFX);
    AudioMixer::SetLevel("blackHole", AudioMixer::GetLevel("sfx"));
}

Ref<AudioSource> AudioManager::GetFihgtAu() { return fight_au; }

void AudioManager::PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume) {
    constexpr float kStep = 0.618f;  // goes round without coming near the places it was at before
    static float turn = 0;
    turn = std::fmod(turn + kStep, 1.0f);
    PlayOneOf(clips, volume, Lerp(0.93f, 1.07f, turn));
}

void AudioManager::PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume, float pitch) {
    if (clips.empty() || !GameEntry::audioManager) return;
    Ref<AudioSource> source = GameEntry::audioManager->GetFihgtAu();
    if (!source) return;
    float usual = std::exchange(source->pitch, pitch);
    source->PlayOneShot(clips[Random::Whole(0, static_cast<int>(clips.size()))], volume);
    source->pitch = usual;
}

}  // namespace brawl
