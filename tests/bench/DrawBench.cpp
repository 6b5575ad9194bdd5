// What a picture of 1280 by 720 costs with the software renderer, as multiples of an empty one in the same run. Counts
// the processor time of all threads, which other programs on the machine disturb less than the clock.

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

double Milliseconds() {
    timespec now;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
}

void Measure(const char* what) {
    static double empty = 0;
    double best = 1e9;
    for (int i = 0; i < 60; ++i) {
        double start = Milliseconds();
        Renderer::Capture();
        Renderer::Draw(0.5f);
        glFinish();
        best = std::min(best, Milliseconds() - start);
    }
    if (empty == 0) empty = best;
    std::printf("%-28s %6.2f ms  %5.2f times the empty one, %d calls\n", what, best, best / empty,
                Renderer::get_drawCalls());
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
    Ref<SceneObject> eye = Scene::New("Camera");
    eye->set_position({-5, 0, 0});
    eye->set_eulerAngles({0, 90, 0});
    eye->AddComponent<Camera>()->orthographicSize = 10;

    Measure("empty");
    for (int i = 0; i < 4; ++i) AddFigure(static_cast<float>(i) * 4 - 6);
    Measure("4 figures");
    for (int i = 0; i < 8; ++i) AddFigure(static_cast<float>(i) * 2 - 7);
    Measure("12 figures");
    AddBlocks(400, 0.4f);
    Measure("and 400 blocks");
    auto text = Scene::New("Text")->AddComponent<TextRenderer>();
    text->text = "The quick brown fox jumps over the lazy dog";
    text->outline = 0.1f;
    Measure("and a line of text");
    std::fflush(stdout);
    std::_Exit(0);
}
