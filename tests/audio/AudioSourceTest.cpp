/*
 * Plays clips of constant value through an AudioSource and checks volume, pan, pitch and life time
 * of the sounds by looking at single mixed samples. The fixture creates one object with a source.
 * RunFramesAndGetLastSample then alternates between a game frame, in which changed settings can
 * reach the mixer, and a mixer update that records the sound. Scene, time scale and mixer are
 * shared by all tests, so each test must leave them as it found them.
 */
#include "engine/audio/AudioSource.h"

#include <gmock/gmock.h>

#include "engine/audio/LowPassFilter.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"

namespace brawl::engine {
namespace {

/// A clip whose samples all have the same value, so that a sample of the mixed sound shows the volume and the pan. If
/// `alternatesSign` is true, every second sample is negative, which results in the highest possible tone.
class ConstantClip : public AudioClip {
public:
    // The default of 44100 frames lasts one second, which is 50 game frames of 20 ms.
    explicit ConstantClip(int16_t sampleValue, uint32_t frameCount = 44100, bool alternatesSign = false) {
        std::string data(frameCount * 2, '\0');
        for (uint32_t i = 0; i < frameCount; ++i) {
            data.replace(2 * i, 2, reinterpret_cast<char*>(&sampleValue), 2);
            if (alternatesSign) sampleValue = static_cast<int16_t>(-sampleValue);
        }
        uint32_t size = frameCount * 2;
        // The header contains zero bytes, so its length of 40 must be given explicitly; otherwise
        // the string would end after "RIFF". It describes 16-bit mono at 44100 Hz (0xac44) with
        // 88200 bytes per second. The size of the data and the samples follow.
        Read(std::string("RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x44\xac\0\0\x88\x58\1\0\2\0\x10\0data", 40) +
             std::string(reinterpret_cast<char*>(&size), 4) + data);
    }
};

class AudioSourceTest : public testing::Test {
protected:
    AudioSourceTest() : object(Scene::New("speaker")), source(object->AddComponent<AudioSource>()) {}
    // A test may already have destroyed the object. The 20 frames give the sounds time to fade
    // out, so that the next test starts in silence.
    ~AudioSourceTest() override {
        if (object) Scene::Destroy(object);
        RunFramesAndGetLastSample(20);
    }
    /// Runs some game frames, and returns the last sample of the left channel.
    static float RunFramesAndGetLastSample(int frameCount = 3) {
        std::vector<float> recorded;
        while (frameCount-- > 0) {
            Loop::RunFrame();
            Audio::Update(&recorded);
        }
        // Left and right samples alternate, so the last left one is second from the end. At least
        // one frame must run, or the vector is empty.
        return recorded[recorded.size() - 2];
    }
    Ref<SceneObject> object;
    Ref<AudioSource> source;
    // Full scale is 32768, so the clips give 0.25 and 0.125. The second one lasts 4410 / 44100 =
    // 0.1 s, or 5 game frames.
    ConstantClip quarterVolume{8192}, eighthVolume{4096, 4410};
};

TEST_F(AudioSourceTest, ChangedSettingsAffectTheClipButNotOneShots) {
    source->clip = &quarterVolume;
    source->Play();
    EXPECT_NEAR(RunFramesAndGetLastSample(), 0.25, 0.001);
    source->volume = 0.5f;
    source->PlayOneShot(&eighthVolume, 0.5f);
    // The one-shot has taken its volume at the start: 0.125 * 0.5 (source) * 0.5 (argument) =
    // 0.03125. The following changes may only reach the clip, which pitch 0 pauses.
    source->volume = 0;
    source->pitch = 0;
    source->pan = 1;
    EXPECT_NEAR(RunFramesAndGetLastSample(), 0.125 * 0.25, 0.001)
        << "only the one-shot must be audible, with its original settings";
    EXPECT_TRUE(source->get_isPlaying()) << "a paused sound must count as playing";
    // After 3 + 4 frames the one-shot of 5 frames is over, and only the paused clip is left.
    RunFramesAndGetLastSample(4);
    EXPECT_EQ(RunFramesAndGetLastSample(), 0);
    source->pitch = 1;
    // At pitch 1 the clip continues, and 60 frames are more than its whole length of 50 frames. It
    // ends although its volume is still 0.
    RunFramesAndGetLastSample(60);
    EXPECT_FALSE(source->get_isPlaying());
}

TEST_F(AudioSourceTest, SoundsHaveTheSameDurationWithoutASoundDevice) {
    std::vector<float> recorded;
    // Counts the mixer updates until the clip ends. With nullptr nothing is recorded, but time
    // must pass equally fast. The limit of 1000 ends the count for looping sounds.
    auto lasts = [&](std::vector<float>* to) {
        source->Play();
        int frames = 0;
        for (; source->get_isPlaying() && frames < 1000; ++frames) Audio::Update(to);
        return frames;
    };
    source->clip = &quarterVolume;
    source->pitch = 2;
    int frames = lasts(&recorded);
    EXPECT_NEAR(frames, 25, 1);
    EXPECT_NEAR(lasts(nullptr), frames, 1);
    source->loop = true;
    EXPECT_EQ(lasts(nullptr), 1000);
}

TEST_F(AudioSourceTest, SoundsOnlyStartOnActiveObjects) {
    source->clip = &quarterVolume;
    source->loop = source->playOnAwake = true;
    object->SetActive(false);
    source->Play();
    source->PlayOneShot(&quarterVolume);
    EXPECT_EQ(RunFramesAndGetLastSample(), 0) << "an inactive object must be silent";
    object->SetActive(true);
    // Nobody calls Play again, so this sound comes from playOnAwake. It must loop, because 100
    // frames are 2 s and the clip lasts only 1 s.
    EXPECT_NEAR(RunFramesAndGetLastSample(100), 0.25, 0.001);
    Scene::Destroy(object);
    EXPECT_GT(RunFramesAndGetLastSample(2), 0.01) << "the sound must fade out and not stop immediately";
    EXPECT_EQ(RunFramesAndGetLastSample(20), 0);
}

TEST_F(AudioSourceTest, OnlyMusicContinuesWhileTheGameIsPaused) {
    source->clip = &quarterVolume;
    source->loop = true;
    source->Play();
    Time::SetScale("test", 0);
    EXPECT_NEAR(RunFramesAndGetLastSample(10), 0, 0.001);
    source->ignoreTimeScale = true;
    EXPECT_NEAR(RunFramesAndGetLastSample(10), 0.25, 0.001);
    // The time scale outlives the test, and at 0 it would silence sounds in later tests.
    Time::SetScale("test", 1);
}

TEST_F(AudioSourceTest, LowPassFiltersAffectTheSourceOnTheSameObject) {
    ConstantClip tone(8192, 44100, true);
    source->clip = &tone;
    source->Play();
    // The sign changes with every sample, so only the absolute value is predictable.
    EXPECT_NEAR(std::abs(RunFramesAndGetLastSample()), 0.25, 0.001);
    Ref<LowPassFilter> filter = object->AddComponent<LowPassFilter>();
    filter->cutoffFrequency = 1000;
    // The tone has half the sample rate, 22050 Hz. This is more than four octaves above the
    // cutoff, so almost nothing of it remains.
    EXPECT_LT(std::abs(RunFramesAndGetLastSample(10)), 0.001);
    filter->set_enabled(false);
    EXPECT_NEAR(std::abs(RunFramesAndGetLastSample(10)), 0.25, 0.001);
}

TEST_F(AudioSourceTest, StopEndsAllSoundsAndMissingClipsAreIgnored) {
    source->clip = &quarterVolume;
    source->Play();
    source->PlayOneShot(&quarterVolume);
    RunFramesAndGetLastSample(1);
    source->Stop();
    EXPECT_FALSE(source->get_isPlaying());
    EXPECT_EQ(RunFramesAndGetLastSample(), 0);
    // Without a clip, both calls must return without an error and without starting a sound.
    source->PlayOneShot(nullptr);
    source->clip = nullptr;
    source->Play();
    EXPECT_FALSE(source->get_isPlaying());
}

}  // namespace
}  // namespace brawl::engine
