#pragma once
#include <memory>
#include <vector>

#include "engine/audio/Voice.h"

namespace brawl::engine {

class AudioSource;

/// Mixes all sounds. After `Open` the sound device asks for them on a thread of its own; without a device they begin
/// and end as they would, unheard.
class Audio {
public:
    static constexpr int kRate = 44100;
    static constexpr int kVoices = 64;
    static constexpr int kAudible = 40;  ///< beyond that the quietest, then oldest, brief sound makes room

    /// Plays through the system's sound device. False when there is none; the game goes on in silence.
    static bool Open();
    static void Close();
    /// Brings the sources' settings to the mixer, once per game frame. Without a device, `heard` gets what the frame
    /// sounds like, left and right in turn.
    static void Update(std::vector<float>* heard = nullptr);

    /// One sound on its way. Reads as ended once another sound has taken its voice.
    struct Playing {
        int voice = -1;
        int age = 0;
    };
    static Playing Start(std::shared_ptr<const SoundData> sound, int group, const Voice::Settings& settings);
    static bool IsPlaying(Playing sound) { return Find(sound); }
    static void Change(Playing sound, const Voice::Settings& settings);
    static void Stop(Playing sound);
    /// Lets it die away; from now on it doesn't count as playing.
    static void Fade(Playing sound);
    static int get_playing();

private:
    friend class AudioSource;
    static void Add(AudioSource* source);
    static void Remove(AudioSource* source);

    static Voice* Find(Playing sound);
    static void Mix(float* stereo, int frames);
    static void MixStretch(float* stereo);
};

}  // namespace brawl::engine
