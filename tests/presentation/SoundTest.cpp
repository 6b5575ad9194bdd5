/*
 * Plays one sound at two mirrored positions and compares how much of the mixed output lands in
 * each channel. The position of the object reaches the mixer through AudioManager::PlayFrom, and
 * repeated calls of Audio::Update then hand back the samples, which are summed for each side.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "game/framework/boot/GameEntry.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {
namespace {

TEST(SoundTest, StereoPositionFollowsTheObjectOnTheScreen) {
    Ref<SceneObject> stage = Scene::New("stage"), fist = Scene::New("fist");
    stage->AddComponent<Camera>();
    GameEntry::audioManager = stage->AddComponent<AudioManager>();
    GameEntry::audioManager->fight_au = stage->AddComponent<AudioSource>();
    AudioClip tone;
    std::ifstream file("tests/audio/data/tone.ogg", std::ios::binary);
    tone.Read(std::string(std::istreambuf_iterator(file), {}));

    // Returns how much of the volume comes from the right speaker, from 0 to 1.
    auto getRightShare = [&](float distanceToTheRight) {
        fist->set_position({0, 0, -distanceToTheRight});
        AudioManager::PlayFrom(fist, {&tone});
        float left = 0, right = 0;
        for (int frame = 0; frame < 100; ++frame) {
            std::vector<float> samples;
            engine::Audio::Update(&samples);
            // Left and right samples alternate. Absolute values keep the two halves of a wave from
            // cancelling each other out.
            for (size_t i = 0; i + 1 < samples.size(); i += 2) {
                left += std::abs(samples[i]);
                right += std::abs(samples[i + 1]);
            }
        }
        // Silence gives 0 / 0, which is NaN and makes the comparison below fail.
        return right / (left + right);
    };
    EXPECT_GT(getRightShare(10), getRightShare(-10) + 0.1);
    Scene::DestroyNow(stage);
    Scene::DestroyNow(fist);
}

}  // namespace
}  // namespace brawl
