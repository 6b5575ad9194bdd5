#pragma once
#include <atomic>
#include <memory>

#include "engine/audio/AudioClip.h"
#include "engine/audio/LowPass.h"

namespace brawl::engine {

/// Plays one sound. The game thread starts a sound on a free voice, the mixing thread plays it to its end, and then the
/// game thread releases the sound. This way, the mixing thread never has to wait or free memory.
class Voice {
public:
    enum class State { Free, Playing, Ended };

    /// The settings of a sound, which can change while it plays.
    struct Settings {
        float volume = 1;
        float pitch = 1;  ///< 0: the sound is paused, but still counts as playing
        float pan = 0;    ///< from -1 (left) to 1 (right)
        float cutoff = LowPass::kInactiveCutoff;
        bool loop = false;
        bool isOneShot = false;  ///< may be stopped if too many sounds play at the same time
    };

    // --- Functions for the game thread
    void Start(std::shared_ptr<const SoundData> newSound, int groupIndex, const Settings& settings);
    void ChangeSettings(const Settings& settings);
    /// Stops the sound immediately, but without a click.
    void Stop() { ending.store(Ending::Cut, std::memory_order_relaxed); }
    /// Fades out the sound within 0.3 seconds.
    void FadeOut() { ending.store(Ending::Fade, std::memory_order_relaxed); }
    /// If the sound has ended, releases it, so that the voice can play another one.
    void ReleaseEndedSound();
    bool get_isFree() const { return state.load(std::memory_order_relaxed) == State::Free; }
    bool get_isPlaying() const { return state.load(std::memory_order_acquire) == State::Playing; }
    bool get_isStopping() const { return ending.load(std::memory_order_relaxed) != Ending::None; }
    const std::shared_ptr<const SoundData>& get_sound() const { return sound; }
    float get_volume() const { return volume.load(std::memory_order_relaxed); }
    bool get_isOneShot() const { return isOneShot; }
    int get_startNumber() const { return startNumber; }  ///< a voice with a lower number has started earlier

    // --- Functions for the mixing thread
    int get_group() const { return group; }
    /// Adds the next block of the sound to `stereoSamples`.
    void AddBlockToMix(float* stereoSamples, int frameCount, float sampleRate);
    /// Skips the next block of the sound without playing it. Used if there is no sound device.
    void SkipBlock(int frameCount, float sampleRate);

private:
    enum class Ending { None, Fade, Cut };

    void EndIfStoppedOrAtEnd(bool wasStopped);
    void ResampleSound(float* stereoSamples, int frameCount, float soundFramesPerOutputFrame);

    std::atomic<State> state{State::Free};
    std::atomic<Ending> ending{Ending::None};
    std::atomic<bool> loop{false};
    std::atomic<float> volume{1}, pitch{1}, pan{0}, cutoff{LowPass::kInactiveCutoff};

    std::shared_ptr<const SoundData> sound;
    int group = 0, startNumber = 0;
    bool isOneShot = false;

    double position = 0;  // in frames of the sound
    // The current values, which change gradually towards the settings. `left` and `right` are the volumes on both
    // sides.
    float left = 0, right = 0, speed = 1, currentCutoff = LowPass::kInactiveCutoff;
    LowPass filter;
};

}  // namespace brawl::engine
