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

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volumeScale) {
    if (!clip || !CanSound()) return;
    Voice::Settings settings = Now();
    settings.volume *= volumeScale;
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
    Audio::Fade(own);  // what it plays once may ring out: the sound of a thing often outlives the thing
}

void AudioSource::Refresh() {
    Audio::Change(own, Now());
    std::erase_if(others, [](Audio::Playing sound) { return !Audio::IsPlaying(sound); });
}

/// Another component may ask before this one was told that it is enabled.
bool AudioSource::CanSound() const { return get_enabled() && get_object()->get_activeInHierarchy(); }

Voice::Settings AudioSource::Now() const {
    auto filter = GetComponent<LowPassFilter>();
    float cutoff = filter && filter->get_enabled() ? filter->cutoffFrequency : LowPass::kOpen;
    // What sounds once may end, but wheels that stand still don't rattle.
    bool halts = loop && !ignoreTimeScale && Time::get_timeScale() == 0;
    return {std::clamp(volume, 0.0f, 1.0f), halts ? 0 : pitch, pan, cutoff, loop};
}

}  // namespace brawl::engine
