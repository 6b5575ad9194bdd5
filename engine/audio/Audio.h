#pragma once
#include <memory>
#include <vector>

#include "engine/audio/Voice.h"

namespace brawl::engine {

class AudioSource;

/// Mixes and plays all sounds. After `Open`, the sound device calls the mixer on a separate thread. Without a sound
/// device, `Update` advances the sounds on the game thread, so that they still end at the right time.
class Audio {
public:
    static constexpr int kRate = 44100;  ///< frames per second; a frame contains a sample for each side
    /// The number of voices. There are more than audible sounds, because a stopped sound needs its voice until it is
    /// silent.
    static constexpr int kVoices = 64;
    /// If this many sounds are playing, each new sound stops the quietest one that `AudioSource::PlayOneShot` started.
    static constexpr int kMaxAudibleSounds = 40;
    /// How often the same sound can be played in a loop at the same time. Otherwise, a map with many saws would use the
    /// voices of all other sounds.
    static constexpr int kMaxEqualLoops = 24;

    /// Opens the system's sound device. Returns false if there is none. The game then runs without sound.
    static bool Open();
    static void Close();
    /// Applies the settings of all audio sources to their sounds. Must be called once per game frame. If there is no
    /// sound device, the mixed sound of this frame is written to `mixedSound`, as alternating samples for left and
    /// right.
    static void Update(std::vector<float>* mixedSound = nullptr);

    /// Identifies a sound that is being played. When another sound has taken over the same voice, the old sound counts
    /// as ended.
    struct SoundHandle {
        int voice = -1;
        int startNumber = 0;
    };
    static SoundHandle Start(std::shared_ptr<const SoundData> sound, int groupIndex, const Voice::Settings& settings);
    static bool IsPlaying(SoundHandle sound) { return FindVoice(sound); }
    static void ChangeSettings(SoundHandle sound, const Voice::Settings& settings);
    static void Stop(SoundHandle sound);
    /// Fades out a sound. From now on, the sound doesn't count as playing.
    static void FadeOut(SoundHandle sound);
    /// Returns how many sounds are being played, including those that are fading out.
    static int get_playingCount();

private:
    friend class AudioSource;
    static void Add(AudioSource* source);
    static void Remove(AudioSource* source);

    static Voice* FindVoice(SoundHandle sound);
    static void MixIntoBuffer(float* stereoSamples, int frameCount);
    /// Mixes the next block of all sounds, which has `Limiter::kBlockFrames` frames.
    static void MixNextBlock(float* stereoSamples);
};

}  // namespace brawl::engine
