#include "engine/scene/Application.h"

#include <gmock/gmock.h>

#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "tests/scene/Samples.h"

namespace brawl::engine::samples {
namespace {

TEST(ApplicationTest, SlowDrawingHardlySlowsTheGameDown) {
    Options options;
    options.headless = true;
    Application::Run(options, [] {
        Ref<SceneObject> camera = Scene::New("camera");
        camera->AddComponent<Camera>();
        camera->AddComponent<SlowDrawing>();
    });
    EXPECT_THAT(SlowDrawing::framesPerPicture, testing::Each(testing::Ge(5)));
}

}  // namespace
}  // namespace brawl::engine::samples
