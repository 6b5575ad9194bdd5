#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioMixer.h"
#include "engine/audio/LowPassFilter.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

void AudioSource::Play() {
    Audio::Stop(mainSound);
    mainSound = {};
    if (clip && CanPlay())
        mainSound = Audio::Start(clip->get_data(), AudioMixer::FindOrCreateGroup(group), GetCurrentSettings());
}

void AudioSource::Stop() {
    Audio::Stop(mainSound);
    for (Audio::SoundHandle sound : oneShots) Audio::Stop(sound);
    oneShots.clear();
}

bool AudioSource::get_isPlaying() const { return Audio::IsPlaying(mainSound); }

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volumeFactor) {
    if (!clip || !CanPlay()) return;
    Voice::Settings settings = GetCurrentSettings();
    settings.volume *= volumeFactor;
    settings.loop = false;
    settings.pitch = pitch;
    settings.isOneShot = true;
    oneShots.push_back(Audio::Start(clip->get_data(), AudioMixer::FindOrCreateGroup(group), settings));
}

void AudioSource::Enabled() {
    Audio::Add(this);
    if (playOnAwake) Play();
}

void AudioSource::Disabled() {
    Audio::Remove(this);
    Audio::FadeOut(mainSound);  // sounds from `PlayOneShot` play to their end, even if their object is destroyed
}

void AudioSource::ApplySettingsToSound() {
    Audio::ChangeSettings(mainSound, GetCurrentSettings());
    std::erase_if(oneShots, [](Audio::SoundHandle sound) { return !Audio::IsPlaying(sound); });
}

/// Returns whether the component is active. Checks the object itself, because another component may play a sound before
/// `Enabled` of this component has run.
bool AudioSource::CanPlay() const { return get_enabled() && get_object()->get_activeInHierarchy(); }

Voice::Settings AudioSource::GetCurrentSettings() const {
    auto filter = GetComponent<LowPassFilter>();
    float cutoff = filter && filter->get_enabled() ? filter->cutoffFrequency : LowPass::kInactiveCutoff;
    // While the game is paused, looping sounds such as rattling wheels pause, too. Other sounds play to their end.
    bool halts = loop && !ignoreTimeScale && Time::get_timeScale() == 0;
    return {std::clamp(volume, 0.0f, 1.0f), halts ? 0 : pitch, pan, cutoff, loop};
}

}  // namespace brawl::engine
