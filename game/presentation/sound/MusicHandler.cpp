#include "game/presentation/sound/MusicHandler.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/LowPassFilter.h"
#include "engine/console/Log.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

Ref<MusicHandler> MusicHandler::instance;

Ref<MusicHandler> MusicHandler::get_Instance() { return instance; }

void MusicHandler::Created() {
    instance = this;
    RestMusic();
}

/// Shuffles the playlist. The first track remains the first, and all others get a new position.
void MusicHandler::RandomizeArray(std::vector<MusicClip>& clips) {
    for (int n = static_cast<int>(clips.size()) - 1; n >= 2; --n) std::swap(clips[n], clips[Random::RangeInt(1, n)]);
}

void MusicHandler::RestMusic() {
    au = GetComponent<AudioSource>();
    lowPassFilter = GetComponent<engine::LowPassFilter>();
    if (au && !myMusic.empty()) au->clip = myMusic[0].clip;
    RandomizeArray(myMusic);
}

void MusicHandler::StartMusic() {
    hasStarted = true;
    au->Play();
}

void MusicHandler::Update() {
    if (!hasStarted) return;
    SpecialSongUpdate();
    if (!au->get_isPlaying()) PlayNext();
    if (!lowPassFilter) return;
    float cutoff = GameManager::stillInMenu ? menuLoadPassFilterCutoffFrequency : fightLoadPassFilterCutoffFrequency;
    lowPassFilter->cutoffFrequency = Lerp(lowPassFilter->cutoffFrequency, cutoff, 15 * Time::get_unscaledDeltaTime());
}

void MusicHandler::SpecialSongUpdate() {
    float dt = Time::get_unscaledDeltaTime();
    auto fade = [&](const Ref<AudioSource>& source, bool audible) {
        if (source) source->volume = Clamp01(source->volume + (audible ? dt : -dt));
    };
    fade(specialAu, isPlayingSpecial1);
    fade(specialAu2, isPlayingSpecial2);
    bool special = isPlayingSpecial1 || isPlayingSpecial2;
    if (special && fadeOutType == 0) au->pitch = Clamp01(au->pitch - 0.5f * dt);
    if (!special && au->pitch < 1) au->pitch = Clamp01(au->pitch + 0.5f * dt);
}

void MusicHandler::PlayNext() {
    if (myMusic.empty()) return;
    if (++currntSong >= static_cast<int>(myMusic.size())) {
        currntSong = 0;
        RandomizeArray(myMusic);
    }
    au->clip = myMusic[currntSong].clip;
    au->volume = myMusic[currntSong].volume;
    au->Play();
}

bool MusicHandler::FadeOutVolume() {
    bool silent = true;
    for (const Ref<AudioSource>& source : {specialAu, specialAu2, au}) {
        if (!source) continue;
        source->volume = std::max(source->volume - 10 * Time::get_unscaledDeltaTime(), 0.0f);
        silent &= source->volume == 0;
    }
    engine::Log::Info("Volume: {}", au->volume);
    return silent;
}

void MusicHandler::PlaySpecialSong(Ref<AudioClip> clip, int fadeType, int audioSourceID) {
    fadeOutType = fadeType;
    if (audioSourceID != 0 && audioSourceID != 1) return;
    Ref<AudioSource> source = audioSourceID == 0 ? specialAu : specialAu2;
    source->clip = clip;
    source->Play();
    isPlayingSpecial1 = audioSourceID == 0;
    isPlayingSpecial2 = audioSourceID == 1;
}

void MusicHandler::StopPlayingSpecialSong() { isPlayingSpecial1 = isPlayingSpecial2 = false; }

void MusicHandler::PlayerUISoundEffect(int index) {
    if (index < 0 || index >= static_cast<int>(uiEffect.size()) || !uiEffect[index].clip || !uiSoundEffect) return;
    uiSoundEffect->pitch = uiEffect[index].pitch;
    uiSoundEffect->volume = uiEffect[index].volume;
    uiSoundEffect->clip = uiEffect[index].clip;
    uiSoundEffect->Play();
}

void UISound::PlaySound(int index) {
    if (auto music = MusicHandler::get_Instance()) music->PlayerUISoundEffect(index);
}

}  // namespace brawl
