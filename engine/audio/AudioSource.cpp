#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioMixer.h"
#include "engine/audio/LowPassFilter.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

void AudioSource::Play() {
    Audio::Stop(own);
    own = {};
    if (clip && CanSound()) own = Audio::Start(clip->get_data(), AudioMixer::IndexOf(group), Now());
}

void AudioSource::Stop() {
    Audio::Stop(own);
    for (Audio::Playing sound : others) Audio::Stop(sound);
    others.clear();
}

bool AudioSource::get_isPlaying() const { return Audio::IsPlaying(own); }

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volumeFactor) {
    if (!clip || !CanSound()) return;
    Voice::Settings settings = Now();
    settings.volume *= volumeFactor;
    settings.loop = false;
    settings.pitch = pitch;
    settings.brief = true;
    others.push_back(Audio::Start(clip->get_data(), AudioMixer::IndexOf(group), settings));
}

void AudioSource::Enabled() {
    Audio::Add(this);
    if (playOnAwake) Play();
}

void AudioSource::Disabled() {
    Audio::Remove(this);
    Audio::Fade(own);  // sounds from `PlayOneShot` play to their end, because their object is often destroyed earlier
}

void AudioSource::Refresh() {
    Audio::Change(own, Now());
    std::erase_if(others, [](Audio::Playing sound) { return !Audio::IsPlaying(sound); });
}

/// Returns whether the component is active. Checks the object itself, because another component may play a sound before
/// `Enabled` of this component has run.
bool AudioSource::CanSound() const { return get_enabled() && get_object()->get_activeInHierarchy(); }

Voice::Settings AudioSource::Now() const {
    auto filter = GetComponent<LowPassFilter>();
    float cutoff = filter && filter->get_enabled() ? filter->cutoffFrequency : LowPass::kOpen;
    // While the game is paused, looping sounds such as rattling wheels pause, too. Other sounds play to their end.
    bool halts = loop && !ignoreTimeScale && Time::get_timeScale() == 0;
    return {std::clamp(volume, 0.0f, 1.0f), halts ? 0 : pitch, pan, cutoff, loop};
}

}  // namespace brawl::engine
