#include "engine/audio/Audio.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Limiter.h"
#include "engine/console/Log.h"

namespace brawl::engine {

constexpr int kStretch = Limiter::kStretch;
using Stretch = std::array<float, 2 * kStretch>;

static Voice voices[Audio::kVoices];
static std::vector<AudioSource*> sources;
static SDL_AudioDeviceID device = 0;
static struct AtExit {
    ~AtExit() { Audio::Close(); }  // the thread of the sound device must end before the voices are destroyed
} atExit;

// These variables are only used by the mixing thread.
static Limiter limiter;
static std::array<Stretch, AudioMixer::kGroups> mixed;
static Stretch ready;
static int taken = kStretch;  // number of frames in `ready` that were already played

bool Audio::Open() {
    if (device) return true;
    SDL_AudioSpec wanted{};
    wanted.freq = kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.callback = [](void*, Uint8* bytes, int size) {
        Mix(reinterpret_cast<float*>(bytes), size / static_cast<int>(2 * sizeof(float)));
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device) {
        Log::Warning("No sound: {}", SDL_GetError());
        return false;
    }
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void Audio::Close() {
    if (!device) return;
    SDL_CloseAudioDevice(device);
    device = 0;
}

void Audio::Update(std::vector<float>* heard) {
    constexpr int frames = kRate / 50;
    for (AudioSource* source : sources) source->Refresh();
    if (!device && heard) {
        heard->resize(2 * frames);
        Mix(heard->data(), frames);
    } else if (!device) {
        for (Voice& voice : voices)
            if (voice.get_isPlaying()) voice.Skip(frames, kRate);
    }
    for (Voice& voice : voices) voice.Collect();
}

// --- Voices

static void MakeRoom() {
    auto audible = [](const Voice& voice) { return voice.get_isPlaying() && !voice.get_isStopping(); };
    if (std::count_if(std::begin(voices), std::end(voices), audible) < Audio::kAudible) return;
    Voice* least = nullptr;
    for (Voice& voice : voices) {
        if (!audible(voice) || !voice.get_isBrief()) continue;
        auto rank = [](const Voice& v) { return std::pair(v.get_volume(), v.get_age()); };
        if (!least || rank(voice) < rank(*least)) least = &voice;
    }
    if (least) least->Stop();
}

Audio::Playing Audio::Start(std::shared_ptr<const SoundData> sound, int group, const Voice::Settings& settings) {
    if (!sound || sound->samples.empty()) return {};
    MakeRoom();
    for (int i = 0; i < kVoices; ++i) {
        voices[i].Collect();
        if (!voices[i].get_isFree()) continue;
        voices[i].Start(std::move(sound), group, settings);
        return {i, voices[i].get_age()};
    }
    return {};  // all voices are in use, so the sound isn't played
}

Voice* Audio::Find(Playing sound) {
    if (sound.voice < 0) return nullptr;
    Voice& voice = voices[sound.voice];
    return voice.get_age() == sound.age && voice.get_isPlaying() && !voice.get_isStopping() ? &voice : nullptr;
}

void Audio::Change(Playing sound, const Voice::Settings& settings) {
    if (Voice* voice = Find(sound)) voice->Change(settings);
}

void Audio::Stop(Playing sound) {
    if (Voice* voice = Find(sound)) voice->Stop();
}

void Audio::Fade(Playing sound) {
    if (Voice* voice = Find(sound)) voice->Fade();
}

int Audio::get_playing() {
    return static_cast<int>(
        std::count_if(std::begin(voices), std::end(voices), [](const Voice& v) { return v.get_isPlaying(); }));
}

void Audio::Add(AudioSource* source) { sources.push_back(source); }

void Audio::Remove(AudioSource* source) { std::erase(sources, source); }

// --- Functions that run on the mixing thread

void Audio::Mix(float* stereo, int frames) {
    while (frames > 0) {
        if (taken == kStretch) {
            MixStretch(ready.data());
            taken = 0;
        }
        int count = std::min(frames, kStretch - taken);
        std::copy_n(ready.data() + 2 * taken, 2 * count, stereo);
        stereo += 2 * count;
        frames -= count;
        taken += count;
    }
}

void Audio::MixStretch(float* stereo) {
    for (Stretch& group : mixed) group.fill(0);
    for (Voice& voice : voices)
        if (voice.get_isPlaying()) voice.Mix(mixed[voice.get_group()].data(), kStretch, kRate);
    for (int group = 1; group < AudioMixer::get_count(); ++group) {
        AudioMixer::Run(group, mixed[group].data(), kStretch, kRate);
        std::transform(mixed[group].begin(), mixed[group].end(), mixed[0].begin(), mixed[0].begin(), std::plus<>());
    }
    AudioMixer::Run(0, mixed[0].data(), kStretch, kRate);
    limiter.Run(mixed[0].data());
    std::copy(mixed[0].begin(), mixed[0].end(), stereo);
}

}  // namespace brawl::engine
