#include "engine/audio/Voice.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/audio/Limiter.h"

namespace brawl::engine {
namespace {

constexpr float kMinPitch = 0.05f;
constexpr float kFadeFactor = 0.93f;  // factor for the volume of a fading sound, applied in each block
constexpr float kSilence = 0.001f;    // a fading sound ends below this volume

/// Returns a value between `current` and `target`. A changed setting approaches its new value over several blocks,
/// because a sudden change would cause a click.
float MoveTowards(float current, float target) {
    float next = current + (target - current) * 0.35f;
    return std::abs(target - next) < 1e-5f ? target : next;
}

struct Gains {
    float left, right;
};

Gains CalculateGains(float volume, float pitch, float pan) {
    // Reduce the volume of very slow sounds. A paused sound would otherwise repeat a single sample, which is a constant
    // pressure on the speaker.
    float audibleVolume = std::max(volume, 0.0f) * std::min(pitch / kMinPitch, 1.0f);
    pan = std::clamp(pan, -1.0f, 1.0f);
    return {audibleVolume * std::min(1 - pan, 1.0f), audibleVolume * std::min(1 + pan, 1.0f)};
}

/// Interpolates between the samples `b` and `c`, where `t` runs from 0 to 1. The samples before and after them, `a` and
/// `d`, make the curve smooth.
float Interpolate(float a, float b, float c, float d, float t) {
    return b + t * 0.5f * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

}  // namespace

void Voice::Start(std::shared_ptr<const SoundData> newSound, int groupIndex, const Settings& settings) {
    static int lastStartNumber = 0;
    sound = std::move(newSound);
    group = groupIndex;
    startNumber = ++lastStartNumber;
    isOneShot = settings.isOneShot;
    ChangeSettings(settings);
    ending.store(Ending::None, std::memory_order_relaxed);
    position = 0;
    speed = std::clamp(settings.pitch, 0.0f, 8.0f);
    currentCutoff = settings.cutoff;
    auto gains = CalculateGains(settings.volume, speed, settings.pan);
    left = gains.left, right = gains.right;
    filter = {};
    state.store(State::Playing, std::memory_order_release);
}

void Voice::ChangeSettings(const Settings& settings) {
    volume.store(settings.volume, std::memory_order_relaxed);
    pitch.store(settings.pitch, std::memory_order_relaxed);
    pan.store(settings.pan, std::memory_order_relaxed);
    cutoff.store(settings.cutoff, std::memory_order_relaxed);
    loop.store(settings.loop, std::memory_order_relaxed);
}

void Voice::ReleaseEndedSound() {
    if (state.load(std::memory_order_acquire) != State::Ended) return;
    sound.reset();
    state.store(State::Free, std::memory_order_relaxed);
}

void Voice::AddBlockToMix(float* stereoSamples, int frameCount, float sampleRate) {
    Ending endingMode = ending.load(std::memory_order_relaxed);
    speed = MoveTowards(speed, std::clamp(pitch.load(std::memory_order_relaxed), 0.0f, 8.0f));
    currentCutoff = MoveTowards(currentCutoff, cutoff.load(std::memory_order_relaxed));
    bool isLastBlock = endingMode == Ending::Cut || (endingMode == Ending::Fade && left + right < kSilence);
    Gains targetGains{0, 0};
    if (endingMode == Ending::None) {
        targetGains =
            CalculateGains(volume.load(std::memory_order_relaxed), speed, pan.load(std::memory_order_relaxed));
        targetGains = {MoveTowards(left, targetGains.left), MoveTowards(right, targetGains.right)};
    } else if (!isLastBlock) {
        targetGains = {left * kFadeFactor, right * kFadeFactor};
    }

    std::array<float, 2 * Limiter::kBlockFrames> soundBlock;
    ResampleSound(soundBlock.data(), frameCount, speed * static_cast<float>(sound->rate) / sampleRate);
    filter.FilterBlock(soundBlock.data(), frameCount, currentCutoff, sampleRate);
    float stepLeft = (targetGains.left - left) / frameCount, stepRight = (targetGains.right - right) / frameCount;
    for (int i = 0; i < frameCount; ++i) {
        stereoSamples[2 * i] += soundBlock[2 * i] * (left += stepLeft);
        stereoSamples[2 * i + 1] += soundBlock[2 * i + 1] * (right += stepRight);
    }
    left = targetGains.left, right = targetGains.right;
    EndIfStoppedOrAtEnd(isLastBlock);
}

void Voice::SkipBlock(int frameCount, float sampleRate) {
    speed = std::clamp(pitch.load(std::memory_order_relaxed), 0.0f, 8.0f);
    position += static_cast<double>(frameCount) * speed * sound->rate / sampleRate;
    EndIfStoppedOrAtEnd(get_isStopping());
}

void Voice::EndIfStoppedOrAtEnd(bool wasStopped) {
    bool hasFinished =
        position >= static_cast<double>(sound->get_frameCount()) && !loop.load(std::memory_order_relaxed);
    if (wasStopped || hasFinished) state.store(State::Ended, std::memory_order_release);
}

void Voice::ResampleSound(float* stereoSamples, int frameCount, float soundFramesPerOutputFrame) {
    const int16_t* samples = sound->samples.data();
    const int channels = sound->channels;
    const auto length = static_cast<int64_t>(sound->get_frameCount()),
               ready = static_cast<int64_t>(sound->get_decodedFrames());
    const bool looping = loop.load(std::memory_order_relaxed);
    for (int i = 0; i < frameCount; ++i, position += soundFramesPerOutputFrame) {
        if (looping && position >= length) position = std::fmod(position, static_cast<double>(length));
        auto frameIndex = static_cast<int64_t>(position);
        const int16_t* neighbors = samples + (frameIndex - 1) * channels;  // the four frames around the position
        int16_t edgeSamples[8];
        // If one of the four frames is beyond the end of the sound, use frames from its other end if the sound loops,
        // and otherwise silence.
        if (frameIndex < 1 || frameIndex + 2 >= ready) {
            for (int k = 0; k < 4 * channels; ++k) {
                int64_t frame = frameIndex - 1 + k / channels;
                if (looping) frame = (frame + length) % length;
                edgeSamples[k] = frame >= 0 && frame < ready ? samples[frame * channels + k % channels] : 0;
            }
            neighbors = edgeSamples;
        }
        float fraction = static_cast<float>(position - static_cast<double>(frameIndex));
        auto sample = [&](int side) {
            const int16_t* s = neighbors + side;
            return Interpolate(s[0], s[channels], s[2 * channels], s[3 * channels], fraction) / 32768;
        };
        stereoSamples[2 * i] = sample(0);
        stereoSamples[2 * i + 1] = channels == 2 ? sample(1) : stereoSamples[2 * i];
    }
}

}  // namespace brawl::engine
