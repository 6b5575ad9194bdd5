#pragma once
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Plays a clip of its own, whose settings may change while it sounds, and any number of others once.
class SCRIPT AudioSource : public Component {
public:
    SCRIPT Ref<AudioClip> clip;
    SCRIPT std::string group = "sfx";  ///< of the mixer
    SCRIPT float volume = 1;           ///< 0 to 1
    SCRIPT float pitch = 1;            ///< how fast it plays; at 0 it halts, and still counts as playing
    SCRIPT float pan = 0;              ///< -1 left to 1 right
    SCRIPT bool loop = false;
    SCRIPT bool playOnAwake = false;      ///< whenever the source is enabled
    SCRIPT bool ignoreTimeScale = false;  ///< loops also while the game stands still, as music does

    /// From the beginning, also when it was playing.
    SCRIPT void Play();
    /// Everything this source plays.
    SCRIPT void Stop();
    SCRIPT bool get_isPlaying() const;
    /// With the volume, pitch and pan of this moment; what changes later does not bend it. Without a clip: nothing.
    SCRIPT void PlayOneShot(Ref<AudioClip> clip, float volumeScale = 1);

    void Enabled() override;
    void Disabled() override;

private:
    friend class Audio;
    void Refresh();
    bool CanSound() const;
    Voice::Settings Now() const;

    Audio::Playing own;
    std::vector<Audio::Playing> others;
};

}  // namespace brawl::engine
