#pragma once
#include <atomic>
#include <memory>

#include "engine/audio/AudioClip.h"
#include "engine/audio/LowPass.h"

namespace brawl::engine {

/// One sound being played. The game's thread fills a free voice and starts it, the mixing thread plays it and says when
/// it has ended, and the game's thread lets go of the sound: mixing neither waits nor frees memory.
class Voice {
public:
    enum class State { Free, Playing, Ended };

    /// What may change while the sound plays.
    struct Settings {
        float volume = 1;
        float pitch = 1;  ///< 0 halts the sound, which goes on playing
        float pan = 0;    ///< -1 left to 1 right
        float cutoff = LowPass::kOpen;
        bool loop = false;
        bool brief = false;  ///< may be dropped when there is too much to hear
    };

    // --- The game's thread
    void Start(std::shared_ptr<const SoundData> sound, int group, const Settings& settings);
    void Change(const Settings& settings);
    /// At once, but without a click.
    void Stop() { ending.store(Ending::Cut, std::memory_order_relaxed); }
    /// As one takes a hand off a bell: in a quarter of a second.
    void Fade() { ending.store(Ending::Fade, std::memory_order_relaxed); }
    /// Makes an ended voice free again.
    void Collect();
    bool get_isFree() const { return state.load(std::memory_order_relaxed) == State::Free; }
    bool get_isPlaying() const { return state.load(std::memory_order_acquire) == State::Playing; }
    bool get_isStopping() const { return ending.load(std::memory_order_relaxed) != Ending::None; }
    float get_volume() const { return volume.load(std::memory_order_relaxed); }
    bool get_isBrief() const { return brief; }
    int get_age() const { return age; }  ///< a lower number started earlier

    // --- The mixing thread
    int get_group() const { return group; }
    /// Adds the next stretch to `stereo`.
    void Mix(float* stereo, int frames, float rate);
    /// Lets the next stretch go by unheard.
    void Skip(int frames, float rate);

private:
    enum class Ending { None, Fade, Cut };

    void EndIf(bool stopped);
    void Read(float* stereo, int frames, float step);

    std::atomic<State> state{State::Free};
    std::atomic<Ending> ending{Ending::None};
    std::atomic<bool> loop{false};
    std::atomic<float> volume{1}, pitch{1}, pan{0}, cutoff{LowPass::kOpen};

    std::shared_ptr<const SoundData> sound;
    int group = 0, age = 0;
    bool brief = false;

    double position = 0;
    float left = 0, right = 0, speed = 1, bound = LowPass::kOpen;  // as they stand now, on their way to the settings
    LowPass filter;
};

}  // namespace brawl::engine
