// Measures how much time the engine's physics adds to that of Box2D alone. Both simulate the same bodies.
#include <box2d/b2_body.h>
#include <fmt/format.h>

#include <chrono>
#include <functional>

#include "engine/scene/Scene.h"
#include "engine/types/Random.h"
#include "tests/bench/Box2DWorldCopy.h"
#include "tests/physics/Ragdoll.h"

using namespace brawl;
using namespace brawl::engine;

namespace {

/// Adds a box to the scene and to `objects`. A box with a mass of 0 can't move.
void AddBox(Vector3 position, Vector3 size, float mass, std::vector<Ref<SceneObject>>& objects) {
    Ref<SceneObject> object = Scene::New("box");
    object->set_position(position);
    object->AddComponent<BoxCollider>()->size = size;
    // Without a Rigidbody the object has only its collider, which is why floor and walls stay in
    // place.
    if (mass > 0) object->AddComponent<Rigidbody>()->mass = mass;
    objects.push_back(object);
}

double MeasureMicroseconds(const std::function<void()>& action) {
    auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

/// Simulates ragdolls and boxes between two walls. If `arePushed` is true, random bodies are pushed in every step.
void MeasurePhysics(const char* sceneDescription, int ragdollCount, int boxCount, bool arePushed) {
    constexpr int kStepCount = 400;
    std::vector<Ref<SceneObject>> objects;
    // The floor's top is at y = 0. The walls are centred at z = -10 and 10 and are 1 thick, so the
    // space between them reaches from z = -9.5 to 9.5.
    AddBox({0, -0.5f, 0}, {1, 1, 40}, 0, objects);
    for (float side : {-1, 1}) AddBox({0, 5, side * 10}, {1, 12, 1}, 0, objects);
    std::vector<Ragdoll> ragdolls;
    for (int i = 0; i < ragdollCount; ++i) ragdolls.emplace_back(Vector3(0, 0.1f, 2.0f * i - 3));
    // Rows of 20 boxes, with gaps so that they don't touch at the start. `i / 20` is an integer
    // division: box 25 is in row 1, column 5, at y = 3.8 and z = -4.
    for (int i = 0; i < boxCount; ++i)
        AddBox({0, 3 + i / 20 * 0.8f, i % 20 * 0.9f - 8.5f}, {1, 0.6f, 0.6f}, 50, objects);
    for (const Ragdoll& ragdoll : ragdolls) objects.push_back(ragdoll.root);

    // The copy must come after this step and after all objects exist, because it takes over the
    // world as it is at that moment.
    Physics::Step();
    bench::Box2DWorldCopy worldCopy;
    double engineTime = 0, box2DTime = 0, longestStep = 0;
    // The same seed in each call makes the sequence of random numbers repeatable.
    Random::Seed(1);
    for (int i = 0; i < kStepCount; ++i) {
        if (arePushed)
            for (const auto& [original, copy] : worldCopy.get_bodies()) {
                if (copy->GetType() != b2_dynamicBody || Random::Range(0, 1) > 0.02f) continue;
                b2Vec2 velocityChange(Random::Range(-8, 8), Random::Range(0, 8));
                // Both worlds get the identical change, so that they keep simulating comparable
                // motion. Pushing happens outside the timed calls.
                for (b2Body* body : {original, copy})
                    body->SetLinearVelocity(body->GetLinearVelocity() + velocityChange);
            }
        // The two worlds take turns step by step, so a disturbance by other programs tends to
        // affect both times.
        double stepTime = MeasureMicroseconds([] { Physics::Step(); });
        engineTime += stepTime;
        longestStep = std::max(longestStep, stepTime);
        box2DTime += MeasureMicroseconds([&] { worldCopy.Step(); });
    }
    fmt::print("{:<42} engine {:7.0f} us per step   Box2D alone {:7.0f} us   ratio {:.2f}   longest step {:.0f} us\n",
               sceneDescription, engineTime / kStepCount, box2DTime / kStepCount, engineTime / box2DTime, longestStep);
    // The scene is shared by all measurements. Objects left here would be simulated and copied in
    // the next one too.
    for (const auto& object : objects) Scene::DestroyNow(object);
}

}  // namespace

int main() {
    MeasurePhysics("200 falling boxes", 0, 200, false);
    MeasurePhysics("200 boxes with random pushes", 0, 200, true);
    MeasurePhysics("1 ragdoll with random pushes", 1, 0, true);
    MeasurePhysics("4 ragdolls with random pushes", 4, 0, true);
    MeasurePhysics("4 ragdolls and 100 boxes with random pushes", 4, 100, true);
}
