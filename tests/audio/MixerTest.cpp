/*
 * Sends generated sine tones through the mixer and measures what comes out. CreateTone makes the
 * input, PlaySound starts it in a mixer group, RecordFrames advances the mixer and collects one
 * side, and the measuring functions reduce the recording to one number, such as the amplitude of a
 * frequency. Most tests let some frames pass before they measure, so that fades and filters have
 * settled. Mixer and groups keep their state between tests, so the fixture resets them after each
 * one.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "engine/audio/Audio.h"
#include "engine/audio/AudioMixer.h"

namespace brawl::engine {
namespace {

using Settings = Voice::Settings;

// The sine begins at phase 0, so the first sample is 0 and the start itself is no jump. A volume
// of 1 reaches 32767. The sample rate can differ from the mixer's, which then has to convert it.
std::shared_ptr<const SoundData> CreateTone(double hertz, double seconds, double volume = 0.25,
                                            int sampleRate = Audio::kRate) {
    auto sound = std::make_shared<SoundData>();
    sound->rate = sampleRate;
    for (int i = 0; i < seconds * sampleRate; ++i)
        sound->samples.push_back(static_cast<int16_t>(
            std::lround(32767 * volume * std::sin(2 * std::numbers::pi * hertz * i / sampleRate))));
    return sound;
}

/// Runs some game frames, and returns the mixed sound of one side (0 = left, 1 = right).
std::vector<float> RecordFrames(int frameCount, int side = 0) {
    std::vector<float> samples;
    std::vector<float> recorded;
    while (frameCount-- > 0) {
        Audio::Update(&recorded);
        // The whole vector is read after each update, so this relies on Audio::Update replacing
        // the sound of the previous frame and not adding to it.
        for (size_t i = side; i < recorded.size(); i += 2) samples.push_back(recorded[i]);
    }
    return samples;
}

double GetPeak(const std::vector<float>& samples) {
    double peak = 0;
    for (float sample : samples) peak = std::max(peak, std::abs(static_cast<double>(sample)));
    return peak;
}

/// Returns the amplitude of one frequency in a sound.
double GetAmplitude(const std::vector<float>& samples, double hertz) {
    // Compares the sound with a cosine and a sine of the frequency. Together they find the tone at
    // any phase.
    double re = 0, im = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        double angle = 2 * std::numbers::pi * hertz * i / Audio::kRate;
        re += samples[i] * std::cos(angle);
        im += samples[i] * std::sin(angle);
    }
    // A sine of amplitude A sums up to A * n / 2, so the factor 2 / n restores A. This is exact
    // for whole periods only; shorter recordings are slightly off, which the tolerances of the
    // tests allow for.
    return 2 * std::hypot(re, im) / samples.size();
}

// The ratio is one of amplitudes and not of power, hence the factor 20: half the amplitude is
// about -6 dB.
double ToDecibels(double ratio) { return 20 * std::log10(ratio); }

/// Returns the greatest change of the slope between neighboring samples. If the result is greater than for the original
/// sound, the mixed sound contains a click.
double GetLargestSlopeChange(const std::vector<float>& samples) {
    double largestChange = 0;
    for (size_t i = 2; i < samples.size(); ++i)
        largestChange =
            std::max(largestChange, std::abs(static_cast<double>(samples[i]) - 2 * samples[i - 1] + samples[i - 2]));
    return largestChange;
}

class MixerTest : public testing::Test {
protected:
    void TearDown() override {
        // Some of these sounds have ended or were stopped by the test, so Stop must accept old
        // handles.
        for (auto sound : started) Audio::Stop(sound);
        // Groups remain after they are created, so a level or filter set by one test would change
        // the measurements of the next. 22000 Hz serves as the setting for "no filter".
        for (const std::string& group : AudioMixer::get_groups()) {
            AudioMixer::SetVolumeInDecibels(group, 0);
            AudioMixer::SetLowPassFrequency(group, 22000);
        }
        RecordFrames(50);  // wait until the limiter no longer reduces the volume
    }
    Audio::SoundHandle PlaySound(std::shared_ptr<const SoundData> sound, const Settings& settings = {},
                                 const char* group = "sfx") {
        // The handle is returned by value, because a reference into the vector would become
        // invalid when it grows.
        return started.emplace_back(Audio::Start(std::move(sound), AudioMixer::FindOrCreateGroup(group), settings));
    }
    std::vector<Audio::SoundHandle> started;
};

TEST_F(MixerTest, PitchChangesFrequencyAndDuration) {
    struct Case {
        float pitch;
        int rate;
        double hertz;
        int frames;  // number of game frames in which 0.5 s of sound are played
    };
    // A frame lasts 20 ms, so 0.5 s are 25 frames. Pitch 2 halves the time to 12.5 frames and
    // doubles 441 Hz to 882 Hz. The sound with a rate of 22050 must keep both its frequency and
    // its duration.
    for (const Case& c :
         {Case{1, 44100, 441, 25}, {2, 44100, 882, 13}, {0.5f, 44100, 220.5, 50}, {1, 22050, 441, 25}}) {
        auto sound = PlaySound(CreateTone(441, 0.5, 0.25, c.rate), {.pitch = c.pitch});
        RecordFrames(1);
        auto recorded = RecordFrames(10);
        EXPECT_NEAR(GetAmplitude(recorded, c.hertz), 0.25, 0.005) << c.pitch << " at " << c.rate;
        // 1 + 10 frames have already been played above. Even the shortest sound lasts longer than
        // that, so the recording contains no silence.
        int frames = 11;
        for (; Audio::IsPlaying(sound) && frames < 100; ++frames) RecordFrames(1);
        EXPECT_NEAR(frames, c.frames, 1) << c.pitch << " at " << c.rate;
    }
}

TEST_F(MixerTest, APausedSoundIsSilentAndContinuesLater) {
    auto sound = PlaySound(CreateTone(441, 0.5));
    RecordFrames(5);
    Audio::ChangeSettings(sound, {.pitch = 0});
    RecordFrames(5);
    // 100 frames are 2 s, four times the length of the sound. It can only still be playing if its
    // position stands still during the pause.
    EXPECT_LT(GetPeak(RecordFrames(100)), 0.0001);
    EXPECT_TRUE(Audio::IsPlaying(sound));
    Audio::ChangeSettings(sound, {.pitch = 1});
    RecordFrames(5);
    EXPECT_NEAR(GetAmplitude(RecordFrames(5), 441), 0.25, 0.005);
}

TEST_F(MixerTest, PanMovesTheSoundToOneSide) {
    struct Case {
        float pan;
        double left, right;
    };
    // Pan lowers only the side it moves away from: -0.5 keeps 0.25 on the left and halves the
    // right to 0.125. Values beyond -1 count as -1.
    for (const Case& c : {Case{0, 0.25, 0.25}, {1, 0, 0.25}, {-0.5f, 0.25, 0.125}, {-7, 0.25, 0}}) {
        auto sound = PlaySound(CreateTone(441, 1), {.pan = c.pan});
        RecordFrames(1);
        EXPECT_NEAR(GetAmplitude(RecordFrames(5, 0), 441), c.left, 0.003) << c.pan;
        EXPECT_NEAR(GetAmplitude(RecordFrames(5, 1), 441), c.right, 0.003) << c.pan;
        Audio::Stop(sound);
    }
}

TEST_F(MixerTest, LowPassFiltersReduceTwelveDecibelsPerOctave) {
    struct Case {
        double hertz, decibels;
    };
    // The pass without a group filter must come first, because the filter set in the second pass
    // stays until TearDown. In the second pass the sound's own cutoff is 22000, so that the two
    // filters don't add up.
    for (bool wholeGroup : {false, true}) {
        if (wholeGroup) AudioMixer::SetLowPassFrequency("music", 600);
        // At the cutoff of 600 Hz, 3 dB are lost. 2400 Hz is two octaves higher, which gives 2 *
        // 12 = 24 dB, and 4800 Hz is three octaves higher.
        for (const Case& c : {Case{100, 0}, {600, -3}, {2400, -24}, {4800, -36.5}}) {
            auto sound = PlaySound(CreateTone(c.hertz, 2), {.cutoff = wholeGroup ? 22000.0f : 600.0f}, "music");
            RecordFrames(20);
            EXPECT_NEAR(ToDecibels(GetAmplitude(RecordFrames(25), c.hertz) / 0.25), c.decibels, 1)
                << c.hertz << " Hz, " << wholeGroup;
            Audio::Stop(sound);
        }
    }
}

TEST_F(MixerTest, GroupLevelAndMasterLevelAddUp) {
    PlaySound(CreateTone(441, 5), {}, "music");
    PlaySound(CreateTone(1000, 5), {}, "sfx");
    AudioMixer::SetVolumeInDecibels("music", -20);
    AudioMixer::SetVolumeInDecibels("master", -6);
    RecordFrames(2);
    // 50 frames are one second, in which both tones complete whole periods. Each can therefore be
    // measured without influence from the other.
    auto recorded = RecordFrames(50);
    EXPECT_NEAR(ToDecibels(GetAmplitude(recorded, 441) / 0.25), -26, 0.1);
    EXPECT_NEAR(ToDecibels(GetAmplitude(recorded, 1000) / 0.25), -6, 0.1);
    AudioMixer::SetVolumeInDecibels("master", AudioMixer::kSilent);
    RecordFrames(2);
    EXPECT_EQ(GetPeak(RecordFrames(5)), 0);
}

TEST_F(MixerTest, LoopsAndChangedSettingsCauseNoClicks) {
    // For a sine, the slope changes by at most amplitude * w² per sample, where w is the angle per
    // sample. At 44100 Hz, w is about 0.0627 and the limit about 0.001. The factor 1.1 leaves room
    // for rounding to 16 bits.
    const double maxSlopeChange = 0.25 * std::pow(2 * std::numbers::pi * 440 / Audio::kRate, 2) * 1.1;
    auto sound = PlaySound(CreateTone(440, 0.1), {.loop = true});  // 44 complete periods
    RecordFrames(1);
    EXPECT_LT(GetLargestSlopeChange(RecordFrames(50)), maxSlopeChange)
        << "there must be no click when the sound repeats";
    // The call passes a complete set of settings, so loop must be repeated here. For the same
    // reason, the next change puts the volume back to its default.
    Audio::ChangeSettings(sound, {.volume = 0.2f, .loop = true});
    EXPECT_LT(GetLargestSlopeChange(RecordFrames(5)), maxSlopeChange * 1.5)
        << "there must be no click after a change of the volume";
    Audio::ChangeSettings(sound, {.cutoff = 500, .loop = true});
    EXPECT_LT(GetLargestSlopeChange(RecordFrames(5)), maxSlopeChange * 2.5)
        << "there must be no click after a change of the cutoff frequency";
    Audio::Stop(sound);
    EXPECT_LT(GetLargestSlopeChange(RecordFrames(5)), maxSlopeChange * 1.5)
        << "there must be no click when the sound stops";
    EXPECT_EQ(GetPeak(RecordFrames(1)), 0);
}

TEST_F(MixerTest, ManyLoudSoundsAreLimitedWithoutDistortion) {
    PlaySound(CreateTone(441, 3, 0.2));
    RecordFrames(5);
    // Started together, the 20 tones are in phase and would add up to an amplitude of 10, far
    // above full scale.
    for (int i = 0; i < 20; ++i) PlaySound(CreateTone(441, 0.5, 0.5));
    auto recorded = RecordFrames(30);
    EXPECT_LE(GetPeak(recorded), 0.9501);
    EXPECT_GT(GetPeak(recorded), 0.9);
    // At 44100 Hz this is the part from 0.2 s to 0.4 s. It leaves out the start of the loud tones,
    // when the limiter reacts, and their end at 0.5 s.
    std::vector<float> middle(recorded.begin() + 8820, recorded.begin() + 17640);
    // Cutting off the peaks of a sine evenly creates above all its third harmonic, here 1323 Hz.
    EXPECT_LT(GetAmplitude(middle, 3 * 441) / GetAmplitude(middle, 441), 0.005)
        << "overtones would mean that the sound is distorted";
    RecordFrames(40);
    EXPECT_NEAR(GetAmplitude(RecordFrames(20), 441), 0.2, 0.002) << "the volume must recover";
}

TEST_F(MixerTest, TheQuietestBriefSoundEndsIfThereAreTooMany) {
    // The music is the quietest of all sounds but not a one-shot, so it must survive.
    auto music = PlaySound(CreateTone(100, 9, 0.01), {.volume = 0.01f});
    auto quiet = PlaySound(CreateTone(100, 9, 0.01), {.volume = 0.2f, .isOneShot = true});
    auto loud = PlaySound(CreateTone(100, 9, 0.01), {.isOneShot = true});
    // Now there are kMaxAudibleSounds + 3 sounds, so three must end: first the quiet one with 0.2,
    // then two of those with 0.5. Music, the loud sound and kMaxAudibleSounds - 2 others remain.
    for (int i = 0; i < Audio::kMaxAudibleSounds; ++i)
        PlaySound(CreateTone(100, 9, 0.01), {.volume = 0.5f, .isOneShot = true});
    RecordFrames(1);
    EXPECT_TRUE(Audio::IsPlaying(music));
    EXPECT_FALSE(Audio::IsPlaying(quiet));
    EXPECT_TRUE(Audio::IsPlaying(loud));
    EXPECT_EQ(Audio::get_playingCount(), Audio::kMaxAudibleSounds);
    // No frame runs between these starts, so the music must also survive a sudden flood of louder
    // sounds. They last 5 frames and would still be counted after the next one.
    for (int i = 0; i < 1000; ++i) PlaySound(CreateTone(100, 0.1, 0.01), {.isOneShot = true});
    EXPECT_TRUE(Audio::IsPlaying(music));
    RecordFrames(1);
    EXPECT_LE(Audio::get_playingCount(), Audio::kMaxAudibleSounds);
}

}  // namespace
}  // namespace brawl::engine
