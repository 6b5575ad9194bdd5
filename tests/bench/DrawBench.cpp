// Measures how long drawing a picture of 1280 x 720 pixels takes, and compares it with an empty picture. Measures the
// processor time of all threads, because this is more precise than the clock if other programs are running.

#include <epoxy/gl.h>

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/render/TextRenderer.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"

using namespace brawl::engine;

namespace {

/// Returns the processor time that this program has used so far.
double GetMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

/// Draws the scene 60 times, and prints the shortest time for a picture. The first call must draw an empty scene,
/// because later calls compare their result with it.
void MeasureDrawing(const char* sceneDescription) {
    static double emptyTime = 0;
    double shortestTime = 1e9;
    for (int i = 0; i < 60; ++i) {
        double start = GetMilliseconds();
        Renderer::StoreStateForInterpolation();
        Renderer::DrawFrame(0.5f);
        glFinish();
        shortestTime = std::min(shortestTime, GetMilliseconds() - start);
    }
    if (emptyTime == 0) emptyTime = shortestTime;
    std::printf("%-28s %6.2f ms  %5.2f times the empty picture, %d draw calls\n", sceneDescription, shortestTime,
                shortestTime / emptyTime, Renderer::get_drawCalls());
}

void AddBlocks(int count, float size) {
    for (int i = 0; i < count; ++i) {
        Ref<SceneObject> block = Scene::New("Block");
        block->set_position({0, -9 + static_cast<float>(i / 20) * size, 15 - static_cast<float>(i % 20) * 1.5f});
        auto mesh = block->AddComponent<MeshRenderer>();
        mesh->size = {size, size, size};
        mesh->outline = 0.04f;
        mesh->castsShadow = true;
    }
}

void AddFigure(float z) {
    Ref<SceneObject> figure = Scene::New("Figure");
    figure->AddComponent<SortingGroup>();
    for (int limb = 0; limb < 5; ++limb) {
        auto line = Scene::New("Limb", figure)->AddComponent<LineRenderer>();
        for (int joint = 0; joint < 4; ++joint)
            line->points.push_back({0, static_cast<float>(joint) * 0.4f, z + static_cast<float>(limb * joint) * 0.1f});
        line->cornerRadius = 0.1f;
        line->outline = 0.04f;
        line->castsShadow = true;
    }
}

}  // namespace

int main() {
    Options options;
    options.headless = true;
    Renderer::Open(options);
    Ref<SceneObject> camera = Scene::New("Camera");
    camera->set_position({-5, 0, 0});
    camera->set_eulerAngles({0, 90, 0});
    camera->AddComponent<Camera>()->orthographicSize = 10;

    MeasureDrawing("empty");
    for (int i = 0; i < 4; ++i) AddFigure(static_cast<float>(i) * 4 - 6);
    MeasureDrawing("4 figures");
    for (int i = 0; i < 8; ++i) AddFigure(static_cast<float>(i) * 2 - 7);
    MeasureDrawing("12 figures");
    AddBlocks(400, 0.4f);
    MeasureDrawing("12 figures, 400 blocks");
    auto text = Scene::New("Text")->AddComponent<TextRenderer>();
    text->text = "The quick brown fox jumps over the lazy dog";
    text->outline = 0.1f;
    MeasureDrawing("the same and a line of text");
    std::fflush(stdout);
    std::_Exit(0);
}
