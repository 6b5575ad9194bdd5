#include "engine/audio/Voice.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/audio/Limiter.h"

namespace brawl::engine {
namespace {

constexpr float kSlowest = 0.05f;
constexpr float kFading = 0.93f;  // factor for the volume of a fading sound, applied in each block
constexpr float kSilence = 0.001f;

/// Returns the value of a setting for the next block. It approaches `to` gradually, so that the change causes no click,
/// but within a few milliseconds.
float Glide(float now, float to) {
    float next = now + (to - now) * 0.35f;
    return std::abs(to - next) < 1e-5f ? to : next;
}

struct Gains {
    float left, right;
};

Gains GainsFor(float volume, float pitch, float pan) {
    // Reduce the volume of very slow sounds. A paused sound would otherwise repeat a single sample, which is a constant
    // pressure on the speaker.
    float loud = std::max(volume, 0.0f) * std::min(pitch / kSlowest, 1.0f);
    pan = std::clamp(pan, -1.0f, 1.0f);
    return {loud * std::min(1 - pan, 1.0f), loud * std::min(1 + pan, 1.0f)};
}

/// Interpolates between the samples `b` and `c`, where `t` runs from 0 to 1. The samples before and after them, `a` and
/// `d`, make the curve smooth.
float Between(float a, float b, float c, float d, float t) {
    return b + t * 0.5f * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

}  // namespace

void Voice::Start(std::shared_ptr<const SoundData> toPlay, int toGroup, const Settings& settings) {
    static int lastAge = 0;
    sound = std::move(toPlay);
    group = toGroup;
    age = ++lastAge;
    brief = settings.brief;
    Change(settings);
    ending.store(Ending::None, std::memory_order_relaxed);
    position = 0;
    speed = std::clamp(settings.pitch, 0.0f, 8.0f);
    bound = settings.cutoff;
    auto gains = GainsFor(settings.volume, speed, settings.pan);
    left = gains.left, right = gains.right;
    filter = {};
    state.store(State::Playing, std::memory_order_release);
}

void Voice::Change(const Settings& settings) {
    volume.store(settings.volume, std::memory_order_relaxed);
    pitch.store(settings.pitch, std::memory_order_relaxed);
    pan.store(settings.pan, std::memory_order_relaxed);
    cutoff.store(settings.cutoff, std::memory_order_relaxed);
    loop.store(settings.loop, std::memory_order_relaxed);
}

void Voice::Collect() {
    if (state.load(std::memory_order_acquire) != State::Ended) return;
    sound.reset();
    state.store(State::Free, std::memory_order_relaxed);
}

void Voice::Mix(float* stereo, int frames, float rate) {
    Ending way = ending.load(std::memory_order_relaxed);
    speed = Glide(speed, std::clamp(pitch.load(std::memory_order_relaxed), 0.0f, 8.0f));
    bound = Glide(bound, cutoff.load(std::memory_order_relaxed));
    bool last = way == Ending::Cut || (way == Ending::Fade && left + right < kSilence);
    Gains to{0, 0};
    if (way == Ending::None) {
        to = GainsFor(volume.load(std::memory_order_relaxed), speed, pan.load(std::memory_order_relaxed));
        to = {Glide(left, to.left), Glide(right, to.right)};
    } else if (!last) {
        to = {left * kFading, right * kFading};
    }

    std::array<float, 2 * Limiter::kStretch> own;
    Read(own.data(), frames, speed * static_cast<float>(sound->rate) / rate);
    filter.Run(own.data(), frames, bound, rate);
    float stepLeft = (to.left - left) / frames, stepRight = (to.right - right) / frames;
    for (int i = 0; i < frames; ++i) {
        stereo[2 * i] += own[2 * i] * (left += stepLeft);
        stereo[2 * i + 1] += own[2 * i + 1] * (right += stepRight);
    }
    left = to.left, right = to.right;
    EndIf(last);
}

void Voice::Skip(int frames, float rate) {
    speed = std::clamp(pitch.load(std::memory_order_relaxed), 0.0f, 8.0f);
    position += static_cast<double>(frames) * speed * sound->rate / rate;
    EndIf(get_isStopping());
}

void Voice::EndIf(bool stopped) {
    bool over = position >= static_cast<double>(sound->get_frames()) && !loop.load(std::memory_order_relaxed);
    if (stopped || over) state.store(State::Ended, std::memory_order_release);
}

void Voice::Read(float* stereo, int frames, float step) {
    const int16_t* samples = sound->samples.data();
    const int channels = sound->channels;
    const auto length = static_cast<int64_t>(sound->get_frames()), ready = static_cast<int64_t>(sound->get_ready());
    const bool looping = loop.load(std::memory_order_relaxed);
    for (int i = 0; i < frames; ++i, position += step) {
        if (looping && position >= length) position = std::fmod(position, static_cast<double>(length));
        auto at = static_cast<int64_t>(position);
        const int16_t* four = samples + (at - 1) * channels;  // the four frames around the position
        int16_t edge[8];
        // A looping sound continues at its other end, and other sounds are surrounded by silence.
        if (at < 1 || at + 2 >= ready) {
            for (int k = 0; k < 4 * channels; ++k) {
                int64_t frame = at - 1 + k / channels;
                if (looping) frame = (frame + length) % length;
                edge[k] = frame >= 0 && frame < ready ? samples[frame * channels + k % channels] : 0;
            }
            four = edge;
        }
        float part = static_cast<float>(position - static_cast<double>(at));
        auto sample = [&](int side) {
            const int16_t* s = four + side;
            return Between(s[0], s[channels], s[2 * channels], s[3 * channels], part) / 32768;
        };
        stereo[2 * i] = sample(0);
        stereo[2 * i + 1] = channels == 2 ? sample(1) : stereo[2 * i];
    }
}

}  // namespace brawl::engine
