#pragma once
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/render/Renderer.h"
#include "engine/scene/Application.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

/// The base class of tests that take pictures of a scene. The camera shows an area of 20 x 10 units in the plane in
/// which fighters move, on a white background. Pictures have 200 x 100 pixels.
class PictureTest : public testing::Test {
protected:
    static constexpr int kWidth = 200, kHeight = 100;

    static void SetUpTestSuite() {
        Options options;
        options.headless = true;
        Renderer::Open(options);
        // Close the window before static objects are destroyed, because new versions of SDL end OpenGL at that time.
        [[maybe_unused]] static const int result = std::atexit(Renderer::Close);
    }

    void SetUp() override {
        camera = AddObject("Camera", {-5, 0, 0})->AddComponent<Camera>();
        camera->get_object()->set_eulerAngles({0, 90, 0});
        camera->orthographicSize = 5;
        camera->backgroundColor = {1, 1, 1};
    }

    void TearDown() override {
        for (Ref<SceneObject> root : std::vector(Scene::get_roots())) Scene::DestroyNow(root);
        Loop::RunFrame();  // frees the memory of the destroyed objects
    }

    static Ref<SceneObject> AddObject(const char* name, Vector3 position, Ref<SceneObject> parent = nullptr) {
        Ref<SceneObject> object = Scene::New(name, parent);
        object->set_position(position);
        return object;
    }

    static Picture TakePicture(float interpolation = 1) {
        return Renderer::TakeScreenshot(kWidth, kHeight, interpolation);
    }

    /// Returns the color of a picture at these world coordinates.
    static Color GetColorAt(const Picture& picture, float worldY, float worldZ) {
        return picture.GetPixel(static_cast<int>(kWidth / 2 - worldZ * 10),
                                static_cast<int>(kHeight / 2 + worldY * 10));
    }

    Ref<Camera> camera;
};

inline std::string GetColorName(Color color) {
    auto is = [&](float r, float g, float b) {
        return std::abs(color.r - r) < 0.1f && std::abs(color.g - g) < 0.1f && std::abs(color.b - b) < 0.1f;
    };
    return is(1, 1, 1)   ? "white"
           : is(1, 0, 0) ? "red"
           : is(0, 1, 0) ? "green"
           : is(0, 0, 1) ? "blue"
           : is(0, 0, 0) ? "black"
                         : "mixed";
}

}  // namespace brawl::engine
