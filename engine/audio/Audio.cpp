/*
 * Plays sounds through a fixed pool of voices that the game thread starts and changes, while the
 * thread of the sound device mixes them. The device may ask for any number of frames, but mixing
 * works in fixed blocks, so a finished block is kept and handed out in pieces. Each block goes
 * from the voices into their groups, then into group 0 and through the limiter. Without a device,
 * the update in each game frame does the mixing or only skips ahead.
 */
#include "engine/audio/Audio.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Limiter.h"
#include "engine/console/Log.h"

namespace brawl::engine {

constexpr int kBlockFrames = Limiter::kBlockFrames;
using Block = std::array<float, 2 * kBlockFrames>;

static Voice voices[Audio::kVoices];
static std::vector<AudioSource*> sources;
static SDL_AudioDeviceID device = 0;
// Must be defined after `voices`, because static objects are destroyed in reverse order.
static struct AtExit {
    ~AtExit() { Audio::Close(); }  // the thread of the sound device must end before the voices are destroyed
} atExit;

// These variables are only used by the mixing thread.
static Limiter limiter;
static std::array<Block, AudioMixer::kGroups> groupBlocks;
static Block readyBlock;
static int playedFrames = kBlockFrames;  // number of frames in `readyBlock` that were already played

bool Audio::Open() {
    if (device) return true;
    SDL_AudioSpec wanted{};
    wanted.freq = kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;  // 23 ms. With less, the sound crackles on slow computers.
    wanted.callback = [](void*, Uint8* bytes, int size) {
        // A stereo frame has 8 bytes, so a request for 8192 bytes means 1024 frames.
        MixIntoBuffer(reinterpret_cast<float*>(bytes), size / static_cast<int>(2 * sizeof(float)));
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device) {
        Log::Warning("Can't open a sound device, so the game runs without sound: {}", SDL_GetError());
        return false;
    }
    // SDL opens devices paused and doesn't play anything before this call.
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void Audio::Close() {
    if (!device) return;
    SDL_CloseAudioDevice(device);
    device = 0;
}

void Audio::Update(std::vector<float>* mixedSound) {
    // These are 882 frames, which assumes 50 updates per second. At another rate, sounds without a
    // device would end too early or too late.
    constexpr int kFramesPerUpdate = kRate / 50;
    // Comes before mixing, so that the sound of this frame already uses the new settings.
    for (AudioSource* source : sources) source->ApplySettingsToSound();
    if (!device && mixedSound) {
        mixedSound->resize(2 * kFramesPerUpdate);
        MixIntoBuffer(mixedSound->data(), kFramesPerUpdate);
    } else if (!device) {
        for (Voice& voice : voices)
            if (voice.get_isPlaying()) voice.SkipBlock(kFramesPerUpdate, kRate);
    }
    for (Voice& voice : voices) voice.ReleaseEndedSound();
}

// --- Voices

static void LimitAudibleSounds() {
    auto audible = [](const Voice& voice) { return voice.get_isPlaying() && !voice.get_isStopping(); };
    if (std::count_if(std::begin(voices), std::end(voices), audible) < Audio::kMaxAudibleSounds) return;
    Voice* quietest = nullptr;
    for (Voice& voice : voices) {
        if (!audible(voice) || !voice.get_isOneShot()) continue;
        // For equal volumes, the lower start number decides. With volumes 0.2, 0.2 and 0.5 and
        // start numbers 9, 7 and 3, number 7 is stopped.
        auto rank = [](const Voice& v) { return std::pair(v.get_volume(), v.get_startNumber()); };
        if (!quietest || rank(voice) < rank(*quietest)) quietest = &voice;
    }
    // If no one-shot sound is audible, nothing is stopped, and the new sound can still get a free
    // voice.
    if (quietest) quietest->Stop();
}

Audio::SoundHandle Audio::Start(std::shared_ptr<const SoundData> sound, int groupIndex,
                                const Voice::Settings& settings) {
    if (!sound || sound->samples.empty()) return {};
    auto playsSameSound = [&](const Voice& voice) { return voice.get_isPlaying() && voice.get_sound() == sound; };
    // Comes before LimitAudibleSounds, so that a refused loop doesn't stop another sound. Sounds
    // are equal only if they share the same SoundData object.
    if (settings.loop && std::ranges::count_if(voices, playsSameSound) >= kMaxEqualLoops) return {};
    LimitAudibleSounds();
    for (int i = 0; i < kVoices; ++i) {
        // A sound may have ended since the last Update. This way, its voice can be used again
        // immediately.
        voices[i].ReleaseEndedSound();
        if (!voices[i].get_isFree()) continue;
        voices[i].Start(std::move(sound), groupIndex, settings);
        return {i, voices[i].get_startNumber()};
    }
    return {};  // all voices are in use, so the sound isn't played
}

Voice* Audio::FindVoice(SoundHandle sound) {
    if (sound.voice < 0) return nullptr;
    Voice& voice = voices[sound.voice];
    // A stopping sound isn't found either, so later changes to its settings have no effect.
    return voice.get_startNumber() == sound.startNumber && voice.get_isPlaying() && !voice.get_isStopping() ? &voice
                                                                                                            : nullptr;
}

void Audio::ChangeSettings(SoundHandle sound, const Voice::Settings& settings) {
    if (Voice* voice = FindVoice(sound)) voice->ChangeSettings(settings);
}

void Audio::Stop(SoundHandle sound) {
    if (Voice* voice = FindVoice(sound)) voice->Stop();
}

void Audio::FadeOut(SoundHandle sound) {
    if (Voice* voice = FindVoice(sound)) voice->FadeOut();
}

int Audio::get_playingCount() {
    return static_cast<int>(
        std::count_if(std::begin(voices), std::end(voices), [](const Voice& v) { return v.get_isPlaying(); }));
}

void Audio::Add(AudioSource* source) { sources.push_back(source); }

void Audio::Remove(AudioSource* source) { std::erase(sources, source); }

// --- Functions that run on the mixing thread

void Audio::MixIntoBuffer(float* stereoSamples, int frameCount) {
    while (frameCount > 0) {
        if (playedFrames == kBlockFrames) {
            MixNextBlock(readyBlock.data());
            playedFrames = 0;
        }
        // If blocks had 100 frames and 30 were played, a request for 150 would copy 70, then 80
        // from the next block, and leave 20 for the next call.
        int count = std::min(frameCount, kBlockFrames - playedFrames);
        std::copy_n(readyBlock.data() + 2 * playedFrames, 2 * count, stereoSamples);
        stereoSamples += 2 * count;
        frameCount -= count;
        playedFrames += count;
    }
}

void Audio::MixNextBlock(float* stereoSamples) {
    for (Block& group : groupBlocks) group.fill(0);
    for (Voice& voice : voices)
        if (voice.get_isPlaying()) voice.AddBlockToMix(groupBlocks[voice.get_group()].data(), kBlockFrames, kRate);
    // Group 0 collects the other groups, so its own volume and filter must come after this loop to
    // affect them too.
    for (int group = 1; group < AudioMixer::get_count(); ++group) {
        AudioMixer::ApplyVolumeAndFilter(group, groupBlocks[group].data(), kBlockFrames, kRate);
        std::transform(groupBlocks[group].begin(), groupBlocks[group].end(), groupBlocks[0].begin(),
                       groupBlocks[0].begin(), std::plus<>());
    }
    AudioMixer::ApplyVolumeAndFilter(0, groupBlocks[0].data(), kBlockFrames, kRate);
    limiter.LimitBlock(groupBlocks[0].data());
    std::copy(groupBlocks[0].begin(), groupBlocks[0].end(), stereoSamples);
}

}  // namespace brawl::engine
