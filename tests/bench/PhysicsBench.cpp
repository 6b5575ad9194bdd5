// What the physics layer costs beside the bare solver: both step the same bodies, in turns, in one run.
#include <box2d/b2_body.h>
#include <fmt/format.h>

#include <chrono>
#include <functional>

#include "engine/scene/Scene.h"
#include "engine/types/Random.h"
#include "tests/bench/BareWorld.h"
#include "tests/physics/Figure.h"

using namespace brawl;
using namespace brawl::engine;

namespace {

void Put(Vector3 at, Vector3 size, float mass, std::vector<Ref<SceneObject>>& things) {
    Ref<SceneObject> object = Scene::New("thing");
    object->set_position(at);
    object->AddComponent<BoxCollider>()->size = size;
    if (mass > 0) object->AddComponent<Rigidbody>()->mass = mass;
    things.push_back(object);
}

double Microseconds(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

void Measure(const char* name, int figureCount, int crates, int steps, bool kicks) {
    std::vector<Ref<SceneObject>> things;
    Put({0, -0.5f, 0}, {1, 1, 40}, 0, things);
    for (float side : {-1, 1}) Put({0, 5, side * 10}, {1, 12, 1}, 0, things);
    std::vector<Figure> figures;
    for (int i = 0; i < figureCount; ++i) figures.emplace_back(Vector3(0, 0.1f, 2.0f * i - 3));
    for (int i = 0; i < crates; ++i) Put({0, 3 + i / 20 * 0.8f, i % 20 * 0.9f - 8.5f}, {1, 0.6f, 0.6f}, 50, things);
    for (const Figure& figure : figures) things.push_back(figure.root);

    Physics::Step();
    bench::BareWorld bare;
    double layer = 0, solver = 0, slowest = 0;
    Random::Seed(1);
    for (int i = 0; i < steps; ++i) {
        if (kicks)  // the same for both
            for (const auto& twin : bare.get_twins()) {
                if (twin.body->GetType() != b2_dynamicBody || Random::Range(0, 1) > 0.02f) continue;
                b2Vec2 kick(Random::Range(-8, 8), Random::Range(0, 8));
                for (b2Body* body : {twin.original, twin.body})
                    body->SetLinearVelocity(body->GetLinearVelocity() + kick);
            }
        double took = Microseconds([] { Physics::Step(); });
        layer += took;
        slowest = std::max(slowest, took);
        solver += Microseconds([&] { bare.Step(); });
    }
    fmt::print("{:<42} layer {:7.0f} us   bare solver {:7.0f} us   ratio {:.2f}   slowest {:.0f}\n", name,
               layer / steps, solver / steps, layer / solver, slowest);
    for (const auto& thing : things) Scene::DestroyNow(thing);
}

}  // namespace

int main() {
    Measure("200 loose boxes falling into a heap", 0, 200, 400, false);
    Measure("200 loose boxes, kicked about", 0, 200, 400, true);
    Measure("1 figure, kicked about", 1, 0, 400, true);
    Measure("4 figures, kicked about", 4, 0, 400, true);
    Measure("4 figures and 100 boxes, kicked about", 4, 100, 400, true);
}
