/*
 * Runs a whole application without a window whose camera takes 0.15 seconds per picture, and
 * checks that the game still advances at least five frames for each picture. Run returns after
 * SlowDrawing has quit.
 */
#include "engine/scene/Application.h"

#include <gmock/gmock.h>

#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "tests/scene/Samples.h"

namespace brawl::engine::samples {
namespace {

using testing::AllOf, testing::Each, testing::Ge, testing::SizeIs;

TEST(ApplicationTest, SlowDrawingHardlySlowsTheGameDown) {
    Options options;
    options.headless = true;
    Application::Run(options, [] {
        Ref<SceneObject> camera = Scene::New("camera");
        camera->AddComponent<Camera>();
        camera->AddComponent<SlowDrawing>();
    });
    EXPECT_THAT(SlowDrawing::framesPerPicture, AllOf(SizeIs(4), Each(Ge(5))));
}

}  // namespace
}  // namespace brawl::engine::samples
