#pragma once
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Plays the sound `clip`, whose settings can change while it plays. Can also play any number of other sounds once.
class SCRIPT AudioSource : public Component {
public:
    SCRIPT Ref<AudioClip> clip;
    SCRIPT std::string group = "sfx";  ///< group in `AudioMixer`
    SCRIPT float volume = 1;           ///< 0 to 1
    SCRIPT float pitch = 1;            ///< playback speed; at 0, the sound is paused but still counts as playing
    SCRIPT float pan = 0;              ///< from -1 (left) to 1 (right)
    SCRIPT bool loop = false;
    SCRIPT bool playOnAwake = false;      ///< plays `clip` whenever the component is enabled
    SCRIPT bool ignoreTimeScale = false;  ///< true: a looping sound continues while the game is paused, for music

    /// Plays `clip` from the beginning, even if it is already playing.
    SCRIPT void Play();
    /// Stops all sounds of this source.
    SCRIPT void Stop();
    SCRIPT bool get_isPlaying() const;
    /// Plays a sound once, with the current volume, pitch and pan. Later changes don't affect this sound. Does nothing
    /// if `clip` is empty or this component isn't active.
    SCRIPT void PlayOneShot(Ref<AudioClip> clip, float volumeFactor = 1);

    void Enabled() override;
    void Disabled() override;

private:
    friend class Audio;
    void ApplySettingsToSound();
    bool CanPlay() const;
    Voice::Settings GetCurrentSettings() const;

    Audio::SoundHandle mainSound;
    std::vector<Audio::SoundHandle> oneShots;
};

}  // namespace brawl::engine
